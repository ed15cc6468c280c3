// The skin on a screen with a scale, which CTest sets (QT_SCALE_FACTOR).
#include "platform/files/paths.h"
#include "platform/modules/resource_module.h"
#include "ui/graphics/imageframes.h"
#include "ui/skin/imagebutton.h"
#include "ui/skin/infownd1.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <numeric>

namespace {

/// How far the green of a pixel is from that of its left neighbour, on average over the steepest
/// places, of which there are about as many at each scale for each logical pixel of an edge.
double steepness(const platform::Raster& picture, double scale, int width, int height) {
    std::vector<int> steps;
    const auto green = [&](int x, int y) { return int(picture.row(y)[x] >> 8 & 0xFF); };
    for (int y = 0; y < int(height * scale); ++y)
        for (int x = 1; x < int(width * scale); ++x)
            steps.push_back(std::abs(green(x, y) - green(x - 1, y)));
    std::ranges::sort(steps, std::greater());
    steps.resize(size_t(40 * scale));
    return std::accumulate(steps.begin(), steps.end(), 0.0) / double(steps.size());
}

class Scale : public testing::Test {
protected:
    struct Top : XS_VIDEOWND_wndtype1base2 {
        Top() {
            RegisterClass(nullptr, u"ScaleTop");
            Create(0, u"", WS_POPUP | WS_VISIBLE, 0, 0, 200, 100, {}, 0, 0);
        }
    };

    /// The window at the top left corner against the same drawing at scale 1, both on black.
    void expectSharp(const XS_VIDEO_video3& plain) {
        const double scale = GetWindowScale(top_.GetHwnd());
        ASSERT_GT(scale, 1);
        SIZE size;
        plain.GetSize(&size);
        const double ratio = steepness(GrabWindow(top_.GetHwnd()), scale, size.cx, size.cy) /
                             steepness(plain.pixels(), 1, size.cx, size.cy);
        RecordProperty("ratio", std::to_string(ratio));
        EXPECT_GE(ratio, 0.85);
    }

    Top top_;
};

TEST_F(Scale, ACellOfASheetIsAsSharpAsAtScaleOne) {
    const auto* module = platform::ResourceModule::load(platform::shippedFolder() + "gallery.dll");
    IMAGEFRAMES sheet;
    ASSERT_TRUE(sheet.LoadResource(module, u"PSD", u"TAB1_BUTTON_GALLERY1"));
    XS_IMAGEBUTTON_imagebutton3 button;
    button.Register(nullptr, ImageButtonKind::Push);
    button.SetStateImage(sheet.GetImage(), true);
    ASSERT_TRUE(button.CreateWnd(0, WS_CHILD | WS_VISIBLE, 0, 0, &top_, 1));

    const ui::Image cell = ui::cutCell(sheet.GetImage(), 0, 1, 0, ui::ImageButton::kStates);
    SIZE size;
    button.GetClientSize(&size);
    EXPECT_EQ(size, cell.size()) << "sizes stay logical";
    XS_VIDEO_video3 plain;
    plain.Create(nullptr, 0, size.cx, size.cy);
    plain.DrawImage(cell.ref(), 0, 0);
    expectSharp(plain);
}

TEST_F(Scale, SmallTextIsAsSharpAsAtScaleOne) {
    constexpr char16_t kText[] = u"警報 電池 Battery";
    TEXTCOLOR_graphobj1 form(11);
    form.SetTextColor(RGB(255, 255, 255));
    INFOWND1::XS_INFOWND line;
    line.Register(nullptr, form.textColor, 11, nullptr);
    line.CreateWnd(0, WS_CHILD | WS_VISIBLE, 0, 0, 120, 16, &top_, 1);
    line.SetText(kText, form.textColor);
    XS_VIDEO_video3 plain;
    plain.Create(nullptr, 0, 120, 16);
    plain.DrawText(0, 2, kText, form);
    expectSharp(plain);
}

TEST_F(Scale, WhatIsReadFromASurfaceHasScaleOne) {
    XS_VIDEO_video3& surface = top_.GetSurface();
    surface.FillRect({100, 50, 200, 100}, BRUSHOBJ(RGB(200, 0, 0)));
    const ui::Image taken = ui::Image::adopt(surface.CaptureImage(nullptr));
    ASSERT_EQ(taken.size(), (SIZE{200, 100}));
    const auto red = [&](int x, int y) { return GetImageBits(taken.ref())[(y * 200 + x) * 4]; };
    EXPECT_EQ(std::pair(int(red(98, 48)), int(red(101, 51))), std::pair(0, 200));
}

} // namespace
