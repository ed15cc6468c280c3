#pragma once

#include "player/robot/ck_kova.h"
#include "ui/window/versionimagedlg2.h"

/// Stops the robot when a walk of any handle is under way. It would go on without a link.
void StopAnyWalk(KOVACTRLMANAGER1::CK_KOVA& robot);
/// What every disconnection goes through.
bool StopAndDisconnect(KOVACTRLMANAGER1::CK_KOVA& robot);

/// A picture that stands over the main window while the program waits for the robot. No wait of it
/// is without an end: a lost link or a time limit ends it.
class RobotDialog : public KOVACTRLMANAGER1::CK_KOVA, public VERSIONIMAGEDLG2::XS_VERSIONIMAGEDLG {
protected:
    static constexpr int kControlLimitMs = 60'000; ///< the robot first ends what it is doing
    static constexpr int kStepLimitMs = 15'000;
    static constexpr int kFirstOwnTimer = 3;

    RobotDialog();

    /// `OnOpened` begins the work. False when the dialog was ended from outside.
    bool show(const char16_t* picture, HINSTANCE instance, const WndParent& owner);
    /// From the end of the fade until `finish`: robot events count only meanwhile.
    bool isAtWork() const { return isAtWork_; }
    void finish();

    /// Takes the place of an earlier limit.
    void waitAtMost(int milliseconds);
    void waitWithoutLimit();

    virtual void begin() = 0;
    virtual void timeIsUp() = 0;

    static bool isLinkLost(int event) {
        return event == kKovaConnectFailed || event == kKovaDisconnected;
    }

private:
    void OnOpened() final;
    void onTimer();

    bool isAtWork_ = false, hasFinished_ = false;
};
