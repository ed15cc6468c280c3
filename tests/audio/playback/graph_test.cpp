#include "audio/playback/audiofile_graph.h"

#include "platform/text/unicode.h"
#include "tests/audio/playback/radio.h"
#include "tests/audio/playback/sound_files.h"
#include "tests/support/http_server.h"
#include "tests/support/programs.h"

#include <gtest/gtest.h>

#include <atomic>
#include <chrono>
#include <cmath>
#include <future>
#include <thread>

namespace {

constexpr int kRate = 48000, kBlock = 6144, kBlockMs = 128;

bool open(AUDIOFILE_GRAPH& graph, const std::string& file) {
    graph.SetSampleRate(kRate);
    graph.SetBlockSize(kBlock);
    return graph.Open(platform::toWide(file).c_str());
}

/// Left and right in turn, as steps of 16 bits, up to the end. A block is read when it is there, so
/// that no silence of a hungry reader gets in. `start` is the place where the sound begins.
std::vector<float> play(AUDIOFILE_GRAPH& graph, int64_t start = 0, int blocks = 1 << 20) {
    std::vector<float> sound, left(kBlock), right(kBlock);
    float* const channels[] = {left.data(), right.data()};
    for (int got = 0; got < blocks && !graph.IsDrained();) {
        int64_t position = 0;
        graph.GetPositionMs(&position);
        if (position - start + 1 < (got + 1) * kBlockMs) {
            std::this_thread::sleep_for(std::chrono::microseconds(200));
            continue;
        }
        graph.Read(channels, kBlock);
        for (int i = 0; i < kBlock; ++i) {
            sound.push_back(left[size_t(i)] * 32768);
            sound.push_back(right[size_t(i)] * 32768);
        }
        ++got;
    }
    return sound;
}

/// The worst difference to `expected` from `frame` on; silence follows its end.
float worst(const std::vector<float>& sound, const std::vector<int16_t>& expected,
            size_t frame = 0) {
    float result = 0;
    for (size_t i = 0; i < sound.size(); ++i) {
        const size_t at = frame * 2 + i;
        result =
            std::max(result, std::abs(sound[i] - float(at < expected.size() ? expected[at] : 0)));
    }
    return result;
}

struct Kind {
    const char *name, *options;
    int seekSlack; ///< frames: some files tell their times in milliseconds
    int channels = 2;
};
const Kind kKinds[] = {
    {"plain.wav", "", 0},
    {"old.wav", "-ar 22050 -ac 1 -c:a pcm_u8", 0, 1},
    {"song.mp3", "-b:a 128k", 0},
    {"varying.mp3", "-q:a 4", 0},
    {"song.wma", "-c:a wmav2", 48},
    {"film.wmv", "-f lavfi -i testsrc=d=5:s=160x120 -c:a wmav2", 48},
    {"talk.asf", "-ar 16000 -ac 1 -c:a wmav1", 48, 1},
};
/// After a seek the rate converter may start between two samples, which the tones show as this.
constexpr float kHalfSample = 400;

} // namespace

TEST(AudioFileGraph, PlaysEveryKindAsItIsDecoded) {
    SoundFolder folder;
    for (const Kind& kind : kKinds) {
        SCOPED_TRACE(kind.name);
        const std::string file = folder.make(kind.name, 5, kind.options);
        const auto expected = folder.decode(file, kRate, kind.channels);
        AUDIOFILE_GRAPH graph;
        ASSERT_TRUE(open(graph, file));
        int64_t ms = 0;
        EXPECT_TRUE(graph.GetDurationMs(&ms));
        EXPECT_NEAR(double(ms), 5000, 150);
        EXPECT_TRUE(graph.GetPositionMs(&ms));
        EXPECT_EQ(ms, 0);
        ASSERT_TRUE(graph.Run());
        const auto sound = play(graph);
        EXPECT_EQ(sound.size() / 2 / kBlock, (expected.size() / 2 + kBlock - 1) / kBlock)
            << "the last block is filled up";
        EXPECT_LE(worst(sound, expected), 1);

        ASSERT_TRUE(graph.SeekFraction(0.5)) << "also after the end";
        EXPECT_FALSE(graph.IsDrained());
        ASSERT_TRUE(graph.GetDurationMs(&ms));
        const auto later = play(graph, ms / 2, 3);
        const int place = int(ms * kRate / 2000);
        float nearest = 65536;
        for (int shift = -kind.seekSlack; shift <= kind.seekSlack; ++shift)
            nearest = std::min(nearest, worst(later, expected, size_t(place + shift)));
        EXPECT_LE(nearest, kHalfSample);
    }
}

