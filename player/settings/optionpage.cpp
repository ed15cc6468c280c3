#include "player/settings/optionpage.h"

#include "base/program.h"
#include "player/paths/limits.h"

#include <string>

namespace OPTIONPAGE1 {
namespace {

enum Text {
    kTextImageLarge = 171400,
    kTextImageSmall,
    kTextSensorsOften,
    kTextSensorsSeldom,
    kTextSoundFine,
    kTextSoundCoarse,
    kTextVolumeLoud,
    kTextVolumeMedium,
    kTextVolumeSoft,
    kTextVolumeOff,
    kTextImageMedium,
    kTextAskingVolume,
    kTextNotConnected,
};

// By the lines of their lists.
constexpr int kSensorSkipRates[] = {5, 10};
constexpr struct { int speaker, microphone; } kSoundFormats[] = {{7, 0}, {4, 3}};
constexpr int REMOTE_TIMEOUT_MINUTES[] = {1, 5, 10, 15, 30, 60, 90, 120};

constexpr int kImageModeCount = 3;
constexpr int kLoudest = 3;
constexpr int kMinuteMs = 60'000;

} // namespace

XS_OPTIONPAGE::XS_OPTIONPAGE() : SettingsPage(u"IDD_OPTIONPAGE1") {
    AddCommandCallback(VOLUME, CBN_SELCHANGE, &XS_OPTIONPAGE::onVolumeChosen);
    AddCommandCallback(REACT_TO_CARDS, BN_CLICKED, &XS_OPTIONPAGE::enableTakeControl);
    AddCommandCallback(REACT_TO_VOICE, BN_CLICKED, &XS_OPTIONPAGE::enableTakeControl);
}

void XS_OPTIONPAGE::SetData(const CK_KOVA& robot, const PLAYER_SETTINGS& settings, bool videoBusy,
                            bool connected) {
    Attach(robot);
    values_ = settings;
    isVideoBusy_ = videoBusy;
    isConnected_ = connected;
}

void XS_OPTIONPAGE::GetData(PLAYER_SETTINGS& settings) const {
    settings.imageMode = values_.imageMode;
    settings.sensorSkipRate = values_.sensorSkipRate;
    settings.soundOutMode = values_.soundOutMode;
    settings.micMode = values_.micMode;
    settings.soundOutFlag = values_.soundOutFlag;
    settings.soundDelayMs = values_.soundDelayMs;
    settings.optionFlag1 = values_.optionFlag1;
    settings.postureCheck = values_.postureCheck;
    settings.voiceCommandFlag = values_.voiceCommandFlag;
    settings.lowBatteryAction = values_.lowBatteryAction;
    settings.remoteLimitMs = values_.remoteLimitMs;
}

void XS_OPTIONPAGE::onInit() {
    const bool isImageMode = values_.imageMode >= 0 && values_.imageMode < kImageModeCount;
    fillList(IMAGE_SIZE, {kTextImageLarge, kTextImageMedium, kTextImageSmall},
             isImageMode ? values_.imageMode : 0);
    fillList(SENSOR_RATE, {kTextSensorsOften, kTextSensorsSeldom},
             values_.sensorSkipRate != kSensorSkipRates[0]);
    fillList(SOUND_QUALITY, {kTextSoundFine, kTextSoundCoarse},
             values_.soundOutMode != kSoundFormats[0].speaker);
    SetCheck(SPEAKER_STAYS_OPEN, values_.soundOutFlag);
    setSliderRange(SOUND_DELAY, GetSoundDelayMax());
    setSlider(SOUND_DELAY, values_.soundDelayMs);
    SetCheck(REACT_TO_CARDS, values_.optionFlag1);
    SetCheck(REACT_TO_VOICE, values_.postureCheck);
    SetCheck(TAKE_CONTROL, values_.voiceCommandFlag);
    SetCheck(GO_TO_STATION, values_.lowBatteryAction);
    enableTakeControl();
    fillIdleLimits();
    enableItems(
        {IMAGE_SIZE_LABEL, IMAGE_SIZE, SOUND_QUALITY_LABEL, SOUND_QUALITY, SPEAKER_STAYS_OPEN},
        !isVideoBusy_);
    fillVolumes();
}

void XS_OPTIONPAGE::onApply() {
    const auto format = kSoundFormats[GetComboSel(SOUND_QUALITY) != 0];
    values_.imageMode = GetComboSel(IMAGE_SIZE);
    values_.sensorSkipRate = kSensorSkipRates[GetComboSel(SENSOR_RATE) != 0];
    values_.soundOutMode = format.speaker;
    values_.micMode = format.microphone;
    values_.soundOutFlag = IsItemChecked(SPEAKER_STAYS_OPEN);
    values_.soundDelayMs = sliderPosition(SOUND_DELAY);
    values_.optionFlag1 = IsItemChecked(REACT_TO_CARDS);
    values_.postureCheck = IsItemChecked(REACT_TO_VOICE);
    values_.voiceCommandFlag = IsItemChecked(TAKE_CONTROL);
    values_.lowBatteryAction = IsItemChecked(GO_TO_STATION);
    values_.remoteLimitMs =
        REMOTE_TIMEOUT_MINUTES[std::max(GetComboSel(IDLE_LIMIT), 0)] * kMinuteMs;
}

void XS_OPTIONPAGE::fillList(int id, std::initializer_list<int> textIds, int selected) {
    for (const int text : textIds)
        AddComboString(id, GetMessageText(text));
    SetComboSel(id, selected);
}

void XS_OPTIONPAGE::fillIdleLimits() {
    int line = 0;
    for (const int minutes : REMOTE_TIMEOUT_MINUTES) {
        AddComboString(IDLE_LIMIT, WSTRING::ConstructFromAnsi(std::to_string(minutes).c_str()));
        if (line == 0 || minutes * kMinuteMs == values_.remoteLimitMs)
            SetComboSel(IDLE_LIMIT, line);
        ++line;
    }
}

void XS_OPTIONPAGE::enableTakeControl() {
    EnableItem(TAKE_CONTROL, IsItemChecked(REACT_TO_CARDS) || IsItemChecked(REACT_TO_VOICE));
}

void XS_OPTIONPAGE::fillVolumes() {
    fillList(VOLUME, {isConnected_ ? kTextAskingVolume : kTextNotConnected}, 0);
    enableItems({VOLUME_LABEL, VOLUME}, isConnected_);
    if (!isConnected_)
        return;
    fillList(VOLUME, {kTextVolumeLoud, kTextVolumeMedium, kTextVolumeSoft, kTextVolumeOff}, 0);
    isAskingVolume_ = true;
    RequestVolume(); // the answer may come within the call
}

void XS_OPTIONPAGE::OnKovaEvent(int event, int, int, intptr_t, const int32_t*, const int32_t*) {
    if (event != KOVA_VOLUME || !isAskingVolume_ || !IsCreated())
        return;
    isAskingVolume_ = false;
    sendToItem(VOLUME, CB_DELETESTRING, 0);
    const int level = volume_ != kNoVolumeChosen ? volume_ : std::clamp(GetVolume(), 0, kLoudest);
    SetComboSel(VOLUME, kLoudest - level);
}

void XS_OPTIONPAGE::onVolumeChosen() {
    const int line = GetComboSel(VOLUME) - isAskingVolume_;
    if (line >= 0)
        volume_ = kLoudest - line;
}

} // namespace OPTIONPAGE1
