#pragma once

#include "player/media/media_dialog.h"
#include "player/sound/streamctrl.h"

namespace TTSEDITDLG1 {

/// Writes a text for the robot to say, chooses its voice, and lets the user hear it.
class XS_TTSEDITDLG : public MediaDialog {
public:
    enum Control { kTextId = 1061, kListenId = 1063, kVoiceId = 1064 };

    XS_TTSEDITDLG();

    /// A preset that is not there gives way to the default one.
    void Init(const char16_t* text, const char16_t* preset, StreamHandle& stream);
    void GetResult(WSTRING* text, WSTRING* preset) const;

private:
    void onInit() override;
    void onOk() override;
    void onListen();
    void updateButtons();
    void readControls();

    WSTRING text_, preset_;
    StreamHandle stream_;
    VOICE_PRESET_LIST presets_;
};

} // namespace TTSEDITDLG1
