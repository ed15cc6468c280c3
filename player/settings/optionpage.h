#pragma once

#include "player/library/player_settings.h"
#include "player/robot/ck_kova.h"
#include "player/settings/settings_page.h"

namespace OPTIONPAGE1 {

/// Camera, sound and sensors of the link, what the robot may start by itself, and its own volume.
class XS_OPTIONPAGE : public SettingsPage, public KOVACTRLMANAGER1::CK_KOVA {
public:
    enum Control {
        IMAGE_SIZE = 1044,
        SENSOR_RATE = 1045,
        SOUND_QUALITY = 1046,
        SPEAKER_STAYS_OPEN = 1047,
        IDLE_LIMIT = 1049,
        TAKE_CONTROL = 1050,
        GO_TO_STATION = 1051,
        SOUND_DELAY = 1052,
        REACT_TO_CARDS = 1053,
        VOLUME = 1055,
        REACT_TO_VOICE = 1056,
        IMAGE_SIZE_LABEL = 1057,
        SOUND_QUALITY_LABEL = 1058,
        VOLUME_LABEL = 1059,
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
