#include "platform/media/jpeg.h"
#include "recorder.h"
#include "videowriter/segment.h"

#include <chrono>
#include <fstream>
#include <functional>
#include <future>
#include <thread>

namespace {

/// The machine's own disk may be nearly full.
const bool plentyOfSpace = [] {
    queryDiskSpace = [](const std::string&, DiskSpace* out) {
        *out = {100ull << 30, 50ull << 30};
        return true;
    };
    return true;
}();

std::vector<uint8_t> bytesOf(const std::string& path) {
    std::ifstream in(path, std::ios::binary);
    return {std::istreambuf_iterator<char>(in), {}};
}

class EachKind : public testing::TestWithParam<int> {};
INSTANTIATE_TEST_SUITE_P(Writer, EachKind, testing::Values(0, QZVWF_WRITEASF));

TEST_P(EachKind, RecordsFilmsOfTheSetLengthInStep) {
    Recorder recorder(GetParam() ? "asf" : "avi");
    recorder.params.flags |= GetParam() | QZVWF_DRAWMARKER;
    recorder.params.timelimit = 20 * kSecond;
    recorder.writer->PutActive(1);
    ASSERT_EQ(recorder.open(), S_OK);
    recorder.feed(50);
    recorder.writer->Close();

    const auto films = recorder.films(), thumbnails = recorder.thumbnails();
    ASSERT_EQ(films.size(), 3u);
    ASSERT_EQ(thumbnails.size(), 3u);
    const double lengths[] = {20, 20, 10};
    for (size_t i = 0; i < 3; ++i) {
        EXPECT_NEAR(Recorder::lengthOf(films[i], "v"), lengths[i], 0.3) << films[i];
        EXPECT_NEAR(Recorder::lengthOf(films[i], "a"), lengths[i], 0.3) << films[i];
        Recorder::expectInStep(films[i]);
        const std::string film = std::filesystem::path(films[i]).stem();
        EXPECT_EQ(film.size(), 29u);
        EXPECT_EQ(std::filesystem::path(thumbnails[i]).stem(), film);
        const auto info = platform::readJpegInfo(bytesOf(thumbnails[i]));
        ASSERT_TRUE(info);
        EXPECT_EQ(info->width, 412);
    }
    EXPECT_NE(Recorder::ask("ffprobe -show_streams '" + films[0] + "'").find("r_frame_rate=15/1"),
              std::string::npos);
}

// The file as it stands in the middle of a recording is what a killed program leaves.
TEST_P(EachKind, LeavesAFilmThatPlaysWhenTheProgramIsKilled) {
    Recorder recorder(GetParam() ? "killed-asf" : "killed-avi");
    recorder.params.flags |= GetParam();
    recorder.writer->PutActive(1);
    ASSERT_EQ(recorder.open(), S_OK);
    recorder.feed(20);
    const std::string left = recorder.folder + "/left";
    for (int i = 0; i < 100; ++i) { // the encoder may be behind
        std::filesystem::copy_file(recorder.films().at(0), left,
                                   std::filesystem::copy_options::overwrite_existing);
        if (Recorder::lengthOf(left, "v") > 15)
            break;
        std::this_thread::sleep_for(std::chrono::milliseconds(100));
    }
    recorder.writer->Close();
    EXPECT_GT(Recorder::lengthOf(left, "v"), 15);
    Recorder::expectInStep(left);
}

TEST(Writer, WithoutSoundFromOutsideKeepsSilenceAtThePicturesPace) {
    Recorder recorder("inactive");
    ASSERT_EQ(recorder.open(), S_OK);
    recorder.feed(5);
    recorder.writer->Close();
    const std::string film = recorder.films().at(0);
    EXPECT_NEAR(Recorder::lengthOf(film, "a"), 5, 0.1);
    EXPECT_TRUE(Recorder::marksIn(film, "sound").size() <= 1) << "the microphone is not heard";
}

TEST(Writer, LetsOneStreamLeadByTheToleranceAtMost) {
    Recorder recorder("apart");
    recorder.params.synctolerance = 2 * kSecond;
    recorder.writer->PutActive(1);
    ASSERT_EQ(recorder.open(), S_OK);
    recorder.feed(3);
    recorder.feed(6, false); // the microphone is silent
    recorder.writer->Close();
    const std::string film = recorder.films().at(0);
    EXPECT_NEAR(Recorder::lengthOf(film, "v"), 9, 0.1);
    EXPECT_NEAR(Recorder::lengthOf(film, "a"), 7, 0.2);
}

TEST(Writer, PassesJpegPicturesOnAndKeepsTheFirstAsThumbnail) {
    Recorder recorder("jpeg");
    recorder.params.flags = 0;
    recorder.params.timelimit = kSecond;
    ASSERT_EQ(recorder.open(), S_OK);
    const auto jpeg = platform::encodeJpeg(std::vector<uint8_t>(412 * 318 * 3, 0x77), 412, 318, 80);
    for (int i = 0; i < 10; ++i)
        EXPECT_EQ(recorder.writer->WriteBuffer(QZVW_STREAMID_VIDEO, jpeg.data(), int(jpeg.size())),
                  S_OK);
    recorder.writer->Close();
    EXPECT_EQ(bytesOf(recorder.thumbnails().at(0)), jpeg);
    EXPECT_NEAR(Recorder::lengthOf(recorder.films().at(0), "v"), 10 / 15.0, 0.01);
}

TEST(Writer, PlacesThePictureInALargerBlackOne) {
    Recorder recorder("placed");
    recorder.params.video.size = {100, 50};
    recorder.params.video.position = {20, 30};
    recorder.params.video.outersize = {10, 10}; // too small: grows to 120 x 80
    ASSERT_EQ(recorder.open(), S_OK);
    const std::vector<uint8_t> white(300 * 50, 0xFF);
    EXPECT_EQ(recorder.writer->WriteBuffer(QZVW_STREAMID_VIDEO, white.data(), 299 * 50),
              E_INVALIDARG);
    EXPECT_EQ(recorder.writer->WriteBuffer(QZVW_STREAMID_VIDEO, white.data(), 300 * 50), S_OK);
    recorder.writer->Close();
    EXPECT_EQ(recorder.thumbnails().size(), 1u) << "of the first picture that was taken";
    const std::string raw = recorder.folder + "/frame.rgb";
    Recorder::ask("ffmpeg -y -i '" + recorder.films().at(0) +
                  "' -frames:v 1 -f rawvideo -pix_fmt gray '" + raw + "'");
    const auto pixels = bytesOf(raw);
    ASSERT_EQ(pixels.size(), 120u * 80u);
    const auto at = [&](int x, int y) { return int(pixels[size_t(y * 120 + x)]); };
    EXPECT_LT(at(10, 50), 40);
    EXPECT_LT(at(60, 20), 40);
    EXPECT_GT(at(30, 40), 200);
    EXPECT_GT(at(110, 70), 200);
}

TEST(Writer, RefusesRecordsThatMakeNoSense) {
    Recorder recorder("refused");
    const QZVW_PARAMS good = recorder.params;
    const std::function<void(QZVW_PARAMS&)> faults[] = {
        [](QZVW_PARAMS& p) { p.video.frametime = 0; },
        [](QZVW_PARAMS& p) { p.video.frametime = 3600 * kSecond; },
        [](QZVW_PARAMS& p) { p.audio.samplerate = 0; },
        [](QZVW_PARAMS& p) { p.audio.sampledepth = 24; },
        [](QZVW_PARAMS& p) { p.audio.channels = 0; },
        [](QZVW_PARAMS& p) { p.video.position.x = -1; },
        [](QZVW_PARAMS& p) { p.video.size.cx = 2'000'000'000; },
    };
    for (const auto& spoil : faults) {
        recorder.params = good;
        spoil(recorder.params);
        EXPECT_EQ(recorder.open(), E_INVALIDARG);
    }
    EXPECT_EQ(recorder.writer->WriteBuffer(QZVW_STREAMID_VIDEO, nullptr, 0), E_UNEXPECTED);
    EXPECT_TRUE(recorder.films().empty());
}

// So that the caller can try again without them.
TEST(Writer, SaysThatWindowsMediaFilmsCannotBeMade) {
    Recorder recorder("refused-sound");
    recorder.params.audio.samplerate = 96000;
    int32_t asfFailed = 0;
    EXPECT_EQ(recorder.open(&asfFailed), S_OK);
    EXPECT_EQ(asfFailed, 0);
    recorder.params.flags |= QZVWF_WRITEASF;
    EXPECT_EQ(recorder.open(&asfFailed), kWriterNoEncoder);
    EXPECT_EQ(asfFailed, 1);
}

TEST(Writer, KeepsAReserveOfTheDisk) {
    EXPECT_EQ(diskReserve(2'000'000'000), 200'000'000u);
    EXPECT_EQ(diskReserve(100ull << 30), 536'870'912u);
    Recorder recorder("full");
    ASSERT_EQ(recorder.open(), S_OK);
    recorder.feed(1);
    const auto usual = queryDiskSpace;
    queryDiskSpace = [](const std::string&, DiskSpace* out) {
        *out = {100ull << 30, 536'870'911u};
        return true;
    };
    EXPECT_EQ(recorder.writer->WriteBuffer(QZVW_STREAMID_VIDEO, recorder.picture.data(),
                                           int(recorder.picture.size())),
              kWriterDiskFull);
    recorder.writer->Close();
    queryDiskSpace = usual;
    EXPECT_NEAR(Recorder::lengthOf(recorder.films().at(0), "v"), 1, 0.1);
}

// Two films that end within the same second must not meet.
TEST(Writer, NeverWritesOverAnotherFilm) {
    Recorder recorder("names");
    for (int i = 0; i < 3; ++i) {
        ASSERT_EQ(recorder.open(), S_OK);
        recorder.writer->WriteBuffer(QZVW_STREAMID_VIDEO, recorder.picture.data(),
                                     int(recorder.picture.size()));
        recorder.writer->Close();
    }
    EXPECT_EQ(recorder.films().size(), 3u);
    EXPECT_EQ(recorder.thumbnails().size(), 3u);
}

TEST_P(EachKind, AShortFilmOfSoundAlonePlays) {
    Recorder recorder("sound-alone");
    recorder.params.flags |= GetParam();
    recorder.writer->PutActive(1);
    ASSERT_EQ(recorder.open(), S_OK);
    recorder.feed(1, true, false);
    recorder.writer->Close();
    EXPECT_EQ(Recorder::ask("ffmpeg -v error -i '" + recorder.films().at(0) + "' -f null -"), "");
    EXPECT_NEAR(Recorder::lengthOf(recorder.films().at(0), "a"), 1, 0.2);
}

TEST(Writer, DropsAFilmWithNeitherPictureNorSound) {
    Recorder recorder("empty");
    for (const auto kind : {0, +QZVWF_WRITEASF}) {
        recorder.params.flags = kind;
        ASSERT_EQ(recorder.open(), S_OK);
        recorder.writer->Close();
    }
    EXPECT_TRUE(recorder.films().empty());
    EXPECT_TRUE(recorder.thumbnails().empty());
}

TEST(Writer, ClosesWhileAPushWaitsForRoom) {
    Recorder recorder("waiting");
    recorder.params.synctolerance = 0;
    ASSERT_EQ(recorder.open(), S_OK);
    auto pushing = std::async(std::launch::async, [&] {
        for (int i = 0; i < 100'000; ++i) {
            const HRESULT result = recorder.writer->WriteBuffer(
                QZVW_STREAMID_VIDEO, recorder.picture.data(), int(recorder.picture.size()));
            if (FAILED(result))
                return result;
        }
        return S_OK;
    });
    std::this_thread::sleep_for(std::chrono::milliseconds(100));
    recorder.writer->Close();
    const HRESULT result = pushing.get();
    EXPECT_TRUE(result == E_UNEXPECTED || result == kWriterWrongState) << std::hex << result;
}

} // namespace
