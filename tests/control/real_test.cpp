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
    EXPECT_TRUE(await(KOVA_MOTION_DONE, 10, 1));
    ASSERT_TRUE(host->ChangeHeadAngle(11, 40, 10, 3));
    EXPECT_TRUE(await(KOVA_MOTION_DONE, 11, 1));
    int pan = 0;
    const auto looksAside = [&] {
        host->GetHeadAngle(&pan, nullptr);
        return pan >= 39;
    };
    EXPECT_TRUE(platform::pumpUntil(looksAside, 5000)) << pan;
    ASSERT_TRUE(host->PlayMotion(12, 0x0B0100FF, 0, 0, 0));
    EXPECT_TRUE(await(KOVA_MOTION_DONE, 12, 1));

    ASSERT_TRUE(host->ImageStart(0));
    EXPECT_TRUE(await(KOVA_IMAGE_ON));
    EXPECT_TRUE(await(KOVA_IMAGE_FRAME));
    void* picture = nullptr;
    int width = 0, height = 0;
    EXPECT_TRUE(host->GetImageFrame(&picture, &width, &height));
    EXPECT_GT(width * height, 0);
    ASSERT_TRUE(host->ImageSetMode(1));
    EXPECT_TRUE(await(KOVA_IMAGE_MODE_CHANGED));
    ASSERT_TRUE(host->ImageStop());
    EXPECT_TRUE(await(KOVA_IMAGE_OFF));

    ASSERT_TRUE(host->AudioInStart(7, 44100));
    EXPECT_TRUE(await(KOVA_SOUND_IN_RUNNING));
    EXPECT_TRUE(await(KOVA_SOUND_IN_BLOCK));
    ASSERT_TRUE(host->AudioInStop());
    EXPECT_TRUE(await(KOVA_SOUND_IN_ENDED));

    ASSERT_TRUE(host->AudioOutStart(7, PLAY_LOOP::Once, 48000));
    EXPECT_TRUE(await(KOVA_SOUND_OUT_PLAYING));
    const std::vector<float> tone(4800, 0.5f);
    const float* const channels[] = {tone.data(), tone.data()};
    std::thread([&] { host->AudioOutSendData(2, channels, int(tone.size())); }).join();
    EXPECT_TRUE(robot.waitFor([](const auto& heard) { return heard.sound.size() > 8 * 4096; }));
    ASSERT_TRUE(host->AudioOutStop());
    EXPECT_TRUE(await(KOVA_SOUND_OUT_ENDED));

    ASSERT_TRUE(host->RequestRobotFunction0(20)); // to its station
    EXPECT_TRUE(await(KOVA_FUNCTION_ON));
    EXPECT_TRUE(await(KOVA_FUNCTION_DONE, 20, 1));
    EXPECT_TRUE(await(KOVA_FUNCTION_OFF));
    ASSERT_TRUE(host->CancelRemoteRequest());
    EXPECT_TRUE(await(KOVA_RELEASE_BEGUN));

    ASSERT_TRUE(host->StopRemoteControl());
    EXPECT_TRUE(await(KOVA_REMOTE_OFF));
    ASSERT_TRUE(host->Disconnect());
    EXPECT_TRUE(await(KOVA_DISCONNECTED));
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
    ASSERT_TRUE(await(KOVA_IMAGE_FRAME));
    ASSERT_TRUE(host->DoWalking(10, gait::kPlain, 0, 0));
    ASSERT_TRUE(host->SendCommand(11, 9, 0, 0, 0, 0));
    robot.dropConnection();
    EXPECT_TRUE(await(KOVA_DISCONNECTED));
    EXPECT_TRUE(await(KOVA_IMAGE_OFF));
    EXPECT_TRUE(await(KOVA_REMOTE_OFF));
    EXPECT_TRUE(await(KOVA_MOTION_DONE, 10, 1)) << "it was with the robot already";
    EXPECT_EQ(std::ranges::count(seen, KOVA_COMMAND_DONE, &Seen::event), 1);
    EXPECT_FALSE(host->DoWalking(12, gait::kPlain, 0, 0));
    connectAndTakeControl();
    ASSERT_TRUE(host->SetPosture(13, 1));
    EXPECT_TRUE(await(KOVA_MOTION_DONE, 13, 1));
}

TEST_F(Control, LeavesTheRobotToOthers) {
    connectAndTakeControl();
    auto* other = plugin.GetProc<KOVA_CREATE_INSTANCE>(u"CreateInstance")();
    std::vector<int> heard;
    const auto onEvent = [](int event, int, int, intptr_t, const int32_t*, const int32_t*,
                            void* user) { static_cast<std::vector<int>*>(user)->push_back(event); };
    const auto hears = [&heard](int event) {
        return platform::pumpUntil([&] { return std::ranges::count(heard, event) > 0; }, 10'000);
    };
    other->Initialize(0, onEvent, &heard);
    ASSERT_TRUE(other->Connect(1, address.c_str(), u"owner", u"pass", nullptr));
    EXPECT_TRUE(hears(KOVA_CONNECTED));
    EXPECT_TRUE(hears(KOVA_REMOTE_ON)) << "it is under remote control already";
    ASSERT_TRUE(other->Disconnect());
    EXPECT_TRUE(hears(KOVA_DISCONNECTED));
    char16_t connected[kHostTextSize];
    other->GetConnectedHost(connected);
    EXPECT_EQ(std::u16string(connected), u"");
    ASSERT_TRUE(host->DoWalking(10, gait::kPlain, 0, 10));
    EXPECT_TRUE(await(KOVA_MOTION_DONE, 10, 1));
    EXPECT_TRUE(plugin.GetProc<KOVA_DELETE_INSTANCE>(u"DeleteInstance")(other));
}
