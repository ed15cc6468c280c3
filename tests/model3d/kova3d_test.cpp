#include "model3d/kova3d.h"

#include <gtest/gtest.h>
#include <sys/stat.h>

#include <set>

#include "platform/core/clock.h"
#include "platform/files/files.h"
#include "platform/media/jpeg.h"
#include "tests/model3d/shipped.h"
#include "ui/core/wndctrl1.h"

namespace {

using Picture = std::vector<uint32_t>;
constexpr uint32_t kGrid = 0x00FF00;

class View : public testing::Test {
protected:
    void SetUp() override {
        platform::setClock(&clock);
        host.RegisterClass(nullptr, u"Host3D");
        host.Create(0, WS_POPUP | WS_VISIBLE, 0, 0, kPanel.cx, kPanel.cy, nullptr, 0);
        ASSERT_EQ(create(model, modelFolder()), 0);
        model.HomePosition();
        model.RotateCamera(-14, -45);
        model.MoveCamera(-0.05f, -0.14f);
        model.ZoomCamera(-0.56f);
        model.Show(true);
    }
    void TearDown() override { platform::setClock(nullptr); }

    int create(CKOVA3D& view, const std::string& folder) {
        return view.Create3D(1, folder.c_str(), host.GetHwnd(), {0, 0, kPanel.cx, kPanel.cy}, 0,
                             kGrid);
    }
    void pass(int milliseconds) {
        clock.advance(milliseconds);
        platform::pumpWaiting();
    }
    Picture picture() {
        model.Show(true);
        pass(0);
        return pixelsOf(GrabWindow(host.GetHwnd()));
    }
    /// In how many pixels that channel outshines the others: 16 red, 8 green, 0 blue.
    long pixelsIn(int shift) {
        return std::ranges::count_if(picture(), [=](uint32_t pixel) {
            return (pixel >> shift & 0xFF) > 90 && !(pixel & ~(0xFFu << shift) & 0xE0E0E0);
        });
    }

    platform::ManualClock clock;
    XS_WNDCTRL_wndctrl1 host;
    CKOVA3D model;
};

} // namespace

TEST_F(View, WithoutAModelItKeepsValuesAndRefusesTheRest) {
    CKOVA3D empty;
    EXPECT_EQ(create(empty, "/nowhere"), -1);
    EXPECT_EQ(empty.Create3D(1, modelFolder().c_str(), 0x7FFF1234, {0, 0, 9, 9}, 0, 0), -4);
    EXPECT_EQ(GetChildWindows(host.GetHwnd()).size(), 1u);
    EXPECT_EQ(empty.RotateBody(1, 2, 3, true), -7);
    EXPECT_EQ(empty.StopAnimation(), -5);
    EXPECT_EQ(empty.SetColor(1106, 1, true), -5);
    EXPECT_EQ(empty.CreateDrawText2DSurface(10, 10), 0);
    empty.Set3DPosture(-1);
    empty.ShowCopyModel(-1, true, true);
    empty.SetLocalRotation(540, -190, INFINITY, true);
    float x = 0, y = 0, z = 1;
    CKOVA3D(empty).GetLocalRotation(&x, &y, &z);
    EXPECT_EQ((std::array{x, y, z}), (std::array{180.f, 170.f, 0.f}));
}

