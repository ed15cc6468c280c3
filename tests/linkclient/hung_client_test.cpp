// A client that hangs holds the server up for ten seconds once, and then no more. Its walk is
// stopped.

#include <signal.h>

#include "tests/linkclient/link_fixture.h"

TEST_F(Link, PassesOverAClientThatHangs) {
    open();
    startCamera();
    ASSERT_TRUE(link->ExternalControl(1));
    auto hanging = startPeer("walk");
    ASSERT_TRUE(until([&] { return robot.seen().walking; }));
    kill(int(hanging.id()), SIGSTOP);
    const int before = observer.count(WM_IMAGETP_UPDATE);
    EXPECT_TRUE(platform::pumpUntil([&] { return observer.count(WM_IMAGETP_UPDATE) > before + 60; },
                                    20'000));
    EXPECT_TRUE(until([&] { return stops() == 1; }));
    const auto asked = std::chrono::steady_clock::now();
    EXPECT_EQ(link->SendCmd(9, 1), 0);
    EXPECT_LT(std::chrono::steady_clock::now() - asked, std::chrono::seconds(2));
    kill(int(hanging.id()), SIGCONT);
    platform::pumpUntil([] { return false; }, 1500);
    EXPECT_EQ(hanging.exitCode(), -1) << "it is a client like any other again";
    EXPECT_EQ(block().slots[0].windowCount, 2);
    hanging.kill();
    EXPECT_TRUE(waitForClients(1));
}
