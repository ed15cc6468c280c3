// Camera window, photo and radar with a stand-in robot.
#include <gmock/gmock.h>

#include <cmath>

#include "base/folders.h"
#include "components/picctrl/imagefile.h"
#include "player/camera/capturedlg.h"
#include "player/camera/kovacamerawnd.h"
#include "player/camera/kovaraderwnd.h"
#include "player/motions/motion_table.h"
#include "player/paths/paths.h"
#include "player/play/playctrltrans.h"
#include "player/sound/streamctrl.h"
#include "tests/player/camera/pictures.h"
#include "tests/player/camera/rig.h"
#include "tests/support/programs.h"

namespace {

using standin::Thing;

template <class Test>
RECT boxOf(const platform::Raster& picture, Test isIt) {
    RECT box = {picture.width(), picture.height(), 0, 0};
    for (int y = 0; y < picture.height(); ++y)
        for (int x = 0; x < picture.width(); ++x)
            if (const uint32_t pixel = picture.row(y)[x];
                isIt(int(pixel >> 16 & 255), int(pixel >> 8 & 255), int(pixel & 255)))
                box = {std::min(box.left, x), std::min(box.top, y), std::max(box.right, x + 1),
                       std::max(box.bottom, y + 1)};
    return box.right > 0 ? box : RECT{};
}
bool isPink(int red, int green, int blue) {
    return red > 190 && red - green > 100 && blue > green + 25;
}
/// The colour of the ring round a ball.
bool isMark(int red, int green, int blue) {
    return std::abs(red - 0x8B) < 14 && std::abs(green - 0xE6) < 14 && std::abs(blue - 0xEA) < 14;
}

TEST(Seeing, TheMarkStaysOnTheBallInEverySizeAndEndsWithTheLink) {
    Rig rig;
    KOVACAMERAWND1::XS_KOVACAMERAWND window;
    window.Init(nullptr, rig.host, u"", true);
    ASSERT_TRUE(window.Create(0, WS_POPUP | WS_VISIBLE, 0, 0, 270, 210, nullptr, 0));
    const platform::Raster& shown = window.GetSurface().pixels();
    const auto tick = [&] { SendMessage(window.GetHwnd(), WM_TIMER, 1, 0); };
    for (const Thing::Kind other : {Thing::Bone, Thing::Face})
        rig.robot.setThere(other, false);
    rig.robot.showCard(0);
    ASSERT_TRUE(rig.connect() && rig.takeControl() && rig.startCamera(0));

    int lastPlace = 0;
    for (int mode = 0; mode < 3; ++mode) {
        SCOPED_TRACE(mode);
        ASSERT_TRUE(rig.causes(kKovaImageModeChanged, [&] { rig.host.ImageChangeMode(mode); }));
        ASSERT_TRUE(rig.turnHead(12 * mode - 6, 0));
        const auto look = [&](bool withMarks) {
            window.SetOverlayOption(withMarks);
            EXPECT_TRUE(rig.frames(10));
            tick();
        };
        look(false);
        const RECT ball = boxOf(shown, isPink);
        EXPECT_EQ(boxOf(shown, isMark), RECT{});
        look(true);
        const RECT ring = boxOf(shown, isMark);
        EXPECT_NEAR((ring.left + ring.right) / 2, (ball.left + ball.right) / 2, 5);
        EXPECT_NEAR((ring.top + ring.bottom) / 2, (ball.top + ball.bottom) / 2, 5);
        EXPECT_GT(ball.left, std::exchange(lastPlace, ball.left) + 30);
    }

    window.Show(false);
    ASSERT_TRUE(rig.causes(kKovaDisconnected, [&] { rig.robot.dropConnection(); }));
    tick();
    EXPECT_NE(boxOf(shown, isPink), RECT{}) << "nothing is drawn while it is hidden";
    window.Show(true);
    EXPECT_TRUE(Rig::until([&] {
        return boxOf(shown, [](int r, int g, int b) { return r != 100 || g != 100 || b != 100; }) ==
               RECT{};
    }));
}

TEST(Radar, ThingsAndTrailLieWhereTheyAreAfterAWalkAndTheConeFollowsTheHead) {
    Rig rig;
    KOVARADERWND1::XS_KOVARADERWND radar;
    radar.Register(nullptr, rig.host);
    ASSERT_TRUE(radar.Create(0, WS_POPUP | WS_VISIBLE, 0, 0, 132, 132, nullptr, 0));
    EXPECT_EQ(radar.Project({0, 0, 90}), (POINT{66, 15}));
    EXPECT_EQ(radar.Project({-190, 0, 0}), (POINT{5, 66}));
    ASSERT_TRUE(rig.connect() && rig.takeControl());
    rig.host.SensorTransferStart();

    const auto isAt = [&](const RADAR_ITEM& item, const standin::Place& place) {
        const standin::Place own = rig.robot.seen().place;
        const double distance = own.distanceTo(place) / 10, angle = own.bearingOf(place);
        return std::hypot(item.position[0] + distance * std::sin(angle),
                          item.position[2] - distance * std::cos(angle)) < 4;
    };
    const auto& items = radar.GetItems();
    for (int side = 0; side < 4; ++side) {
        SCOPED_TRACE(side);
        ASSERT_TRUE(
            rig.causes(kKovaMotionDone, [&] { rig.host.DoWalking(4, gait::kPlain, 0, 30); }));
        ASSERT_TRUE(rig.causes(kKovaMotionDone, [&] { rig.host.TurnBody(4, 90); }));
        const standin::Place ball = rig.robot.seen().room.things[Thing::Ball].place;
        EXPECT_TRUE(Rig::until([&] {
            return std::ranges::any_of(items.Get(RadarItems::kBall),
                                       [&](auto& item) { return isAt(item, ball); });
        }));
        // Nothing of a square of 30 cm lies farther than its diagonal.
        for (const RADAR_ITEM& step : items.Get(RadarItems::kTrail))
            ASSERT_LT(std::hypot(step.position[0], step.position[2]), 46);
    }
    EXPECT_TRUE(std::ranges::any_of(items.Get(RadarItems::kTrail), [&](auto& step) {
        return isAt(step, {300, 300});
    }));

    const auto isLit = [&](int x) { return (radar.GetSurface().pixels().row(45)[x] & 255) > 140; };
    for (const int pan : {60, -60}) {
        ASSERT_TRUE(rig.turnHead(pan, 0));
        EXPECT_TRUE(
            Rig::until([&] { return isLit(pan > 0 ? 25 : 107) && !isLit(pan > 0 ? 107 : 25); }));
    }
}

class Photo : public testing::Test {
protected:
    void SetUp() override {
        LoadAllMotionTables();
        std::filesystem::remove_all(narrow(PathAlbumFolder()));
        stream.EnsureCreated();
        hub->Init(
            nullptr, rig.database, rig.host, stream, [](int) {}, nullptr);
        ASSERT_TRUE(rig.connect());
    }
    bool take(bool withMarks = true) {
        RemoveFile(path);
        CAPTUREDLG1::XS_CAPTUREDLG dialog;
        dialog.Setup(path, rig.database, stream, rig.host, hub, withMarks);
        const bool isTaken = dialog.DoModal(nullptr, nullptr);
        EXPECT_EQ(FileExists(path), isTaken);
        return isTaken;
    }
    bool hasMarks() const {
        return boxOf(ui::Image::adopt(LoadImageFile(path)).raster(), isMark) != RECT{};
    }

