#include "linkclient/window_display.h"

#include "platform/text/unicode.h"
#include "platform/window/dialogs.h"
#include "platform/window/window.h"

void WindowDisplay::showError(const char* text) {
    LumexDisplay::showError(text);
    MessageBox(0, platform::toWide(text).c_str(), u"LUMEXClient", MB_ICONERROR | MB_TOPMOST);
}

void WindowDisplay::drawPicture(HWND frame, HWND paint, std::span<const uint8_t> pixels, int width,
                                int height) {
    RECT to;
    if (!IsWindow(paint) || !GetWindowRect(frame, &to))
        return;
    POINT start{to.left, to.top};
    ScreenToClient(paint, &start);
    if (picture_.width() != width || picture_.height() != height)
        picture_ = platform::Raster(width, height, platform::Raster::Kind::Opaque);
    const uint8_t* from = pixels.data();
    for (int y = 0; y < height; ++y)
        for (int x = 0; x < width; ++x, from += 3)
            picture_.row(y)[x] =
                0xFF000000 | uint32_t(from[0]) << 16 | uint32_t(from[1]) << 8 | from[2];
    const HDC context = GetDC(paint);
    if (!context)
        return;
    context->drawRaster({start.x, start.y, start.x + to.width(), start.y + to.height()}, picture_,
                        {0, 0, width, height});
    ReleaseDC(paint, context);
}

LumexDisplay* CreateLumexDisplay() {
    return new WindowDisplay;
}
