#include "audio/wavestream/wavestreamctrlfile.h"
#include "audio/wavestream/wavestreamwriter.h"

#include "platform/core/messages.h"
#include "platform/text/unicode.h"

#include <gtest/gtest.h>

#include <cmath>
#include <filesystem>
#include <fstream>
#include <random>
#include <unistd.h>

namespace fs = std::filesystem;

class WaveStream : public testing::Test {
protected:
    void SetUp() override { fs::create_directory(folder_); }
    void TearDown() override { fs::remove_all(folder_); }

    WSTRING path(const char* name = "song.raw") const {
        return platform::toWide((folder_ / name).string());
    }
    bool exists(const char* name) const { return fs::exists(folder_ / name); }
    size_t sizeOf(const char* name) const { return fs::file_size(folder_ / name); }

    /// Channels that differ, in pieces that fit no block.
    bool write(uint32_t channels, uint32_t frames, uint32_t ratio) {
        std::mt19937 random(frames);
        sound_.assign(channels, std::vector<float>(frames));
        for (auto& channel : sound_)
            for (float& sample : channel)
                sample = float(random() % 2001) / 1000 - 1;
        WAVESTREAMCTRLFILEWRITER writer;
        if (!writer.Create(path(), 48000, channels, frames, ratio))
            return false;
        for (uint32_t at = 0; at < frames; at += 777) {
            std::vector<const float*> pointers;
            for (auto& channel : sound_)
                pointers.push_back(&channel[at]);
            if (!writer.WriteFrames(int(std::min(777u, frames - at)), pointers.data()))
                return false;
        }
        return writer.Finish();
    }
    Peak peakOf(size_t channel, int64_t first, int64_t end) const {
        const auto& sound = sound_[channel];
        const auto [low, high] = std::minmax_element(sound.begin() + first, sound.begin() + end);
        return {*low, *high};
    }

    const fs::path folder_ = fs::temp_directory_path() / ("wave-" + std::to_string(getpid()));
    std::vector<std::vector<float>> sound_;
};

TEST_F(WaveStream, AnswersEveryRangeFromItsTables) {
    struct Case {
        uint32_t channels, frames, ratio, levels;
    };
    for (const Case& c : {Case{1, 250, 10, 2},
                          {2, 32768, 2, 15},
                          {1, 512, 8, 3},
                          {2, 9999, 100, 1},
                          {3, 10000, 100, 2},
                          {2, 99, 100, 0}}) {
        SCOPED_TRACE(std::to_string(c.frames) + " by " + std::to_string(c.ratio));
        ASSERT_TRUE(write(c.channels, c.frames, c.ratio));
        WAVESTREAMCTRLFILE file;
        ASSERT_TRUE(file.Open(path(), 1000));
        uint32_t rate, channels, frames, ratio, levels;
        file.GetInfo(&rate, &channels, &frames, &ratio, &levels);
        EXPECT_EQ(std::vector({rate, channels, frames, ratio, levels}),
                  std::vector({48000u, c.channels, c.frames, c.ratio, c.levels}));

        std::vector<Peak> peaks(c.channels);
        std::mt19937 random(1);
        for (int i = 0; i < 300; ++i) {
            const int64_t first = random() % c.frames;
            const int64_t end = first + 1 + random() % (c.frames - first);
            const size_t channel = random() % c.channels;
            ASSERT_TRUE(file.QueryRangeExact(first, end, peaks.data())) << first << " " << end;
            EXPECT_EQ(peaks[channel], peakOf(channel, first, end)) << first << " " << end;

            // The quick answer rounds both edges down to blocks that are no longer than the span.
            int64_t size = 1;
            for (uint32_t level = 0; level < c.levels && size * c.ratio <= end - first; ++level)
                size *= c.ratio;
            ASSERT_TRUE(file.GetPeakForSpan(first, end - 1, peaks.data()));
            EXPECT_EQ(peaks[channel], peakOf(channel, first / size * size, end / size * size));
        }
        EXPECT_FALSE(file.QueryRangeExact(0, c.frames + 1, peaks.data()));
        EXPECT_FALSE(file.QueryRangeExact(5, 5, peaks.data()));
        EXPECT_FALSE(file.GetPeakForSpan(c.frames, c.frames, peaks.data()));
    }
}

