// The server's limits for a robot that says nothing, on a clock that the test moves.

#include <gtest/gtest.h>

#include "linkserver/main_frame.h"
#include "platform/core/clock.h"
#include "protocol/link/robot_commands.h"
#include "standin/robot.h"
#include "tests/linkclient/observer.h"

namespace {

class SilentRobot : public testing::Test, public ServerDialogs {
protected:
    void SetUp() override {
        platform::setClock(&clock);
        ASSERT_TRUE(robot.start() && frame.create());
        client.onNotice = [this](uint32_t message, WPARAM, LPARAM) {
            constexpr WPARAM kFirstClient = 0;
            if (message == kLinkKeepAliveRequest)
                SendMessage(frame.window(), kLinkKeepAliveNotify, kFirstClient, 0);
        };
    }
    void TearDown() override { platform::setClock(nullptr); }

    void askLogin(int, const lumex::RobotLogin&, LoginAnswer answer) override {
        answerLogin = std::move(answer);
    }
    void dropLogin(int) override { answerLogin = nullptr; }
    void showError(const std::string&) override { wasToldBeforeBox = awaitEnd(); }

    /// Without a password the login is asked for.
    void connect(const std::string& password = "(null)") {
        client.notices.clear();
        join(client, password);
    }
    void join(const Observer& who, const std::string& password = "pass") {
        ConnectRequest request{.user = "owner"};
        robot.address().copy(request.host, sizeof request.host - 1);
        password.copy(request.password, sizeof request.password - 1);
        ASSERT_EQ(serve(kConnectRequest, request, who), 0);
    }
    int waitedCommand() {
        ShortRequest request{};
        request.words[0] = lumex::kSetVolume;
        request.words[1] = lumex::kWait;
        return serve(kCommandRequest, request, client);
    }
    template <class Record>
    int serve(RequestKind kind, const Record& record, const Observer& who) {
        return frame.serve(who.window, kind,
                           {reinterpret_cast<const uint8_t*>(&record), sizeof record});
    }
    void pass(int seconds) {
        clock.advance(seconds * 1000);
        platform::pumpWaiting();
    }
    bool isLoginAsked() {
        return runUntil([&] { return answerLogin != nullptr; });
    }
    /// From within the next wait of the server.
    void meanwhile(std::function<void()> work) {
        static_cast<ServerContext&>(frame).later(std::move(work));
    }
    bool hasEnded() const { return client.count(kLinkDisconnect) > 0; }
    bool awaitEnd() {
        return runUntil([&] { return hasEnded(); });
    }
    static bool runUntil(const std::function<bool()>& done) {
        constexpr int kStepMs = 10, kSteps = 1000;
        for (int step = 0; step < kSteps; ++step) {
            if (done())
                return true;
            platform::pumpUntil([] { return false; }, kStepMs);
        }
        return false;
    }

    platform::ManualClock clock;
    standin::Robot robot{{.address = "", .userId = "owner", .password = "pass"}};
    Observer client;
    CMainFrame frame{*this};
    LoginAnswer answerLogin; ///< while the owner is asked
    bool wasToldBeforeBox = false;
};

TEST_F(SilentRobot, IsWaitedForOnceUntilItConfirmsACommandAgain) {
    connect("pass");
    ASSERT_TRUE(client.waitFor(kLinkConnect));
    robot.setScript({.completes = false});
    const int64_t began = platform::machineMicros();
    meanwhile([&] {
        clock.advance(40'000);
        meanwhile([&] { clock.advance(10'000); });
        EXPECT_EQ(waitedCommand(), kNoAnswer) << "one inside the other ends with it";
    });
    EXPECT_EQ(waitedCommand(), kNoAnswer);
    EXPECT_EQ(waitedCommand(), kNoAnswer);
    EXPECT_LT(platform::machineMicros() - began, 30'000'000) << "nobody has waited in real time";
    ASSERT_TRUE(runUntil([&] { return std::ranges::count(robot.seen().log, "volume 0") == 3; }))
        << "each is still sent";

    robot.setScript({});
    EXPECT_EQ(waitedCommand(), kNoAnswer);
    EXPECT_TRUE(runUntil([&] { return waitedCommand() == 0; }));

    // One answer that is lost among others is no silence.
    robot.setScript({.completes = false});
    meanwhile([&] {
        clock.advance(10'000);
        constexpr uint32_t kAnother = 1'000'000;
        robot.sendMessage(kCommandCompleted, kAnother, 1);
        robot.sendMessage(kBatteryLevel, 0, 50);
        EXPECT_TRUE(client.waitFor(kLinkBatteryLevel));
        clock.advance(40'000);
    });
    EXPECT_EQ(waitedCommand(), kNoAnswer);
    robot.setScript({});
    EXPECT_EQ(waitedCommand(), 0);
}

TEST_F(SilentRobot, IsGivenUpAfterHalfAMinuteButTheOwnerIsNot) {
    standin::Script silent;
    silent.pacing.mute = true;
    robot.setScript(silent);
    connect("pass");
    pass(29);
    EXPECT_FALSE(hasEnded());
    pass(1);
    ASSERT_TRUE(awaitEnd());
    EXPECT_TRUE(client.has(kLinkDisconnect, 0, kLinkEnded));

    robot.setScript({});
    connect();
    ASSERT_TRUE(isLoginAsked());
    for (int round = 0; round < 8; ++round) {
        const int before = robot.seen().keepAlives;
        robot.sendSession({'K', 'A', 'S', 'T', 0, 0, 0, 0});
        pass(10);
        ASSERT_TRUE(runUntil([&] { return robot.seen().keepAlives > before; })) << round;
    }
    answerLogin(lumex::RobotLogin{"owner", "pass", false});
    ASSERT_TRUE(client.waitFor(kLinkConnect));
    pass(31);
    EXPECT_FALSE(hasEnded());
}

TEST_F(SilentRobot, AClientThatWasFrozenHearsThatItHasLostTheRobot) {
    connect("pass");
    ASSERT_TRUE(client.waitFor(kLinkConnect));
    Observer frozen;
    join(frozen);
    for (int round = 0; round < 5; ++round)
        pass(30);
    EXPECT_TRUE(runUntil([&] { return frozen.count(kLinkDisconnect) == 1; }));
    EXPECT_FALSE(hasEnded());
}

TEST_F(SilentRobot, AFailedLoginIsToldAsSuchAndBeforeTheBox) {
    connect("wrong");
    ASSERT_TRUE(awaitEnd());
    EXPECT_TRUE(wasToldBeforeBox);
    EXPECT_TRUE(client.has(kLinkDisconnect, 0, kLoginFailed));

    connect();
    ASSERT_TRUE(isLoginAsked());
    std::exchange(answerLogin, nullptr)({});
    ASSERT_TRUE(awaitEnd());
    EXPECT_TRUE(client.has(kLinkDisconnect, 0, kLoginFailed));

    connect();
    ASSERT_TRUE(isLoginAsked());
    robot.dropConnection();
    ASSERT_TRUE(awaitEnd());
    EXPECT_FALSE(answerLogin) << "nobody needs it any more";

    connect();
    ASSERT_TRUE(isLoginAsked());
    robot.sendSession({'N', 'O', 'N', 'E', 0, 0, 0, 0});
    answerLogin(lumex::RobotLogin{"owner", "pass", true});
    ASSERT_TRUE(awaitEnd());
    EXPECT_TRUE(client.has(kLinkDisconnect, 0, kLinkEnded)) << "a broken link is no refusal";
    EXPECT_EQ(lumex::readRobotLogin().password, "pass");
}

} // namespace
