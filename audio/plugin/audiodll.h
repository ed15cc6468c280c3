#pragma once

#include "audio/plugin/audioplugin.h"
#include "base/dll.h"

/// One loaded plug-in. Where an optional export is missing, its call answers 0.
class AUDIODLL : public XS_DLL_dllcontrol1 {
public:
    /// False, and nothing loaded, when the library is no plug-in.
    bool Load(const char16_t* path);

    /// Null when it is for every program.
    const char* GetApplication() const { return application_ ? application_() : nullptr; }
    void SetMode(int mode) const {
        if (setMode_)
            setMode_(mode);
    }
    int GetInputDelay() const { return inputDelay_ ? inputDelay_() : 0; }

    audioplugin::GetGuid GetGuid = nullptr;
    audioplugin::GetName GetName = nullptr;
    audioplugin::GetPropertySize GetPropertySize = nullptr;
    audioplugin::CreateProperty CreateProperty = nullptr;
    audioplugin::DestroyProperty DestroyProperty = nullptr;
    audioplugin::CreateDevice CreateDevice = nullptr;
    audioplugin::DestroyDevice DestroyDevice = nullptr;
    audioplugin::Play Play = nullptr;
    audioplugin::Stop Stop = nullptr;
    audioplugin::GetCpuCost GetCpuCost = nullptr;

private:
    audioplugin::GetApplication application_ = nullptr;
    audioplugin::SetMode setMode_ = nullptr;
    audioplugin::GetInputDelay inputDelay_ = nullptr;
};
