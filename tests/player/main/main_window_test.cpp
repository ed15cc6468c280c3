// What takes minutes or hours. The journeys have the rest.
#include "platform/files/paths.h"
#include "player/connect/envsetupdlg1.h"
#include "player/connect/kovaclosedlg1.h"
#include "tests/player/main/owner.h"

#include <gtest/gtest.h>

namespace {

class MainWindow : public testing::Test, protected Owner {};

TEST_F(MainWindow, ALostLinkComesBackAfterAMinuteButNotOneThatTheOwnerEnded) {
    EXPECT_EQ(0, run([&] {
                  ASSERT_TRUE(waitUntilDriving());
                  robot.dropConnection();
                  ASSERT_TRUE(waitUntil([&] { return !isChecked(MAINWND::kConnectId); }));
                  jump(45);
                  EXPECT_TRUE(isFreeOfDialogs());
                  EXPECT_EQ(count("connected"), 1);
                  jump(20);
                  ASSERT_TRUE(waitUntil([&] { return count("camera on") == 2; }));
                  EXPECT_TRUE(isChecked(MAINWND::kRemoteOffId))
                      << "the program's own attempt leaves it free";

                  command(MAINWND::kCmdConnect);
                  ASSERT_TRUE(waitUntil([&] { return count("disconnected") == 2; }));
                  for (int minute = 0; minute < 3; ++minute) {
                      jump(61);
                      EXPECT_TRUE(isFreeOfDialogs());
                  }
                  EXPECT_EQ(count("connected"), 2);
              }));
}

TEST_F(MainWindow, NoAttemptIsMadeWhileTheOwnerTypesOrAfterARefusedLogin) {
    settings.connectCheck = false;
    settings.webPassword = u"wrong";
    run([&] {
        ASSERT_TRUE(waitUntil([&] { return isFreeOfDialogs(); }));
        for (int i = 0; i < 8; ++i) {
            onWindowThread([] { return PostMessage(window(), WM_KEYUP, VK_SHIFT, 0); });
            onWindowThread([] { return true; });
            jump(10);
            EXPECT_TRUE(isFreeOfDialogs());
        }
        jump(20);
        ASSERT_TRUE(waitUntil([&] { return count("login refused") == 1 && isFreeOfDialogs(); }));
        jump(70);
        EXPECT_TRUE(isFreeOfDialogs());
        command(MAINWND::kCmdConnect);
        EXPECT_TRUE(waitUntil([&] { return count("login refused") == 2 && isFreeOfDialogs(); }));
    });
}

TEST_F(MainWindow, NothingIsTriedWithoutAnAddress) {
    settings.connection = {};
    settings.connectCheck = false;
    run([&] {
        ASSERT_TRUE(waitUntil([&] { return isFreeOfDialogs(); }));
        jump(70);
        EXPECT_TRUE(isFreeOfDialogs());
    });
}

TEST_F(MainWindow, TheRobotIsSetFreeWhenTheOwnerHasBeenIdleLongEnough) {
    settings.remoteLimitMs = 600'000;
    run([&] {
        ASSERT_TRUE(waitUntilDriving());
        jump(400);
        onWindowThread([] { return PostMessage(window(), WM_KEYUP, VK_SHIFT, 1); });
        jump(1);
        jump(400);
        EXPECT_EQ(count("remote off"), 0);
        jump(250);
        EXPECT_TRUE(waitUntil([&] { return isChecked(MAINWND::kRemoteOffId); }));
        EXPECT_EQ(count("remote off"), 1);
    });
}

TEST_F(MainWindow, AnHourAtRestWritesNothing) {
    settings.connection = {};
    settings.connectCheck = false;
    const std::string file = platform::dataFolder() + "Quillon.dat";
    run([&] {
        ASSERT_TRUE(waitUntil([&] { return isFreeOfDialogs(); }));
        ASSERT_TRUE(std::filesystem::remove(file));
        for (int minute = 0; minute < 60; minute += 5)
            jump(5 * 60);
        EXPECT_FALSE(std::filesystem::exists(file));
    });
}

TEST_F(MainWindow, WhatRanBeforeTheRobotsRestartRunsAgainAfterIt) {
    const std::string services[] = {"remote on", "camera on", "speaker on", "microphone on"};
    const auto haveRun = [&](int times) {
        return waitUntil([&] {
            return std::ranges::all_of(services,
                                       [&](auto& each) { return count(each) == times; }) &&
                   isFreeOfDialogs();
        });
    };
    settings.reconnect = false; // it is not that which brings the link back
    run([&] {
        ASSERT_TRUE(waitUntilDriving());
        onWindowThread([] {
            find<NECKPANEL1::XS_NECKPANEL>()->SetSwitchState({.hears = true});
            return true;
        });
        ASSERT_TRUE(haveRun(1));
        robot.restart(1);
        ASSERT_TRUE(waitUntil([&] { return !isChecked(MAINWND::kConnectId); }));
        EXPECT_FALSE(isFreeOfDialogs());
        ASSERT_TRUE(waitUntil([&] {
            jump(60); // it is asked every three minutes
            return count("connected") == 2;
        }));
        EXPECT_TRUE(haveRun(2));
        EXPECT_TRUE(isChecked(MAINWND::kRemoteOnId) && isChecked(MAINWND::kRobotSoundId));
    });
}

// --- no dialog is a prison ---

/// Does something to the robot when an event has come, before any dialog hears of it.
class Saboteur : public KOVACTRLMANAGER1::CK_KOVA {
public:
    int trigger = -1;
    std::function<void()> harm;