    QuickClock clock;
    Rig rig;
    StreamHandle stream;
    HANDLE_handle2<PLAYCTRLTRANS2::PLAYCTRL_TRANS> hub;
    const WSTRING path = JoinPath(PathAlbumFolder(), u"photo.jpg");
};

TEST_F(Photo, LeavesCameraAndSoundAsTheyWere) {
    ASSERT_TRUE(take(false)) << "camera off, and no remote control";
    EXPECT_FALSE(hasMarks());
    EXPECT_FALSE(rig.host.IsImageRunning());

    ASSERT_TRUE(rig.takeControl() && rig.startCamera(2));
    rig.host.SetObjectMode2(true);
    ASSERT_TRUE(rig.causes(kKovaSoundOutPlaying, [&] { rig.host.AudioOutStart(7, 48000, false); }));
    ASSERT_TRUE(take());
    EXPECT_TRUE(hasMarks());
    EXPECT_EQ(runProgram({"ffprobe", "-v", "error", "-show_entries",
                          "stream=codec_name,width,height", "-of", "csv=p=0", narrow(path)})
                  .output,
              "mjpeg,412,318\n");
    EXPECT_THAT(rig.robot.seen().log, testing::Contains(testing::HasSubstr("Capture")));
    ASSERT_TRUE(rig.frames(5));
    CameraFrame frame;
    frame.ReadFrom(rig.host);
    EXPECT_EQ(frame.size, kCameraSizes[2]);
    EXPECT_TRUE(Rig::until([&] { return rig.host.IsAudioOutPlaying(); }));
}

TEST_F(Photo, ALostLinkEndsItAtAnyStep) {
    const struct {
        int event, count;
        std::optional<bool> isSaved; ///< none where it is a race
    } steps[] = {{kKovaImageOn, 1, false},
                 {kKovaImageModeChanged, 1, false},
                 {kKovaImageFrame, 2, std::nullopt},
                 {kKovaImageModeChanged, 2, true}};
    for (const auto& step : steps) {
        SCOPED_TRACE(testing::Message() << step.event << " " << step.count);
        ASSERT_TRUE((!rig.host.IsDisconnected() || rig.connect()) && rig.takeControl());
        rig.host.counts.clear();
        rig.host.onEvent = [&](int event) {
            if (event == step.event && rig.host.counts[event] == step.count)
                rig.robot.dropConnection();
        };
        const bool isSaved = take();
        EXPECT_EQ(isSaved, step.isSaved.value_or(isSaved));
        ASSERT_TRUE(Rig::until([&] { return rig.host.IsDisconnected(); }));
    }
    EXPECT_FALSE(take()) << "without a robot";
}

TEST_F(Photo, FailsByItselfWhenTheRobotRefusesTheCameraOrNeverEndsItsPose) {
    ASSERT_TRUE(rig.takeControl() && rig.startCamera(1));
    standin::Script script;
    script.completesMotions = false;
    rig.robot.setScript(script);
    rig.host.onEvent = [&](int event) {
        if (event == kKovaImageFrame && rig.host.counts[kKovaImageModeChanged] == 1)
            clock.advance(2000);
    };
    EXPECT_FALSE(take());
    EXPECT_EQ(rig.host.GetImageMode(), 1);

    ASSERT_TRUE(rig.causes(kKovaDisconnected, [&] { rig.robot.dropConnection(); }));
    script.queryStatus[kImageService.kind] = script.openStatus[kImageService.kind] = 1;
    rig.robot.setScript(script);
    ASSERT_TRUE(rig.connect());
    EXPECT_FALSE(take());
}

} // namespace
