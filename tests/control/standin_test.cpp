// What the stand-in can make the host see, through the link server and the plug-in.

#include "control/movements.h"
#include "tests/control/real_fixture.h"

#include <cmath>
#include <set>

#include "control/robot_activity.h"
#include "standin/orders.h"

namespace {

using namespace robot_activity;
using Fits = std::function<bool(const Seen&)>;

Fits value(int wanted) {
    return [=](const Seen& seen) { return seen.value == wanted; };
}

Fits values(int first, int second) {
    return [=](const Seen& seen) { return seen.values[0] == first && seen.values[1] == second; };
}

/// Degrees to the left, and millimetres.
Fits lies(double direction, int distance) {
    return [=](const Seen& seen) {
        return std::abs(std::remainder(seen.values[0] / 10.0 - direction, 360)) < 1 &&
               std::abs(seen.values[1] - distance) < 10 && seen.extra[0] == 1;
    };
}

class StandIn : public Control {
protected:
    using Control::Control;

    bool hears(int event, const Fits& fits = nullptr) {
        const auto isIt = [&](const Seen& each) {
            return each.event == event && (!fits || fits(each));
        };
        return platform::pumpUntil([&] { return std::ranges::any_of(seen, isIt); }, 10'000);
    }
    bool comesTo(const std::function<bool()>& condition) {
        return platform::pumpUntil(condition, 10'000);
    }
    int status() {
        int now = 0;
        host->GetRobotStatus(&now, nullptr);
        return now;
    }
    std::string inSight() {
        char flags[3];
        host->GetSwitchStates(flags);
        return std::string(flags[1] ? "ball" : "") + (flags[0] && flags[2] ? "bone" : "");
    }
};

class LivingStandIn : public StandIn {
protected:
    LivingStandIn() : StandIn(living()) {}
    static standin::Options living() {
        standin::Options wanted = options();
        wanted.lives = true;
        wanted.pace = 50;
        return wanted;
    }
};

} // namespace

TEST_F(StandIn, RaisesEveryReportEvent) {
    const auto order = [this](const char* line) {
        return [this, line] { EXPECT_EQ(standin::obey(robot, line), ""); };
    };
    struct Expected {
        int event;
        Fits fits = nullptr;
    };
    const auto isRecordingWanted = [this](const Seen&) {
        bool active = false;
        int movement = 0, sound = 0;
        host->GetSemantic3612State(&active, &movement, &sound);
        return active && movement == 1 && sound == 3;
    };
    const std::pair<std::function<void()>, std::vector<Expected>> rows[] = {
        {[this] { connectAndTakeControl(); },
         {{kKovaSwitches, [this](const Seen&) { return inSight() == "ballbone"; }},
          {kKovaReport6145, lies(6.5, 705)},
          {kKovaReport6146, lies(-14.7, 827)},
          {kKovaReport6147, lies(152, 1279)},
          {kKovaReport6148, lies(-9.7, 1369)},
          {kKovaReport6149, lies(-22, 2497)},
          {kKovaReport6150, lies(-45.6, 1386)},
          {kKovaReport6151, lies(19.9, 1914)}}},
        {order("hide ball"),
         {{kKovaSwitches, [this](const Seen&) { return inSight() == "bone"; }},
          {kKovaReport6145, [](const Seen& told) { return told.extra[0] == 2; }}}},
        {[this] { EXPECT_TRUE(host->VPRTrainModel(7, 4711)); },
         {{kKovaPatternKnown, value(7)}, {kKovaPatternUsed, value(7)}}},
        {order("hear news 90"),
         {{kKovaSoundHeard, value(565)},
          {kKovaSoundHeard2},
          {kKovaSoundHeard3, [](const Seen& told) { return told.data == 270; }}}},
        {order("bone on"), {{kKovaHolding, value(1)}}},
        {order("bone off"), {{kKovaHolding, value(0)}}},
        {[this] { EXPECT_TRUE(host->SetVolume(1) && host->RequestVolume()); },
         {{kKovaVolume, [this](const Seen&) { return host->GetVolume() == 1; }}}},
        {order("movement 3"), {{kKovaReport519, value(3)}}},
        {order("noise 4"), {{kKovaReport1793, value(4)}}},
        {order("record 1 3"), {{kKovaActivity, isRecordingWanted}}},
        {order("record off"), {{kKovaActivity, std::not_fn(isRecordingWanted)}}},
        {order("pause on"), {{kKovaReport3608, value(0)}}},
        {order("pause off"), {{kKovaReport3608, value(1)}}},
        {order("cliff"), {{kKovaReport2310}}},
        {order("mood tired"), {{kKovaReport2574, values(kTired, 0)}}},
        {order("activity sleep"), {{kKovaActivityData, values(kReportPastime, kSleeping)}}},
        {order("lift"), {{kKovaStatus, [this](const Seen&) { return status() == 8; }}}},
        {order("fall"), // under remote control it is told to get up again
         {{kKovaReport2309}, {kKovaStatus, [this](const Seen&) { return status() == 0; }}}},
        {order("put 0 500 90"), {{kKovaReport6368, lies(90, 500)}}},
        {[this] { EXPECT_TRUE(host->DoWalking(10, gait::kPlain, 0, 60)); }, // into the pouf
         {{kKovaReport2073}, {kKovaMotionDone}}},
        {order("put -1130 0 90"), {{kKovaReport6147, lies(0, 600)}}},
        {[this] { EXPECT_TRUE(host->RequestRobotFunction0(20)); },
         {{kKovaReport524, lies(24.2, 658)},
          {kKovaReport525, lies(0, 750)},
          {kKovaReport526, lies(0, 450)},
          {kKovaReport527, lies(-30.3, 695)},
          {kKovaFunctionOn},
          {kKovaFunctionOff}}},
        {order("restart 1"), {{kKovaActivityStopped}, {kKovaDisconnected}}},
    };
    std::set<int> raised = {kKovaReleaseBegun, kKovaReleaseRefused,
                            kKovaReleaseEnded}; // no reports
    for (const auto& [cause, events] : rows) {
        seen.clear();
        cause();
        for (const auto& [event, fits] : events) {
            EXPECT_TRUE(hears(event, fits)) << "event " << event;
            raised.insert(event);
        }
    }
    for (int event = kKovaSwitches; event <= kKovaActivityData; ++event)
        EXPECT_TRUE(raised.contains(event)) << "the table lacks event " << event;
}

TEST_F(StandIn, FetchesTheBoneAndStaysOnItsStationUntilItIsReleased) {
    connectAndTakeControl();
    ASSERT_TRUE(host->RequestRobotFunction1(20));
    EXPECT_TRUE(await(kKovaFunctionDone, 20, 1));
    EXPECT_TRUE(await(kKovaFunctionOff));
    EXPECT_TRUE(comesTo([&] { return host->GetSemantic2079Mode() == 1 && inSight().empty(); }));
    ASSERT_TRUE(host->PlayMotion(21, 0x23010400, 0, 0, 0)); // "HOLD"
    EXPECT_TRUE(await(kKovaMotionDone, 21, 1));
    EXPECT_TRUE(comesTo([&] { return host->GetSemantic2079Mode() == 0; }));

    ASSERT_TRUE(host->RequestRobotFunction0(22));
    EXPECT_TRUE(await(kKovaFunctionDone, 22, 1));
    EXPECT_TRUE(await(kKovaFunctionOff));
    ASSERT_TRUE(host->DoWalking(23, gait::kPlain, 0, 30));
    EXPECT_TRUE(await(kKovaMotionDone, 23, 1));
    EXPECT_EQ(status(), 4);
    EXPECT_LT(robot.seen().place.distanceTo(standin::kDock), 1);

    ASSERT_TRUE(host->CancelRemoteRequest());
    EXPECT_TRUE(await(kKovaReleaseEnded, -1, 1));
    ASSERT_TRUE(host->DoWalking(24, gait::kForward, 0, 35));
    EXPECT_TRUE(await(kKovaMotionDone, 24, 1));
    EXPECT_NEAR(robot.seen().place.distanceTo(standin::kDock), 350, 1);
}

TEST_F(StandIn, ApproachesTheBallAndKicksItAway) {
    connectAndTakeControl();
    const standin::Place ball = robot.seen().room.things[standin::Thing::Ball].place;
    robot.setThere(standin::Thing::Bone, false);
    ASSERT_TRUE(host->DoApproach(10, gait::kForward, 1));
    EXPECT_TRUE(await(kKovaMotionDone, 10, 1));
    EXPECT_NEAR(robot.seen().place.distanceTo(ball), 330, 10);
    ASSERT_TRUE(host->DoKick(11, kKickLeft));
    EXPECT_TRUE(robot.waitFor([&](const auto& now) {
        return now.room.things[standin::Thing::Ball].place.distanceTo(ball) > 300;
    }));
}

TEST_F(StandIn, MarksLieOnTheThingsInEveryCameraSizeAndOnlyATaughtCardIsMarked) {
    connectAndTakeControl();
    robot.showCard(0);
    host->VPRTrainModel(4, 98); // the slot tells below that nothing was learnt
    robot.showCard(1);
    ASSERT_TRUE(host->VPRTrainModel(3, 99));
    robot.dropConnection(); // the slots outlast it
    ASSERT_TRUE(await(kKovaDisconnected));
    connectAndTakeControl();
    ASSERT_TRUE(host->ImageStart(0));
    for (int mode = 0; const int wanted : {412, 204, 102}) {
        ASSERT_TRUE(mode++ == 0 ? await(kKovaImageOn)
                                : testing::AssertionResult(host->ImageSetMode(mode - 1)));
        void* pixels = nullptr;
        int width = 0, height = 0;
        ASSERT_TRUE(comesTo(
            [&] { return host->GetImageFrame(&pixels, &width, &height) && width == wanted; }));
        MarkEntry marks[3];
        ASSERT_EQ(host->GetMarkEntries(marks, 3), 2);
        EXPECT_EQ(marks[0].state, 1);
        EXPECT_EQ(marks[1].state, 2);
        const auto* middle = static_cast<const uint8_t*>(pixels) +
                             3 * (int(marks[0].y * height) * width + int(marks[0].x * width));
        EXPECT_GT(middle[0], middle[1] + 80) << "the ball is pink";
        int columns = 0, rows = 0;
        const char* pink = host->GetRecognitionImage(&columns, &rows);
        ASSERT_TRUE(pink);
        EXPECT_TRUE(pink[int(marks[0].y * rows) * columns + int(marks[0].x * columns)]);
        EXPECT_LT(std::count(pink, pink + columns * rows, 1), 40);
    }
    DetectedMark face;
    host->GetDetectedMark(&face);
    EXPECT_TRUE(face.valid && face.flag == 0) << "it stands still";
    DetectedTarget card;
    host->GetDetectedTarget(&card);
    EXPECT_TRUE(card.valid && card.value == 3);
    robot.showCard(2);
    EXPECT_TRUE(comesTo([&] { return host->GetDetectedTarget(&card), !card.valid; }));
    seen.clear();
    ASSERT_TRUE(host->VPRQueryModel(4));
    EXPECT_TRUE(hears(kKovaPatternKnown, value(4)));
    int id = 0;
    EXPECT_TRUE(host->GetVPRModel(4, &id, nullptr) && id == -1) << id;
}

TEST_F(LivingStandIn, TellsWhatItDoesAndKeepsStillUnderRemoteControl) {
    ASSERT_TRUE(host->Connect(1, address.c_str(), u"owner", u"pass", nullptr));
    EXPECT_TRUE(hears(kKovaActivityData, values(kReportPastime, kPlayingBall)));
    ASSERT_TRUE(host->StartRemoteControl(2));
    ASSERT_TRUE(await(kKovaRemoteGranted, 2));
    const auto taken = robot.seen();
    robot.setBattery(10);
    EXPECT_TRUE(robot.waitFor([](const auto& now) { return now.battery < 10; }, 20'000));
    EXPECT_EQ(robot.seen().place, taken.place);
    ASSERT_TRUE(host->StopRemoteControl());
    EXPECT_TRUE(hears(kKovaActivityData, values(kReportKind, kCharging)));
}
