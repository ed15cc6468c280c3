// The sound host on a device that exists everywhere: its microphone is a file, and so is its
// loudspeaker.

#include "audio/playback/directsoundhost.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <filesystem>
#include <fstream>
#include <iterator>
#include <thread>
#include <unistd.h>

namespace {

constexpr int kBlock = 400, kBlocks = 40; // two seconds: a busy machine may stall that long
const bool hasDriver = setenv("SDL_AUDIODRIVER", "disk", 1) == 0;

using Bytes = std::vector<uint8_t>;

Bytes readFile(const std::string& path) {
    std::ifstream in(path, std::ios::binary);
    return {std::istreambuf_iterator<char>(in), {}};
}

struct Echo {
    std::atomic<int> calls = 0;
    int channels;

    static void call(float** in, float** out, int frames, void* self) {
        auto& echo = *static_cast<Echo*>(self);
        for (int i = 0; i < echo.channels; ++i)
            std::copy_n(in[i], frames, out[i]);
        ++echo.calls;
    }
};

} // namespace

TEST(DirectSoundHost, CarriesTheMicrophoneToTheLoudspeaker) {
    ASSERT_TRUE(hasDriver);
    const std::string folder = std::filesystem::temp_directory_path() / "host-";
    const std::string in = folder + std::to_string(getpid()) + ".in", out = in + ".out";
    setenv("SDL_DISKAUDIOFILEIN", in.c_str(), 1);
    setenv("SDL_DISKAUDIOFILE", out.c_str(), 1);
    for (const auto& [channels, bits] : {std::pair{1, 8}, {1, 16}, {2, 8}, {2, 16}}) {
        SCOPED_TRACE(std::to_string(channels) + " channels, bits: " + std::to_string(bits));
        Bytes spoken(size_t(kBlock * 4 * channels * bits / 8));
        for (size_t i = 0; i < spoken.size(); ++i)
            spoken[i] = uint8_t(i * 37 % 251);
        std::ofstream(in, std::ios::binary)
            .write(reinterpret_cast<const char*>(spoken.data()), std::streamsize(spoken.size()));

        Echo echo{0, channels};
        DIRECTSOUNDHOST host;
        host.SetCallback(Echo::call, &echo);
        ASSERT_TRUE(host.Open(0, channels, channels, bits, 8000, kBlocks, kBlock));
        ASSERT_TRUE(host.Start());
        // What is left here is heard once the loop comes round.
        while (echo.calls < kBlocks + 12)
            std::this_thread::sleep_for(std::chrono::milliseconds(5));
        host.Close();

        // The way through floating point costs up to one step, towards the middle.
        const Bytes heard = readFile(out);
        const auto isNear = [bits = bits](uint8_t a, uint8_t b) {
            return std::abs(a - b) <= 1 || (bits == 16 && std::abs(a - b) == 255);
        };
        const size_t piece = spoken.size() / 2;
        EXPECT_NE(std::search(heard.begin(), heard.end(), spoken.begin(),
                              spoken.begin() + std::ptrdiff_t(piece), isNear),
                  heard.end());
    }
    std::filesystem::remove(in);
    std::filesystem::remove(out);
}
