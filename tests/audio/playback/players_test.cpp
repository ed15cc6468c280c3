#include "audio/pcm/wavefilewriter.h"
#include "audio/playback/audiofile_graph.h"
#include "audio/playback/directsoundhost.h"
#include "audio/playback/wavefileplayer.h"
#include "audio/playback/wavefilerecoder.h"

#include "platform/text/unicode.h"
#include "tests/audio/playback/sound_files.h"

#include <gtest/gtest.h>

#include <csignal>
#include <new>
#include <sys/resource.h>
#include <thread>

using WAVEFILEPLAYER1::WAVEFILEPLAYER;
using WAVEFILERECODER1::WAVEFILERECODER;

namespace {

// Without a device the host follows the clock that the tests move.
const bool hasNoDevice = setenv("SDL_AUDIODRIVER", "dummy", 1) == 0;

thread_local bool isWatched = false;
std::atomic<int> allocations = 0;

template <class Condition>
void waitFor(Condition condition) {
    while (!condition())
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
}

WSTRING wide(const std::string& path) {
    return platform::toWide(path);
}

struct Output {
    FLOAT_BUFFER left, right;
    float* pointers[2];
    explicit Output(int frames) : left(size_t(frames)), right(size_t(frames)) {
        pointers[0] = left.data();
        pointers[1] = right.data();
    }
};

} // namespace

#pragma GCC diagnostic ignored "-Wmismatched-new-delete" // both are here

void* operator new(size_t size) {
    if (isWatched)
        ++allocations;
    if (void* memory = std::malloc(size ? size : 1))
        return memory;
    throw std::bad_alloc();
}
void operator delete(void* memory) noexcept {
    std::free(memory);
}
void operator delete(void* memory, size_t) noexcept {
    std::free(memory);
}

TEST(WaveFilePlayer, AddsAFileToTheMix) {
    SoundFolder folder;
    const std::string file = folder.path("mono.wav");
    WAVEFILEWRITER writer;
    const FLOAT_BUFFER ramp = [] {
        FLOAT_BUFFER values(3000);
        for (size_t i = 0; i < values.size(); ++i)
            values[i] = float(i) / 4096;
        return values;
    }();
    ASSERT_TRUE(writer.Create(wide(file), 1, 48000, 16));
    ASSERT_TRUE(writer.WriteChannels({ramp}) && writer.Close());

    WAVEFILEPLAYER player;
    Output out(2000);
    out.left[7] = 0.5f;
    EXPECT_TRUE(player.Read(out.pointers, 2000)) << "nothing is open";
    EXPECT_EQ(out.left[7], 0.5f);

    player.SetOutputRate(48000);
    ASSERT_TRUE(player.Open(wide(file)));
    EXPECT_TRUE(player.IsOpen());
    EXPECT_FALSE(player.Read(out.pointers, 2000));
    EXPECT_NEAR(out.left[7], 0.5f + ramp[3], 1e-3) << "the converter delays by four samples";
    EXPECT_NEAR(out.right[1999], ramp[1995], 1e-3) << "one channel plays on both sides";
    WAVEFILEPLAYER::FillSilence(out.pointers, 2000);
    EXPECT_TRUE(player.Read(out.pointers, 2000));
    EXPECT_FALSE(player.IsOpen()) << "closed at its end";
    EXPECT_NEAR(out.left[999], ramp[2995], 1e-3);
    EXPECT_EQ(out.left[1000], 0);

    ASSERT_TRUE(player.Open(wide(file)));
    EXPECT_FALSE(player.Open(u"/none.wav"));
    EXPECT_FALSE(player.IsOpen());
}

