#pragma once

#include "player/play/base_trans.h"
#include "player/play/play_services.h"

namespace RECODETRANS2 {

/// Records the computer's microphone into a WAVE file, until the recorder is full or fails.
class RECODE_TRANS final : public PLAYCTRLTRANSUNIT1::BASE_TRANS {
public:
    void Init(const PlayServices& services) { stream_ = services.stream; }

    void Start(const char16_t* path);
    void Step() { post(EV_STEP); }
    WSTRING GetTitle() const;

private:
    void OnStart() override;
    void OnStep() override;
    void OnStop() override;

    HANDLE_handle2<STREAMCTRL1::STREAMCTRL> stream_;
    WSTRING path_;
};

} // namespace RECODETRANS2
