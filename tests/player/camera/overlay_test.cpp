// The overlay, the radar's items and the ids of cards, without a robot.
#include <gtest/gtest.h>

#include "base/program.h"
#include "control/robot_activity.h"
#include "platform/core/clock.h"
#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "platform/files/safe_file.h"
#include "player/camera/inforender.h"
#include "player/camera/radar_items.h"
#include "player/camera/subid_table.h"
#include "player/paths/paths.h"
#include "tests/player/camera/pictures.h"

namespace {

using INFORENDER1::INFORENDER;
using namespace robot_activity;

constexpr SIZE kSize = kCameraSizes[0];

class Overlay : public testing::Test {
protected:
    Overlay() {
        platform::setClock(&clock);
        frame.size = kSize;
        frame.pixels.assign(size_t(kSize.cx * kSize.cy * 3), 128);
        overlay.SetStyle(kStyleLarge);
        overlay.SetSize(kSize.cx, kSize.cy);
        overlay.SetFrame(frame);
        for (XS_VIDEO_video3* each : {&plain, &surface})
            each->Create(nullptr, 0, kSize.cx, kSize.cy);
        overlay.Draw(plain);
    }
    ~Overlay() override { platform::setClock(nullptr); }

    /// Round all that differs from the plain picture, after so many steps.
    RECT marks(int steps = 1) {
        for (int i = 0; i < steps; ++i) {
            overlay.SetFrame(frame);
            overlay.Step();
            clock.advance(66);
        }
        overlay.Draw(surface);
        return differences(plain.pixels(), surface.pixels());
    }

