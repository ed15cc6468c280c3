#include "control/movements.h"
#include "tests/control/real_fixture.h"

#include <fstream>

TEST_F(Control, DrivesTheRobotFromConnectToDisconnect) {
    connectAndTakeControl();
    char16_t connected[kHostTextSize];
    host->GetConnectedHost(connected);
    EXPECT_EQ(connected, address);

    ASSERT_TRUE(host->DoWalking(10, gait::kPlain, 0, 0)); // on and on
    ASSERT_TRUE(platform::pumpUntil([&] { return robot.seen().walking; }, 10'000));
    ASSERT_TRUE(host->StopWalking());
    EXPECT_TRUE(await(kKovaMotionDone, 10, 1));
    ASSERT_TRUE(host->ChangeHeadAngle(11, 40, 10, 3));
    EXPECT_TRUE(await(kKovaMotionDone, 11, 1));
    int pan = 0;
    const auto looksAside = [&] {
        host->GetHeadAngle(&pan, nullptr);
        return pan >= 39;
    };
    EXPECT_TRUE(platform::pumpUntil(looksAside, 5000)) << pan;
    ASSERT_TRUE(host->PlayMotion(12, 0x0B0100FF, 0, 0, 0));
    EXPECT_TRUE(await(kKovaMotionDone, 12, 1));

    ASSERT_TRUE(host->ImageStart(0));
    EXPECT_TRUE(await(kKovaImageOn));
    EXPECT_TRUE(await(kKovaImageFrame));
    void* picture = nullptr;
    int width = 0, height = 0;
    EXPECT_TRUE(host->GetImageFrame(&picture, &width, &height));
    EXPECT_GT(width * height, 0);
    ASSERT_TRUE(host->ImageSetMode(1));
    EXPECT_TRUE(await(kKovaImageModeChanged));
    ASSERT_TRUE(host->ImageStop());
    EXPECT_TRUE(await(kKovaImageOff));

    ASSERT_TRUE(host->AudioInStart(7, 44100));
    EXPECT_TRUE(await(kKovaSoundInRunning));
    EXPECT_TRUE(await(kKovaSoundInBlock));
    ASSERT_TRUE(host->AudioInStop());
    EXPECT_TRUE(await(kKovaSoundInEnded));

    ASSERT_TRUE(host->AudioOutStart(7, PlayLoop::Once, 48000));
    EXPECT_TRUE(await(kKovaSoundOutPlaying));
    const std::vector<float> tone(4800, 0.5f);
    const float* const channels[] = {tone.data(), tone.data()};
    std::thread([&] { host->AudioOutSendData(2, channels, int(tone.size())); }).join();
    EXPECT_TRUE(robot.waitFor([](const auto& heard) { return heard.sound.size() > 8 * 4096; }));
    ASSERT_TRUE(host->AudioOutStop());
    EXPECT_TRUE(await(kKovaSoundOutEnded));

    ASSERT_TRUE(host->RequestRobotFunction0(20)); // to its station
    EXPECT_TRUE(await(kKovaFunctionOn));
    EXPECT_TRUE(await(kKovaFunctionDone, 20, 1));
    EXPECT_TRUE(await(kKovaFunctionOff));
    ASSERT_TRUE(host->CancelRemoteRequest());
    EXPECT_TRUE(await(kKovaReleaseBegun));

    ASSERT_TRUE(host->StopRemoteControl());
    EXPECT_TRUE(await(kKovaRemoteOff));
    ASSERT_TRUE(host->Disconnect());
    EXPECT_TRUE(await(kKovaDisconnected));
    EXPECT_TRUE(host->IsIdle());
}

TEST_F(Control, NeedsNoDesktop) {
    std::ifstream maps("/proc/self/maps");
    const std::string loaded(std::istreambuf_iterator<char>(maps), {});
    EXPECT_NE(loaded.find("libKovaControl"), loaded.npos);
    EXPECT_EQ(loaded.find("libQt"), loaded.npos);
}

TEST_F(Control, SurvivesTheLossOfTheLink) {
    connectAndTakeControl();
    ASSERT_TRUE(host->ImageStart(0));
    ASSERT_TRUE(await(kKovaImageFrame));
    ASSERT_TRUE(host->DoWalking(10, gait::kPlain, 0, 0));
    ASSERT_TRUE(host->SendCommand(11, 9, 0, 0, 0, 0));
    robot.dropConnection();
    EXPECT_TRUE(await(kKovaDisconnected));
    EXPECT_TRUE(await(kKovaImageOff));
    EXPECT_TRUE(await(kKovaRemoteOff));
    EXPECT_TRUE(await(kKovaMotionDone, 10, 1)) << "it was with the robot already";
    EXPECT_EQ(std::ranges::count(seen, kKovaCommandDone, &Seen::event), 1);
    EXPECT_FALSE(host->DoWalking(12, gait::kPlain, 0, 0));
    connectAndTakeControl();
    ASSERT_TRUE(host->SetPosture(13, 1));
    EXPECT_TRUE(await(kKovaMotionDone, 13, 1));
}

TEST_F(Control, ConnectsAgainBeforeItHasHeardThatTheRobotIsGone) {
    connectAndTakeControl();
    platform::SharedBlock block;
    ASSERT_TRUE(block.open(kStateBlockName, sizeof(StateBlock)));
    const auto& slot = static_cast<const StateBlock*>(block.data())->slots[0];
    robot.dropConnection();
    for (int i = 0; i < 500 && slot.windowCount > 0; ++i)
        platform::waitServingSent(-1, 10); // what is posted waits
    ASSERT_EQ(slot.windowCount, 0);
    EXPECT_TRUE(host->Disconnect());
    EXPECT_TRUE(await(kKovaDisconnected));
    connectAndTakeControl();
}

TEST_F(Control, LeavesTheRobotToOthers) {
    connectAndTakeControl();
    auto* other = plugin.GetProc<KovaCreateInstance>(u"CreateInstance")();
    std::vector<int> heard;
    const auto onEvent = [](int event, int, int, intptr_t, const int32_t*, const int32_t*,
                            void* user) { static_cast<std::vector<int>*>(user)->push_back(event); };
    const auto hears = [&heard](int event) {
        return platform::pumpUntil([&] { return std::ranges::count(heard, event) > 0; }, 10'000);
    };
    other->Initialize(0, onEvent, &heard);
    ASSERT_TRUE(other->Connect(1, address.c_str(), u"owner", u"pass", nullptr));
    EXPECT_TRUE(hears(kKovaConnected));
    EXPECT_TRUE(hears(kKovaRemoteOn)) << "it is under remote control already";
    ASSERT_TRUE(other->Disconnect());
    EXPECT_TRUE(hears(kKovaDisconnected));
    char16_t connected[kHostTextSize];
    other->GetConnectedHost(connected);
    EXPECT_EQ(std::u16string(connected), u"");
    ASSERT_TRUE(host->DoWalking(10, gait::kPlain, 0, 10));
    EXPECT_TRUE(await(kKovaMotionDone, 10, 1));
    EXPECT_TRUE(plugin.GetProc<KovaDeleteInstance>(u"DeleteInstance")(other));
}
