#include "ui/skin/wndtype1base2.h"

#include <cstdlib>

XS_VIDEOWND_wndtype1base2::XS_VIDEOWND_wndtype1base2() {
    using Self = XS_VIDEOWND_wndtype1base2;
    AddCallback(WM_CREATE, &Self::fitSurface);
    AddCallback(WM_SIZE, &Self::fitSurface);
    AddCallback(WM_PAINT, &Self::onPaint);
    AddCallback(WM_ERASEBKGND, &Self::onErase);
}

void XS_VIDEOWND_wndtype1base2::fitSurface() {
    SIZE size;
    GetClientSize(&size);
    surface_->Create(nullptr, GetHwnd(), size.cx, size.cy, kind_);
}

void XS_VIDEOWND_wndtype1base2::setSurfaceKind(XS_VIDEO_video3::Kind kind) {
    kind_ = kind;
    if (IsCreated())
        fitSurface();
}

void XS_VIDEOWND_wndtype1base2::Draw(HDC target) {
    target->drawRaster(0, 0, surface_->pixels());
}

void XS_VIDEOWND_wndtype1base2::RedrawClipped(const REGIONOBJ& region) {
    if (IsCreated())
        ShowRaster(GetHwnd(), surface_->pixels(), &region);
}

void XS_VIDEOWND_wndtype1base2::Redraw() {
    if (IsCreated() && IsWindowVisible(GetHwnd()))
        ShowRaster(GetHwnd(), surface_->pixels());
}

void XS_VIDEOWND_wndtype1base2::onPaint() {
    const REGIONOBJ invalid = GetUpdateRgn(GetHwnd());
    ValidateRect(GetHwnd(), nullptr);
    RedrawClipped(invalid);
}

XS_IMAGEBASE_wndtype1base2::XS_IMAGEBASE_wndtype1base2() {
    AddCallback(WM_CREATE, &XS_IMAGEBASE_wndtype1base2::applyShape);
}

bool XS_IMAGEBASE_wndtype1base2::Create(uint32_t exStyle, uint32_t style, int x, int y,
                                        const WndParent& parent, int controlId) {
    return createWithPicture(exStyle, u"", style, x, y, parent, controlId);
}

bool XS_IMAGEBASE_wndtype1base2::createWithPicture(uint32_t exStyle, const char16_t* title,
                                                   uint32_t style, int x, int y,
                                                   const WndParent& parent, int controlId) {
    // On the desktop only a layered window lets its edges blend with what lies below.
    if (!(style & WS_CHILD) && !image_.raster().opaque())
        exStyle |= WS_EX_LAYERED;
    const SIZE size = image_.size();
    return Create(exStyle, title, style, x, y, size.cx, size.cy, parent, 0, controlId);
}

void XS_IMAGEBASE_wndtype1base2::SetImageOnly(IMAGEREF image) {
    image_ = ui::Image(image);
    setSurfaceKind(image_.raster().opaque() ? XS_VIDEO_video3::Kind::Opaque
                                            : XS_VIDEO_video3::Kind::Alpha);
}

void XS_IMAGEBASE_wndtype1base2::SetImageWithRegion(IMAGEREF image, bool useRegion) {
    SetImageOnly(image);
    useRegion_ = useRegion;
    if (!IsCreated())
        return;
    const SIZE size = image_.size();
    applyShape();
    SetWindowPos(0, 0, 0, size.cx, size.cy, SWP_NOMOVE | SWP_NOZORDER | SWP_NOACTIVATE);
}

void XS_IMAGEBASE_wndtype1base2::applyShape() {
    const REGIONOBJ shape = useRegion_ ? image_.shape() : REGIONOBJ();
    SetWindowRgn(GetHwnd(), shape.empty() ? nullptr : &shape);
}

void XS_IMAGEBASE_wndtype1base2::DrawBackground() {
    GetSurface().Erase();
    GetSurface().DrawImage(image_.ref(), 0, 0);
}

XS_MAINVIDEOWND_wndtype1base2::XS_MAINVIDEOWND_wndtype1base2() {
    using Self = XS_MAINVIDEOWND_wndtype1base2;
    AddCallback(WM_CREATE, &Self::onCreate);
    AddCallback(WM_DESTROY, &Self::onDestroy);
    AddCallback(WM_LBUTTONDOWN, &Self::beginMove);
    AddCallback(WM_MOUSEMOVE, &Self::move);
    AddCallback(WM_LBUTTONUP, &Self::endMove);
    AddCallback(WM_CAPTURECHANGED, &Self::endMove);
}

bool XS_MAINVIDEOWND_wndtype1base2::CreateMain(uint32_t exStyle, const char16_t* title,
                                               uint32_t style) {
    const SIZE size = ui::Image(GetImage()).size();
    const RECT area = GetWorkArea(GetCursorPos());
    return createWithPicture(exStyle, title, style, area.left + (area.width() - size.cx) / 2,
                             area.top + (area.height() - size.cy) / 2, {}, 0);
}

void XS_MAINVIDEOWND_wndtype1base2::beginMove() {
    RECT place;
    GetWindowRect(&place);
    const POINT pointer = GetCursorPos();
    grip_ = {pointer.x - place.left, pointer.y - place.top};
    isMoving_ = true;
    BeginCapture();
}

/// The desktop takes over only what has proved to be a drag. A click may be over before it has the
/// pointer, and some desktops then go on moving the window until the next one.
void XS_MAINVIDEOWND_wndtype1base2::move() {
    constexpr int kTremble = 3; // pixels
    if (!isMoving_)
        return;
    RECT place;
    GetWindowRect(&place);
    const POINT pointer = GetCursorPos();
    const POINT wanted = {pointer.x - grip_.x, pointer.y - grip_.y};
    if (std::abs(wanted.x - place.left) <= kTremble && std::abs(wanted.y - place.top) <= kTremble)
        return;
    if (BeginDesktopMove(GetHwnd()))
        return endMove();
    SetWindowPos(0, wanted.x, wanted.y, 0, 0, SWP_NOSIZE | SWP_NOZORDER | SWP_NOACTIVATE);
}

void XS_MAINVIDEOWND_wndtype1base2::endMove() {
    if (!isMoving_)
        return;
    isMoving_ = false;
    EndCapture();
}
