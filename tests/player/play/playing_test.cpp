// What the owner asks for: items, files, recordings, and the dance to them.

#include <csignal>
#include <random>
#include <sys/resource.h>

#include "player/play/dancectrl.h"
#include "player/play/motiontrans.h"
#include "player/play/ttsplayer.h"
#include "player/robot/posture.h"
#include "tests/audio/disc/discs.h"
#include "tests/player/play/scripted.h"

namespace {

class Playing : public Scripted {};

TEST_F(Playing, AFolderPlaysInOrderAndPassesOverWhatFails) {
    const int folder = addFolder();
    addTone(folder, 1000);
    addFile(folder, wide(files.path("missing.mp3")));
    std::ofstream(files.path("damaged.wma")) << "no sound";
    addFile(folder, wide(files.path("damaged.wma")));
    addTone(folder, 1500, 0.5, "mp3");
    addTone(addFolder(), 2000);

    play(folder);
    ASSERT_TRUE(runToIdle());
    EXPECT_THAT(pitches(), ElementsAre(1000, 1500));
    EXPECT_THAT(reports, ElementsAre("busy", "started", "failed missing.mp3", "failed damaged.wma",
                                     "ended", "idle"));
}

TEST_F(Playing, RepeatTakesItsTimeOverWhatFails) {
    const int folder = addFolder();
    addFile(folder, wide(files.path("missing.mp3")));
    hub->SetLoop(true);
    play(folder);
    runFor(12'000);
    EXPECT_THAT(reports, Contains("failed missing.mp3").Times(3));
}

TEST_F(Playing, NextPreviousRepeatAndSingleMoveAlikeInFoldersAndFileLists) {
    const int folder = addFolder();
    STRINGLIST paths;
    for (const int hertz : {1000, 1500, 2000})
        paths.push_back(
            database->peekItemMedia(addTone(folder, hertz, 1))->as<FILE_MEDIA>()->GetPath());
    for (const bool isList : {false, true}) {
        mix.clear();
        hub->SetLoop(true);
        isList ? hub->PlayFileList(paths) : play(folder);
        using Hub = PLAYCTRLTRANS2::PLAYCTRL_TRANS;
        for (const auto move : {&Hub::Next, &Hub::Previous, &Hub::Next, &Hub::Next, &Hub::Next}) {
            ASSERT_TRUE(runToSound());
            runFor(400);
            (*hub.*move)();
        }
        ASSERT_TRUE(runToTitle("1000"));
        hub->SetLoop(false);
        ASSERT_TRUE(runToIdle());
        EXPECT_THAT(pitches(), ElementsAre(1000, 1500, 1000, 1500, 2000, 1000, 1500, 2000));
    }

    mix.clear();
    const int second = database->GetChild(folder, 1);
    hub->PlaySequence(second, folder, folder, true);
    ASSERT_TRUE(runToIdle());
    EXPECT_THAT(pitches(), ElementsAre(1500));
    EXPECT_EQ(database->GetCurrentPlayItem(), second);
}

TEST_F(Playing, SeekingSkipsWhatLiesBetween) {
    double position = 0;
    EXPECT_FALSE(hub->GetPosition(&position));
    play(addTone(addFolder(), 1000, 10, "mp3"));
    ASSERT_TRUE(runToSound());
    ASSERT_TRUE(hub->Seek(0.9));
    runFor(200);
    ASSERT_TRUE(hub->GetPosition(&position));
    EXPECT_NEAR(position, 0.92, 0.03);
    ASSERT_TRUE(runToIdle());
    // The last second, and now and then what the mixer took before the seek.
    EXPECT_THAT(tonesIn(mix, 48000), ElementsAre(FieldsAre(1000, AllOf(Gt(850), Lt(1250)))));
}

class Disc : public Scripted {
protected:
    const DriveInPlace drive{{{1, true, 1, 0, 75}}};
};

TEST_F(Disc, ATrackPlaysAndASlowDriveHoldsNobody) {
    CD_MEDIA track;
    track.SetTrack(0, 0);
    const int item = database->AddItem(addFolder(), track);
    play(item);
    ASSERT_TRUE(runToIdle());
    EXPECT_NEAR(audibleMs(mix, 48000), 1000, 50);

    drive->isHeld = true;
    play(item);
    runFor(300);
    EXPECT_EQ(narrow(hub->GetTitle()), textOf(kTextOpeningSound));
    hub->Stop();
    EXPECT_TRUE(hub->IsIdle());
    drive->isHeld = false;
}

TEST_F(Playing, AStationFromOutsideOpensNoLocalFile) {
    RADIO_MEDIA station;
    station.SetTitle(u"trap");
    station.SetInfo(makeTone(files, "own.wav", 1000, 0.5), u"", u"", u"", u"", u"", nullptr);
    play(database->AddItem(addFolder(), station));
    ASSERT_TRUE(runToIdle());
    EXPECT_THAT(reports, Contains("failed trap"));
    EXPECT_THAT(pitches(), IsEmpty());
    EXPECT_TRUE(robot.isObject0On);
}

TEST_F(Playing, GesturesFollowTheKeywordsAndAFailureCountsForOneText) {
    robot.beUnderControl();
    const int item =
        addSpeech(addFolder(), u"Hello over there, you two! Thank you for the ball. Goodbye.");
    for (const bool succeeds : {false, true}) {
        robot.motions.clear();
        robot.motionsSucceed = succeeds;
        play(item);
        EXPECT_FALSE(robot.isObject0On);
        EXPECT_EQ(hub->GetTitle(), u"Hello over there, you two! Tha...");
        ASSERT_TRUE(runToIdle());
        EXPECT_EQ(motions(),
                  succeeds ? gestures({u"Hello", u"Thank", u"Goodbye"}) : gestures({u"Hello"}));
        EXPECT_TRUE(robot.isObject0On);
    }
}

TEST_F(Playing, AMotionOfTheLibraryNeedsAnObedientRobotOnItsFeet) {
    const int item = database->GetChild(database->GetChild(special(SpecialFolder::Motion), 0), 0);
    robot.beUnderControl();
    robot.status = 9;
    play(item);
    ASSERT_TRUE(runToIdle());
    EXPECT_THAT(robot.motions, IsEmpty());

    robot.status = kPostureSitting;
    play(item);
    ASSERT_TRUE(runToIdle());
    EXPECT_THAT(robot.motions, ElementsAre(kPreparing, Gt(0)));
    EXPECT_THAT(robot.requests, ElementsAre("speaker off", "speaker on"));
}

TEST_F(Playing, AMotionEndsHoweverTheRobotAnswers) {
    MOTIONTRANS2::MOTION_TRANS motion;
    motion.Init({database, &root, stream, {}});
    motion.SetRepeat(true);
    robot.beUnderControl();

    robot.answer = Answer::Refuse;
    motion.PlayKeys(kMotionTableSystem, 0x12345, 0, 0);
    EXPECT_TRUE(motion.IsIdle());

    robot.answer = Answer::Inside;
    motion.PlayKeys(kMotionTableSystem, 0x12345, 0, 0);
    motion.Step();
    motion.Stop();
    EXPECT_THAT(motions(), ElementsAre(0, 0)); // unknown, and repeated once
    EXPECT_THAT(robot.postures, IsEmpty());

    // The component keeps what it has not sent when control is given back.
    motion.SetRepeat(false);
    robot.answer = Answer::Late;
    motion.PlayReaction(u"VPR");
    robot.answerLate();
    robot.raise(kKovaRemoteOff);
    motion.Step();
    EXPECT_TRUE(motion.IsIdle());
    EXPECT_TRUE(motion.HasFailed());
}

TEST_F(Playing, AMotionStoppedHalfWayRestoresThePostureButEndsNoWalk) {
    MOTIONTRANS2::MOTION_TRANS motion;
    motion.Init({database, &root, stream, {}});
    robot.beUnderControl();
    robot.answer = Answer::Late;
    for (const bool isWalking : {true, false}) {
        robot.othersWalk = isWalking;
        motion.PlayReaction(u"VPR");
        robot.answerLate(); // to the preparation
        motion.Stop();
        EXPECT_EQ(robot.postures.empty(), isWalking);
        robot.answerLate();
    }
}

TEST_F(Playing, OfAWalkAndAMotionTheOneThatIsAskedForLastWins) {
    MOTIONTRANS2::MOTION_TRANS motion;
    motion.Init({database, &root, stream, {}});
    KOVACTRLMANAGER1::SilentKova dance;
    dance.Attach(root);
    dance.MarkAsAutomatic(1);
    robot.beUnderControl();
    enum { kNoWalk, kWalkBefore, kWalkAfter };
    for (const int order : {kNoWalk, kWalkBefore, kWalkAfter}) {
        SCOPED_TRACE(order);
        robot.motions.clear();
        const auto walkIf = [&](int moment) {
            if (order != moment)
                return;
            root.DoWalking(1, gait::kForward, 0, 0);
            robot.othersWalk = true;
        };
        dance.PlayMotion(1, 0x12345, 0, 0, 0); // a step that is not over yet
        walkIf(kWalkBefore);
        motion.PlayReaction(u"VPR");
        motion.Step();
        walkIf(kWalkAfter);
        EXPECT_TRUE(robot.isSpeakerOn);
        for (int answer = 0; answer < 3; ++answer) {
            robot.answerLate();
            motion.Step();
        }
        EXPECT_TRUE(motion.IsIdle());
        EXPECT_EQ(std::ranges::count(robot.motions, reaction(u"VPR")), order != kWalkAfter);
        robot.othersWalk = false;
    }
}

TEST_F(Playing, OfItsMotionsOnlyThoseThatTheOwnerAsksForEndHisWalk) {
    robot.beUnderControl();
    hub->SetDance(true);
    play(database->GetChild(special(SpecialFolder::Motion), 0));
    ASSERT_TRUE(runUntil([this] { return motions().size() == 1; }));
    robot.answer = Answer::Never; // so the motion lasts
    robot.othersWalk = true;
    clock.advance(90'000); // the dance takes another posture now and then
    platform::pumpWaiting();
    EXPECT_THAT(robot.postures, IsEmpty());

    robot.answer = Answer::Late;
    runFor(5000);
    EXPECT_TRUE(robot.isSpeakerOn) << "others may want to say something";
    clock.advance(60'000); // a long walk
    runFor(5000);
    EXPECT_THAT(motions(), SizeIs(1));
    hub->Next();
    runFor(5000);
    EXPECT_THAT(motions(), SizeIs(2));
    robot.othersWalk = false;
    EXPECT_TRUE(runUntil([this] { return motions().size() > 2; }));

    hub->Stop();
    robot.motions.clear();
    robot.othersWalk = true;
    play(addSpeech(addFolder(), u"Hello and thank you"));
    EXPECT_TRUE(runToIdle());
    EXPECT_THAT(motions(), IsEmpty());
}

TEST_F(Playing, TheSpeechPlayerWritesFilesInTurnAndSendsGesturesOneByOne) {
    robot.beUnderControl();
    TTSPLAYER1::TTSPLAYER player;
    player.Init(database, root, wide(files.path("")), 2);
    VOICE_PRESET voice;
    stream->GetVoicePreset(nullptr, &voice.name, &voice.params);
    EXPECT_FALSE(player.Play(u"Hello", u"nobody", voice.params));
    ASSERT_TRUE(player.Play(u"Hello over there, you two! Thank you.", voice.name, voice.params));
    EXPECT_THAT(robot.motions, SizeIs(1));
    EXPECT_FALSE(FileExists(wide(files.path("tts_2_1.wav"))));
    runFor(200);
    EXPECT_EQ(robot.motions, gestures({u"Hello", u"Thank"}));
    ASSERT_TRUE(player.Play(u"No more.", voice.name, voice.params));
    EXPECT_TRUE(FileExists(wide(files.path("tts_2_1.wav"))));
}

TEST_F(Playing, ARecordingEndsAtItsLimitOrItsFailure) {
    const auto record = [&](const std::string& path) {
        reports.clear();
        hub->Record(wide(path));
        EXPECT_TRUE(hub->IsRecording());
        // The recorder's worker takes its own time.
        EXPECT_TRUE(runUntil([&] {
            std::this_thread::sleep_for(std::chrono::milliseconds(2));
            return hub->IsIdle();
        }));
        EXPECT_THAT(reports, ElementsAre("busy", "started", "recorded " + path, "ended", "idle"));
        double progress = -1;
        hub->GetPosition(&progress);
        return progress;
    };
    EXPECT_EQ(record(files.path("voice.wav")), 1);
    EXPECT_EQ(runProgram({"ffprobe", "-v", "error", "-show_entries", "format=duration", "-of",
                          "csv=p=0", files.path("voice.wav")})
                  .output,
              "20.000000\n");
    const int before = steps;
    EXPECT_EQ(record(files.path("no/such/folder.wav")), 0);
    EXPECT_LE(steps - before, 2);

    // The disk is full after half a second.
    rlimit room{};
    getrlimit(RLIMIT_FSIZE, &room);
    const rlimit little{100'000, room.rlim_max};
    signal(SIGXFSZ, SIG_IGN);
    setrlimit(RLIMIT_FSIZE, &little);
    const double progress = record(files.path("cut.wav"));
    setrlimit(RLIMIT_FSIZE, &room);
    EXPECT_LT(progress, 0.1);
}

class Dancing : public Scripted {
protected:
    void SetUp() override {
        Scripted::SetUp();
        robot.beUnderControl();
        hub->SetDance(true);
        hub->SetLoop(true);
    }
};

TEST_F(Dancing, EndsWhenAnotherMovesTheRobot) {
    play(addTone(addFolder(), 1000, 5));
    ASSERT_TRUE(runToSound());
    runFor(500);
    EXPECT_THAT(robot.motions, Not(IsEmpty()));
    robot.othersWalk = true;
    hub->EnableDance(false);
    hub->GetDanceControl()->SetYield(true); // as at the end of a reaction
    runFor(500);
    EXPECT_THAT(reports, Not(Contains("dance end")));

    hub->EnableDance(true);
    runFor(200);
    robot.othersWalk = false;
    robot.motions.clear();
    runFor(500);
    EXPECT_THAT(reports, Contains("dance end").Times(1));
    EXPECT_THAT(robot.motions, IsEmpty());
}

TEST_F(Dancing, WaitsWhileTheProgramMovesTheRobotByItself) {
    KOVACTRLMANAGER1::SilentKova program;
    program.Attach(root);
    program.MarkAsAutomatic(1);
    play(addTone(addFolder(), 1000, 5));
    ASSERT_TRUE(runToSound());
    for (const int code : {1, 2}) {
        runFor(500);
        robot.answer = Answer::Never;
        program.PlayMotion(code, 0x12345, 0, 0, 0);
        const size_t before = robot.motions.size();
        runFor(500);
        EXPECT_EQ(robot.motions.size(), before);
        EXPECT_EQ(std::ranges::count(reports, "dance end"), code == 2);
        robot.answer = Answer::Late;
        runFor(500);
        EXPECT_EQ(robot.motions.size() > before, code == 1);
    }
}

TEST_F(Dancing, GetsTiredAndEndsAfterHalfAnHourButNotAtItsOwnGestures) {
    hub->GetDanceControl()->SetRandomSeed(1);
    play(addSpeech(addFolder(), u"Hello"));
    robot.answer = Answer::Never; // so the gesture lasts
    for (int posture = 0; posture < 20; ++posture) {
        clock.advance(90'000);
        platform::pumpWaiting();
    }
    EXPECT_THAT(reports, Not(Contains("dance end")));
    ASSERT_THAT(robot.postures, SizeIs(20));
    EXPECT_THAT(robot.postures, IsSupersetOf({kOrderStand, kOrderSit}));
    EXPECT_THAT(std::span(robot.postures).subspan(13), Each(kOrderLie));
    clock.advance(90'000);
    platform::pumpWaiting();
    EXPECT_THAT(reports, Contains("dance end"));
    EXPECT_EQ(robot.postures.back(), -1);
}

TEST_F(Playing, AnyOrderEndsInPeace) {
    int watches = 0, cursors = 0;
    std::pair counts{&watches, &cursors};
    database.Register(
        [](int kind, void* context, int, int) {
            const auto [watches, cursors] = *static_cast<std::pair<int*, int*>*>(context);
            *watches += (kind == kChangeWatchCreated) - (kind == kChangeWatchReleased);
            *cursors += (kind == kChangeCursorCreated) - (kind == kChangeCursorReleased);
        },
        &counts);
    setRobotAddress("10.0.0.1");
    writeDiary(20030101, u"A day.");
    const WSTRING tone = makeTone(files, "tone.wav", 1000, 0.3), missing = u"/no/file.wav";
    std::mt19937 random(17);
    const auto below = [&](size_t count) { return int(random() % count); };
    std::vector<int> items;
    const auto addSome = [&] {
        const int folder = addFolder();
        RADIO_MEDIA station;
        station.SetInfo(wide(feeds.address("/Gone")), u"", u"", u"", u"", u"", nullptr);
        items.insert(items.end(), {folder, addFile(folder, tone), addFile(folder, missing),
                                   addSpeech(folder, u"Hello"), database->AddItem(folder, station),
                                   addFeed(0, "News", 1), addFeed(0, "Gone")});
    };
    addSome();
    items.push_back(special(SpecialFolder::Motion));
    const auto any = [&] { return items[size_t(below(items.size()))]; };
    const std::function<void()> deeds[] = {
        [&] { play(any()); },
        [&] { play(items[items.size() - 1 - size_t(below(7))]); },
        [&] { hub->PlaySequence(any(), any(), any(), below(2)); },
        [&] { // chance alone would seldom leave a feed the time to be fetched and spoken
            hub->Stop();
            play(addFeed(1, "More", 1));
            EXPECT_TRUE(runToTitle(below(4) ? textOf(kTextFeedPreparing) : "More one"));
        },
        [&] {
            hub->PlayFileList({tone, missing});
        },
        [&] { hub->PlayFilePath(tone); },
        [&] { hub->Record(wide(files.path("voice.wav"))); },
        [&] { hub->PlayPatternCard(below(2), any(), below(3)); },
        [&] { hub->PlayVoiceCommand(below(2), VoiceAction(below(4)), any(), any()); },
        [&] { hub->PlayTouch(); },
        [&] { addEntry(u"Tea", any(), uint32_t(below(2))), hub->StartSchedule(); },
        [&] { hub->Stop(); },
        [&] { hub->Stop(); },
        [&] { below(2) ? hub->Next() : hub->Previous(); },
        [&] { hub->Seek(below(10) / 9.0); },
        [&] { hub->SetLoop(below(2)), hub->SetDance(below(2)); },
        [&] { hub->AnswerFeedQuestion(below(2)); },
        [&] {
            hear(std::array{518, 107, 108, 525}[size_t(below(4))]);
        },
        [&] { pat({below(2) ? 6 : 8}); },
        [&] {
            below(4) ? database->RemoveItem(database->IsUserItem(any()) ? any() : -1) : addSome();
        },
        [&] { below(2) ? robot.dropLink() : robot.beUnderControl(); },
        [&] { robot.answer = Answer(below(4)); },
        [&] { clock.advance(below(12'000)); },
        [&] { runFor(100); },
        [&] { runFor(100); },
        [&] { runFor(uint32_t(below(8) ? 300 : 20'000)); },
    };
    for (int round = 0; round < 20; ++round) {
        for (int deed = 0; deed < 100; ++deed)
            deeds[below(std::size(deeds))]();
        hub->Stop();
        ASSERT_TRUE(hub->IsIdle());
        robot.answer = Answer::Late;
        runFor(3000); // an entry's name is spoken to its end
        ASSERT_FALSE(stream->IsPlaying() || isBusy || isAsked);
        ASSERT_TRUE(robot.isObject0On);
        ASSERT_EQ(watches, 0);
        ASSERT_EQ(database->GetChildCount(special(SpecialFolder::CardPlay)), 0);
        mix.clear();
    }
    EXPECT_GT(questions, 0) << "no feed was read, so no watch was taken";
    EXPECT_EQ(cursors, 0);
    EXPECT_EQ(robot.instances, 1);
    database.Register([](int, void*, int, int) {}, nullptr);
}

} // namespace
