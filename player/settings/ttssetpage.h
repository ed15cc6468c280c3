#pragma once

#include "player/settings/settings_page.h"
#include "player/sound/streamctrl.h"

namespace TTSSETPAGE1 {

/// How each voice speaks and which one is the default, on a copy of the presets.
class XS_TTSSETPAGE : public SettingsPage {
public:
    enum Control {
        kVoiceId = 1044,
        kIsDefaultId = 1047,
        kPitchId = 1052,
        kTestId = 1053,
        kTestTextId = 1054,
        kSpeedId = 1055,
        kAccentId = 1056,
        kVolumeId = 1057,
        kDictionaryId = 1058,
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
