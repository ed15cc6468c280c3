#include "audio/disc/accesscd.h"
#include "audio/disc/streamcd.h"
#include "audio/playback/audiofile_graph.h"
#include "tests/audio/disc/discs.h"

#include <gtest/gtest.h>

#include <cmath>
#include <cstdlib>
#include <filesystem>
#include <fstream>

using platform::DiscTrack;

namespace {

constexpr uint32_t kTimeout = 5;
constexpr int kSectorFrames = 588;

std::vector<int32_t> audioLengths(XS_ACCESSCD_accesscd1& access) {
    std::vector<int32_t> lengths;
    for (int32_t i = 0; i < access.GetAudioTrackCount(); ++i)
        lengths.push_back(access.GetTrackFrames(i) / kSectorFrames);
    return lengths;
}

const std::vector<DiscTrack> kPlain = {{1, true, 1, 0, 200}, {2, true, 1, 200, 165}};

template <class Condition>
void waitFor(Condition condition) {
    while (!condition())
        std::this_thread::sleep_for(std::chrono::milliseconds(2));
}

} // namespace

TEST(AccessCd, ListsTheAudioTracksOfEveryKindOfDisc) {
    struct Case {
        const char* what;
        std::vector<DiscTrack> tracks;
        std::vector<int32_t> lengths;
    };
    const Case cases[] = {
        {"plain", kPlain, {200, 165}},
        {"second of two discs", {{3, true, 1, 0, 100}, {4, true, 1, 100, 50}}, {100, 50}},
        {"with films in a second session",
         {{1, true, 1, 0, 100}, {2, true, 1, 100, 80}, {3, false, 2, 11'580, 500}},
         {100, 80}},
        {"game", {{1, false, 1, 0, 300}, {2, true, 1, 300, 70}}, {70}},
        {"files alone", {{1, false, 1, 0, 300}}, {}},
    };
    for (const Case& c : cases)
        for (const bool isLying : {false, true}) {
            SCOPED_TRACE(c.what);
            DriveInPlace drive(c.tracks);
            drive->isLying = isLying;
            XS_ACCESSCD_accesscd1 access;
            ASSERT_TRUE(access.Open(CD_TRANSPORT::kBySystemVersion, kTimeout));
            ASSERT_EQ(access.GetDriveCount(), 1);
            EXPECT_EQ(access.GetDriveInfo(0), (CD_DRIVE_INFO{u"", u"test", 0, 0, 0}));
            drive->complaints = 1; // the disc was changed
            access.SelectDrive(0, kTimeout, true);
            EXPECT_EQ(audioLengths(access), c.lengths);

            const auto send = [&](std::span<const uint8_t> command, std::span<uint8_t> answer) {
                uint8_t status = 0;
                return drive->send(command, answer, 0, &status) && status == 0;
            };
            drive->isLying = false;
            uint32_t sessions = 0;
            EXPECT_TRUE(disc::readSessionCount(send, &sessions));
            EXPECT_EQ(sessions, uint32_t(c.tracks.back().session));
        }
}

TEST(AccessCd, ReadsSoundByFramesAndSectors) {
    DriveInPlace drive(kPlain);
    XS_ACCESSCD_accesscd1 access;
    ASSERT_TRUE(access.Open(CD_TRANSPORT::kSystem, kTimeout));
    EXPECT_FALSE(access.TestUnitReady(kTimeout)) << "no drive is selected";
    access.SelectDrive(0, kTimeout, true);
    EXPECT_DOUBLE_EQ(access.GetTrackSeconds(1), 165 / 75.0);
    EXPECT_EQ(access.GetTrackSeconds(2), 0);

    std::vector<int16_t> frames(2000);
    drive->complaints = 2;
    ASSERT_TRUE(access.ReadFrames(1, 587, 1000, reinterpret_cast<uint32_t*>(frames.data()), 3, 5));
    EXPECT_EQ(frames[0], sampleAt(200, 1174));
    EXPECT_EQ(frames[1999], int16_t(sampleAt(200, 1174) + 1999));

    std::vector<uint8_t> sectors(300 * platform::kSectorSize, 1);
    bool ended = true;
    ASSERT_TRUE(access.ReadTrackSectorsPadded(0, 0, 300, sectors.data(), 1, 5, &ended))
        << "more than fits into one command";
    EXPECT_FALSE(ended);
    const auto* samples = reinterpret_cast<const int16_t*>(sectors.data());
    EXPECT_EQ(samples[200 * 1176 - 1], sampleAt(199, 1175));
    EXPECT_EQ(samples[200 * 1176], 0);
    ASSERT_TRUE(access.ReadTrackSectorsPadded(0, 200, 27, sectors.data(), 1, 5, &ended));
    EXPECT_TRUE(ended);

    drive->complaints = 3;
    EXPECT_FALSE(access.ReadTrackSectors(0, 0, 1, sectors.data(), 3, 5));
    EXPECT_TRUE(access.ReadTrackSectors(0, 0, 0, nullptr, 1, 5));
    EXPECT_FALSE(access.ReadTrackSectors(0, -1, 1, sectors.data(), 1, 5));
}

TEST(AccessCd, ReachesDrivesThroughAspi) {
    DriveInPlace drive(kPlain);
    XS_ACCESSCD_accesscd1 access;
    ASSERT_TRUE(access.Open(CD_TRANSPORT::kAspi, 1));
    ASSERT_EQ(access.GetDriveCount(), 1);
    EXPECT_EQ(access.GetDriveInfo(0), (CD_DRIVE_INFO{u"MAKER   ", u"DISC PLA", 0, 2, 0}));
    access.SelectDrive(0, 1, true);
    EXPECT_EQ(audioLengths(access), (std::vector<int32_t>{200, 165}));
    std::vector<uint8_t> sector(platform::kSectorSize);
    ASSERT_TRUE(access.ReadTrackSectors(1, 3, 1, sector.data(), 1, 1));
    EXPECT_EQ(reinterpret_cast<const int16_t*>(sector.data())[5], sampleAt(203, 5));
    drive->complaints = 1;
    EXPECT_FALSE(access.ReadTrackSectors(1, 3, 1, sector.data(), 1, 1)) << "the drive's own status";
    EXPECT_FALSE(access.ReadTrackSectors(0, 500'000, 1, sector.data(), 1, 1)) << "given up";
}

TEST(StreamCd, DropsWhatWasReadBeforeASeek) {
    DriveInPlace drive(kPlain);
    XS_STREAMCD_streamcd1 stream;
    ASSERT_TRUE(stream.Open(CD_TRANSPORT::kSystem, 27, 5, kTimeout));
    ASSERT_TRUE(stream.Start());
    EXPECT_FALSE(stream.Start());
    drive->delay = std::chrono::milliseconds(30);
    stream.StartTrack(stream.GetQuery().GetDriveInfo(0), 0, 0);
    const int before = drive->commands;
    waitFor([&] { return drive->commands > before; });
    stream.Seek(100 * kSectorFrames + 10);
    EXPECT_EQ(stream.GetStatus().available, 0u);
    waitFor([&] { return stream.GetStatus().available > 1000; });
    std::vector<int16_t> frames(2000);
    uint32_t got = 0;
    EXPECT_TRUE(stream.ReadAvailable(1000, frames.data(), &got));
    EXPECT_EQ(got, 1000u);
    EXPECT_EQ(frames[0], sampleAt(100, 20));
    EXPECT_EQ(stream.GetStatus().trackFrames, 200u * kSectorFrames);

    // Another disc in the same drive.
    drive->insert({{1, true, 1, 0, 60}});
    stream.StartTrack(stream.GetQuery().GetDriveInfo(0), 0, 0);
    waitFor([&] { return stream.GetStatus().ended; });
    EXPECT_EQ(stream.GetStatus().trackFrames, 60u * kSectorFrames);

    stream.StartTrack({}, 0, 0);
    waitFor([&] { return stream.GetStatus().ended; });
    EXPECT_FALSE(stream.Read(1000, frames.data())) << "no such drive";
}

TEST(StreamCd, AsksAStuckDriveNothingMoreOnceItIsStopped) {
    DriveInPlace drive(kPlain);
    drive->delay = std::chrono::milliseconds(200);
    drive->isStuck = true;
    XS_STREAMCD_streamcd1 stream;
    ASSERT_TRUE(stream.Open(CD_TRANSPORT::kSystem, 27, 5, kTimeout));
    ASSERT_TRUE(stream.Start());
    stream.StartTrack(stream.GetQuery().GetDriveInfo(0), 0, 0);
    waitFor([&] { return drive->commands > 0; });
    stream.Stop();
    EXPECT_LE(drive->commands, 2) << "the second may just have begun";
    drive->isStuck = false;
    ASSERT_TRUE(stream.Start());
    waitFor([&] { return stream.GetStatus().available > 0 || stream.GetStatus().ended; });
    EXPECT_FALSE(stream.GetStatus().ended) << "it goes on where it was broken off";
}

TEST(AudioFileGraph, PlaysATrackFromItsStartOrItsMiddleToItsLastSample) {
    DriveInPlace drive(kPlain);
    drive->delay = std::chrono::milliseconds(20);
    AUDIOFILE_GRAPH graph;
    EXPECT_FALSE(graph.OpenCd({u"", u"test", 0, 0, 0}, -1));
    for (const auto& [track, start, seeks] :
         {std::tuple{0, 0, false}, {1, 200, false}, {1, 200, true}}) {
        SCOPED_TRACE(testing::Message() << track << (seeks ? ", from the middle" : ""));
        ASSERT_TRUE(graph.OpenCd({u"", u"test", 0, 0, 0}, track));
        int64_t ms = 0;
        ASSERT_TRUE(graph.GetDurationMs(&ms) && graph.Run());
        EXPECT_EQ(ms, track == 0 ? 2666 : 2200);
        ASSERT_TRUE(!seeks || graph.SeekFraction(0.5));
        FLOAT_BUFFER left(1024), right(1024);
        float* const channels[] = {left.data(), right.data()};
        const int frames = (track == 0 ? 200 : 165) * kSectorFrames;
        int read = seeks ? frames / 2 : 0, wrong = 0;
        while (!graph.IsDrained()) {
            int64_t position = 0;
            graph.GetPositionMs(&position);
            if (position * 44100 / 1000 + 44 < read + 1024) {
                std::this_thread::sleep_for(std::chrono::microseconds(300));
                continue;
            }
            graph.Read(channels, 1024);
            for (int i = 0; i < 1024 && read + i < frames; ++i) {
                const int at = (read + i) * 2;
                const int expected = sampleAt(start + at / 1176, at % 1176);
                wrong += std::abs(std::lround(left[size_t(i)] * 32768) - expected) > 1;
            }
            read += 1024;
        }
        EXPECT_GE(read, frames);
        EXPECT_EQ(wrong, 0);
    }
    ASSERT_TRUE(graph.OpenCd({u"", u"test", 0, 0, 0}, 7)) << "a track that is not there is silent";
    ASSERT_TRUE(graph.Run());
    waitFor([&] { return graph.IsDrained(); });
}

TEST(DiscImage, ReadsACueSheet) {
    const std::filesystem::path folder =
        std::filesystem::temp_directory_path() / ("cue-" + std::to_string(getpid()));
    std::filesystem::create_directory(folder);
    std::ofstream(folder / "old songs.cue") << "FILE \"songs.bin\" BINARY\n"
                                               "  TRACK 01 AUDIO\n    INDEX 01 00:00:00\n"
                                               "  TRACK 02 AUDIO\n    INDEX 01 00:02:00\n";
    std::ofstream sound(folder / "songs.bin", std::ios::binary);
    std::vector<uint8_t> sector(platform::kSectorSize);
    for (int i = 0; i < 250; ++i) {
        readSector(i, sector.data());
        sound.write(reinterpret_cast<const char*>(sector.data()), platform::kSectorSize);
    }
    sound.close();
    setenv("QUILLON_DISC", (folder / "old songs.cue").c_str(), 1);
    XS_ACCESSCD_accesscd1 access;
    ASSERT_TRUE(access.Open(CD_TRANSPORT::kSystem, kTimeout));
    const int32_t last = access.GetDriveCount() - 1;
    EXPECT_TRUE(access.GetDriveInfo(last).product == u"old songs");
    access.SelectDrive(last, kTimeout, true);
    EXPECT_EQ(audioLengths(access), (std::vector<int32_t>{150, 100}));
    ASSERT_TRUE(access.ReadTrackSectors(1, 5, 1, sector.data(), 1, kTimeout));
    EXPECT_EQ(reinterpret_cast<const int16_t*>(sector.data())[9], sampleAt(155, 9));
    std::filesystem::remove_all(folder);
    unsetenv("QUILLON_DISC");
}
