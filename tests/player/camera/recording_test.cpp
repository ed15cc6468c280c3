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
#include "tests/support/second_try.h"
#include "videowriter/segment.h"

namespace {

namespace fs = std::filesystem;
using namespace VIDEOPLAYCTRL1;
using testing::AllOf, testing::ElementsAre, testing::Ge, testing::Le;

constexpr size_t framesIn(uint32_t milliseconds) {
    return milliseconds * 15 / 1000;
}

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
    /// 0 also for a short film without any sound, which the writer does not fill up.
    int peak() const {
        const std::vector<int> peaks = loudness();
        return peaks.empty() ? 0 : std::ranges::max(peaks);
    }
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

/// Within a quarter of a second, near the start and near the end; and at 15 frames a second.
testing::AssertionResult isInStep(const Film& film) {
    const auto frames = film.frames();
    const auto lamps = onsets(lampOf(frames), 15), beeps = onsets(film.loudness(), 100);
    const auto hasBeep = [&](double lamp) {
        return std::ranges::any_of(beeps, [&](double at) { return std::abs(at - lamp) <= 0.25; });
    };
    const double length = std::stod(film.probe("format=duration"));
    return testing::AssertionResult(lamps.size() >= 4 && hasBeep(lamps[1]) &&
                                    hasBeep(lamps[lamps.size() - 2]) &&
                                    std::abs(length - double(frames.size()) / 15) < 0.5)
           << frames.size() << " frames in " << length << " s, lamps "
           << testing::PrintToString(lamps) << ", beeps " << testing::PrintToString(beeps);
}

class Recording : public testing::Test, public INTERFACECTRL {
protected:
    void begin(const std::function<void(PLAYER_SETTINGS&)>& edit) {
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
        const bool isEnd = state == kRecordFailed || state == kRecordFinished;
        told.push_back(isEnd && reason ? -reason : state);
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
    /// Starts, and lets so much time pass from the first picture of the film's size.
    void runFor(uint32_t milliseconds) {
        ASSERT_TRUE(recorder->StartRecording());
        const SIZE size = kCameraSizes[rig->database->GetPlayerSettings().imageMode];
        for (CameraFrame frame; frame.size != size; frame.ReadFrom(rig->host))
            ASSERT_TRUE(rig->frames(1));
        Rig::pass(milliseconds);
    }
    void stop() {
        recorder->StopRecording();
        recorder->FinishRecordings();
    }
    /// The newest film has all but the last second. A busy machine may add to it.
    void record(uint32_t milliseconds) {
        const uint32_t start = GetTickCount();
        runFor(milliseconds);
        stop();
        const uint32_t atMost = GetTickCount() - start;
        ASSERT_FALSE(films().empty());
        EXPECT_THAT(films().back().frames().size(),
                    AllOf(Ge(framesIn(milliseconds - 2000)), Le(framesIn(atMost))));
    }

    const std::string folder = getenv("QUILLON_HOME") + std::string("/my films");
    std::vector<int> told;
    QuickClock clock{platform::toUtc(platform::toFileTime({2005, 3, 7, 23, 59, 0}))};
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
    begin([&](PLAYER_SETTINGS& settings) {
        settings.recWithSound = kind.isWmv;
        settings.imageMode = kind.cameraMode;
        settings.micMode = kind.microphoneMode;
    });
    Listener owner;
    owner.Attach(*microphone);
    // One of the two has a head start; the camera runs in another size.
    ASSERT_TRUE(kind.isWmv ? rig->startCamera(2)
                           : rig->causes(kKovaSoundInBlock, [&] { owner.Start(); }));
    record(6000);
    EXPECT_THAT(news(), ElementsAre(kRecordOpening, kRecordStarted, kRecordContinuous,
                                    kRecordStopped, kRecordFinished));

    ASSERT_EQ(films().size(), 1u);
    const Film film = films()[0];
    EXPECT_THAT(film.path, testing::EndsWith(kind.isWmv ? ".wmv" : ".avi"));
    EXPECT_THAT(film.probe("stream=width,height"), testing::StartsWith(kind.picture));
    // A busy machine can hold up the first picture or sound; a fault of ours shows every time.
    for (int tries = 1; tries < 5 && !isInStep(films().back()); ++tries) {
        noteSecondTry("picture and sound were out of step");
        Rig::pass(2000); // the sound that has piled up while the film was judged
        record(6000);
    }
    EXPECT_TRUE(isInStep(films().back()));
}

TEST_F(Recording, WithoutSoundItIsSilentWhileTheOwnerListensAndKeepsItsLengthOnABadLink) {
    begin([](PLAYER_SETTINGS& settings) {
        settings.recWithSound = 0;
        settings.recFlag = false;
        settings.micMode = 3;
    });
    Listener owner;
    owner.Attach(*microphone);
    ASSERT_TRUE(rig->causes(kKovaSoundInBlock, [&] { owner.Start(); }));
    standin::Script script;
    script.loseEvery = 10;
    rig->robot.setScript(script);
    record(6000); // silence is filled in only where three seconds are missing
    ASSERT_EQ(films().size(), 1u);
    EXPECT_EQ(films()[0].peak(), 0);
    EXPECT_TRUE(rig->causes(kKovaSoundInBlock, [] {})) << "the owner still listens";
}

TEST_F(Recording, TakesTheSoundInWhateverFormatTheOwnerListensTo) {
    begin([](PLAYER_SETTINGS& settings) { settings.micMode = 0; });
    Listener owner;
    owner.Attach(*microphone);
    ASSERT_TRUE(rig->causes(kKovaSoundInBlock, [&] { owner.Start(); }));
    rig->change([](PLAYER_SETTINGS& settings) { settings.micMode = 3; });
    recorder->Reset();
    recorder->Prepare();
    record(4000);
    const Film film = films().at(0);
    EXPECT_NEAR(double(film.loudness().size()) / 100, double(film.frames().size()) / 15, 1.25);
}

TEST_F(Recording, LostSoundBecomesSilence) {
    begin([](PLAYER_SETTINGS& settings) { settings.recWithSound = 0; });
    const auto missingSeconds = [this] {
        runFor(1000);
        EXPECT_TRUE(rig->causes(kKovaSoundInBlock, [] {}));
        standin::Script script;
        script.loseEvery = 1;
        rig->robot.setScript(script);
        Rig::pass(2500); // too short for the writer to fill by itself
        rig->robot.setScript({});
        for (int block = 0; block < 12; ++block)
            EXPECT_TRUE(rig->causes(kKovaSoundInBlock, [] {}));
        stop();
        const Film film = films().back();
        return double(film.frames().size()) / 15 - double(film.loudness().size()) / 100;
    };
    double missing = missingSeconds();
    // On a busy machine late sound can hide what is lost; a fault of ours shows every time.
    for (int tries = 1; tries < 5 && std::abs(missing) > 1.25; ++tries) {
        noteSecondTry("the film had too little sound");
        missing = missingSeconds();
    }
    EXPECT_NEAR(missing, 0, 1.25);
}

TEST(SoundGaps, AreLostSoundAndNotLateSound) {
    constexpr int64_t kBlockMs = 320, kMs = 1000;
    const struct {
        const char* name;
        int (*lagMs)(int block);
        int leastFilledMs, mostFilledMs;
    } cases[] = {
        {"three late in a row", [](int i) { return i % 4 * 100; }, 0, 0},
        {"held up for long", [](int i) { return i < 10 ? 0 : std::max(0, 30 - i) * 320; }, 0, 0},
        {"catching up slowly", [](int i) { return i < 10 ? 0 : std::max(0, 50 - i) * 50; }, 0, 0},
        {"an outage", [](int i) { return i < 10 ? 0 : 1500; }, 1500, 1500},
        {"a tenth is lost", [](int i) { return i * 35; }, 3200, 3500},
    };
    for (const auto& each : cases) {
        SoundGaps gaps;
        int64_t filled = 0;
        for (int i = 0; i < 100; ++i)
            if (const auto gap = gaps.onBlock((i * kBlockMs + each.lagMs(i)) * kMs, kBlockMs * kMs))
                filled += gap->length / kMs;
        EXPECT_THAT(filled, AllOf(Ge(each.leastFilledMs), Le(each.mostFilledMs))) << each.name;
    }
}

TEST(RecordingsFolder, ATildeIsTheHomeFolder) {
    PLAYER_SETTINGS settings;
    const std::string home = getenv("HOME");
    for (const auto& [typed, meant] : {std::pair{u"~/Videos", home + "/Videos"},
                                       {u"~", home},
                                       {u"~old/~/films", "~old/~/films"}}) {
        settings.recFolder = typed;
        EXPECT_EQ(platform::toUtf8(GetRecordingsFolder(settings).view()), meant);
    }
}

TEST_F(Recording, OneThatFollowsAtOnceHasSound) {
    begin([](PLAYER_SETTINGS&) {});
    ASSERT_TRUE(rig->causes(kKovaSoundInBlock, [&] { recorder->StartRecording(); }));
    recorder->StopRecording();
    ASSERT_TRUE(rig->causes(kKovaSoundInRunning, [&] { recorder->StartRecording(); }));
    ASSERT_TRUE(rig->causes(kKovaSoundInBlock, [] {}));
    Rig::pass(3500);
    stop();
    EXPECT_THAT(films().back().path, testing::HasSubstr("/REC_1/"));
    EXPECT_GT(films().back().peak(), 1000);
}

TEST_F(Recording, TheMicrophoneRunsForAsLongAsAnybodyWantsIt) {
    begin([](PLAYER_SETTINGS&) {});
    Listener first, second;
    first.Attach(*microphone);
    second.Attach(*microphone);
    EXPECT_FALSE(first.Restart());
    EXPECT_TRUE(rig->causes(kKovaSoundInEnded, [&] {
        EXPECT_TRUE(first.Start());
        EXPECT_FALSE(first.Stop()) << "it is still starting";
    }));

    ASSERT_TRUE(rig->causes(kKovaSoundInRunning, [&] { first.Start(), second.Start(); }));
    EXPECT_TRUE(first.Stop());
    ASSERT_TRUE(rig->causes(kKovaSoundInRunning, [&] { EXPECT_TRUE(first.Restart()); }));
    ASSERT_TRUE(rig->causes(kKovaSoundInBlock, [] {}));
    ASSERT_TRUE(rig->causes(kKovaDisconnected, [&] { rig->robot.dropConnection(); }));
    EXPECT_THAT(second.notices,
                ElementsAre(AUDIOINCTRL1::kAudioInRestarted, AUDIOINCTRL1::kAudioInEnded));
    EXPECT_FALSE(second.Start());

    // The link breaks before the robot has confirmed a stop.
    ASSERT_TRUE(rig->connect() && rig->causes(kKovaSoundInRunning, [&] { first.Start(); }));
    ASSERT_TRUE(rig->causes(kKovaDisconnected, [&] { rig->robot.dropConnection(), first.Stop(); }));
    EXPECT_TRUE(rig->connect() && rig->causes(kKovaSoundInRunning, [&] { first.Start(); }));
}

TEST_F(Recording, WatchingTheHouseChangesToFullRateAtTheSetLevel) {
    begin([](PLAYER_SETTINGS& settings) {
        settings.recValue1 = 1;
        settings.recValue2 = 1;
        settings.autoRec1On = false;
    });
    const uint32_t start = GetTickCount();
    runFor(2000);
    ASSERT_TRUE(rig->causes(kKovaReport519, [&] { rig->robot.seeMovement(5); }));
    ASSERT_TRUE(rig->causes(kKovaReport1793, [&] { rig->robot.hearNoise(2); }));
    recorder->StopRobotRequested();
    EXPECT_THAT(news(), ElementsAre(kRecordOpening, kRecordStarted, kRecordTimeLapse));

    rig->robot.hearNoise(3);
    ASSERT_TRUE(hears(kRecordBurst));
    const uint32_t burstStart = GetTickCount();
    Rig::pass(1000);
    const uint32_t renewal = GetTickCount();
    rig->robot.hearNoise(4);
    ASSERT_TRUE(hears(kRecordTimeLapse));
    EXPECT_THAT(GetTickCount() - renewal, AllOf(Ge(4000u), Le(6500u)));
    const uint32_t burstMs = GetTickCount() - burstStart;
    Rig::pass(3000);
    stop();
    const size_t lapseFrames = (GetTickCount() - start - burstMs) / 1000;
    EXPECT_NEAR(films().at(0).frames().size(), framesIn(burstMs) + lapseFrames, 25);
    EXPECT_GT(films()[0].peak(), 1000);
    EXPECT_EQ(platform::readFile(folder + "/20050307/REC_0/info.dat"),
              std::string("\1\0\0\0\1\0\0\0\1\0", 10));

    news();
    ASSERT_TRUE(recorder->StartRobotRequested(true, false, 0, 0));
    ASSERT_TRUE(hears(kRecordRequestedTimeLapse));
    ASSERT_TRUE(rig->causes(kKovaReport1793, [&] { rig->robot.hearNoise(5); }));
    EXPECT_EQ(told.back(), kRecordRequestedTimeLapse);
    rig->robot.seeMovement(1);
    ASSERT_TRUE(hears(kRecordRequestedBurst));
    ASSERT_TRUE(hears(kRecordRequestedTimeLapse));
    RecordingState state;
    recorder->GetRecordingState(&state);
    recorder->StopRobotRequested();
    recorder->RestoreRecordingState(state);
    EXPECT_FALSE(recorder->IsRecording()) << "it is not on its station";
}

TEST_F(Recording, GoesOnOverMidnightAndOverTheEndOfAFilm) {
    begin([](PLAYER_SETTINGS& settings) {
        settings.recWithSound = 0;
        settings.recFlag = false;
        settings.imageMode = 2;
        settings.recSegmentMinutes = 1;
    });
    fs::create_directories(folder + "/20050307/REC_3");
    fs::create_directories(folder + "/20050307/REC_7 copy");
    platform::saveFile(folder + "/20050307/REC_9", "");
    ASSERT_TRUE(recorder->StartRecording());
    ASSERT_TRUE(rig->frames(1));
    clock.speed = 20;
    ASSERT_TRUE(Rig::until([&] { return films().size() == 2; }, 120'000));
    clock.speed = 1;
    Rig::pass(1500);
    stop();
    ASSERT_EQ(films().size(), 2u);
    EXPECT_THAT(films()[0].path,
                testing::ContainsRegex("/20050307/REC_4/movies/20050307.*-20050308"));
    EXPECT_THAT(films()[1].path, testing::HasSubstr("/20050307/REC_4/movies/20050308"));
    EXPECT_GE(films()[0].frames().size(), 60u * 15);
    EXPECT_GT(films()[1].frames().size(), 0u);
}

TEST_F(Recording, EachFailureEndsItWithItsReasonAndWhatWasWrittenPlays) {
    begin([](PLAYER_SETTINGS&) {});
    const auto endsWith = [&](RecordFailure reason) {
        EXPECT_TRUE(Rig::until([&] { return std::ranges::count(told, kRecordStopped) > 0; }));
        EXPECT_EQ(*(std::ranges::find(told, kRecordStopped) - 1), -reason);
        EXPECT_FALSE(recorder->IsRecording());
        recorder->FinishRecordings();
        news();
    };
    platform::saveFile(folder, "a file is in the way");
    recorder->StartRecording();
    endsWith(kRecordNoFolder);
    fs::remove(folder);

    static std::atomic<bool> isFull;
    const auto query = std::exchange(queryDiskSpace, [](const std::string&, DiskSpace* space) {
        *space = {uint64_t(1) << 40, isFull ? 0 : uint64_t(1) << 39};
        return true;
    });
    runFor(3000);
    isFull = true;
    endsWith(kRecordDiskFull);
    recorder->StartRecording();
    endsWith(kRecordDiskFull);
    EXPECT_FALSE(fs::exists(folder + "/20050307/REC_1")) << "nothing was recorded";
    queryDiskSpace = query;

    runFor(3000);
    fs::rename(folder, folder + " moved");
    stop();
    EXPECT_EQ(news().back(), -kRecordCannotWrite);
    fs::remove_all(folder);
    fs::rename(folder + " moved", folder);
    fs::remove_all(folder + "/20050307/REC_1");

    runFor(3000);
    rig->robot.dropConnection();
    endsWith(kRecordCameraStopped);
    ASSERT_TRUE(Rig::until([&] { return rig->host.IsDisconnected(); }));
    EXPECT_FALSE(recorder->StartRecording());
    endsWith(kRecordCameraFailed);

    ASSERT_EQ(films().size(), 2u);
    for (const Film& film : films())
        EXPECT_GT(film.frames().size(), 10u);
}

/// Its pictures and its sound lose the same time.
TEST_F(Recording, OnADiskThatStandsStillHoldsUpNobody) {
    begin([](PLAYER_SETTINGS&) {});
    static std::atomic<bool> standsStill;
    const auto query = std::exchange(queryDiskSpace, [](const std::string&, DiskSpace* space) {
        standsStill.wait(true);
        *space = {uint64_t(1) << 40, uint64_t(1) << 39};
        return true;
    });
    const auto stand = [](bool still) {
        standsStill = still;
        standsStill.notify_all();
    };
    runFor(4000);
    stand(true);
    Rig::pass(6000);
    stand(false);
    Rig::pass(6000);
    stand(true);
    Rig::pass(500); // until it waits
    recorder->StopRecording();
    EXPECT_EQ(news().back(), kRecordStopped);
    ASSERT_TRUE(recorder->StartRecording()) << "another one does not wait for it";
    recorder->StopRecording();
    recorder->FinishRecordings();
    EXPECT_EQ(news().back(), kRecordStopped) << "it has given up";
    stand(false);
    ASSERT_TRUE(Rig::until([&] { return std::ranges::count(told, kRecordFinished) == 2; }));
    queryDiskSpace = query;
    ASSERT_EQ(films().size(), 1u);
    const Film film = films()[0];
    EXPECT_GT(film.frames().size(), framesIn(8000));
    EXPECT_NEAR(double(film.loudness().size()) / 100, double(film.frames().size()) / 15, 1.25);
}

TEST(RecordingFolder, IsForOneRecordingAlone) {
    const std::string folder = getenv("QUILLON_HOME") + std::string("/films at once");
    const auto first = RecordingFolder::Create(platform::toWide(folder).c_str());
    fs::remove_all(folder); // so it looks to one that listed the day before
    const auto second = RecordingFolder::Create(platform::toWide(folder).c_str());
    ASSERT_TRUE(first && second);
    EXPECT_NE(first->GetPath(), second->GetPath());
    first->SetRunning(false);
    EXPECT_TRUE(second->IsRunning());
    second->SetRunning(false);
    fs::remove_all(folder);
}

TEST(RecordingPage, KeepsNumbersInRangeAndGivesBackWhatItWasNotAskedToShow) {
    constexpr int kFolderBox = 1073;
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
        page.SetItemText(kFolderBox, u"/films/ポチ");
        SendMessage(GetParent(page.GetHwnd()), PSM_PRESSBUTTON, PSBTN_OK, 0);
    });
    ASSERT_TRUE(sheet.DoModal(nullptr, nullptr, u"", 0));
    page.SaveTo(saved);
    given.recWithSound = 0;
    given.recSegmentMinutes = 180;
    given.recValue1 = 1;
    given.autoRec1Value = 2;
    given.recFolder = u"/films/ポチ";
    EXPECT_TRUE(saved == given);
}

} // namespace
