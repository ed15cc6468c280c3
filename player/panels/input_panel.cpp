#include "player/panels/input_panel.h"

namespace {
constexpr COLORREF kGround = RGB(250, 250, 250);
}

InputPanel::InputPanel(ui::Control& box, int focusCode, int blurCode) : box_(box) {
    AddCallback(WM_ERASEBKGND, &InputPanel::onErase);
    AddCallback(WM_SHOWWINDOW, &InputPanel::onShow);
    AddCommandCallback(kBoxId, focusCode, &InputPanel::onFocus);
    AddCommandCallback(kBoxId, blurCode, &InputPanel::onBlur);
}

void InputPanel::init(const char16_t* togglePicture, int faceText, InputFocusListener* owner) {
    toggle_.LoadSkin(togglePicture, KOVACOMMONCTRLMANAGER1::BUTTON::Sheet::TwoColumnsShaped);
    font_.SetFaceName(GetMessageText(faceText));
    owner_ = owner;
}

RECT InputPanel::boxPlace() const {
    SIZE size;
    GetClientSize(&size);
    return {3, 3, size.cx - 38, size.cy - 3};
}

void InputPanel::createToggle(int tipText) {
    box_.SetFont(font_);
    SIZE size;
    GetClientSize(&size);
    toggle_.Create(this, ImageButtonKind::Toggle, GetMessageText(tipText), size.cx - 32,
                   size.cy - 33, kToggleId);
}

void InputPanel::onErase() {
    RECT all;
    GetClientRect(&all);
    reinterpret_cast<HDC>(GetWParam())->fillRect(all, kGround);
    SetResult(1);
}

void InputPanel::onShow() {
    if (!GetWParam() && box_.HasFocus())
        SetFocus();
}
