#include "ui/window/versionimagedlg2.h"

#include <algorithm>

namespace VERSIONIMAGEDLG2 {
namespace {
constexpr int kFadeTimer = 1, kFadeMs = 60;
constexpr int kCloseButton = 0x7FF0; // derived dialogs number their controls from 100
constexpr SIZE kPlainSize{320, 160}; // without a picture
} // namespace

XS_VERSIONIMAGEDLG::XS_VERSIONIMAGEDLG() {
    AddCallback(WM_INITDIALOG, &XS_VERSIONIMAGEDLG::onInit);
    AddCallback(WM_TIMER, &XS_VERSIONIMAGEDLG::onTimer);
    AddCallback(WM_PAINT, &XS_VERSIONIMAGEDLG::onPaint);
    AddCommandCallback(kCloseButton, kButtonChecked, &XS_VERSIONIMAGEDLG::onCloseButton);
    AddCommandCallback(IDCANCEL, 0, &XS_VERSIONIMAGEDLG::onEscape);
    AddCommandCallback(IDOK, 0, &XS_VERSIONIMAGEDLG::onEnter);
}

void XS_VERSIONIMAGEDLG::SetBackImage(IMAGEREF image) {
    back_ = ui::Image(image);
    Invalidate(nullptr, false);
}

void XS_VERSIONIMAGEDLG::SetCloseButtonImage(int state, IMAGEREF image) {
    closeButton_.SetStateImage(0, state, image, true);
}

void XS_VERSIONIMAGEDLG::SetCloseButtonPicture(IMAGEREF sheet) {
    closeButton_.SetImageSheet(sheet, true);
}

void XS_VERSIONIMAGEDLG::SetCloseButtonPosition(const POINT& position) {
    closePosition_ = position;
    closeButton_.SetWindowPos(0, position.x, position.y, 0, 0, SWP_NOSIZE | SWP_NOZORDER);
}

void XS_VERSIONIMAGEDLG::ShowCloseButton(bool show) {
    hasCloseButton_ = show;
    closeButton_.Show(show);
}

void XS_VERSIONIMAGEDLG::SetFadeSteps(int steps) {
    fadeSteps_ = std::max(steps, 1);
}

bool XS_VERSIONIMAGEDLG::DoModal(HINSTANCE instance, const WndParent& owner) {
    if (IsCreated())
        return false;
    setCreation(instance, 0);
    const SIZE size = back_.empty() ? kPlainSize : back_.size();
    const uint32_t exStyle = WS_EX_LAYERED | (isQuiet_ ? WS_EX_NOACTIVATE : 0);
    const auto result =
        DialogBoxPlain(instance, exStyle, size.cx, size.cy, owner.handle(), dialogProc, self());
    unbind();
    return result == 1;
}

void XS_VERSIONIMAGEDLG::onInit() {
    const REGIONOBJ shape = back_.shape();
    if (!shape.empty())
        SetWindowRgn(GetHwnd(), &shape);
    closeButton_.RegisterClass(GetInstance(), ImageButtonKind::Push);
    closeButton_.Create(0, WS_CHILD | (hasCloseButton_ ? WS_VISIBLE : 0u), closePosition_.x,
                        closePosition_.y, this, kCloseButton);
    fadeStep_ = 0;
    SetLayeredAlpha(GetHwnd(), 0);
    SetTimer(GetHwnd(), kFadeTimer, kFadeMs);
}

void XS_VERSIONIMAGEDLG::onTimer() {
    if (GetWParam() != kFadeTimer || fadeStep_ >= fadeSteps_)
        return;
    ++fadeStep_;
    SetLayeredAlpha(GetHwnd(), static_cast<uint8_t>(255 * fadeStep_ / fadeSteps_));
    if (fadeStep_ < fadeSteps_)
        return;
    KillTimer(GetHwnd(), kFadeTimer);
    OnOpened();
}

void XS_VERSIONIMAGEDLG::onPaint() {
    ValidateRect(GetHwnd(), nullptr);
    ShowRaster(GetHwnd(), back_.raster());
}

void XS_VERSIONIMAGEDLG::onCloseButton() {
    if (CanClose() && closesOnClick_)
        Close(false);
}

void XS_VERSIONIMAGEDLG::onEscape() {
    if (hasCloseButton_ && closesOnClick_ && CanClose())
        Close(false);
}

/// Closes, as Esc does, a dialog that has nothing else to operate.
void XS_VERSIONIMAGEDLG::onEnter() {
    if (!hasOtherControls())
        onEscape();
}

bool XS_VERSIONIMAGEDLG::hasOtherControls() const {
    return std::ranges::any_of(GetChildWindows(GetHwnd()), [this](HWND child) {
        const auto* object = FromHandle(child);
        const LRESULT keys = SendMessage(child, WM_GETDLGCODE, 0, 0);
        return object != &closeButton_ && IsWindowVisible(child) &&
               (dynamic_cast<const ui::ImageButton*>(object) || (keys && keys != DLGC_STATIC));
    });
}

} // namespace VERSIONIMAGEDLG2
