// A client that hangs holds the server up for ten seconds once, and then no more. Its walk is
// stopped long before.

#include <signal.h>

#include "control/movements.h"
#include "tests/linkclient/link_fixture.h"

namespace {

constexpr int kBeforeItCountsAsHungMs = 9000;

} // namespace

TEST_F(Link, PassesOverAClientThatHangs) {
    open();
    startCamera();
    ASSERT_TRUE(link->ExternalControl(1));
    auto hanging = startPeer("freeze");
    ASSERT_TRUE(until([&] { return robot.seen().walking || stops() > 0; }, 20'000));
    EXPECT_TRUE(until([&] { return stops() == 1; }, kBeforeItCountsAsHungMs));
    const int before = observer.count(kLinkImageUpdate);
    EXPECT_TRUE(platform::pumpUntil([&] { return observer.count(kLinkImageUpdate) > before + 60; },
                                    20'000));
    const auto asked = std::chrono::steady_clock::now();
    EXPECT_EQ(link->SendCmd(9, 1), 0);
    EXPECT_LT(std::chrono::steady_clock::now() - asked, std::chrono::seconds(2));
    ASSERT_GE(link->DoWalking(gait::kPlain, 0, 0, 0), 0); // another walks it meanwhile
    ASSERT_TRUE(until([&] { return robot.seen().walking; }));
    ASSERT_GE(link->DoWalking(gait::kStop, 0, 0, 0), 0);
    kill(int(hanging.id()), SIGCONT);
    platform::pumpUntil([] { return false; }, 1500);
    EXPECT_EQ(hanging.exitCode(), -1) << "it is a client like any other again";
    EXPECT_EQ(block().slots[0].windowCount, 2);
    EXPECT_FALSE(robot.seen().walking) << "what it was about to ask for comes too late";
    EXPECT_EQ(stops(), 2);
    hanging.kill();
    EXPECT_TRUE(waitForClients(1));
}

TEST_F(Link, StopsTheWalkOfAClientThatHangsThoughAnotherHasAskedForOneInVain) {
    constexpr int kRefused = 3;
    open();
    ASSERT_TRUE(link->ExternalControl(1));
    auto hanging = startPeer("walk");
    ASSERT_TRUE(until([&] { return robot.seen().walking; }));
    robot.setScript({.completesMotions = false}); // the end of the first walk is not told
    const int refused = link->DoWalking(gait::kPlain, 0, 0, 0);
    ASSERT_GE(refused, 0);
    robot.sendMessage(kCommandCompleted, uint32_t(refused), kRefused);
    ASSERT_TRUE(observer.waitForReport(kCommand, kRefused));
    kill(int(hanging.id()), SIGSTOP);
    EXPECT_TRUE(until([&] { return stops() == 1; }, kBeforeItCountsAsHungMs));
    hanging.kill();
    EXPECT_TRUE(waitForClients(1));
}

TEST_F(Link, LetsAWaitedMovementTakeItsTime) {
    constexpr int kCentimetres = 600; // some seconds
    open();
    ASSERT_TRUE(link->ExternalControl(1));
    EXPECT_EQ(link->DoWalking(gait::kPlain, 0, kCentimetres, 1), 0);
    EXPECT_EQ(stops(), 0);
}

TEST_F(Link, StopsTheWalkOnASignalWhileANoticeIsUnanswered) {
    open();
    startCamera();
    ASSERT_TRUE(link->ExternalControl(1));
    ASSERT_GE(link->DoWalking(0, 0, 0, 0), 0);
    ASSERT_TRUE(until([&] { return robot.seen().walking; }));
    bool hasSignalled = false;
    observer.onNotice = [&](uint32_t message, WPARAM, LPARAM) {
        if (message != kLinkImageUpdate || std::exchange(hasSignalled, true))
            return;
        kill(int(server), SIGTERM);
        EXPECT_TRUE(
            robot.waitFor([](const auto& seen) { return !seen.walking; }, kBeforeItCountsAsHungMs));
    };
    EXPECT_TRUE(observer.waitFor(kLinkDisconnect, 20'000));
    observer.onNotice = nullptr;
}
