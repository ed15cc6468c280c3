#include "ui/skin/imagewnd2.h"

namespace IMAGEWND2 {

void XS_IMAGEWND::RegisterClass(HINSTANCE instance) {
    ui::Widget::RegisterClass(instance, u"ImageWnd2");
}

void XS_IMAGEWND::SetImage(IMAGEREF image, bool redraw) {
    change(image_, ui::Image(image), redraw);
}
void XS_IMAGEWND::SetImageMode(int mode, bool redraw) {
    change(mode_, mode, redraw);
}
void XS_IMAGEWND::SetCaption(const char16_t* text, bool redraw) {
    change(caption_, WSTRING(text), redraw);
}
void XS_IMAGEWND::SetTextColor(COLORREF color, bool redraw) {
    change(text_.textColor, color, redraw);
}
void XS_IMAGEWND::SetOutlineColor(COLORREF color, bool redraw) {
    change(outline_.textColor, color, redraw);
}
void XS_IMAGEWND::SetOutlined(bool outlined, bool redraw) {
    change(isOutlined_, outlined, redraw);
}

void XS_IMAGEWND::paint(XS_VIDEO_video3& surface) {
    SIZE size;
    GetClientSize(&size);
    if (mode_ == Fit)
        surface.DrawImageFit(image_.ref(), 0, 0, size.cx, size.cy);
    else if (mode_ == Stretch)
        surface.StretchImage(image_.ref(), 0, 0, size.cx, size.cy);
    else
        surface.DrawImage(image_.ref(), size.cx / 2, size.cy / 2, Anchor::Center);

    const POINT middle{size.cx / 2, (size.cy - text_.font.GetHeight()) / 2};
    if (isOutlined_)
        surface.DrawOutlinedText(middle, caption_, outline_, text_, TextAlign::Center);
    else
        surface.DrawText(middle.x, middle.y, caption_, text_, TextAlign::Center);
}

} // namespace IMAGEWND2
