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

ROBOT_DIALOG::ROBOT_DIALOG() {
    AddCallback(WM_TIMER, &ROBOT_DIALOG::onTimer);
    SetFadeSteps(kFadeSteps);
    ShowCloseButton(false);
}

bool ROBOT_DIALOG::show(const char16_t* picture, HINSTANCE instance, const WNDPARENT& owner) {
    hasFinished_ = false;
    SetBackImage(LoadSkinImage(picture).ref());
    DoModal(instance, owner);
    isAtWork_ = false;
    return hasFinished_;
}

void ROBOT_DIALOG::OnOpened() {
    if (hasFinished_)
        return;
    isAtWork_ = true;
    begin();
}

void ROBOT_DIALOG::finish() {
    isAtWork_ = false;
    hasFinished_ = true;
    waitWithoutLimit();
    Close(true);
}

void ROBOT_DIALOG::waitAtMost(int milliseconds) {
    SetTimer(GetHwnd(), kLimitTimer, milliseconds);
}

void ROBOT_DIALOG::waitWithoutLimit() {
    KillTimer(GetHwnd(), kLimitTimer);
}

void ROBOT_DIALOG::onTimer() {
    if (GetWParam() != kLimitTimer)
        return;
    waitWithoutLimit();
    timeIsUp();
}