TEST_F(WaveStream, RefusesFilesThatDoNotBelongTogether) {
    ASSERT_TRUE(write(2, 250, 10));
    EXPECT_EQ(sizeOf("song.raw"), 250u * 2 * 4 + 24);
    EXPECT_EQ(sizeOf("song_0.tbl"), 25u * 2 * 8);
    EXPECT_EQ(sizeOf("song_1.tbl"), 2u * 2 * 8);
    const auto opens = [&] { return WAVESTREAMCTRLFILE().Open(path(), 1000); };
    const auto damage = [&](const char* name, int64_t at, uint32_t value) {
        std::fstream file(folder_ / name, std::ios::in | std::ios::out | std::ios::binary);
        file.seekp(at);
        file.write(reinterpret_cast<const char*>(&value), 4);
    };
    ASSERT_TRUE(opens());
    for (const uint32_t ratio : {0u, 1u, 11u}) {
        damage("song.tbh", 12, ratio);
        EXPECT_FALSE(opens()) << ratio;
    }
    damage("song.tbh", 12, 10);
    ASSERT_TRUE(opens());
    damage("song.raw", 2000 + 16, 0); // channels
    EXPECT_FALSE(opens());
    damage("song.raw", 2000 + 16, 0x40000002); // whose product overflows to the right length
    EXPECT_FALSE(opens());
    damage("song.raw", 2000 + 16, 2);
    ASSERT_TRUE(opens());
    fs::remove(folder_ / "song_1.tbl");
    EXPECT_FALSE(opens());

    const float sample[3] = {};
    const float* const channels[] = {sample, sample};
    RAWSTREAMWRITER writer;
    ASSERT_TRUE(writer.Open(path("short.raw"), 48000, 2, 4));
    EXPECT_TRUE(writer.WriteFrames(3, channels));
    EXPECT_FALSE(writer.Finish()) << "a frame is missing";
    EXPECT_FALSE(exists("short.raw"));
    ASSERT_TRUE(writer.Open(path("any.raw"), 48000, 2, RAWSTREAMWRITER::kUnknownFrames));
    EXPECT_TRUE(writer.WriteFrames(3, channels) && writer.Finish());
    EXPECT_EQ(sizeOf("any.raw"), 3u * 2 * 4 + 24);
}

TEST_F(WaveStream, BuildsTablesBesideTheWork) {
    ASSERT_TRUE(write(2, 50'000, 100));
    std::vector<Peak> before(2), after(2);
    WAVESTREAMCTRLFILE file;
    ASSERT_TRUE(file.Open(path(), 0) && file.GetPeakForSpan(20'000, 39'999, before.data()));
    file.Close();
    fs::remove(folder_ / "song.tbh");
    fs::remove(folder_ / "song_1.tbl");

    struct Reports {
        double progress = -1;
        WSTRING done;
    } reports;
    RAW_TO_WAVESTREAMCTRLFILE_THREAD_wavestreamctrlfile1 builder;
    builder.Init(
        nullptr, 5, 7, 100,
        [](int state, const char16_t* path, double progress, void* context) {
            auto& reports = *static_cast<Reports*>(context);
            if (state == 1)
                reports.done = path;
            else
                reports.progress = std::max(reports.progress, progress);
        },
        &reports);
    const auto wait = [&] {
        reports.done = u"";
        MSG message;
        while (reports.done.IsEmpty() && GetMessage(&message))
            DispatchMessage(message);
    };
    builder.Start(path());
    builder.Start(path()); // over the first one
    wait();
    EXPECT_TRUE(reports.done == path());
    ASSERT_TRUE(file.Open(path(), 0));
    ASSERT_TRUE(file.GetPeakForSpan(20'000, 39'999, after.data()));
    EXPECT_EQ(before, after);
    file.Close();

    WAVESTREAMTABLEBUILDER steps;
    double progress = 0;
    bool done = true;
    ASSERT_TRUE(steps.Create(path(), 100));
    ASSERT_TRUE(steps.Step(&progress, &done, 25'000));
    EXPECT_FALSE(done);
    EXPECT_DOUBLE_EQ(progress, 0.5);
    steps.Finish();
    EXPECT_FALSE(file.Open(path(), 0)) << "half of the tables are none";
    builder.Start(path("none.raw"));
    wait();
}
