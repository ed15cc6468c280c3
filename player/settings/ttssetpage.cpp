#include "player/settings/ttssetpage.h"

#include "base/program.h"
#include "player/paths/limits.h"
#include "player/settings/dictionaryeditdlg.h"

namespace TTSSETPAGE1 {
namespace {

using Page = XS_TTSSETPAGE;

enum Text { kTextNoVoice = 169000, kTextStartTest, kTextStopTest };

constexpr int TTS_TEST_SPEECH_ID = 3423;
constexpr int kTestTimer = 1, kTestTimerMs = 200;

constexpr int kSliderSteps = 100;
constexpr struct {
    int control;
    VOICE_PARAMS::Field field;
} kSliders[] = {{Page::kSpeedId, VOICE_PARAMS::kSpeed},
                {Page::kPitchId, VOICE_PARAMS::kPitch},
                {Page::kAccentId, VOICE_PARAMS::kAccent},
                {Page::kVolumeId, VOICE_PARAMS::kVolume}};

/// The lower of two positions; but 0.57 times 100 is a trifle less than 57.
int positionOf(double value) {
    return int(value * kSliderSteps + 1e-6);
}

} // namespace

Page::XS_TTSSETPAGE() : SettingsPage(u"IDD_TTSSETPAGE1") {
    AddCallback(WM_TIMER, &Page::onTimer);
    AddCommandCallback(kVoiceId, CBN_SELCHANGE, &Page::onVoiceChosen);
    AddCommandCallback(kIsDefaultId, BN_CLICKED, &Page::onMakeDefault);
    AddCommandCallback(kDictionaryId, BN_CLICKED, &Page::onDictionary);
    AddCommandCallback(kTestTextId, EN_CHANGE, &Page::enableTest);
    AddCommandCallback(kTestId, BN_CLICKED, &Page::onTest);
}

void Page::SetData(StreamHandle& sound) {
    sound->GetVoicePresets(&presets_);
    sound_ = sound;
}

void Page::onInit() {
    sendToItem(kTestTextId, EM_LIMITTEXT, GetMaxSpeechTextLength());
    for (const auto& slider : kSliders)
        setSliderRange(slider.control, kSliderSteps);

    for (const VOICE_PRESET& preset : presets_)
        AddComboString(kVoiceId, preset.name);
    const bool hasVoices = presets_.GetCount() > 0;
    if (!hasVoices)
        AddComboString(kVoiceId, GetMessageText(kTextNoVoice));
    enableItems({kVoiceId, kIsDefaultId, kTestTextId, kSpeedId, kPitchId, kAccentId, kVolumeId},
                hasVoices);
    SetComboSel(kVoiceId, std::max(presets_.Find(presets_.GetDefaultName()), 0));
    ShowVoice();

    showTesting(false);
    enableTest();
    SetTimer(GetHwnd(), kTestTimer, kTestTimerMs);
}

WSTRING Page::voiceName() const {
    WSTRING name;
    presets_.Get(currentVoice_, &name, nullptr);
    return name;
}

void Page::ShowVoice() {
    currentVoice_ = GetComboSel(kVoiceId);
    VOICE_PARAMS params;
    const bool isVoice = presets_.Get(currentVoice_, nullptr, &params);
    for (const auto& slider : kSliders)
        setSlider(slider.control, positionOf(params.Get(slider.field)));
    SetCheck(kIsDefaultId, isVoice && voiceName() == presets_.GetDefaultName());
    EnableItem(kDictionaryId, voiceName().Find(u"Velt") != -1); // our own voices
}

VOICE_PARAMS Page::sliderValues() const {
    VOICE_PARAMS params;
    for (const auto& slider : kSliders)
        params.Set(slider.field, double(sliderPosition(slider.control)) / kSliderSteps);
    return params;
}

void Page::StoreSliders() {
    presets_.SetParams(voiceName(), sliderValues());
}

void Page::onVoiceChosen() {
    StoreSliders();
    ShowVoice();
}

void Page::onMakeDefault() {
    SetCheck(kIsDefaultId, true); // some voice has to be; it goes off by choosing another
    presets_.SelectDefault(voiceName());
}

void Page::onDictionary() {
    DICTIONARYEDITDLG1::XS_DICTIONARYEDITDLG dialog(kTtsLexiconNative);
    dialog.DoModal(this);
}

void Page::enableTest() {
    EnableItem(kTestId, !GetItemText(kTestTextId).IsEmpty() && presets_.GetCount() > 0);
}

void Page::onTest() {
    if (isTesting_)
        sound_->StopSpeech(TTS_TEST_SPEECH_ID);
    else
        sound_->SpeakTextWithVoice(TTS_TEST_SPEECH_ID, voiceName(), sliderValues(),
                                   GetItemText(kTestTextId));
    showTesting(!isTesting_);
}

void Page::onTimer() {
    if (sound_->IsSpeaking(TTS_TEST_SPEECH_ID) != isTesting_)
        showTesting(!isTesting_);
}

void Page::showTesting(bool isTesting) {
    isTesting_ = isTesting;
    SetItemText(kTestId, GetMessageText(isTesting ? kTextStopTest : kTextStartTest));
}

} // namespace TTSSETPAGE1