    platform::ManualClock clock;
    CameraFrame frame;
    INFORENDER overlay;
    XS_VIDEO_video3 plain, surface;
};

TEST_F(Overlay, EveryStyleHasAllItsPictures) {
    for (int style = 0; style < kStyleCount; ++style)
        for (const ui::Image& picture : OverlaySkin::Get(OverlayStyle(style)).pictures)
            EXPECT_FALSE(picture.empty()) << style;
}

TEST_F(Overlay, ACellOfPinkLiesAtItsPlaceAndTheOptionHidesIt) {
    frame.bitmapSize = {26, 20};
    frame.bitmap.resize(26 * 20);
    frame.bitmap[5 * 26 + 13] = 1;
    EXPECT_EQ(marks(), (RECT{206, 79, 221, 94}));
    overlay.SetOption(false);
    EXPECT_EQ(marks(), RECT{});
}

TEST_F(Overlay, AStillFaceZoomsOnceInTenSeconds) {
    frame.region = {0, 1, {0.1, 0.3}, {0.1, 0.3}};
    std::vector<int> zoomsAt;
    bool wasLarge = false;
    for (int step = 0; step < 200; ++step) {
        const bool isLarge = marks().height() > kSize.cy * 9 / 10;
        if (isLarge && !wasLarge)
            zoomsAt.push_back(step * 66);
        wasLarge = isLarge;
    }
    ASSERT_EQ(zoomsAt.size(), 2u);
    EXPECT_LT(zoomsAt[0], 1100);
    EXPECT_NEAR(zoomsAt[1] - zoomsAt[0], 10'300, 300);
}

TEST_F(Overlay, AFaceThatMovesOrHasNoAreaDoesNotZoomAndALostOneFades) {
    for (const DetectedMark region :
         {DetectedMark{0, 1, {0.2, 0.2}, {0.1, 0.3}}, {1, 1, {0.1, 0.3}, {0.1, 0.3}}}) {
        frame.region = region;
        for (int step = 0; step < 33; ++step)
            ASSERT_LT(marks().height(), kSize.cy / 4);
    }
    frame.region.valid = 0;
    EXPECT_NE(marks(), RECT{});
    EXPECT_EQ(marks(13), RECT{});
}

TEST_F(Overlay, ACardIsMarkedWhileItIsSeen) {
    frame.object = {kTargetPattern, 1, 3, {0.6, 0.8, 0.8, 0.6}, {0.5, 0.5, 0.75, 0.75}};
    const RECT marked = marks(2);
    EXPECT_NEAR(marked.right, 330, 2);
    EXPECT_NEAR(marked.bottom, 238, 2);
    EXPECT_LT(marked.top, 40) << "its label";
    frame.object.kind = kTargetUnshown1;
    EXPECT_EQ(marks(13), RECT{});
}

TEST_F(Overlay, WildReportsDoNoHarm) {
    frame.blocks = {{0.5, 0.5, 7}, {320, -320, -1}};
    frame.object = {99, 1, INT32_MAX, {-320, 320, 320, -320}, {-320, -320, 320, 320}};
    frame.region = {0, 1, {-320, 320}, {-320, 320}};
    frame.bitmapSize = {1000, 1000};
    EXPECT_EQ(marks(12).width(), kSize.cx);
}

TEST_F(Overlay, EachIconGoesItsWayAndEnds) {
    const struct {
        FRAME_NOTICE notice;
        int frames;
        POINT way; ///< the signs of its movement; 2 for either
    } icons[] = {
        {{FRAME_NOTICE::kVoice, 90}, 25, {-1, 2}}, {{FRAME_NOTICE::kVoice, 180}, 25, {1, 2}},
        {{FRAME_NOTICE::kCliff}, 50, {-1, 0}},     {{FRAME_NOTICE::kCollision}, 40, {-1, -1}},
        {{FRAME_NOTICE::kHoldBone}, 20, {0, -1}},  {{FRAME_NOTICE::kReleaseBone}, 20, {0, 1}}};
    const auto sign = [](int change) { return change > 3 ? 1 : change < -3 ? -1 : 0; };
    for (const auto& icon : icons) {
        SCOPED_TRACE(icon.notice.kind);
        overlay.Show(icon.notice);
        const RECT early = marks(8), late = marks(6);
        EXPECT_EQ(sign(late.left - early.left), icon.way.x);
        EXPECT_TRUE(icon.way.y == 2 || sign(late.top - early.top) == icon.way.y);
        EXPECT_EQ(marks(icon.frames - 13), RECT{});
    }
}

TEST_F(Overlay, TheCaptionSlidesInStaysLeavesAndPassesAgain) {
    overlay.SetCaptionKind(kCharging);
    EXPECT_GT(marks(5).left, kSize.cx * 3 / 4);
    const RECT held = marks(20);
    EXPECT_NEAR(held.left + held.right, kSize.cx, 4);
    EXPECT_EQ(marks(65), held);
    EXPECT_EQ(marks(70), RECT{});
    EXPECT_EQ(marks(290), RECT{});
    EXPECT_NE(marks(80), RECT{});
    overlay.SetStyle(kStyleSmall);
    EXPECT_EQ(marks(0), RECT{});
}

TEST_F(Overlay, AfterAResetNothingIsLeft) {
    frame.blocks = {{0.5, 0.5, 1}};
    frame.region = {0, 1, {0.1, 0.3}, {0.1, 0.3}};
    overlay.SetCaptionKind(kDancing);
    overlay.ShowCliff();
    marks(10);
    overlay.Reset();
    overlay.Step();
    EXPECT_FALSE(overlay.Draw(surface));
    plain.Clear(RGB(100, 100, 100));
    EXPECT_EQ(differences(plain.pixels(), surface.pixels()), RECT{});
}

TEST(Caption, SaysOneOfTwoLinesForAPastimeAndAMood) {
    std::set<WSTRING> said;
    for (uint32_t seed = 0; seed < 20; ++seed) {
        INFOCAPTION caption;
        caption.SetSeed(seed);
        caption.SetValue(kTired);
        caption.SetKind(kOnItsOwn);
        EXPECT_EQ(caption.GetText(), u"");
        caption.SetParam(kLookingAround);
        said.insert(caption.GetText());
    }
    EXPECT_EQ(said, (std::set{GetMessageText(301904), GetMessageText(301907)}));
}

TEST(Radar, ItemsFollowTheRobotsStepsAndExpire) {
    platform::ManualClock clock;
    platform::setClock(&clock);
    RadarItems items;
    const auto report = [&](int event, std::array<int32_t, 4> values, int32_t status = 1) {
        items.OnReport(event, values[0], values.data(), &status);
    };
    report(kKovaReport6145, {900, 500, 0, 80});
    report(kKovaReport6146, {0, 500, 0, 150});
    const RADAR_ITEM& ball = items.Get(RadarItems::kBall).front();
    EXPECT_NEAR(ball.position[0], -50, 0.01);
    EXPECT_EQ(ball.alpha, 204);
    EXPECT_EQ(items.Get(RadarItems::kBone).front().alpha, 255);

    for (int i = 0; i < 3; ++i)
        report(kKovaSoundHeard3, {90 * i});
    EXPECT_EQ(items.Get(RadarItems::kVoice).size(), 2u);
    report(kKovaReport6368, {0, 300, 900, 100}); // 30 ahead, then a turn to the left
    EXPECT_NEAR(ball.position[0], -30, 0.01);
    EXPECT_NEAR(ball.position[2], 50, 0.01);
    EXPECT_TRUE(items.Get(RadarItems::kVoice).empty());
    for (int i = 0; i < 40; ++i)
        report(kKovaReport6368, {0, 10, 0, 100});
    EXPECT_EQ(items.Get(RadarItems::kTrail).size(), 30u);

    report(kKovaReport525, {0, 100, 0, 200});
    clock.advance(60'000);
    items.ExpireItems();
    EXPECT_TRUE(items.Get(RadarItems::kSegment2).empty());
    EXPECT_EQ(items.Get(RadarItems::kTrail).size(), 30u);
    report(kKovaReport6146, {}, 2);
    EXPECT_TRUE(items.Get(RadarItems::kBone).empty());
    EXPECT_EQ(items.Get(RadarItems::kBall).size(), 1u);
    platform::setClock(nullptr);
}

TEST(SubIds, OutlastARunAndADamagedTableIsKept) {
    const std::string path = platform::nativePath(PathSubIdTable().view());
    ASSERT_TRUE(SUBID_TABLE::LoadOrCreate());
    const std::string first = platform::readFile(path).value();
    ASSERT_EQ(first.size(), 48u);
    EXPECT_EQ(first.substr(0, 8), std::string("\1\0\0\0\24\0\0\0", 8));
    SUBID_TABLE::Create();
    ASSERT_TRUE(SUBID_TABLE::LoadOrCreate());
    EXPECT_TRUE(SUBID_TABLE::IsOwn(19, uint8_t(first[46]) | uint8_t(first[47]) << 8));
    EXPECT_FALSE(SUBID_TABLE::Get(20, nullptr));

    for (const std::string& damaged : {first.substr(0, 47), "\2" + first.substr(1)}) {
        platform::saveFile(path, damaged);
        ASSERT_TRUE(SUBID_TABLE::LoadOrCreate());
        EXPECT_NE(platform::readFile(path), first);
        EXPECT_TRUE(SUBID_TABLE::Load());
    }
    EXPECT_TRUE(platform::isFile(path + ".damaged"));
}

} // namespace
