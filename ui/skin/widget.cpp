#include "ui/skin/widget.h"

#include "platform/window/controls.h"

#include <utility>

namespace ui {

Widget::Widget() {
    setSurfaceKind(XS_VIDEO_video3::Kind::Alpha);
    AddCallback(WM_CREATE, &Widget::onCreate);
    AddCallback(WM_SIZE, &Widget::refresh);
    AddCallback(WM_LBUTTONDOWN, &Widget::onDown);
    AddCallback(WM_MOUSEMOVE, &Widget::onMove);
    AddCallback(WM_LBUTTONUP, &Widget::onUp);
    AddCallback(WM_MOUSELEAVE, &Widget::onLeave);
    AddCallback(WM_CAPTURECHANGED, &Widget::onCaptureLost);
    AddCallback(WM_CANCELMODE, &Widget::onCaptureLost);
    AddCallback(WM_ENABLE, &Widget::onEnable);
}

Widget::Row Widget::row() const {
    if (IsCreated() && !IsEnabled())
        return Disabled;
    return isHeld_ && isOver_ ? Held : isOver_ || isHeld_ ? Over : Normal;
}

void Widget::refresh() {
    if (!IsCreated())
        return;
    GetSurface().Erase();
    paint(GetSurface());
    SetAccessible(GetHwnd(), describe());
    XS_VIDEOWND_wndtype1base2::Redraw(); // a widget's own version may paint first
}

void Widget::setToolTip(const char16_t* text) {
    toolTip_ = text ? text : u"";
    if (IsCreated())
        SetToolTip(GetHwnd(), toolTip_.c_str());
}

void Widget::onCreate() {
    isOver_ = isHeld_ = false;
    if (!toolTip_.empty())
        SetToolTip(GetHwnd(), toolTip_.c_str());
    refresh();
}

POINT Widget::pointer() const {
    return {GET_X_LPARAM(GetLParam()), GET_Y_LPARAM(GetLParam())};
}

bool Widget::isInside(POINT point) const {
    SIZE size;
    GetClientSize(&size);
    return point.x >= 0 && point.y >= 0 && point.x < size.cx && point.y < size.cy;
}

void Widget::onDown() {
    if (isHeld_)
        return;
    isHeld_ = isOver_ = true;
    BeginCapture();
    pressed(pointer());
    refresh();
}

void Widget::onMove() {
    const bool wasOver = std::exchange(isOver_, isInside(pointer()));
    if (isOver_ && !wasOver)
        TrackMouseLeave(GetHwnd());
    if (isHeld_)
        dragged(pointer());
    if (isOver_ != wasOver)
        refresh();
}

void Widget::onUp() {
    if (!std::exchange(isHeld_, false))
        return;
    EndCapture();
    isOver_ = isInside(pointer());
    refresh();
    released(isOver_);
}

void Widget::onLeave() {
    if (!std::exchange(isOver_, false))
        return;
    refresh();
}

void Widget::onCaptureLost() {
    if (!std::exchange(isHeld_, false))
        return;
    refresh();
    released(false);
}

void Widget::onEnable() {
    isOver_ = false;
    if (isHeld_) {
        EndCapture();
        onCaptureLost();
    }
    refresh();
}

} // namespace ui