TEST(AudioFileGraph, GoesOnWhereItWasStopped) {
    SoundFolder folder;
    const std::string file = folder.make("plain.wav", 3);
    const auto expected = folder.decode(file, kRate);
    AUDIOFILE_GRAPH graph;
    std::vector<float> left(kBlock, 1.0f), right(kBlock, 1.0f);
    float* const channels[] = {left.data(), right.data()};
    graph.Read(channels, kBlock);
    EXPECT_EQ(left, std::vector<float>(kBlock)) << "silence of nothing";
    EXPECT_TRUE(graph.IsDrained());
    EXPECT_FALSE(graph.Run());

    ASSERT_TRUE(open(graph, file));
    ASSERT_TRUE(graph.Run());
    play(graph, 0, 5);
    graph.Stop();
    left.assign(kBlock, 1.0f);
    graph.Read(channels, kBlock);
    EXPECT_EQ(left, std::vector<float>(kBlock));
    ASSERT_TRUE(graph.Run());
    EXPECT_LE(worst(play(graph, 5 * kBlockMs, 5), expected, 5 * kBlock), 1);

    EXPECT_TRUE(graph.SeekFraction(1.5)) << "to the end";
    EXPECT_TRUE(play(graph, 3000).empty());
    EXPECT_TRUE(graph.SeekFraction(NAN)) << "to the start";
    EXPECT_LE(worst(play(graph, 0, 2), expected), 1);
    EXPECT_FALSE(open(graph, folder.path("none.wav")));
    EXPECT_TRUE(graph.IsDrained()) << "what was open is gone";
}

TEST(AudioFileGraph, IsReadWhileAnotherFileIsOpened) {
    SoundFolder folder;
    const std::string file = folder.make("plain.wav", 1);
    AUDIOFILE_GRAPH graph;
    std::atomic<bool> isOver = false;
    std::thread player([&] {
        std::vector<float> left(kBlock), right(kBlock);
        float* const channels[] = {left.data(), right.data()};
        for (int64_t position = 0; !isOver; graph.GetPositionMs(&position)) {
            graph.Read(channels, kBlock);
            graph.IsDrained();
            std::this_thread::sleep_for(std::chrono::microseconds(100));
        }
    });
    for (int i = 0; i < 30; ++i)
        EXPECT_TRUE(open(graph, file) && graph.Run());
    graph.Release();
    isOver = true;
    player.join();
}

