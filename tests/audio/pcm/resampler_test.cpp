#include "audio/pcm/resampler_channel.h"

#include <gtest/gtest.h>

#include <cmath>
#include <numeric>

namespace {

TEST(Resampler, AtEqualRatesDelaysByFourSamples) {
    RESAMPLER_CHANNEL channel;
    std::vector<float> in(100);
    std::iota(in.begin(), in.end(), 1.0f);
    channel.PushSamples(in.data(), 100);
    EXPECT_EQ(channel.AvailableOutput(), 100);
    std::vector<float> out(100, 0.5f);
    EXPECT_EQ(channel.PullAdd(out.data(), 200), 100);
    EXPECT_EQ(out[3], 0.5f);
    for (int i = 4; i < 100; ++i)
        EXPECT_EQ(out[size_t(i)], in[size_t(i - 4)] + 0.5f);
}

// A tone keeps its pitch and its height, however the samples are cut into blocks.
TEST(Resampler, KeepsAToneWhateverTheBlocks) {
    for (const auto& [from, to] : {std::pair(22050, 48000), {44100, 48000}, {48000, 16000}}) {
        RESAMPLER_CHANNEL channel;
        channel.Init(uint32_t(from), uint32_t(to));
        const double tone = 2 * M_PI * 440;
        std::vector<float> out;
        for (int i = 0, block = 1; i < from; i += block, block = block % 997 + 31) {
            std::vector<float> in(static_cast<size_t>(block));
            for (int k = 0; k < block; ++k)
                in[size_t(k)] = float(std::sin(tone * (i + k) / from));
            channel.PushSamples(in.data(), block);
            const size_t old = out.size();
            out.resize(old + size_t(channel.AvailableOutput()));
            channel.PullSamples(out.data() + old, int(out.size() - old));
        }
        EXPECT_NEAR(double(out.size()), to, 1100.0 * to / from);
        const double delay = 4.0 / from;
        for (size_t i = 100; i < out.size(); ++i)
            ASSERT_NEAR(out[i], std::sin(tone * (double(i) / to - delay)), 0.01)
                << from << ' ' << i;
    }
}

TEST(Resampler, GivesFixedBlocksOnceThereIsEnoughInput) {
    RESAMPLER_CHANNEL channel;
    channel.InitFixed(22050, 44100, 64);
    std::vector<float> in(20, 1.0f), out(64);
    EXPECT_FALSE(channel.PushAndCheck(in.data(), 20));
    EXPECT_FALSE(channel.PullFixed(out.data(), 64));
    EXPECT_TRUE(channel.PushAndCheck(in.data(), 20));
    EXPECT_TRUE(channel.PullFixed(out.data(), 64));
    EXPECT_EQ(out[63], 1.0f);
}

} // namespace
