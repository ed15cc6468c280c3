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
    AddCommandCallback(kVolumeId, CBN_SELCHANGE, &XS_OPTIONPAGE::onVolumeChosen);
    AddCommandCallback(kReactToCardsId, BN_CLICKED, &XS_OPTIONPAGE::enableTakeControl);
    AddCommandCallback(kReactToVoiceId, BN_CLICKED, &XS_OPTIONPAGE::enableTakeControl);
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
    fillList(kImageSizeId, {kTextImageLarge, kTextImageMedium, kTextImageSmall},
             isImageMode ? values_.imageMode : 0);
    fillList(kSensorRateId, {kTextSensorsOften, kTextSensorsSeldom},
             values_.sensorSkipRate != kSensorSkipRates[0]);
    fillList(kSoundQualityId, {kTextSoundFine, kTextSoundCoarse},
             values_.soundOutMode != kSoundFormats[0].speaker);
    SetCheck(kSpeakerStaysOpenId, values_.soundOutFlag);
    setSliderRange(kSoundDelayId, GetSoundDelayMax());
    setSlider(kSoundDelayId, values_.soundDelayMs);
    SetCheck(kReactToCardsId, values_.optionFlag1);
    SetCheck(kReactToVoiceId, values_.postureCheck);
    SetCheck(kTakeControlId, values_.voiceCommandFlag);
    SetCheck(kGoToStationId, values_.lowBatteryAction);
    enableTakeControl();
    fillIdleLimits();
    enableItems({kImageSizeLabelId, kImageSizeId, kSoundQualityLabelId, kSoundQualityId,
                 kSpeakerStaysOpenId},
                !isVideoBusy_);
    fillVolumes();
}

void XS_OPTIONPAGE::onApply() {
    const auto format = kSoundFormats[GetComboSel(kSoundQualityId) != 0];
    values_.imageMode = GetComboSel(kImageSizeId);
    values_.sensorSkipRate = kSensorSkipRates[GetComboSel(kSensorRateId) != 0];
    values_.soundOutMode = format.speaker;
    values_.micMode = format.microphone;
    values_.soundOutFlag = IsItemChecked(kSpeakerStaysOpenId);
    values_.soundDelayMs = sliderPosition(kSoundDelayId);
    values_.optionFlag1 = IsItemChecked(kReactToCardsId);
    values_.postureCheck = IsItemChecked(kReactToVoiceId);
    values_.voiceCommandFlag = IsItemChecked(kTakeControlId);
    values_.lowBatteryAction = IsItemChecked(kGoToStationId);
    values_.remoteLimitMs =
        REMOTE_TIMEOUT_MINUTES[std::max(GetComboSel(kIdleLimitId), 0)] * kMinuteMs;
}

void XS_OPTIONPAGE::fillList(int id, std::initializer_list<int> textIds, int selected) {
    for (const int text : textIds)
        AddComboString(id, GetMessageText(text));
    SetComboSel(id, selected);
}

void XS_OPTIONPAGE::fillIdleLimits() {
    int line = 0;
    for (const int minutes : REMOTE_TIMEOUT_MINUTES) {
        AddComboString(kIdleLimitId, WSTRING::ConstructFromAnsi(std::to_string(minutes).c_str()));
        if (line == 0 || minutes * kMinuteMs == values_.remoteLimitMs)
            SetComboSel(kIdleLimitId, line);
        ++line;
    }
}

void XS_OPTIONPAGE::enableTakeControl() {
    EnableItem(kTakeControlId, IsItemChecked(kReactToCardsId) || IsItemChecked(kReactToVoiceId));
}

void XS_OPTIONPAGE::fillVolumes() {
    fillList(kVolumeId, {isConnected_ ? kTextAskingVolume : kTextNotConnected}, 0);
    enableItems({kVolumeLabelId, kVolumeId}, isConnected_);
    if (!isConnected_)
        return;
    fillList(kVolumeId, {kTextVolumeLoud, kTextVolumeMedium, kTextVolumeSoft, kTextVolumeOff}, 0);
    isAskingVolume_ = true;
    RequestVolume(); // the answer may come within the call
}

void XS_OPTIONPAGE::OnKovaEvent(int event, int, int, intptr_t, const int32_t*, const int32_t*) {
    if (event != kKovaVolume || !isAskingVolume_ || !IsCreated())
        return;
    isAskingVolume_ = false;
    sendToItem(kVolumeId, CB_DELETESTRING, 0);
    const int level = volume_ != kNoVolumeChosen ? volume_ : std::clamp(GetVolume(), 0, kLoudest);
    SetComboSel(kVolumeId, kLoudest - level);
}

void XS_OPTIONPAGE::onVolumeChosen() {
    const int line = GetComboSel(kVolumeId) - isAskingVolume_;
    if (line >= 0)
        volume_ = kLoudest - line;
}

} // namespace OPTIONPAGE1