    void OnKovaEvent(int event, int, int, intptr_t, const int32_t*, const int32_t*) override {
        if (event == trigger && harm)
            std::exchange(harm, nullptr)();
    }
};

enum Dialog { kConnect, kReconnect, kRemoteOn, kRemoteOff, kEnvironment, kClose };
constexpr int kAtOnce = -1;

struct Step {
    const char* name;
    Dialog dialog;
    int after; ///< the event with which the step begins
};
constexpr Step kSteps[] = {
    {"TakingControl", kConnect, kKovaConnectionSetUp},
    {"OpeningSpeaker", kConnect, kKovaRemoteOn},
    {"LeavingTheOldLink", kReconnect, kAtOnce},
    {"RemoteOn", kRemoteOn, kAtOnce},
    {"RemoteSpeaker", kRemoteOn, kKovaRemoteOn},
    {"RemoteOff", kRemoteOff, kAtOnce},
    {"Camera", kEnvironment, kAtOnce},
    {"Microphone", kEnvironment, kKovaImageModeChanged},
    {"SpeakerStop", kEnvironment, kKovaSoundInRunning},
    {"SpeakerStart", kEnvironment, kKovaSoundOutEnded},
    {"Closing", kClose, kAtOnce},
};

class Listener : public AUDIOINCTRL1::CK_AUDIOINCTRL {
    void OnAudioInEvent(int) override {}
};

class RobotDialogs : public testing::TestWithParam<std::tuple<Step, bool>>, protected Owner {
protected:
    void SetUp() override {
        platform::setClock(&clock_);
        saboteur_.Register();
        database_->CreateSpecialFolders();
        database_->SetPlayerSettings(settings);
        microphone_->Init(database_, stream_, saboteur_);
        listener_.Attach(microphone_);
    }
    void TearDown() override {
        time_ = {};
        platform::setClock(nullptr);
    }

