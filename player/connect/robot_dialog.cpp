#include "player/connect/robot_dialog.h"

#include "components/commonctrl/kovacommonctrlmanager1.h"

namespace {
constexpr int kLimitTimer = 2; // the fade has the first
constexpr int kFadeSteps = 10;
} // namespace

void StopAnyWalk(KOVACTRLMANAGER1::CK_KOVA& robot) {
    constexpr int kSomeRequest = 0; // with that code or with another: together they are all
    if (robot.IsWalkPending(kSomeRequest) || robot.IsOtherWalkPending(kSomeRequest))
        robot.StopWalking();
}

bool StopAndDisconnect(KOVACTRLMANAGER1::CK_KOVA& robot) {
    StopAnyWalk(robot);
    return robot.Disconnect();
}

RobotDialog::RobotDialog() {
    AddCallback(WM_TIMER, &RobotDialog::onTimer);
    SetFadeSteps(kFadeSteps);
    ShowCloseButton(false);
}

bool RobotDialog::show(const char16_t* picture, HINSTANCE instance, const WndParent& owner) {
    hasFinished_ = false;
    SetBackImage(LoadSkinImage(picture).ref());
    DoModal(instance, owner);
    isAtWork_ = false;
    return hasFinished_;
}

void RobotDialog::OnOpened() {
    if (hasFinished_)
        return;
    isAtWork_ = true;
    begin();
}

void RobotDialog::finish() {
    isAtWork_ = false;
    hasFinished_ = true;
    waitWithoutLimit();
    Close(true);
}

void RobotDialog::waitAtMost(int milliseconds) {
    SetTimer(GetHwnd(), kLimitTimer, milliseconds);
}

void RobotDialog::waitWithoutLimit() {
    KillTimer(GetHwnd(), kLimitTimer);
}

void RobotDialog::onTimer() {
    if (GetWParam() != kLimitTimer)
        return;
    waitWithoutLimit();
    timeIsUp();
}
