#include "ui/skin/xycontrolwnd1.h"

#include "platform/text/unicode.h"

#include <algorithm>
#include <cmath>

namespace XYCONTROLWND1 {

XS_XYCONTROLWND::XS_XYCONTROLWND() {
    AddCallback(WM_LBUTTONDBLCLK, &XS_XYCONTROLWND::center);
}

void XS_XYCONTROLWND::RegisterClass(HINSTANCE instance, INTERFACECTRL* owner, COLORREF horizontal,
                                    COLORREF vertical, const RECT& margins) {
    owner_ = owner;
    horizontal_ = horizontal;
    vertical_ = vertical;
    margins_ = margins;
    ui::Widget::RegisterClass(instance, u"XYControlWnd1", 0, 0, IDC_ARROW, nullptr, 0, true);
}

void XS_XYCONTROLWND::setImage(ui::Image (&images)[4], int state, IMAGEREF image) {
    if (state < 0 || state > 3)
        return;
    images[state] = ui::Image(image);
    refresh();
}

bool XS_XYCONTROLWND::Create(uint32_t exStyle, uint32_t style, int x, int y,
                             const WndParent& parent, int controlId) {
    return createSized(bases_[0].size(), exStyle, style, x, y, parent, controlId);
}

void XS_XYCONTROLWND::GetPosition(double* x, double* y) const {
    *x = x_;
    *y = y_;
}

bool XS_XYCONTROLWND::SetPosition(double x, double y, double minimumX, double minimumY,
                                  bool redraw) {
    x = std::clamp(x, -1.0, 1.0);
    y = std::clamp(y, -1.0, 1.0);
    if (isHeld() || (std::abs(x - x_) < minimumX && std::abs(y - y_) < minimumY))
        return false;
    x_ = x;
    y_ = y;
    if (redraw)
        refresh();
    return true;
}

RECT XS_XYCONTROLWND::area() const {
    SIZE size;
    GetClientSize(&size);
    const SIZE knob = knobs_[0].size();
    return {margins_.left + knob.cx / 2, margins_.top + knob.cy / 2,
            size.cx - margins_.right - knob.cx / 2, size.cy - margins_.bottom - knob.cy / 2};
}

void XS_XYCONTROLWND::paint(XS_VIDEO_video3& surface) {
    SIZE size;
    GetClientSize(&size);
    const RECT inside = area();
    const int x = inside.left + static_cast<int>(std::lround((x_ + 1) / 2 * inside.width()));
    const int y = inside.top + static_cast<int>(std::lround((1 - y_) / 2 * inside.height()));
    const int state = isHeld() ? Held : row();
    surface.DrawImage((bases_[state].empty() ? bases_[0] : bases_[state]).ref(), 0, 0);
    surface.DrawLine(margins_.left, y, size.cx - margins_.right, y, PENOBJ(horizontal_));
    surface.DrawLine(x, margins_.top, x, size.cy - margins_.bottom, PENOBJ(vertical_));
    surface.DrawImage((knobs_[state].empty() ? knobs_[0] : knobs_[state]).ref(), x, y,
                      Anchor::Center);
}

platform::Accessible XS_XYCONTROLWND::describe() const {
    const auto percent = [](double part) { return std::to_string(std::lround(part * 100)) + " %"; };
    return {.role = Role::Slider, .text = platform::toWide(percent(x_) + ", " + percent(y_))};
}

void XS_XYCONTROLWND::pressed(POINT point) {
    if (owner_)
        owner_->OnPadDragBegin(GetControlId(), x_, y_);
    dragged(point);
}

void XS_XYCONTROLWND::dragged(POINT point) {
    const RECT inside = area();
    const double x =
        std::clamp(2.0 * (point.x - inside.left) / std::max(inside.width(), 1) - 1, -1.0, 1.0);
    const double y =
        std::clamp(1 - 2.0 * (point.y - inside.top) / std::max(inside.height(), 1), -1.0, 1.0);
    if (x == x_ && y == y_)
        return;
    x_ = x;
    y_ = y;
    refresh();
    if (owner_)
        owner_->OnPadDrag(GetControlId(), x_, y_);
}

void XS_XYCONTROLWND::released(bool) {
    if (owner_)
        owner_->OnPadDragEnd(GetControlId(), x_, y_);
}

void XS_XYCONTROLWND::center() {
    x_ = y_ = 0;
    refresh();
    if (owner_)
        owner_->OnPadCenter(GetControlId(), 0, 0);
}

} // namespace XYCONTROLWND1
