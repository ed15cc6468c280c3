// The engine from end to end, judged by what the stand-in gets. These take their real time.

#include <SDL.h>
#include <numeric>

#include "audio/playback/audiofile_graph.h"
#include "audio/playback/normalfilter.h"
#include "platform/media/disc_image.h"
#include "player/drive/kova_operation.h"
#include "tests/player/play/real.h"
#include "tests/player/sound/mixer.h"
#include "tests/player/sound/plain_analysis.h"

namespace {

TEST_F(Real, MusicArrivesInOrderAndWhole) {
    takeControl();
    const int folder = addFolder();
    addTone(folder, 1000, 1, "mp3");
    addFile(folder, u"/no/such.mp3");
    addTone(folder, 1500, 1, "wma");
    std::ofstream(files.path("damaged.wav")) << "RIFF";
    addFile(folder, wide(files.path("damaged.wav")));
    addTone(folder, 2000, 1, "wav");
    play(folder);
    ASSERT_TRUE(runToIdle());
    EXPECT_THAT(reports, Contains(StartsWith("failed")).Times(2));
    ASSERT_TRUE(robotHears({1000, 1500, 2000}));
    EXPECT_TRUE(
        runUntil([&] { return tonesIn(heardByRobot(), kRobotRate).back().milliseconds > 900; }));
    EXPECT_THAT(tonesIn(heardByRobot(), kRobotRate), Each(Field(&Tone::milliseconds, Gt(900))));
}

/// With a disc of one second at 3000 Hz.
class RealDisc : public Real {
protected:
    RealDisc() {
        const auto read = [](int, uint8_t* sound) { // a sector holds 40 whole waves
            auto* samples = reinterpret_cast<int16_t*>(sound);
            for (int i = 0; i < platform::kSectorSize / 2; ++i)
                samples[i] = int16_t(12000 * std::sin(2 * M_PI * 3000 * (i / 2) / 44100));
            return true;
        };
        platform::setDiscDrives(
            {{"test", std::make_shared<platform::DiscImage>(
                          std::vector<platform::DiscTrack>{{.length = 75}}, read)}});
    }
    ~RealDisc() override { platform::setDiscDrives({}); }
};

TEST_F(RealDisc, SkippingSeekingRepeatingAndATrackReachTheRobot) {
    takeControl();
    const int folder = addFolder();
    const int first = addTone(folder, 1000, 60);
    addTone(folder, 2000, 60);
    std::vector<int> expected;
    const auto hears = [&](int hertz) { return expected.push_back(hertz), robotHears(expected); };
    hub->SetLoop(true);
    play(folder);
    ASSERT_TRUE(hears(1000));
    hub->Next();
    ASSERT_TRUE(hears(2000));
    hub->Seek(0.99);
    ASSERT_TRUE(hears(1000));
    hub->Next();
    ASSERT_TRUE(hears(2000));
    hub->Previous();
    ASSERT_TRUE(hears(1000));

    hub->SetLoop(false);
    hub->PlaySequence(first, folder, folder, true);
    ASSERT_TRUE(runToSound());
    hub->Seek(0.99);
    ASSERT_TRUE(runToIdle());
    const int disc = database->GetCdDriveFolder(0);
    play(disc); // which waits until it has been read
    ASSERT_TRUE(runUntil([&] {
        database->ApplyFillResults();
        return database->GetFillState(disc) == FillState::Filled;
    }));
    EXPECT_TRUE(hears(3000));
}

TEST_F(Real, AStationPlaysFromItsPlaylistAndAfterItWasSaved) {
    takeControl();
    std::vector<int> expected;
    for (const bool isSaved : {false, true}) {
        const std::string address =
            "http://127.0.0.1:" + std::to_string(HttpServer(nullptr).port()) + "/live.mp3";
        expected.push_back(isSaved ? 2000 : 1000);
        Helper sender({"ffmpeg", "-nostdin", "-loglevel", "quiet", "-re", "-f", "lavfi", "-i",
                       "aevalsrc=0.4*sin(2*PI*" + std::to_string(expected.back()) + "*t)", "-f",
                       "mp3", "-listen", "1", address});
        const HttpServer lists([&](const auto&) {
            return HttpServer::answer(
                "<asx version=\"3.0\"><entry><title>Live</title><ref href=\"" + address +
                "\"/></entry></asx>");
        });
        RADIO_FOLDER stations;
        stations.SetInfo(wide(lists.address("/all.asx")), u"", u"", u"");
        int item = database->AddItem(special(SpecialFolder::Radio), stations);
        FillState state{};
        ASSERT_TRUE(runUntil([&] {
            database->ApplyFillResults();
            return database->GetChildCount(item, &state, true) == 1;
        }));
        if (isSaved) {
            FILEWRITER writer;
            writer.OpenMemory();
            WriteMediaRecord(writer, *database->peekItemMedia(database->GetChild(item, 0)));
            FILEREADER reader;
            reader.OpenMemory(
                {reinterpret_cast<const char*>(writer.GetMemoryData()), writer.GetSize()});
            MediaHandle loaded;
            ASSERT_TRUE(ReadMediaRecord(reader, &loaded));
            item = database->AddItem(addFolder(), *loaded);
        }
        // Nothing tells when the sender listens, and it takes one listener only.
        ASSERT_TRUE(runUntil([&] {
            if (hub->IsIdle())
                play(item);
            return !stream->GetSoundState();
        }));
        EXPECT_TRUE(robotHears(expected));
        EXPECT_EQ(hub->GetTitle(), u"Live");
        hub->Stop();
    }
}

TEST_F(Real, AStationWhoseStreamIsDownIsTriedAndReportedOnceForEachPlay) {
    const HttpServer lists(
        [](const auto&) { return HttpServer::answer("http://127.0.0.1:1/live"); });
    RADIO_FOLDER station;
    station.SetTitle(u"down");
    station.SetInfo(wide(lists.address("/live.m3u")), u"", u"", u"");
    const int item = database->AddItem(special(SpecialFolder::Radio), station);
    for (const int plays : {1, 2}) {
        play(item);
        ASSERT_TRUE(runUntil([&] { return database->ApplyFillResults(), hub->IsIdle(); }));
        EXPECT_THAT(reports, Contains("failed down").Times(plays));
    }
}

TEST_F(Real, ASilentServerHoldsNobodyAndIsReported) {
    const HttpServer silent([](const HttpServer::Request& request) {
        request.staySilent();
        return "";
    });
    RADIO_MEDIA station;
    station.SetTitle(u"mute");
    station.SetInfo(wide(silent.address()), u"", u"", u"", u"", u"", nullptr);
    const int item = database->AddItem(addFolder(), station);
    play(item);
    ASSERT_TRUE(runToTitle(textOf(kTextOpeningSound)));
    const int before = steps;
    ASSERT_TRUE(runUntil([&] { return steps > before + 10; }));
    EXPECT_EQ(narrow(hub->GetTitle()), textOf(kTextOpeningSound));
    const uint32_t stopped = GetTickCount();
    hub->Stop();
    EXPECT_LT(GetTickCount() - stopped, 5000u) << "the server has 15 s";

    play(item);
    ASSERT_TRUE(runToIdle());
    EXPECT_THAT(reports, Contains("failed mute").Times(1));
}

TEST_F(Real, SpeechIsHeardWithItsGesturesAndDoesNotEndTheDance) {
    takeControl();
    hub->SetDance(true);
    const int speech =
        addSpeech(addFolder(), u"Hello over there, you two! Thank you for the ball. Goodbye.");
    play(speech);
    ASSERT_TRUE(runUntil([&] { return !motionsOf(kMotionTableTts).empty(); }));
    play(speech); // from its beginning, while the robot goes back to its posture
    takeMix();
    ASSERT_TRUE(runToIdle());
    std::vector<int> sent = motionsOf(kMotionTableTts);
    const std::vector<int> expected = gestures({u"Hello", u"Hello", u"Thank", u"Goodbye"});
    std::erase_if(sent, [&](int id) { return std::ranges::count(expected, id) == 0; });
    EXPECT_EQ(sent, expected);
    EXPECT_THAT(reports, Not(Contains("dance end")));
    const int said = audibleMs(takeMix(), 48000);
    EXPECT_GT(said, 1000);
    EXPECT_TRUE(robotHearsAtLeast(said * 9 / 10));
}

class RealAlarm : public Real {
protected:
    void ring() {
        takeMix();
        titles.clear();
        addEntry(u"Tea", addTone(addFolder(), 1000), TimedEvent::kSpeech);
        hub->StartSchedule();
    }
    /// To the end of the pause.
    void expectItemOnTheComputer() {
        ASSERT_TRUE(runUntil([&] { return bool(showed({"1000.wav", "---"})); }));
        runFor(200);
        EXPECT_THAT(pitchesIn(takeMix(), 48000), ElementsAre(1000));
        clock.jump(10'000);
        ASSERT_TRUE(runToIdle());
    }
};

TEST_F(RealAlarm, WakesTheRobotAndLetsItGoAgain) {
    ring();
    ASSERT_TRUE(robotHears({1000}));
    EXPECT_TRUE(robotHearsAtLeast(1500)) << "the speech as well as the second of tone";
    clock.jump(10'000);
    ASSERT_TRUE(runToIdle());
    EXPECT_TRUE(runToLine("remote off"));
    EXPECT_TRUE(showed({spoken(kTextScheduleNotice), "Tea", "1000.wav"}));
    EXPECT_THAT(reports, ElementsAre("busy", "idle"));
}

TEST_F(RealAlarm, PlaysWithAWrongLoginAndWithoutARobot) {
    setRobotAddress(robot.address(), u"wrong");
    ring();
    expectItemOnTheComputer();
    robot.stop();
    ring();
    expectItemOnTheComputer();
    EXPECT_THAT(reports, Contains(textOf(kTextScheduleNoControl)).Times(2));
}

TEST_F(RealAlarm, PlaysWheneverTheLinkDrops) {
    standin::Script slow; // so that each phase lasts long enough to be hit
    slow.pacing.delay = std::chrono::milliseconds(60);
    robot.setScript(slow);
    for (const std::string& phase :
         {textOf(kTextScheduleConnecting), textOf(kTextScheduleTakingControl),
          textOf(kTextScheduleOpeningSpeaker), spoken(kTextScheduleNotice),
          std::string("1000.wav")}) {
        SCOPED_TRACE(phase);
        const size_t logins = logged("login").size();
        ring();
        // A busy machine can still miss one, and then drops the link at the item.
        ASSERT_TRUE(runUntil([&] { return showed({phase}) || showed({"1000.wav"}); }));
        ASSERT_TRUE(runUntil([&] { return logged("login").size() > logins; }));
        robot.dropConnection();
        expectItemOnTheComputer();
        ASSERT_TRUE(runUntil([&] { return root.IsDisconnected(); }));
    }
}

TEST_F(Real, ACardAndAPatAreAnsweredByMotionAndSound) {
    connect();
    hub->PlayPatternCard(true, addTone(addFolder(), 1000), 0);
    ASSERT_TRUE(runToIdle());
    EXPECT_TRUE(robotHears({1000}));

    addEntry(u"Tomorrow", -1, 0, 24 * 60);
    addEntry(u"Today", -1, 0, 30);
    hub->SetDance(true);
    hub->PlayTouch();
    ASSERT_TRUE(runToIdle());
    EXPECT_THAT(reports, Not(Contains("dance end")));
    EXPECT_TRUE(showed({"Monday, June 2", "Tuesday, June 3"}));
    EXPECT_TRUE(robotHearsAtLeast(3000));
    EXPECT_THAT(motionsOf(kMotionTableSystem),
                ElementsAre(reaction(u"VPR"), reaction(u"TouchSensor")));
    EXPECT_TRUE(root.IsAudioOutPlaying());
}

TEST_F(Real, AnEndThatTheRobotDoesNotTellHoldsUpNothingForLong) {
    takeControl();
    hub->SetDance(true);
    const int dances = database->GetChild(special(SpecialFolder::Motion), 4);
    const int twist = database->GetChild(dances, 0), waltz = database->GetChild(dances, 1);
    const int song = addTone(addFolder(), 1000, 60);
    const std::function<void()> playList = [&] { hub->PlaySequence(twist, dances, dances, false); };
    const std::function<void()> stop = [&] { hub->Stop(); }, goOn = [] {};
    const struct {
        std::function<void()> begin;
        const char* lost;
        std::function<void()> end, wish;
        const char* next;
        bool isLongSilent = false; ///< about a second motion, too
    } cases[] = {{playList, "Twist", stop, [&] { play(waltz); }, "Waltz"},
                 {playList, "Twist", stop, [&] { play(waltz); }, "Waltz", true},
                 {playList, "Twist", stop, [&] { hub->PlayTouch(); }, "TouchSensor"},
                 {playList, "Twist", stop, [&] { play(song); }, "Breathe"},
                 {playList, "Twist", goOn, goOn, "Waltz"},
                 {[&] { play(song); }, "Breathe", goOn, goOn, "Breathe"}};
    for (const auto& [begin, lost, end, wish, next, isLongSilent] : cases) {
        SCOPED_TRACE(std::string(lost) + ", " + next);
        size_t seen = logged("motion").size();
        const auto moves = [&](const char* title) {
            const std::vector<std::string> lines = logged("motion");
            return Value(std::span(lines).subspan(seen), Contains(HasSubstr(title)));
        };
        begin();
        ASSERT_TRUE(runUntil([&] { return moves(lost); }));
        standin::Script silent;
        silent.completesMotions = false;
        robot.setScript(silent);
        runFor(1000);
        if (isLongSilent) {
            clock.jump(10'000);
            runFor(1000);
        }
        robot.setScript({});
        end();
        seen = logged("motion").size();
        wish();
        runFor(500);
        clock.jump(10'000);
        EXPECT_TRUE(runUntil([&] { return moves(next); }, 5));
        hub->Stop();
        runFor(1500);
    }
}

TEST_F(Real, NewsAndDiaryAreReadOnCommand) {
    takeControl();
    root.SensorTransferStart();
    addFeed(2, "Sport", 1);
    hub->PlayVoiceCommand(true, kVoiceReadFeeds);
    ASSERT_TRUE(runToTitle(textOf(kTextCategoryQuestion)));
    robot.hear(522);
    ASSERT_TRUE(runToQuestion());
    robot.hear(107);
    ASSERT_TRUE(runToTitle("Sport two"));
    ASSERT_TRUE(runToQuestion());
    robot.touch(standin::kHead, true);
    ASSERT_TRUE(runUntil([&] { return !isAsked; }));
    robot.touch(standin::kHead, false);
    ASSERT_TRUE(runToTitle("Sport three"));
    ASSERT_TRUE(runToQuestion());
    ASSERT_TRUE(runUntil([&] { return !stream->IsPlaying(); }));
    clock.jump(15'000);
    ASSERT_TRUE(runToIdle());
    EXPECT_TRUE(showed({"Sport one", "Sport three", textOf(kTextFeedNo)}));

    writeDiary(20030601, u"I found the ball.");
    const int before = audibleMs(heardByRobot(), kRobotRate);
    hub->PlayVoiceCommand(true, kVoiceReadDiary);
    ASSERT_TRUE(runToIdle());
    EXPECT_TRUE(showed({"June 1, 2003\nI found the ball."}));
    EXPECT_TRUE(robotHearsAtLeast(before + 2000));
    EXPECT_TRUE(root.IsAudioOutPlaying());
}

TEST_F(Real, AControllerDrivesTheRobotUntilItIsPulledOut) {
    ASSERT_TRUE(GAMEPAD().Enumerate(nullptr)); // starts SDL
    const int device = SDL_JoystickAttachVirtual(SDL_JOYSTICK_TYPE_FLIGHT_STICK, 4, 8, 1);
    ASSERT_EQ(device, 0) << "a real controller would be taken first";
    SDL_Joystick* stick = SDL_JoystickOpen(device);
    KOVAOPERATIONCTRL1::KOVA_OPERATION operation;
    operation.Create(nullptr, 0, root, nullptr);
    takeControl();

    runFor(200); // its first reading is no change
    SDL_JoystickSetVirtualButton(stick, 2, 1);
    EXPECT_TRUE(runUntil([&] { return Value(logged("motion"), Contains(HasSubstr("Kick"))); }));
    SDL_JoystickSetVirtualHat(stick, 0, SDL_HAT_RIGHT);
    EXPECT_TRUE(runUntil([&] { return robot.seen().headPan < -60; }));
    SDL_JoystickSetVirtualAxis(stick, 1, -32768);
    ASSERT_TRUE(runToLine("walk forward"));

    const size_t stops = logged("stop").size();
    SDL_JoystickClose(stick);
    SDL_JoystickDetachVirtual(device);
    EXPECT_TRUE(runUntil([&] { return !robot.seen().walking; }));
    runFor(300);
    EXPECT_EQ(logged("stop").size(), stops + 1);

    robot.setPosture(standin::Crouching);
    hub->SetDance(true);
    play(addTone(addFolder(), 1000, 60));
    ASSERT_TRUE(runUntil([&] { return Value(logged("motion"), Contains(HasSubstr("Breathe"))); }));
    clock.jump(10'000);
    ASSERT_TRUE(runToLine("take standing"));
    runFor(500);
    EXPECT_THAT(reports, Not(Contains("dance end"))) << "nobody asked for this rest";
}

/// Left and right in turn, as a filter gets them.
std::vector<float> decoded(const WSTRING& path) {
    struct Tap : NORMALFILTER {
        void ProcessStereo(float* const channels[2], int frames) override {
            for (int i = 0; i < frames; ++i)
                stereo.insert(stereo.end(), {channels[0][i], channels[1][i]});
        }
        std::vector<float> stereo;
    };
    const auto tap = std::make_shared<Tap>();
    AUDIOFILE_GRAPH graph;
    graph.SetSampleRate(48000);
    EXPECT_TRUE(graph.Open(path, tap) && graph.Run());
    while (!graph.IsDrained())
        std::this_thread::sleep_for(std::chrono::milliseconds(10));
    return tap->stereo;
}

/// The music goes by much faster than it plays; the robot gets a dance step for every window.
TEST_F(Real, RealMusicIsMeasuredAsThePlainFormDoesAndDancedTo) {
    const std::string package = unpackedPackage("asc-music");
    ASSERT_FALSE(package.empty()) << "run tools/unpack_packages.sh";
    takeControl();
    stream->Close();
    stream->Init(nullptr, nullptr, root);
    stream->OpenWithoutDevice();
    hub->SetDance(true);

    std::set<std::string> allMotions;
    std::map<double, double> rowByLoudness;
    for (const std::string name : {"frontiers", "machine_wars", "time_to_strike"}) {
        const WSTRING path = wide(package + "usr/share/games/asc/music/" + name + ".mp3");
        std::vector<float> stereo = decoded(path);
        stereo.resize(2 * 120 * 48000);
        const double power = std::inner_product(stereo.begin(), stereo.end(), stereo.begin(), 0.0);
        std::vector<SoundAnalysis> expected = analysePlainly(stereo, 48000), measured;
        std::erase(expected, SoundAnalysis{0, 0});
        expected.erase(std::unique(expected.begin(), expected.end()), expected.end());

        const size_t before = logged("motion").size();
        hub->PlayFilePath(path);
        ASSERT_TRUE(runToSound());
        Mixer mixer;
        double rows = 0;
        for (int cycle = 0; cycle < 118 * 48000 / Mixer::kFrames; ++cycle) {
            mixer.cycle(*stream);
            const SoundAnalysis now = stream->GetAnalysis();
            if (now.beat <= 0 || (!measured.empty() && now == measured.back()))
                continue;
            measured.push_back(now);
            runFor(350);
        }
        hub->Stop();
        EXPECT_EQ(measured, expected) << name;

        std::set<uint32_t> chosen;
        for (const SoundAnalysis& window : expected) {
            uint32_t id = 0;
            int row = 0;
            GetMotionTable(kMotionTablePlayer)
                .PickDance(window.beat, window.level, &id, nullptr, nullptr, nullptr, &row);
            chosen.insert(id);
            rows += row;
        }
        rowByLoudness[power] = rows / double(expected.size());
        runFor(1000);
        const std::vector<std::string> lines = logged("motion");
        for (const std::string& line : std::span(lines).subspan(before))
            if (chosen.contains(uint32_t(std::stoul(line.substr(7), nullptr, 16))))
                allMotions.insert(line);
    }
    EXPECT_GE(allMotions.size(), 8u);
    EXPECT_GT(rowByLoudness.rbegin()->second, rowByLoudness.begin()->second + 0.5);
    EXPECT_THAT(reports, Not(Contains("dance end")));

    play(addTone(addFolder(), 1000));
    ASSERT_TRUE(root.DoWalking(1, gait::kForward, 0, 0));
    EXPECT_TRUE(runUntil([&] { return reports.back() == "dance end"; }));
}

} // namespace
