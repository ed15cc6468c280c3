#include "ui/skin/imagevaluesimplewnd2.h"

#include <algorithm>
#include <cmath>

namespace IMAGEVALUESIMPLEWND2 {

void XS_IMAGEVALUEWND::Register(HINSTANCE instance, std::optional<ValueRange> range) {
    range_ = range;
    RegisterClass(instance, u"ImageValueWnd2");
}

void XS_IMAGEVALUEWND::SetPartImage(int part, IMAGEREF image) {
    if (part < Base || part > ActiveCursor)
        return;
    parts_[part] = ui::Image(image);
    refresh();
}

bool XS_IMAGEVALUEWND::CreateWnd(uint32_t exStyle, uint32_t style, int x, int y,
                                 const WndParent& parent, int controlId) {
    return createSized(parts_[Base].size(), exStyle, style, x, y, parent, controlId);
}

bool XS_IMAGEVALUEWND::SetValue(double value, bool redraw) {
    if (isHeld())
        return false;
    value_ = std::clamp(value, 0.0, 1.0);
    if (redraw && value_ != shown_)
        refresh();
    return true;
}

ValueRange XS_IMAGEVALUEWND::range() const {
    const int half = parts_[Cursor].size().cx / 2;
    return range_.value_or(ValueRange{half, half});
}

void XS_IMAGEVALUEWND::paint(XS_VIDEO_video3& surface) {
    SIZE size;
    GetClientSize(&size);
    const ValueRange ends = range();
    const int x =
        ends.left +
        static_cast<int>(std::lround(value_ * std::max(size.cx - ends.left - ends.right, 0)));
    shown_ = value_;
    const bool isActive = isHeld() && !parts_[ActiveCursor].empty();
    surface.DrawImage(parts_[Base].ref(), 0, 0);
    surface.DrawImage(parts_[isActive ? ActiveCursor : Cursor].ref(), x, size.cy / 2,
                      Anchor::Center);
}

void XS_IMAGEVALUEWND::dragged(POINT point) {
    SIZE size;
    GetClientSize(&size);
    const ValueRange ends = range();
    const int length = std::max(size.cx - ends.left - ends.right, 1);
    const double value = std::clamp(double(point.x - ends.left) / length, 0.0, 1.0);
    if (value == value_)
        return;
    value_ = value;
    refresh();
    NotifyParent(kSliderDragged);
}

} // namespace IMAGEVALUESIMPLEWND2
