#pragma once

#include "player/connect/robot_dialog.h"
#include "player/library/player_settings.h"
#include "player/sound/streamctrl.h"

namespace CONNECTSETUPDLG1 {

enum class Mode {
    LinkOnly,   ///< the program's own attempt: it leaves the keyboard where it is
    TakeControl ///< link, remote control, speaker
};

enum class Result {
    Connected = 0,
    Refused = 1,
    Failed = 2, ///< also when the owner has cancelled
    NoLinkServer = 3,
    NoControl = 4, ///< the link stands
    NoSpeaker = 6, ///< link and remote control stand
    Ended = 8,     ///< from outside, or it never opened
};

/// Connects to the robot that the settings name.
class XS_CONNECTSETUPDLG : public RobotDialog {
public:
    XS_CONNECTSETUPDLG();

    void Init(Mode mode, const PLAYER_SETTINGS& settings, StreamHandle& sound, const CK_KOVA& robot,
              bool disconnectFirst);
    Result Run(HINSTANCE instance, const WndParent& owner);
    bool WasCancelled() const { return isCancelled_; }

private:
    enum class Step { Leaving, Left, Linking, TakingControl, OpeningSpeaker };

    void begin() override;
    void timeIsUp() override;
    bool CanClose() override;
    void OnKovaEvent(int event, int code, int, intptr_t, const int32_t*, const int32_t*) override;

    void onUserMessage();
    void requestConnect();
    void takeControl();
    void openSpeaker();
    void onLinkLost(int event);
    void end(Result result);

    StreamHandle sound_;
    PLAYER_SETTINGS settings_;
    Mode mode_ = Mode::LinkOnly;
    Step step_ = Step::Left;
    Result result_ = Result::Ended;
    bool isCancelled_ = false;
};

} // namespace CONNECTSETUPDLG1