TEST(WaveFileRecoder, WritesWhatItWasFed) {
    SoundFolder folder;
    const std::string file = folder.path("recorded.wav");
    const FLOAT_BUFFER sound(5000, 0.25f);
    const float* const in[] = {sound.data()};
    struct Case {
        int limit, fed, expected;
        double progress;
    };
    for (const Case& c : {Case{-1, 4, 20000, 0}, {12000, 4, 12000, 1}, {40000, 4, 20000, 0.5}}) {
        SCOPED_TRACE(c.limit);
        WAVEFILERECODER recorder;
        recorder.Feed(in, 1, 5000);
        ASSERT_TRUE(recorder.Start(wide(file), 2, 16, 48000, c.limit, 24576));
        for (int i = 0; i < c.fed; ++i)
            recorder.Feed(i == 1 ? nullptr : in, 1, 5000);
        EXPECT_TRUE(recorder.Stop()) << "after the rest is written";
        double progress = -1;
        EXPECT_EQ(recorder.GetProgress(&progress), c.progress == 1);
        EXPECT_DOUBLE_EQ(progress, c.progress);

        WAVEFILEREADER reader;
        ASSERT_TRUE(reader.Open(wide(file)));
        ASSERT_EQ(reader.GetFrameCount(), c.expected);
        std::vector<FLOAT_BUFFER> channels(2, FLOAT_BUFFER(12000));
        reader.ReadFramesPadded(12000, channels);
        EXPECT_NEAR(channels[0][4999], 0.25f, 1e-3);
        EXPECT_EQ(channels[0][5000], 0) << "no microphone is silence";
        EXPECT_EQ(channels[1][0], 0) << "and so is a missing channel";
    }
    WAVEFILERECODER recorder;
    EXPECT_FALSE(recorder.Start(u"/no such folder/x.wav", 2, 16, 48000, -1, 24576));
    ASSERT_TRUE(recorder.Start(wide(file), 2, 16, 48000, -1, 24576));
    EXPECT_TRUE(recorder.Stop());
    EXPECT_FALSE(std::filesystem::exists(file)) << "nothing was recorded";

    // As on a full disk.
    std::signal(SIGXFSZ, SIG_IGN);
    rlimit before{}, small{};
    getrlimit(RLIMIT_FSIZE, &before);
    small = {100'000, before.rlim_max};
    setrlimit(RLIMIT_FSIZE, &small);
    ASSERT_TRUE(recorder.Start(wide(file), 1, 16, 48000, -1, 500'000));
    for (int i = 0; i < 40; ++i)
        recorder.Feed(in, 1, 5000);
    double progress = 0;
    waitFor([&] { return recorder.GetProgress(&progress); });
    EXPECT_LE(recorder.GetRecordedFrames(), 50'000u) << "only what was written counts";
    EXPECT_FALSE(recorder.Stop());
    setrlimit(RLIMIT_FSIZE, &before);
}

TEST(DirectSoundHost, CallsForEveryBlockAndAllocatesNothing) {
    ASSERT_TRUE(hasNoDevice);
    SoundFolder folder;
    const std::string music = folder.make("music.mp3", 8), talk = folder.make("talk.wav", 8);
    const std::string news = folder.make("news.wav", 8, "-ar 22050 -ac 1");
    struct Mix {
        AUDIOFILE_GRAPH graph;
        WAVEFILEPLAYER players[2];
        WAVEFILERECODER recorder;
        std::atomic<int> calls = 0;
        std::atomic<bool> hasInput = false;
    } mix;
    mix.graph.SetSampleRate(48000);
    mix.graph.SetBlockSize(6144);
    ASSERT_TRUE(mix.graph.Open(wide(music)) && mix.graph.Run());
    for (WAVEFILEPLAYER& player : mix.players)
        player.SetOutputRate(48000);
    ASSERT_TRUE(mix.players[0].Open(wide(talk)) && mix.players[1].Open(wide(news)));
    ASSERT_TRUE(mix.recorder.Start(wide(folder.path("out.wav")), 2, 16, 48000, -1, 24576));

    platform::ManualClock time;
    platform::setClock(&time);
    DIRECTSOUNDHOST host;
    host.SetCallback(
        [](float** in, float** out, int frames, void* self) {
            auto& mix = *static_cast<Mix*>(self);
            isWatched = mix.calls >= 5;
            mix.graph.Read(out, frames);
            for (WAVEFILEPLAYER& player : mix.players)
                player.Read(out, frames);
            mix.recorder.Feed(in, 2, frames);
            mix.hasInput = in != nullptr;
            ++mix.calls;
        },
        &mix);
    EXPECT_FALSE(host.Open(0, 2, 2, 16, 48000, 0, 6144));
    ASSERT_TRUE(host.Open(0, 2, 2, 16, 48000, 4, 6144));
    ASSERT_TRUE(host.Start());
    time.advance(128);
    std::this_thread::sleep_for(std::chrono::milliseconds(50));
    EXPECT_EQ(mix.calls, 0) << "the first block is not left yet";
    time.advance(1);
    for (int i = 1; i <= 40; ++i) {
        waitFor([&] { return mix.calls >= i; });
        EXPECT_EQ(mix.calls, i);
        time.advance(128);
    }
    host.Close();
    EXPECT_EQ(allocations, 0);
    EXPECT_TRUE(mix.hasInput);

    ASSERT_TRUE(host.Open(0, 0, 2, 16, 48000, 4, 6144) && host.Start());
    const int before = mix.calls;
    time.advance(129);
    waitFor([&] { return mix.calls > before; });
    EXPECT_FALSE(mix.hasInput) << "no microphone was asked for";
    host.Close();
    platform::setClock(nullptr);
}

TEST(DirectSoundHost, OffersFormatsInTheirOrder) {
    EXPECT_EQ(DSOUND_PLAYBACK::ListFormats().size(), 16u);
    EXPECT_EQ(DSOUND_PLAYBACK::ListFormatsWide().size(), 28u);
    const PCM_FORMAT_LIST capture = DSOUND_CAPTURE::ListFormats();
    EXPECT_EQ(capture[5], (PCM_FORMAT_RECORD{44100, 16, 1})) << "by channels";
    EXPECT_EQ(capture[9], (PCM_FORMAT_RECORD{48000, 8, 2})) << "by bits";
}
