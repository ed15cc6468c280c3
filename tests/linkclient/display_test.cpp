#include "linkclient/camera_screen.h"

#include <gtest/gtest.h>

#include "linkclient/window_display.h"
#include "platform/media/jpeg.h"
#include "platform/window/window.h"

TEST(CameraScreen, FillsThePlaceOfTheFrameWithThePicture) {
    WindowDisplay display;
    setLumexDisplay(&display);
    RegisterClass({.name = u"Paint", .proc = DefWindowProc});
    const HWND paint = CreateWindowEx(0, u"Paint", u"", WS_POPUP | WS_VISIBLE, 50, 50, 200, 100, 0,
                                      0, nullptr, nullptr);
    const HWND frame =
        CreateWindowEx(0, u"Paint", u"", WS_CHILD, 100, 0, 100, 100, paint, 0, nullptr, nullptr);
    UpdateWindow(paint);
    std::vector<uint8_t> red(64 * 64 * 3);
    for (size_t i = 0; i < red.size(); i += 3)
        red[i] = 255;
    CameraScreen screen;
    screen.attach(frame, paint);
    screen.onPicture(platform::encodeJpeg(red, 64, 64, 95));
    screen.onPicture(std::vector<uint8_t>(100, 1)); // counts, shows nothing
    screen.tick();
    EXPECT_EQ(screen.picturesPerSecond(), 2);

    const platform::Raster shown = GrabWindow(paint);
    const auto isRed = [&](int x, int y) {
        const uint32_t pixel = shown.row(y)[x];
        return (pixel >> 16 & 255) > 200 && (pixel & 255) < 60;
    };
    EXPECT_TRUE(isRed(105, 5));
    EXPECT_TRUE(isRed(195, 95));
    EXPECT_FALSE(isRed(90, 50));
    setLumexDisplay(nullptr);
    DestroyWindow(paint);
}
