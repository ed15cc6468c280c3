#pragma once

#include "player/library/player_settings.h"
#include "player/robot/ck_kova.h"
#include "player/settings/settings_page.h"

namespace OPTIONPAGE1 {

/// Camera, sound and sensors of the link, what the robot may start by itself, and its own volume.
class XS_OPTIONPAGE : public SettingsPage, public KOVACTRLMANAGER1::CK_KOVA {
public:
    enum Control {
        kImageSizeId = 1044,
        kSensorRateId = 1045,
        kSoundQualityId = 1046,
        kSpeakerStaysOpenId = 1047,
        kIdleLimitId = 1049,
        kTakeControlId = 1050,
        kGoToStationId = 1051,
        kSoundDelayId = 1052,
        kReactToCardsId = 1053,
        kVolumeId = 1055,
        kReactToVoiceId = 1056,
        kImageSizeLabelId = 1057,
        kSoundQualityLabelId = 1058,
        kVolumeLabelId = 1059,
    };
    static constexpr int kNoVolumeChosen = -1;

    XS_OPTIONPAGE();

    /// While the video is busy, what would break a recording cannot be changed.
    void SetData(const CK_KOVA& robot, const PLAYER_SETTINGS& settings, bool videoBusy,
                 bool connected);
    /// Writes this page's fields alone.
    void GetData(PLAYER_SETTINGS& settings) const;
    /// 0 to 3, or `kNoVolumeChosen`. It is the robot's, and no setting.
    int GetChosenVolume() const { return volume_; }

private:
    void OnKovaEvent(int event, int code, int value, intptr_t data, const int32_t* values,
                     const int32_t* extra) override;
    void onInit() override;
    void onApply() override;
    void onVolumeChosen();

    void fillList(int id, std::initializer_list<int> textIds, int selected);
    void fillIdleLimits();
    void fillVolumes();
    void enableTakeControl();

    PLAYER_SETTINGS values_;
    int volume_ = kNoVolumeChosen;
    bool isVideoBusy_ = false, isConnected_ = false;
    bool isAskingVolume_ = false; ///< the list's first line says so, before the four levels
};

} // namespace OPTIONPAGE1
