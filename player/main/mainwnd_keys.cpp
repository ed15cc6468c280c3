// The arrow keys drive the robot. Whatever could hide the release of a key lets go of all of them,
// so that the robot never walks on by itself.

#include "player/main/mainwnd.h"

#include <algorithm>

namespace {

/// In the order of `KEYBOARD_DRIVE::Direction`.
constexpr WPARAM kArrows[] = {VK_UP, VK_DOWN, VK_LEFT, VK_RIGHT};
constexpr CONTROLPANEL1::Direction kWalks[] = {
    CONTROLPANEL1::kForward,   CONTROLPANEL1::kBack,        CONTROLPANEL1::kTurnLeft,
    CONTROLPANEL1::kTurnRight, CONTROLPANEL1::kForwardLeft, CONTROLPANEL1::kForwardRight,
    CONTROLPANEL1::kStop};
constexpr NECKPANEL1::HeadStep kHeadSteps[] = {NECKPANEL1::kHeadUp, NECKPANEL1::kHeadDown,
                                               NECKPANEL1::kHeadLeft, NECKPANEL1::kHeadRight};

} // namespace

void MAINWND::OnKeyHook(const MSG& message) {
    const auto arrow = std::ranges::find(kArrows, message.wParam);
    const bool isPress = message.message == WM_KEYDOWN && !(message.lParam & kKeyWasDown);
    const bool isRelease = message.message == WM_KEYUP || message.message == WM_SYSKEYUP;
    if (arrow == std::end(kArrows) || (!isPress && !isRelease))
        return;
    int walk, head;
    arrows_.SetKey(GetKeyState(VK_SHIFT) < 0, GetKeyState(VK_CONTROL) < 0, int(arrow - kArrows),
                   isPress, &walk, &head);
    UpdateWalkButtons(walk, head);
}

void MAINWND::UpdateWalkButtons(int walk, int headStep) {
    if (walk < std::ssize(kWalks))
        robotView_.PressWalkButton(kWalks[walk]);
    if (headStep < std::ssize(kHeadSteps))
        head().MoveHeadStep(kHeadSteps[headStep]);
}

void MAINWND::OnActivateApp() {
    isAppActive_ = GetWParam() != 0;
    UpdateKeyboardDrive();
}

void MAINWND::OnRobotInputFocus(bool isFocused) {
    panelHasArrows_ = isFocused;
    UpdateKeyboardDrive();
}

void MAINWND::ListFocusChanged(bool isFocused) {
    albumHasArrows_ = isFocused;
    UpdateKeyboardDrive();
}

void MAINWND::UpdateKeyboardDrive() {
    enableKeyboardDrive(isRemote_ && isAppActive_ && !albumHasArrows_ && !panelHasArrows_ &&
                        viewButtons_[kViewRobot].GetCheck() && IsEnabled() && !isClosing());
}

void MAINWND::enableKeyboardDrive(bool enable) {
    int walk, head;
    arrows_.SetEnabled(enable, &walk, &head);
    UpdateWalkButtons(walk, head);
}

void MAINWND::letGoOfKeys() {
    enableKeyboardDrive(false);
    UpdateKeyboardDrive();
}