TEST_F(View, CopiesColoursAndTextsShowAndGo) {
    const Picture first = picture();
    CKOVA3D(model).SetCopyModelTransfer(9, -0.2f, 0, 0.2f, false); // the view outlives this one
    model.ShowCopyModel(10, true, true);
    EXPECT_EQ(picture(), first);
    model.ShowCopyModel(9, true, true);
    EXPECT_NE(picture(), first);
    model.ShowCopyModel(9, false, true);

    EXPECT_EQ(model.SetColor(1102, RGB(255, 0, 0), true), -7);
    EXPECT_EQ(pixelsIn(16), 0);
    EXPECT_EQ(model.SetColor(1106, RGB(255, 0, 0), true), 0);
    EXPECT_EQ(model.GetColor(1106), RGB(255, 0, 0));
    EXPECT_GT(pixelsIn(16), 4);

    ASSERT_EQ(model.CreateDrawText2DSurface(100, 30), 1);
    model.SetDrawText2DBackColor(RGB(0, 0, 255));
    model.SetDrawText2DDrawArea(0, 0, 128, 32); // the whole texture
    model.ShowDrawText2D(true);
    EXPECT_NEAR(double(pixelsIn(0)), 100 * 30, 140);
    const long eye = pixelsIn(16);
    model.SetDrawText2DString("MMM");
    model.SetDrawText2DBackTransparent(true);
    EXPECT_EQ(pixelsIn(0), 0);
    EXPECT_GT(pixelsIn(16), eye + 100);
    model.ShowDrawText2D(false);

    ASSERT_EQ(model.CreateDrawText3DSurface(100, 30), 1);
    model.SetDrawText3DBackColor(RGB(0, 0, 255));
    model.SetDrawText3DBasePoint(0, 0.2f, 0.3f);
    model.SetDrawText3DDrawArea(0.1f, 0.05f, 0.2f, 0.1f);
    model.ShowDrawText3D(true);
    EXPECT_GT(pixelsIn(0), 300);
}

TEST_F(View, TheFloorMovesWhileItWalksAndNeverEnds) {
    const Picture first = picture();
    const long grid = pixelsIn(8);
    model.RotateKOVAAnimation(90, true); // the grid is square
    EXPECT_NEAR(double(pixelsIn(8)), double(grid), 5);
    model.RotateKOVAAnimation(30, true);
    EXPECT_NE(picture(), first);

    model.MoveKOVAAnimation(true, 4);
    model.PlayAnimation(-1, 1, 0);
    for (int second = 0; second < 600; ++second)
        pass(1000);
    EXPECT_GT(pixelsIn(8), grid * 3 / 4);
    model.Set3DPosture(1);
    model.DrawTrack(1);
    model.DrawTrack(0);
    EXPECT_GT(pixelsIn(0), 10) << "its track";
    model.SetFloorTexture(1);
    const Picture walking = picture();
    EXPECT_NE(walking.back(), 0u) << "a floor under its feet";
    pass(500);
    EXPECT_NE(picture(), walking);

    model.MoveKOVAAnimation(false, 0);
    model.PlayAnimation(0, 1, 4000);
    const Picture standing = picture();
    pass(5000);
    pass(5000);
    EXPECT_EQ(picture(), standing);
    model.DeleteFloorTexture();
    model.ClearTrack(1);
    EXPECT_EQ(picture(), first);
}

TEST_F(View, WhatIsNoPictureCountsAsNoTexture) {
    const Picture plain = picture();
    const std::string pipe = platform::dataFolder() + "pipe.bmp";
    ASSERT_EQ(mkfifo(pipe.c_str(), 0600), 0);
    const std::string deep =
        platform::dataFolder() + std::string(200, 'a') + "/" + std::string(200, 'b');
    ASSERT_TRUE(platform::createFolders(deep) &&
                platform::copyFile(modelFolder() + "Background.bmp", deep + "/庭.bmp"));
    for (const std::string& path :
         {pipe, deep, deep + "/none.bmp", modelFolder() + model3d::kJointFile}) {
        model.SetBackTexture((deep + "/庭.bmp").c_str());
        EXPECT_NE(picture(), plain);
        model.SetBackTexture(path.c_str());
        model.SetFloorTexture(path.c_str());
        EXPECT_EQ(picture(), plain) << path;
    }
}

TEST(Illustrations, AreTwentyDifferentPicturesOfTheDiarysSize) {
    std::set<std::string> all;
    for (int i = 0; i < 20; ++i) {
        const auto jpeg =
            platform::readFile(platform::shippedFolder() + "system/pose_illust/illust_" +
                               std::to_string(i) + ".jpg")
                .value();
        const auto info =
            platform::readJpegInfo({reinterpret_cast<const uint8_t*>(jpeg.data()), jpeg.size()});
        EXPECT_TRUE(info && info->width == 212 && info->height == 165) << i;
        EXPECT_TRUE(all.insert(jpeg).second) << i;
    }
}