TEST(AudioFileGraph, RefusesWhatIsNoSoundWhateverItsName) {
    SoundFolder folder;
    const std::string sound = folder.make("real.wav", 1);
    const auto write = [&](const char* name, const std::string& content) {
        std::ofstream(folder.path(name), std::ios::binary) << content;
        return folder.path(name);
    };
    std::string noise(300'000, 0);
    for (uint32_t i = 0, draw = 1; i < noise.size(); ++i)
        noise[i] = char((draw = draw * 1664525 + 1013904223) >> 24);
    const std::string refused[] = {
        write("empty.mp3", ""),
        write("text.mp3", "This is a letter, and nobody can sing it.\n"),
        write("noise.wav", noise),
        write("noise.wma", noise),
        write("list.mp3", "#EXTM3U\n#EXT-X-TARGETDURATION:5\n#EXTINF:5,\n" + sound + "\n"),
        write("joined.wav", "ffconcat version 1.0\nfile " + sound + "\n"),
        folder.path(""),
        "concat:" + sound,
        "file://" + sound,
        "ftp://127.0.0.1/song.mp3",
        "",
    };
    AUDIOFILE_GRAPH graph;
    for (const std::string& name : refused)
        EXPECT_FALSE(open(graph, name)) << name;
}

TEST(AudioFileGraph, PlaysACutFileAsFarAsItGoes) {
    SoundFolder folder;
    for (const char* name : {"cut.wav", "cut.mp3", "cut.wma"}) {
        SCOPED_TRACE(name);
        const std::string file = folder.make(name, 4);
        std::filesystem::resize_file(file, std::filesystem::file_size(file) * 5 / 8);
        const auto expected = folder.decode(file, kRate);
        AUDIOFILE_GRAPH graph;
        ASSERT_TRUE(open(graph, file));
        ASSERT_TRUE(graph.Run());
        const auto sound = play(graph);
        EXPECT_NEAR(double(sound.size()) / 2, 2.5 * kRate, 2 * kBlock);
        EXPECT_LE(worst(sound, expected), 1);
    }
}

TEST(AudioFileGraph, FollowsAChangeOfFormat) {
    SoundFolder folder;
    const std::string joined = folder.path("joined.mp3");
    std::ofstream out(joined, std::ios::binary);
    for (const char* options : {"", "-ar 22050 -ac 1", "-ar 48000"})
        out << std::ifstream(folder.make("part.mp3", 1, options), std::ios::binary).rdbuf();
    out.close();
    AUDIOFILE_GRAPH graph;
    ASSERT_TRUE(open(graph, joined) && graph.Run());
    EXPECT_NEAR(double(play(graph).size()) / 2 / kRate, 3, 0.3);
}

TEST(AudioFileGraph, WaitsForAStreamThatStalls) {
    SoundFolder folder;
    const std::string file = folder.make("live.mp3", 5);
    const auto expected = folder.decode(file, kRate);
    std::ifstream in(file, std::ios::binary);
    const std::string bytes{std::istreambuf_iterator<char>(in), {}};
    Radio radio(bytes, 32'000); // two seconds of it
    AUDIOFILE_GRAPH graph;
    ASSERT_TRUE(open(graph, radio.address())) << "does not wait for more than it needs";
    std::thread server([&] {
        std::this_thread::sleep_for(std::chrono::milliseconds(300));
        const std::vector<int> photo(100'000'000, 1); // other parts of the program need memory
        std::this_thread::sleep_for(std::chrono::milliseconds(300));
        EXPECT_GT(std::ranges::count(photo, 1), 0);
        radio.goOn();
    });
    EXPECT_FALSE(graph.CanSeek());
    ASSERT_TRUE(graph.Run());
    auto sound = play(graph);
    server.join();
    ASSERT_GE(sound.size(), expected.size());
    sound.resize(expected.size() - 100); // a station does not say where filling sound begins
    EXPECT_LE(worst(sound, expected), 1);
}

TEST(AudioFileGraph, OpensAStationOnHalfASecondOfIt) {
    SoundFolder folder;
    std::ifstream in(folder.make("live.mp3", 5), std::ios::binary);
    const std::string bytes{std::istreambuf_iterator<char>(in), {}};
    Radio radio(bytes.substr(1000), 10'000); // a listener joins in the middle of a frame
    AUDIOFILE_GRAPH graph;
    auto opened = std::async(std::launch::async, [&] { return open(graph, radio.address()); });
    const bool isInTime = opened.wait_for(std::chrono::seconds(10)) == std::future_status::ready;
    graph.Cancel();
    EXPECT_TRUE(opened.get() && isInTime);
}

TEST(AudioFileGraph, IsNotHeldByASilentServer) {
    Radio radio("", 0);
    AUDIOFILE_GRAPH graph;
    std::thread ending([&] {
        while (!radio.isSilent())
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        graph.Cancel();
    });
    EXPECT_FALSE(open(graph, radio.address()));
    ending.join();
    EXPECT_FALSE(open(graph, radio.address())) << "for good";
}

/// Gigabytes of them can be packed into little.
TEST(AudioFileGraph, SkipsThePicturesOfAFileAndTakesSomeFromAServer) {
    SoundFolder folder;
    const std::string song = folder.make("song.mp3", 1);
    for (const auto& [count, isTaken] : {std::pair("1", true), {"400", false}}) {
        const std::string tagged = runPython({"-c", R"(
import struct, sys, zlib
def size(number):
    return bytes(number >> shift & 0x7f for shift in (21, 14, 7, 0))
picture = b"\0image/png\0\3\0" + bytes(5 << 20)
packed = struct.pack(">I", len(picture)) + zlib.compress(picture, 9)
frames = (b"APIC" + size(len(packed)) + b"\0\x09" + packed) * int(sys.argv[2])
song = open(sys.argv[1], "rb").read()
sys.stdout.buffer.write(b"ID3\4\0\0" + size(len(frames)) + frames + song))",
                                              song, count})
                                       .output;
        std::ofstream(folder.path("tagged.mp3"), std::ios::binary) << tagged;
        const HttpServer server([&](const HttpServer::Request& request) {
            request.send("HTTP/1.0 200 OK\r\nContent-Type: audio/mpeg\r\n\r\n" + tagged);
            return std::string();
        });
        AUDIOFILE_GRAPH graph;
        EXPECT_TRUE(open(graph, folder.path("tagged.mp3"))) << count;
        EXPECT_EQ(open(graph, server.address("/")), isTaken) << count;
    }
}

TEST(AudioFileGraph, FindsTheSoundBehindATagWithAFooter) {
    SoundFolder folder;
    std::ifstream song(folder.make("song.wav", 1), std::ios::binary);
    const std::string rest("\4\0\x10\0\0\0\0", 7);
    std::ofstream(folder.path("tagged.wav"), std::ios::binary)
        << "ID3" << rest << "3DI" << rest << song.rdbuf();
    AUDIOFILE_GRAPH graph;
    EXPECT_TRUE(open(graph, folder.path("tagged.wav")));
}

TEST(Rendering, TheQueueMakesItsSourceWaitAtTheLimit) {
    AUDIOMEDIACTRLRENDERFILTER1::CDump queue;
    queue.SetSampleRate(8000);
    queue.SetBlockSize(100);
    queue.newSegment(2);
    std::vector<int16_t> full(200, 32767);
    std::vector<float> left(150), right(150);
    float* const channels[] = {left.data(), right.data()};
    queue.receive(full.data(), 50);
    queue.ReadSamples(channels, 10);
    EXPECT_EQ(left[0], 0) << "it does not run";

    queue.Run();
    std::atomic<bool> isThrough = false;
    std::thread source([&] {
        queue.receive(full.data(), 100);
        isThrough = true;
    });
    while (queue.GetPosition() < 2 + 150 / 8000.0 - 1e-9)
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
    EXPECT_FALSE(isThrough);
    queue.ReadSamples(channels, 51);
    source.join();
    EXPECT_EQ(right[50], 1);
    queue.ReadSamples(channels, 150);
    EXPECT_EQ(left[98], 1);
    EXPECT_EQ(left[99], 0) << "silence behind what there is";

    std::thread stopped([&] { queue.receive(full.data(), 100); });
    queue.Stop();
    stopped.join();
}
