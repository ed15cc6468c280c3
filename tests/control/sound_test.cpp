// Sound on its way between host and robot.

#include <gtest/gtest.h>

#include <atomic>
#include <numeric>
#include <thread>

#include "linkclient/lumex.h"
#include "tests/control/rig.h"

namespace {

struct Remote : testing::Test, Rig {
    Remote() {
        connect();
        takeControl();
    }
    /// The speaker plays at the host's own rate, and the silence at the start is over.
    void play(int format, int rate) {
        ASSERT_TRUE(host->AudioOutStart(format, PlayLoop::Once, rate));
        settle();
        say(0, 0, 1);
        link.speaker.clear();
        link.packets.clear();
    }
    void say(float left, float right, int count, int channels = 2) {
        const std::vector<float> sound[] = {std::vector<float>(size_t(count), left),
                                            std::vector<float>(size_t(count), right)};
        const float* samples[] = {sound[0].data(), sound[1].data()};
        EXPECT_TRUE(host->AudioOutSendData(channels, samples, count));
    }
};

} // namespace

TEST_F(Remote, SpeaksInEveryFormat) {
    const struct {
        int format, rate;
        std::vector<uint8_t> frame; ///< of 1 on the left and -0.5 on the right
    } cases[] = {
        {0, 16000, {0xFF, 0x7F, 0x01, 0xC0}},
        {3, 8000, {0xFF, 0x41}},
        {4, 8000, {0x9F}},
        {7, 16000, {0xFF, 0x1F}},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.format);
        play(c.format, c.rate);
        say(1, -0.5, 1000);
        const size_t size = c.frame.size();
        ASSERT_GT(link.speaker.size(), 900 * size);
        const auto* middle = &link.speaker[500 * size];
        EXPECT_EQ(std::vector<uint8_t>(middle, middle + size), c.frame);
        host->AudioOutStop();
    }
    play(0, 16000);
    say(1, 0, 1000, 1);
    EXPECT_EQ(link.speaker[500 * 4 + 3], 0x7F) << "one channel goes to both sides";
}

TEST_F(Remote, BeginsWithSilenceAndCutsBigBlocks) {
    host->AudioOutStart(4, PlayLoop::Once, 8000);
    settle();
    say(1, 1, 1000);
    EXPECT_EQ(std::accumulate(link.packets.begin(), link.packets.begin() + 8, 0), 8 * 4096);
    EXPECT_EQ(std::count(link.speaker.begin(), link.speaker.begin() + 8 * 4096, 0x80), 8 * 4096);
    host->AudioOutStop();

    play(0, 16000);
    say(0, 0, 2048);
    ASSERT_EQ(link.packets.size(), 2u);
    EXPECT_EQ(link.packets[0], 7680);
    EXPECT_EQ(link.packets[1] % 4, 0);
}

TEST_F(Remote, DropsSoundThatNobodyWants) {
    say(1, 1, 100);
    play(7, 16000);
    host->AudioOutSetMute(true);
    say(1, 1, 100);
    host->AudioOutSetMute(false);
    link.report(1, 4096 << 16); // it has fallen
    say(1, 1, 100);
    link.report(1, 1 << 16);
    host->RequestRobotFunction0(1);
    say(1, 1, 100);
    EXPECT_EQ(link.speaker.size(), 0u);
}

TEST_F(Remote, PlaysAgainAfterAFailure) {
    play(7, 16000);
    events();
    link.refused = {"AudioSendData", "AudioSendPlay"};
    std::thread([this] { say(1, 1, 100); }).join(); // the host's sound has a thread of its own
    settle();
    EXPECT_FALSE(host->IsAudioOutPlaying());
    say(1, 1, 100);
    link.refused = {};
    settle();
    EXPECT_TRUE(host->IsAudioOutPlaying());
    EXPECT_EQ(events().find('<'), std::string::npos) << "the host hears nothing of it";
    say(1, 1, 100);
    EXPECT_GT(link.speaker.size(), 0u);
    host->StopRemoteControl();
    settle();
    EXPECT_EQ(events(), "AudioSendStop <18> InternalControl <8>");
}

TEST_F(Remote, IsSpokenToWhileItStopsAndStarts) {
    play(7, 16000);
    std::atomic<bool> ends = false;
    std::thread speaker([&] {
        while (!ends)
            say(1, 1, 100);
    });
    for (int i = 0; i < 100; ++i) {
        host->AudioOutSetMute(i % 2);
        host->AudioOutFlush();
        host->AudioOutSetPlayLoop(PlayLoop(i % 3 == 0));
        host->AudioOutStop();
        host->AudioOutStart(i % 8, PlayLoop::Once, 48000);
        link.answer();
    }
    ends = true;
    speaker.join();
    EXPECT_TRUE(host->IsAudioOutPlaying());
}

TEST_F(Remote, HearsInTheRateOfTheHost) {
    link.microphone.resize(4000);
    for (size_t i = 0; i < 4000; i += 4)
        link.microphone[i + 1] = 0x40, link.microphone[i + 3] = 0xC0; // 0.5 and -0.5
    int blocks = 0;
    onHostEvent = [&](int event, int, int, intptr_t data) {
        if (event != kKovaSoundInBlock)
            return;
        const auto& block = *reinterpret_cast<const AUDIO_IN_BLOCK*>(data);
        EXPECT_EQ(block.channels, 2);
        EXPECT_NEAR(block.frames, 2000, 20);
        EXPECT_FLOAT_EQ(block.channel0[1000], 0.5);
        EXPECT_FLOAT_EQ(block.channel1[1000], -0.5);
        EXPECT_EQ(block.rawSize, 4000);
        ++blocks;
    };
    link.notify(kLinkAudioUpdate, 0, 4000);
    ASSERT_TRUE(host->AudioInStart(0, 32000));
    settle();
    EXPECT_FALSE(host->AudioInStart(4, 8000)) << "and the running stream does not change";
    for (const int size : {4000, 0, -1, 1 << 30})
        link.notify(kLinkAudioUpdate, 0, size);
    EXPECT_EQ(blocks, 1);

    onHostEvent = [&, depth = 0](int, int, int, intptr_t data) mutable {
        const auto& block = *reinterpret_cast<const AUDIO_IN_BLOCK*>(data);
        if (++depth > 1)
            return;
        link.microphone.assign(8000, 0);
        link.notify(kLinkAudioUpdate, 0, 8000);
        EXPECT_FLOAT_EQ(block.channel0[1000], 0.5) << "the next block leaves this one alone";
    };
    link.notify(kLinkAudioUpdate, 0, 4000);
}
