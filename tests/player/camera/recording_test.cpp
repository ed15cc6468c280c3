// Films of a stand-in robot, judged by FFmpeg's own tools.
#include <gmock/gmock.h>

#include <cmath>
#include <cstring>

#include "platform/files/files.h"
#include "platform/files/safe_file.h"
#include "platform/window/controls.h"
#include "player/camera/recodesetpage.h"
#include "player/camera/recording_folder.h"
#include "player/camera/videoplayctrl.h"
#include "player/sound/streamctrl.h"
#include "tests/player/camera/rig.h"
#include "tests/support/programs.h"
#include "videowriter/segment.h"

namespace {

namespace fs = std::filesystem;
using namespace VIDEOPLAYCTRL1;
using testing::ElementsAre;

struct Film {
    std::string path;

    std::string probe(const char* entries) const {
        return runProgram({"ffprobe", "-v", "error", "-select_streams", "v", "-show_entries",
                           entries, "-of", "csv=p=0", path})
            .output;
    }
    std::string decode(std::vector<std::string> options) const {
        options.insert(options.begin(), {"ffmpeg", "-v", "error", "-xerror", "-i", path});
        options.push_back("-");
        const Ran ran = runProgram(options);
        EXPECT_EQ(ran.exitCode, 0) << path;
        return ran.output;
    }
    /// Each frame in grey, `width` bytes a row.
    std::vector<std::string> frames(int width = 52, int height = 40) const {
        const std::string all = decode({"-an", "-vsync", "0", "-s",
                                        std::to_string(width) + "x" + std::to_string(height),
                                        "-pix_fmt", "gray", "-f", "rawvideo"});
        std::vector<std::string> each;
        for (size_t at = 0; at < all.size(); at += size_t(width * height))
            each.push_back(all.substr(at, size_t(width * height)));
        return each;
    }
    /// The peak of every 10 ms, from 0 to 32768.
    std::vector<int> loudness() const {
        const std::string bytes = decode({"-vn", "-ac", "1", "-ar", "8000", "-f", "s16le"});
        std::vector<int> peaks(bytes.size() / 160);
        for (size_t i = 0; i < peaks.size() * 80; ++i) {
            int16_t sample;
            std::memcpy(&sample, &bytes[2 * i], 2);
            peaks[i / 80] = std::max(peaks[i / 80], std::abs(int(sample)));
        }
        return peaks;
    }
    int peak() const { return std::ranges::max(loudness()); }
};

/// The times at which a series rises above the middle of its range, some way apart.
std::vector<double> onsets(const std::vector<int>& series, double perSecond) {
    const auto [least, most] = std::ranges::minmax(series);
    std::vector<double> times;
    for (size_t i = 1; i < series.size(); ++i)
        if (2 * series[i] > least + most && 2 * series[i - 1] <= least + most &&
            (times.empty() || double(i) / perSecond - times.back() > 0.5))
            times.push_back(double(i) / perSecond);
    return times;
}

/// The lamp is the point of the picture that changes most.
std::vector<int> lampOf(const std::vector<std::string>& frames) {
    std::vector<int> best = {0};
    const auto range = [](const std::vector<int>& series) {
        return std::ranges::max(series) - std::ranges::min(series);
    };
    for (size_t point = 0; point < frames[0].size() * 4 / 5; ++point) { // above the date
        std::vector<int> series;
        for (const std::string& frame : frames)
            series.push_back(uint8_t(frame[point]));
        if (range(series) > range(best))
            best = series;
    }
    return best;
}

class Recording : public testing::Test, public INTERFACECTRL {
protected:
    /// With a speed, the clock begins a little before midnight.
    void begin(int speed, const std::function<void(PLAYER_SETTINGS&)>& edit) {
        if (speed != 1)
            clock.emplace(speed, platform::toUtc(platform::toFileTime({2005, 3, 7, 23, 59, 0})));
        rig.emplace();
        fs::remove_all(folder);
        rig->change(
            [&](PLAYER_SETTINGS& settings) { settings.recFolder = platform::toWide(folder); });
        rig->change(edit);
        microphone.emplace();
        (*microphone)->Init(rig->database, stream, rig->host);
        recorder.emplace();
        recorder->Init(nullptr, rig->database, rig->host, *microphone, this);
        recorder->SetOverlayOption(false);
        EXPECT_FALSE(recorder->StartRecording()) << "not prepared";
        recorder->Prepare();
        ASSERT_TRUE(rig->connect());
    }
    void OnRecordState(int state, int reason) override {
        told.push_back(state == RECORD_FAILED ? -reason : state);
    }
    /// States since the last call; a failure as its negative reason.
    std::vector<int> news() { return std::exchange(told, {}); }
    bool hears(int state) {
        return Rig::until([&] { return !told.empty() && told.back() == state; });
    }
    std::vector<Film> films() const {
        std::set<std::string> paths;
        for (const auto& file : fs::recursive_directory_iterator(folder))
            if (file.path().parent_path().filename() == "movies")
                paths.insert(file.path());
        return {paths.begin(), paths.end()};
    }
    void record(uint32_t milliseconds) {
        ASSERT_TRUE(recorder->StartRecording());
        Rig::pass(milliseconds);
        recorder->StopRecording();
    }

