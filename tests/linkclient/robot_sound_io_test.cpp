#include "linkclient/robot_sound_io.h"

#include <gtest/gtest.h>

#include <atomic>
#include <chrono>
#include <thread>
#include <vector>

#include "platform/core/clock.h"

TEST(RobotSoundIo, KnowsTheSoundModes) {
    const struct {
        int mode, rate, bits, channels;
    } cases[] = {{0, 16000, 16, 2}, {3, 16000, 16, 1}, {4, 8000, 16, 2},
                 {9, 16000, 8, 1},  {12, 8000, 8, 2},  {20, 8000, 8, 1}};
    for (const auto& c : cases) {
        tWAVEFORMATEX format;
        CATPDirectSound().MakeWaveFomat(c.mode, &format);
        EXPECT_EQ(format.nSamplesPerSec, uint32_t(c.rate)) << c.mode;
        EXPECT_EQ(format.wBitsPerSample, c.bits) << c.mode;
        EXPECT_EQ(format.nChannels, c.channels) << c.mode;
        EXPECT_EQ(format.nAvgBytesPerSec, uint32_t(c.rate * c.bits / 8 * c.channels)) << c.mode;
    }
}

TEST(RobotSoundIo, TakesSoundForASecondAhead) {
    platform::ManualClock time;
    platform::setClock(&time);
    CATPDirectSound sound;
    std::vector<char> quarter(2000);
    EXPECT_EQ(sound.PlayWaveData(quarter.data(), 2000), 0) << "not started";
    ASSERT_EQ(sound.StartPlay(15), 1);
    for (int i = 0; i < 4; ++i)
        EXPECT_EQ(sound.PlayWaveData(quarter.data(), 2000), 1);
    time.advance(100);
    EXPECT_EQ(sound.PlayWaveData(quarter.data(), 2000), 0) << "still to be played";
    time.advance(200);
    EXPECT_EQ(sound.PlayWaveData(quarter.data(), 2000), 1);
    EXPECT_EQ(sound.EndPlay(), 1);
    platform::setClock(nullptr);
}

TEST(RobotSoundIo, RecordsInBlocks) {
    struct Heard {
        std::atomic<int> blocks{0}, wrong{0};
    } heard;
    CATPDirectSound sound;
    ASSERT_EQ(sound.StartCapture(
                  3,
                  [](void*, unsigned long size, int, void* context) {
                      auto* heard = static_cast<Heard*>(context);
                      ++heard->blocks;
                      heard->wrong += size != 4096;
                      return 1;
                  },
                  &heard),
              1);
    for (int i = 0; i < 500 && heard.blocks < 2; ++i)
        std::this_thread::sleep_for(std::chrono::milliseconds(10));
    EXPECT_TRUE(sound.GetCaptureFlag());
    EXPECT_EQ(sound.EndCapture(), 1);
    EXPECT_GE(heard.blocks, 2);
    EXPECT_EQ(heard.wrong, 0);
    EXPECT_EQ(sound.EndCapture(), 0);
}
