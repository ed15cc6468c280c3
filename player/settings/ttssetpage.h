#pragma once

#include "player/settings/settings_page.h"
#include "player/sound/streamctrl.h"

namespace TTSSETPAGE1 {

/// How each voice speaks and which one is the default, on a copy of the presets.
class XS_TTSSETPAGE : public SettingsPage {
public:
    enum Control {
        VOICE = 1044,
        IS_DEFAULT = 1047,
        PITCH = 1052,
        TEST = 1053,
        TEST_TEXT = 1054,
        SPEED = 1055,
        ACCENT = 1056,
        VOLUME = 1057,
        DICTIONARY = 1058,
    };

    XS_TTSSETPAGE();

    void SetData(StreamHandle& sound);
    const VOICE_PRESET_LIST& GetData() const { return presets_; }

private:
    void onInit() override;
    void onApply() override { StoreSliders(); }
    void onVoiceChosen();
    void onMakeDefault();
    void onDictionary();
    void onTest();
    void onTimer();

    void ShowVoice();
    void StoreSliders();
    VOICE_PARAMS sliderValues() const;
    WSTRING voiceName() const;
    void showTesting(bool isTesting);
    void enableTest();

    StreamHandle sound_;
    VOICE_PRESET_LIST presets_;
    int currentVoice_ = -1; ///< whose values the sliders show
    bool isTesting_ = false;
};

} // namespace TTSSETPAGE1