    CONNECTSETUPDLG1::Result connect(CONNECTSETUPDLG1::Mode mode, bool disconnectFirst = false) {
        CONNECTSETUPDLG1::XS_CONNECTSETUPDLG dialog;
        dialog.Init(mode, settings, stream_, saboteur_, disconnectFirst);
        return dialog.Run(nullptr, {});
    }
    bool changeHands(REMOTESETUPDLG1::Mode mode) {
        REMOTESETUPDLG1::XS_REMOTESETUPDLG dialog;
        dialog.Init(mode, settings, stream_, saboteur_);
        return dialog.Run(nullptr, {});
    }
    void changeSettings() {
        PLAYER_SETTINGS after = settings;
        after.imageMode = after.micMode = after.soundOutMode = 2;
        database_->SetPlayerSettings(after);
        ENVSETUPDLG1::XS_ENVSETUPDLG dialog;
        dialog.Init(settings, after, saboteur_, microphone_, stream_, dialog.kKeepVolume);
        dialog.Run(nullptr, {});
    }
    void close() {
        KOVACLOSEDLG1::XS_CLOSEDLG dialog;
        dialog.Init(database_, saboteur_, true);
        dialog.Run(nullptr, {});
    }
    void startCameraAndMicrophone() {
        ASSERT_TRUE(saboteur_.ImageStart(settings.imageMode) && listener_.Start());
        for (MSG message; !saboteur_.IsImageRunning() || !saboteur_.IsAudioInRunning();)
            if (GetMessage(&message))
                DispatchMessage(message);
    }

    platform::ManualClock clock_;
    std::atomic<int> speed_ = 1;
    Saboteur saboteur_;
    DATACTRL2::DataCtrlHandle database_;
    StreamHandle stream_;
    AudioInHandle microphone_;
    Listener listener_;
    std::jthread time_{[this](const std::stop_token& stop) {
        for (; !stop.stop_requested(); clock_.advance(5 * speed_))
            std::this_thread::sleep_for(std::chrono::milliseconds(5));
    }};
};

TEST_P(RobotDialogs, EndsWhenTheRobotFallsSilentOrIsGone) {
    using CONNECTSETUPDLG1::Mode, CONNECTSETUPDLG1::Result;
    const auto [step, isDropped] = GetParam();
    if (step.dialog != kConnect) {
        ASSERT_EQ(connect(step.dialog == kRemoteOn ? Mode::LinkOnly : Mode::TakeControl),
                  Result::Connected);
    }
    if (step.dialog == kEnvironment)
        startCameraAndMicrophone();

    saboteur_.trigger = step.after;
    saboteur_.harm = [&] {
        robot.setScript({.pacing = {.mute = true}});
        if (isDropped)
            robot.stop();
        speed_ = isDropped ? 1 : 60;
    };
    if (step.after == kAtOnce)
        std::exchange(saboteur_.harm, nullptr)();
    if (step.dialog == kReconnect)
        robot.stop(); // the link that follows waits for a robot without a limit of ours

    const uint32_t start = GetTickCount();
    switch (step.dialog) {
    case kConnect:
    case kReconnect:
        EXPECT_NE(connect(Mode::TakeControl, step.dialog == kReconnect), Result::Ended);
        break;
    case kRemoteOn:
        changeHands(REMOTESETUPDLG1::Mode::On);
        break;
    case kRemoteOff:
        EXPECT_FALSE(changeHands(REMOTESETUPDLG1::Mode::Off));
        break;
    case kEnvironment:
        changeSettings();
        break;
    case kClose:
        break;
    }
    EXPECT_FALSE(saboteur_.harm) << "the step was never reached";
    speed_ = 1; // else the 15 seconds that closing waits can be over before its fade is
    close();
    EXPECT_TRUE(saboteur_.IsDisconnected());
    EXPECT_TRUE(!isDropped || GetTickCount() - start < 60'000) << "it sat out a limit";
}

INSTANTIATE_TEST_SUITE_P(Steps, RobotDialogs,
                         testing::Combine(testing::ValuesIn(kSteps), testing::Bool()),
                         [](const auto& info) {
                             return std::get<Step>(info.param).name +
                                    std::string(std::get<bool>(info.param) ? "Dropped" : "Silent");
                         });

} // namespace
