#include "platform/media/sound_device.h"

#include <gtest/gtest.h>
#include <unistd.h>

#include <algorithm>
#include <chrono>
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <iterator>
#include <numeric>
#include <thread>

#include "platform/core/clock.h"
#include "platform/files/files.h"
#include "tests/support/soon.h"

using namespace platform;

namespace {

constexpr SoundFormat kFormat{8000, 16, 1};
constexpr char kNoDevice[] = "/no such/device";

// The sound library can play into a file, which is a device as any other to us. It chooses once.
const std::string playedFile = [] {
    const std::string name = std::filesystem::temp_directory_path() / "played-";
    const std::string file = name + std::to_string(getpid()) + ".raw";
    setenv("SDL_AUDIODRIVER", "disk", 1);
    setenv("SDL_DISKAUDIOFILE", file.c_str(), 1);
    return file;
}();

std::vector<uint8_t> counting(size_t size) {
    std::vector<uint8_t> bytes(size);
    std::iota(bytes.begin(), bytes.end(), 1);
    return bytes;
}

} // namespace

TEST(SoundLoop, WrapsWhatIsWrittenAndRead) {
    SoundLoop loop;
    ASSERT_TRUE(loop.open(SoundDirection::Play, kNoDevice, kFormat, 99));
    EXPECT_EQ(loop.size(), 100u) << "whole frames";
    loop.write(90, counting(30));
    std::vector<uint8_t> back(30);
    loop.read(90, back);
    EXPECT_EQ(back, counting(30));
    loop.read(0, back);
    EXPECT_EQ(back[0], 11);
    EXPECT_EQ(back[20], 0) << "silence";
    EXPECT_FALSE(loop.open(SoundDirection::Play, "", {8000, 24, 1}, 100));
}

TEST(SoundLoop, WithoutDeviceFollowsTheClock) {
    ManualClock time;
    setClock(&time);
    SoundLoop loop;
    ASSERT_TRUE(loop.open(SoundDirection::Play, kNoDevice, kFormat, 16000));
    EXPECT_TRUE(loop.isSilent());
    time.advance(500);
    EXPECT_EQ(loop.cursor(), 0u) << "not started";
    loop.start();
    time.advance(250);
    EXPECT_EQ(loop.cursor(), 4000u);
    time.advance(1000);
    EXPECT_EQ(loop.cursor(), 4000u) << "round once";
    loop.stop();
    loop.start();
    EXPECT_EQ(loop.cursor(), 0u);
    setClock(nullptr);
}

TEST(SoundLoop, HoldsEnoughMusicInHand) {
    constexpr SoundFormat kMusic;
    SoundLoop loop;
    ASSERT_TRUE(
        loop.open(SoundDirection::Play, "", kMusic, kMusic.bytesPerSecond(), SoundReserve::Ample));
    loop.start();
    for (int i = 0; i < 2000 && loop.safeCursor() == 0; ++i)
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
    loop.stop();
    const size_t inHand = (loop.safeCursor() + loop.size() - loop.cursor()) % loop.size();
    EXPECT_NEAR(double(inHand) / double(kMusic.bytesPerSecond()), 0.075, 0.025);
}

TEST(SoundLoop, IsPlayedByTheDeviceRoundAndRound) {
    const auto ring = counting(1000);
    {
        SoundLoop loop;
        ASSERT_TRUE(loop.open(SoundDirection::Play, "", kFormat, ring.size()));
        ASSERT_FALSE(loop.isSilent());
        loop.write(0, ring);
        loop.start();
        size_t way = 0, last = 0;
        for (int i = 0; i < 2000 && way < 3 * ring.size(); ++i) {
            std::this_thread::sleep_for(std::chrono::milliseconds(5));
            const size_t now = loop.safeCursor();
            way += (now + ring.size() - last) % ring.size();
            last = now;
        }
        EXPECT_GE(way, 3 * ring.size());
    }
    std::ifstream in(playedFile, std::ios::binary);
    const std::vector<uint8_t> played{std::istreambuf_iterator<char>(in), {}};
    EXPECT_NE(std::search(played.begin(), played.end(), ring.begin(), ring.end()), played.end());
    std::filesystem::remove(playedFile);
}

TEST(SoundLoop, TakesALostDeviceUpAgain) {
    std::filesystem::remove(playedFile);
    std::filesystem::create_symlink("/dev/full", playedFile); // fails as soon as it is played to
    const auto ring = counting(1000);
    SoundLoop loop;
    ASSERT_TRUE(loop.open(SoundDirection::Play, "", kFormat, ring.size()));
    std::filesystem::remove(playedFile);
    loop.write(0, ring);
    loop.start();
    const std::string sound(ring.begin(), ring.end());
    EXPECT_TRUE(
        eventually([&] { return readFile(playedFile).value_or("").find(sound) != sound.npos; }));
    loop.close();
    std::filesystem::remove(playedFile);
}