    const std::string folder = getenv("QUILLON_HOME") + std::string("/my films");
    std::vector<int> told;
    std::optional<QuickClock> clock;
    std::optional<Rig> rig;
    StreamHandle stream;
    std::optional<AudioInHandle> microphone;
    std::optional<VIDEOPLAYCTRL> recorder;
};

struct Listener : AUDIOINCTRL1::CK_AUDIOINCTRL {
    void OnAudioInEvent(int notice) override { notices.push_back(notice); }
    std::vector<int> notices;
};

struct Kind {
    bool isWmv;
    int cameraMode, microphoneMode;
    const char* picture;
};
class EachKind : public Recording, public testing::WithParamInterface<Kind> {};
INSTANTIATE_TEST_SUITE_P(, EachKind,
                         testing::Values(Kind{true, 1, 0, "204,160"},
                                         Kind{false, 0, 4, "412,318"}));

TEST_P(EachKind, HasItsSizeRateAndLengthAndSoundInStep) {
    const Kind kind = GetParam();
    begin(1, [&](PLAYER_SETTINGS& settings) {
        settings.recWithSound = kind.isWmv;
        settings.imageMode = kind.cameraMode;
        settings.micMode = kind.microphoneMode;
    });
    Listener owner;
    owner.Attach(*microphone);
    // One of the two has a head start; the camera runs in another size.
    ASSERT_TRUE(kind.isWmv ? rig->startCamera(2)
                           : rig->causes(KOVA_SOUND_IN_BLOCK, [&] { owner.Start(); }));
    record(6000);
    EXPECT_THAT(news(),
                ElementsAre(RECORD_OPENING, RECORD_STARTED, RECORD_CONTINUOUS, RECORD_STOPPED));

    ASSERT_EQ(films().size(), 1u);
    const Film film = films()[0];
    EXPECT_THAT(film.path, testing::EndsWith(kind.isWmv ? ".wmv" : ".avi"));
    EXPECT_THAT(film.probe("stream=width,height"), testing::StartsWith(kind.picture));
    const auto frames = film.frames();
    ASSERT_NEAR(frames.size(), 5 * 15, 10) << "all but the last second";
    EXPECT_NEAR(std::stod(film.probe("format=duration")), frames.size() / 15.0, 0.5);

    const auto lamps = onsets(lampOf(frames), 15), beeps = onsets(film.loudness(), 100);
    ASSERT_GE(lamps.size(), 4u);
    ASSERT_GE(beeps.size(), 4u);
    for (const double lamp : {lamps[1], lamps[lamps.size() - 2]})
        EXPECT_THAT(beeps, testing::Contains(testing::DoubleNear(lamp, 0.25)));
}

TEST_F(Recording, WithoutSoundItIsSilentWhileTheOwnerListensAndKeepsItsLengthOnABadLink) {
    begin(1, [](PLAYER_SETTINGS& settings) {
        settings.recWithSound = 0;
        settings.recFlag = false;
        settings.micMode = 3;
    });
    Listener owner;
    owner.Attach(*microphone);
    ASSERT_TRUE(rig->causes(KOVA_SOUND_IN_BLOCK, [&] { owner.Start(); }));
    standin::Script script;
    script.loseEvery = 10;
    rig->robot.setScript(script);
    record(4000);
    ASSERT_EQ(films().size(), 1u);
    EXPECT_NEAR(films()[0].frames().size(), 3 * 15, 10);
    EXPECT_EQ(films()[0].peak(), 0);
    EXPECT_TRUE(rig->causes(KOVA_SOUND_IN_BLOCK, [] {})) << "the owner still listens";
}

TEST_F(Recording, OneThatFollowsAtOnceHasSound) {
    begin(1, [](PLAYER_SETTINGS&) {});
    ASSERT_TRUE(rig->causes(KOVA_SOUND_IN_BLOCK, [&] { recorder->StartRecording(); }));
    recorder->StopRecording();
    record(3000);
    EXPECT_THAT(films().back().path, testing::HasSubstr("/REC_1/"));
    EXPECT_GT(films().back().peak(), 1000);
}

TEST_F(Recording, TheMicrophoneRunsForAsLongAsAnybodyWantsIt) {
    begin(1, [](PLAYER_SETTINGS&) {});
    Listener first, second;
    first.Attach(*microphone);
    second.Attach(*microphone);
    EXPECT_FALSE(first.Restart());
    EXPECT_TRUE(rig->causes(KOVA_SOUND_IN_ENDED, [&] {
        EXPECT_TRUE(first.Start());
        EXPECT_FALSE(first.Stop()) << "it is still starting";
    }));

    ASSERT_TRUE(rig->causes(KOVA_SOUND_IN_RUNNING, [&] { first.Start(), second.Start(); }));
    EXPECT_TRUE(first.Stop());
    ASSERT_TRUE(rig->causes(KOVA_SOUND_IN_RUNNING, [&] { EXPECT_TRUE(first.Restart()); }));
    ASSERT_TRUE(rig->causes(KOVA_SOUND_IN_BLOCK, [] {}));
    ASSERT_TRUE(rig->causes(KOVA_DISCONNECTED, [&] { rig->robot.dropConnection(); }));
    EXPECT_THAT(second.notices,
                ElementsAre(AUDIOINCTRL1::AUDIOIN_RESTARTED, AUDIOINCTRL1::AUDIOIN_ENDED));
    EXPECT_FALSE(second.Start());
}

TEST_F(Recording, WatchingTheHouseChangesToFullRateAtTheSetLevel) {
    begin(2, [](PLAYER_SETTINGS& settings) {
        settings.recValue1 = 1;
        settings.recValue2 = 1;
        settings.autoRec1On = false;
    });
    ASSERT_TRUE(recorder->StartRecording());
    ASSERT_TRUE(rig->causes(KOVA_REPORT_519, [&] { rig->robot.seeMovement(5); }));
    ASSERT_TRUE(rig->causes(KOVA_REPORT_1793, [&] { rig->robot.hearNoise(2); }));
    Rig::pass(3000);
    recorder->StopRobotRequested();
    EXPECT_THAT(news(), ElementsAre(RECORD_OPENING, RECORD_STARTED, RECORD_TIME_LAPSE));

    rig->robot.hearNoise(3);
    ASSERT_TRUE(hears(RECORD_BURST));
    const uint32_t start = GetTickCount();
    Rig::pass(2000);
    rig->robot.hearNoise(4);
    ASSERT_TRUE(hears(RECORD_TIME_LAPSE));
    const int burstMs = int(GetTickCount() - start);
    EXPECT_NEAR(burstMs, 6500, 600);
    Rig::pass(3000);
    recorder->StopRecording();
    EXPECT_NEAR(films().at(0).frames().size(), burstMs * 15 / 1000 + 5, 8);
    EXPECT_GT(films()[0].peak(), 1000);
    EXPECT_EQ(platform::readFile(folder + "/20050307/REC_0/info.dat"),
              std::string("\1\0\0\0\1\0\0\0\1\0", 10));

    news();
    ASSERT_TRUE(recorder->StartRobotRequested(true, false, 0, 0));
    ASSERT_TRUE(rig->causes(KOVA_REPORT_1793, [&] { rig->robot.hearNoise(5); }));
    EXPECT_EQ(told.back(), RECORD_REQUESTED_TIME_LAPSE);
    rig->robot.seeMovement(1);
    ASSERT_TRUE(hears(RECORD_REQUESTED_BURST));
    ASSERT_TRUE(hears(RECORD_REQUESTED_TIME_LAPSE));
    RECORDING_STATE state;
    recorder->GetRecordingState(&state);
    recorder->StopRobotRequested();
    recorder->RestoreRecordingState(state);
    EXPECT_FALSE(recorder->IsRecording()) << "it is not on its station";
}

TEST_F(Recording, GoesOnOverMidnightAndOverTheEndOfAFilm) {
    begin(20, [](PLAYER_SETTINGS& settings) {
        settings.recWithSound = 0;
        settings.recFlag = false;
        settings.imageMode = 2;
        settings.recSegmentMinutes = 1;
    });
    fs::create_directories(folder + "/20050307/REC_3");
    fs::create_directories(folder + "/20050307/REC_7 copy");
    platform::saveFile(folder + "/20050307/REC_9", "");
    ASSERT_TRUE(recorder->StartRecording());
    ASSERT_TRUE(Rig::until([&] { return films().size() == 2; }, 60'000));
    Rig::pass(5000);
    recorder->StopRecording();
    ASSERT_EQ(films().size(), 2u);
    EXPECT_THAT(films()[0].path,
                testing::ContainsRegex("/20050307/REC_4/movies/20050307.*-20050308"));
    EXPECT_THAT(films()[1].path, testing::HasSubstr("/20050307/REC_4/movies/20050308"));
    EXPECT_GE(films()[0].frames().size(), 60u * 15);
    EXPECT_GT(films()[1].frames().size(), 0u);
}

TEST_F(Recording, EachFailureEndsItWithItsReasonAndWhatWasWrittenPlays) {
    begin(2, [](PLAYER_SETTINGS&) {});
    const auto endsWith = [&](RecordFailure reason) {
        EXPECT_TRUE(hears(RECORD_STOPPED));
        EXPECT_EQ(told.end()[-2], -reason);
        EXPECT_FALSE(recorder->IsRecording());
        news();
    };
    platform::saveFile(folder, "a file is in the way");
    EXPECT_FALSE(recorder->StartRecording());
    endsWith(RECORD_NO_FOLDER);
    fs::remove(folder);

    static std::atomic<bool> isFull;
    const auto query = std::exchange(queryDiskSpace, [](const std::string&, DiskSpace* space) {
        *space = {uint64_t(1) << 40, isFull ? 0 : uint64_t(1) << 39};
        return true;
    });
    ASSERT_TRUE(recorder->StartRecording());
    Rig::pass(3000);
    isFull = true;
    endsWith(RECORD_DISK_FULL);
    EXPECT_FALSE(recorder->StartRecording());
    endsWith(RECORD_DISK_FULL);
    queryDiskSpace = query;

    ASSERT_TRUE(recorder->StartRecording());
    Rig::pass(3000);
    rig->robot.dropConnection();
    endsWith(RECORD_CAMERA_STOPPED);
    ASSERT_TRUE(Rig::until([&] { return rig->host.IsDisconnected(); }));
    EXPECT_FALSE(recorder->StartRecording());
    endsWith(RECORD_CAMERA_FAILED);

    ASSERT_EQ(films().size(), 2u);
    for (const Film& film : films())
        EXPECT_GT(film.frames().size(), 10u);
}

TEST(RecordingPage, KeepsNumbersInRangeAndGivesBackWhatItWasNotAskedToShow) {
    PLAYER_SETTINGS given, saved;
    given.recWithSound = 7;
    given.recValue2 = 33;
    given.autoRec2Value = 0;
    given.recMarker = false;
    RECODESETPAGE1::XS_RECODESETPAGE page;
    page.LoadFrom(given, false);
    page.SaveTo(saved);
    EXPECT_TRUE(saved == given);

    XS_PROPERTYDLG_propertyseetdlg1 sheet;
    sheet.AddPage(page.CreatePage(nullptr, GetLanguageModule()));
    const Meanwhile user([&] {
        page.SetItemText(1014, u"many");
        page.SetItemText(1016, u"500");
        page.SetCheck(1062, false);
        page.SetCheck(1063, true);
        page.SetComboSel(1067, 2);
        SendMessage(GetParent(page.GetHwnd()), PSM_PRESSBUTTON, PSBTN_OK, 0);
    });
    ASSERT_TRUE(sheet.DoModal(nullptr, nullptr, u"", 0));
    page.SaveTo(saved);
    given.recWithSound = 0;
    given.recSegmentMinutes = 180;
    given.recValue1 = 1;
    given.autoRec1Value = 2;
    EXPECT_TRUE(saved == given);
}

} // namespace
