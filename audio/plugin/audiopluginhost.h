#pragma once
// The program's plug-ins for sound devices. One device exists at a time. All on one thread.

#include "audio/plugin/propertywnd.h"

class AUDIOPLUGINHOST {
public:
    ~AUDIOPLUGINHOST() { Release(); }

    /// Loads the plug-ins of the folder that are made for `application`, or for no particular one
    /// when that is null. Works once.
    void Init(const char16_t* folder, int mode, const char16_t* application, bool delayChoice);
    /// Stops and closes the device, closes the window and unloads everything.
    void Release();
    int GetPluginCount() const { return int(plugins_.size()); }

    SIZE GetPropertyWindowSize() { return XS_PROPERTYWND::GetSizeFor(plugins_); }
    void CreatePropertyWindow(HINSTANCE instance, int x, int y, HWND parent,
                              const AUDIO_DEVICE_CONFIG& config);
    /// `out` gets what the user has set; it stays as it was when there is no window.
    void DestroyPropertyWindow(AUDIO_DEVICE_CONFIG* out);

    /// By the plug-in that `config` names; the other values are between it and the caller.
    bool CreateDevice(audioplugin::Value a, AUDIO_DEVICE_CONFIG* config, audioplugin::Value b,
                      audioplugin::Value c, audioplugin::Value d);
    bool Play();
    void Stop();
    double GetCpuCost();
    void DestroyDevice();

private:
    void scan(const WSTRING& folder, const char16_t* application);
    AUDIODLL* findPlugin(const GUID& id);

    AudioDllList plugins_;
    bool isScanned_ = false, delayChoice_ = true;
    int mode_ = 1;
    std::unique_ptr<XS_PROPERTYWND> window_;
    AUDIO_DEVICE_CONFIG config_; ///< of the device that exists
};

// The same on the one host of the program. Without it they do nothing.

void AudioPluginCreate(const char16_t* folder, int mode, const char16_t* application,
                       bool delayChoice);
void AudioPluginDestroy();
SIZE* AudioPluginGetPropertyWindowSize(SIZE* out);
void AudioPluginCreatePropertyWindow(HINSTANCE instance, int x, int y, HWND parent,
                                     const AUDIO_DEVICE_CONFIG* config);
void AudioPluginDestroyPropertyWindow(AUDIO_DEVICE_CONFIG* out);
bool AudioPluginCreateDevice(audioplugin::Value a, AUDIO_DEVICE_CONFIG* config,
                             audioplugin::Value b, audioplugin::Value c, audioplugin::Value d);
bool AudioPluginPlay();
void AudioPluginStop();
double AudioPluginGetCpuCost();
void AudioPluginDestroyDevice();
