#pragma once

#include "player/connect/robot_dialog.h"
#include "player/library/player_settings.h"
#include "player/sound/streamctrl.h"

namespace REMOTESETUPDLG1 {

enum class Mode {
    On, ///< with the robot's speaker
    Off
};

/// Takes the connected robot under remote control, or sets it free.
class XS_REMOTESETUPDLG : public RobotDialog {
public:
    void Init(Mode mode, const PLAYER_SETTINGS& settings, StreamHandle& sound,
              const CK_KOVA& robot);
    /// True when control has changed hands, whatever became of the speaker.
    bool Run(HINSTANCE instance, const WndParent& owner);

private:
    void begin() override;
    void timeIsUp() override { finish(); }
    void OnKovaEvent(int event, int code, int, intptr_t, const int32_t*, const int32_t*) override;
    void openSpeaker();

    StreamHandle sound_;
    PLAYER_SETTINGS settings_;
    Mode mode_ = Mode::Off;
    bool hasChanged_ = false;
};

} // namespace REMOTESETUPDLG1
