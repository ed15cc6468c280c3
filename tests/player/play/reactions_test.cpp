// What the calendar and the robot ask for.

#include "player/play/reactions/sensorswtrans.h"
#include "player/play/readaloud/readtrans.h"
#include "tests/player/play/scripted.h"

namespace {

class Alarm : public Scripted {
protected:
    void SetUp() override {
        Scripted::SetUp();
        setRobotAddress("10.0.0.1");
        tone = addTone(addFolder(), 1000);
    }
    int tone = -1;
};

TEST_F(Alarm, PlaysTheQueueAndGivesControlBackAfterTheLast) {
    for (const Answer answer : {Answer::Inside, Answer::Late}) {
        robot.dropLink();
        robot.answer = answer;
        robot.requests = reports = titles = {};
        usages.clear();
        addEntry(u"Nothing", -1, 0);
        addEntry(u"Tea", tone, TimedEvent::kSpeech);
        addEntry(u"Walk", -1, TimedEvent::kSpeech | TimedEvent::kRecurring | TimedEvent::kEveryDay);
        const uint32_t began = GetTickCount();
        hub->StartSchedule();
        play(tone); // dropped, as are reactions
        hub->PlayTouch();
        ASSERT_TRUE(runToIdle());
        EXPECT_GT(GetTickCount() - began, 20'000u);
        const std::string notice = spoken(kTextScheduleNotice);
        EXPECT_TRUE(showed({notice, "Tea. Don't forget!", "1000.wav", notice, "Walk"}));
        EXPECT_THAT(robot.requests,
                    ElementsAre("connect", "control", "speaker on", "give back", "speaker off"));
        EXPECT_THAT(reports, ElementsAre("busy", "idle"));
        EXPECT_THAT(usages, ElementsAre(2));
        EXPECT_FALSE(database->HasDueEntry());
    }
}

TEST_F(Alarm, LeavesTheOwnerTheControlThatWasLostWithTheLink) {
    for (const std::string& moment : {std::string("before"), spoken(kTextScheduleNotice),
                                      std::string("Tea"), std::string("1000.wav")}) {
        SCOPED_TRACE(moment);
        robot.beUnderControl();
        if (moment == "before")
            robot.dropLink();
        addEntry(u"Tea", tone, TimedEvent::kSpeech);
        hub->StartSchedule();
        if (moment != "before") {
            ASSERT_TRUE(runToTitle(moment));
            robot.dropLink();
        }
        ASSERT_TRUE(runToIdle());
        EXPECT_TRUE(robot.isRemote && robot.isSpeakerOn);
    }
}

TEST_F(Alarm, LeavesARobotAloneThatTheOwnerHasDisconnectedAfterALostLink) {
    robot.beUnderControl();
    addEntry(u"Tea", tone, 0);
    hub->StartSchedule();
    ASSERT_TRUE(runToTitle("1000.wav"));
    robot.dropLink();
    hub->ForgetLostControl();
    robot.requests.clear();
    ASSERT_TRUE(runToIdle());
    EXPECT_THAT(robot.requests, IsEmpty());
}

TEST_F(Alarm, ASongTakesThePlaceOfTheSearchForALostRobot) {
    robot.beUnderControl();
    addEntry(u"Tea", -1, TimedEvent::kSpeech);
    hub->StartSchedule();
    ASSERT_TRUE(runToTitle("Tea"));
    robot.dropLink();
    robot.answer = Answer::Never;
    play(tone); // dropped
    ASSERT_TRUE(runToTitle(textOf(kTextScheduleConnecting)));
    play(tone);
    EXPECT_TRUE(runToTitle("1000.wav"));
}

TEST_F(Alarm, SetsARobotFreeThatWasFreeAfterALostLink) {
    robot.beUnderControl();
    robot.dropLink();
    robot.isConnected = true; // by the main window, without control
    robot.raise(kKovaConnectionSetUp);
    addEntry(u"Tea", tone, 0);
    hub->StartSchedule();
    ASSERT_TRUE(runToTitle("1000.wav"));
    EXPECT_TRUE(robot.isRemote);
    ASSERT_TRUE(runToIdle());
    EXPECT_FALSE(robot.isRemote);
}

TEST_F(Alarm, LeavesTheOwnerTheControlThatHeTookMeanwhile) {
    addEntry(u"Tea", tone, 0);
    hub->StartSchedule();
    runFor(5000);
    robot.dropLink();
    robot.beUnderControl();
    robot.requests.clear();
    ASSERT_TRUE(runToIdle());
    EXPECT_THAT(robot.requests, IsEmpty());
}

TEST_F(Alarm, TakesOverFromARecordingAndPlaysWhenControlIsRefused) {
    robot.grantsControl = false;
    hub->Record(wide(files.path("voice.wav")));
    addEntry(u"Tea", tone, 0);
    hub->StartSchedule();
    ASSERT_TRUE(runToIdle());
    EXPECT_THAT(pitches(), ElementsAre(1000));
    EXPECT_THAT(reports, ElementsAre("busy", "started", StartsWith("recorded"), "ended",
                                     textOf(kTextScheduleNoControl), "idle"));
}

TEST_F(Alarm, AStopDropsOneEntryAndLeavesTheRest) {
    robot.answer = Answer::Never;
    addEntry(u"Tea", tone, 0);
    addEntry(u"Walk", tone, 0);
    hub->StartSchedule();
    runFor(1000);
    EXPECT_EQ(narrow(hub->GetTitle()),
              textOf(kTextSchedulePrefix) + textOf(kTextScheduleConnecting));
    hub->Stop();
    WSTRING name;
    ASSERT_TRUE(database->GetDueHead(nullptr, &name, nullptr, nullptr));
    EXPECT_EQ(name, u"Walk");
}

TEST_F(Alarm, AStoppedNameIsSpokenUntilSomethingElsePlays) {
    addEntry(u"Tea in the garden with all the neighbours", tone, TimedEvent::kSpeech);
    hub->StartSchedule();
    ASSERT_TRUE(runToTitle("Tea"));
    hub->Stop();
    runFor(300);
    EXPECT_FALSE(robot.isObject0On) << "the robot still speaks";
    EXPECT_FALSE(stream->GetSoundState());
    play(tone);
    EXPECT_TRUE(robot.isObject0On);
    ASSERT_TRUE(runToIdle());
    EXPECT_THAT(pitches(), Contains(1000));
}

TEST_F(Alarm, LosesAMinuteInAllToARobotThatFallsSilent) {
    for (const std::string& phase :
         {textOf(kTextScheduleConnecting), textOf(kTextScheduleTakingControl),
          textOf(kTextScheduleOpeningSpeaker), spoken(kTextScheduleNotice)}) {
        SCOPED_TRACE(phase);
        robot.dropLink();
        robot.answer = Answer::Never;
        runFor(61'000); // what the last round has lost is forgotten
        titles = {};
        addEntry(u"Hello", tone, TimedEvent::kSpeech); // with a gesture of its own
        addEntry(u"Walk", tone, TimedEvent::kSpeech);
        hub->StartSchedule();
        ASSERT_TRUE(runUntil([&] {
            if (narrow(hub->GetTitle()).find(phase) != std::string::npos)
                return true;
            robot.answerLate();
            return false;
        }));

        uint32_t began = GetTickCount();
        ASSERT_TRUE(runToTitle("1000.wav"));
        EXPECT_THAT(GetTickCount() - began, AllOf(Ge(60'000u), Lt(75'000u)));
        began = GetTickCount();
        ASSERT_TRUE(runToTitle("Walk"));
        EXPECT_LT(GetTickCount() - began, 35'000u) << "the next one does not wait as long again";
        ASSERT_TRUE(runToIdle());
    }
}

TEST_F(Alarm, CountsTheStandstillInWhichItCameDue) {
    robot.answer = Answer::Never;
    runFor(100);
    const uint32_t began = GetTickCount();
    clock.advance(50'000);
    addEntry(u"Tea", tone, 0);
    hub->StartSchedule();
    ASSERT_TRUE(runToTitle(spoken(kTextScheduleNotice)));
    EXPECT_THAT(GetTickCount() - began, AllOf(Ge(59'000u), Lt(61'000u)));
}

class Reactions : public Scripted {};

TEST_F(Reactions, OfSeveralCardsTheNewestPlaysAfterOneMotion) {
    robot.isConnected = true;
    const int folder = addFolder();
    const int first = addTone(folder, 1000), second = addTone(folder, 1500, 2);
    hub->PlayPatternCard(true, first, 0);
    hub->PlayPatternCard(true, second, 1);
    ASSERT_TRUE(runToTitle("1500"));
    hub->PlayPatternCard(true, second, 1); // still in sight
    runFor(500);
    hub->PlayPatternCard(true, addTone(folder, 2000), 2);
    ASSERT_TRUE(runToIdle());
    EXPECT_THAT(pitches(), ElementsAre(1500, 2000));
    EXPECT_THAT(motions(), ElementsAre(reaction(u"VPR")));
    EXPECT_TRUE(robot.isSpeakerOn && robot.isRemote);
}

TEST_F(Reactions, AStopDuringTheMotionBringsTheSoundBack) {
    robot.beUnderControl();
    const int item = addTone(addFolder(), 1000);
    const std::function<void()> starts[] = {
        [&] { hub->PlayPatternCard(false, item, 0); },
        [&] { hub->PlayVoiceCommand(false, kVoicePlayItem, item, item); },
        [&] { hub->PlayTouch(); }};
    for (const auto& start : starts) {
        start();
        EXPECT_TRUE(runUntil([this] { return !robot.isSpeakerOn; }));
        hub->Stop();
        runFor(100);
        EXPECT_TRUE(robot.isSpeakerOn);
    }
}

TEST_F(Reactions, ACommandHoldsControlForEightSecondsMore) {
    robot.isConnected = true;
    const int item = addTone(addFolder(), 1000);
    hub->PlayVoiceCommand(true, kVoicePlayItem, item, item);
    ASSERT_TRUE(runToTitle("1000"));
    runFor(8000);
    EXPECT_TRUE(robot.isRemote);
    runFor(1200);
    EXPECT_TRUE(hub->IsIdle());
    EXPECT_THAT(robot.requests, ElementsAre("control", "speaker on", "give back", "speaker off"));
}

TEST_F(Reactions, TheNewsAreGivenUpWithoutControl) {
    hub->PlayVoiceCommand(true, kVoiceReadFeeds);
    ASSERT_TRUE(runToIdle());
    EXPECT_THAT(reports, ElementsAre("busy", textOf(kTextVoiceNoControl), "idle"));
    EXPECT_EQ(audibleMs(mix, 48000), 0);
}

TEST_F(Reactions, PlansAreReadByTheLocalDayAlsoWhenTheClocksChange) {
    setenv("TZ", "CET-1CEST,M3.5.0,M10.5.0/3", 1);
    tzset();
    const auto at = [](int day, int hour, int minute) {
        return platform::toUtc(platform::toFileTime({2003, 10, day, hour, minute}));
    };
    const platform::ManualClock saturday(at(25, 20, 0)); // Sunday has 25 hours
    platform::setClock(&saturday);
    EXPECT_THAT(READTRANS2::BuildReadList(*database), ElementsAre(GetMessageText(kTextNoPlans)));

    const uint32_t daily = TimedEvent::kRecurring | TimedEvent::kEveryDay;
    for (const TimedEvent& event : {TimedEvent{u"Late\\mrk", 0, at(26, 23, 30)},
                                    {u"Past", 0, at(25, 19, 0)},
                                    {u"Far", 0, at(27, 0, 0)},
                                    {u"[TIME]", daily, at(1, 21, 0)}})
        database->AddTimedEntry(-1, event, false);
    EXPECT_THAT(READTRANS2::BuildReadList(*database),
                ElementsAre(u"On Saturday, October 25, 2003, at 9 PM sharp, you have: [TIME].",
                            u"On Sunday, October 26, 2003, at 9 PM sharp, you have: [TIME].",
                            u"On Sunday, October 26, 2003, at 11:30 PM, you have: Late￥mrk."));
    platform::setClock(&clock);
    unsetenv("TZ");
    tzset();
}

TEST_F(Reactions, TheDiaryIsThatOfTheNewestDayWithAText) {
    std::filesystem::remove_all(narrow(PathDiaryFolder()));
    hub->PlayVoiceCommand(false, kVoiceReadDiary);
    ASSERT_TRUE(runToIdle());
    EXPECT_TRUE(showed({spoken(kTextDiaryNone)}));

    writeDiary(20050101, u"Snow.");
    writeDiary(20051231, u"I found the ball.");
    CreateFolderTree(PathDiaryDayFolder(20060101));
    hub->PlayVoiceCommand(false, kVoiceReadDiary);
    ASSERT_TRUE(runToIdle());
    EXPECT_TRUE(
        showed({spoken(kTextDiaryAnnouncement), "Saturday, December 31, 2005\nI found the ball.",
                spoken(kTextDiaryClosing)}));
}

class News : public Scripted {
protected:
    void SetUp() override {
        Scripted::SetUp();
        robot.beUnderControl();
    }
    int dayRead(int item) {
        const uint64_t date = database->peekItemMedia(item)->as<RSS_MEDIA>()->GetReadDate();
        return date == 0 ? 0 : platform::toCalendar(date).day;
    }
    int category(int index) { return database->GetChild(special(SpecialFolder::Feeds), index); }
};

TEST_F(News, FeedsAreReadThroughWithoutAWordBetweenTheirEntries) {
    addFeed(0, "Gone");
    const int item = addFeed(0, "Alpha");
    play(category(0));
    ASSERT_TRUE(runToIdle());
    EXPECT_TRUE(showed({"could not fetch Gone", "Alpha one", "Alpha two", "Alpha three",
                        spoken(kTextEndOfFeeds)}));
    EXPECT_FALSE(showed({textOf(kTextFeedYes)}));
    EXPECT_FALSE(showed({narrow(kBreath)})) << "that is for the voice alone";
    EXPECT_EQ(questions, 0);
    EXPECT_EQ(dayRead(item), 12);
}

TEST_F(News, EveryAnswerIsObeyedAndKeepsTheDate) {
    const struct {
        std::function<void()> answer;
        const char* next; ///< null for the end
    } cases[] = {
        {[&] { hear(107); }, "Alpha two"},
        {[&] { pat({6}); }, "Alpha two"},
        {[&] { hub->AnswerFeedQuestion(true); }, "Alpha two"},
        {[&] { hear(525); }, "Beta one"},
        {[&] { hear(43); }, nullptr},
        {[&] { pat({8}); }, nullptr},
        {[&] {
             runFor(14'000);
             EXPECT_TRUE(isAsked);
         },
         nullptr},
        {[&] { robot.dropLink(); }, "Alpha three"},
    };
    for (const auto& [answer, next] : cases) {
        database->DeleteChildren(category(0));
        const int item = addFeed(0, "Alpha", 0); // from a damaged file: every entry
        addFeed(0, "Beta");
        titles.clear();
        play(category(0));
        ASSERT_TRUE(runToQuestion());
        answer();
        ASSERT_TRUE(next ? runToTitle(next) : runToIdle());
        EXPECT_FALSE(isAsked);
        EXPECT_EQ(bool(showed({textOf(kTextFeedNo)})), !next);
        EXPECT_FALSE(!next && showed({"Beta"}));
        hub->Stop();
        EXPECT_GE(dayRead(item), 10);
        EXPECT_FALSE(stream->IsPlaying());
    }
}

TEST_F(News, APatOnTheBackOpensAWebPageOnceAndNothingElse) {
    const std::string opener = files.path("xdg-open"), path = getenv("PATH");
    std::ofstream(opener) << "#!/bin/sh\necho \"$1\" >> " << files.path("opened") << "\n";
    std::filesystem::permissions(opener, std::filesystem::perms::owner_all);
    setenv("PATH", (files.path("") + ":" + path).c_str(), 1);
    play(addFeed(0, "Alpha"));
    for (const char* entry : {"Alpha one", "Alpha two", "Alpha two"}) {
        ASSERT_TRUE(runToTitle(entry));
        pat({26, 38});
    }
    setenv("PATH", path.c_str(), 1);
    EXPECT_THAT(reports, Contains("activate").Times(1));
    std::string opened;
    EXPECT_TRUE(runUntil([&] { return bool(std::ifstream(files.path("opened")) >> opened); }));
    EXPECT_EQ(opened, "http://news.invalid/two");
}

TEST_F(News, TheCategoryIsAskedForTwice) {
    addFeed(0, "Alpha");
    addFeed(2, "Beta");
    const std::string again = spoken(kTextCategorySecondQuestion);
    const auto afterSecondQuestion = [&] {
        ASSERT_TRUE(runToTitle(again));
        hear(522); // too early
        ASSERT_TRUE(runUntil([&] { return !stream->IsPlaying(); }));
        runFor(100);
    };
    const std::pair<std::function<void()>, std::string> cases[] = {
        {[&] { hear(522); }, "Beta one"},
        {[&] { hear(521); }, "no feeds under Culture"},
        {[&] { afterSecondQuestion(), pat({6}); }, "Alpha one"},
        {[&] { afterSecondQuestion(), hear(518); }, "Alpha one"},
        {[&] {
             afterSecondQuestion(), pat({6, 8});
         },
         textOf(kTextCategoryGiveUp)},
        {[&] { pat({6}); }, textOf(kTextCategoryGiveUp)},
    };
    for (const auto& [answer, outcome] : cases) {
        hub->PlayVoiceCommand(false, kVoiceReadFeeds);
        ASSERT_TRUE(runToTitle(textOf(kTextCategoryQuestion)));
        answer();
        ASSERT_TRUE(runToTitle(outcome));
        hub->Stop();
        EXPECT_FALSE(stream->IsPlaying());
    }
}

TEST(Switches, APatternFiresOncePerPress) {
    using SENSORSWTRANS1::MAIN_TRANS;
    using Switches = std::array<uint8_t, 2>;
    enum { kAuto, kRemote, kPlay, kNone = -1 };
    platform::ManualClock clock;
    platform::setClock(&clock);
    MAIN_TRANS machine(2);
    machine.AddPattern(Switches{1, 0}, MAIN_TRANS::Group::Remote, 3000);
    machine.AddPattern(Switches{1, 1}, MAIN_TRANS::Group::Normal, 3000);
    machine.AddPattern(Switches{1, 1}, MAIN_TRANS::Group::Remote, 0);
    struct Report {
        int afterMs;
        Switches switches;
        int fired = kNone;
    };
    const auto expect = [&](std::initializer_list<Report> reports) {
        for (const Report& report : reports) {
            clock.advance(report.afterMs);
            EXPECT_EQ(machine.Match(report.switches), report.fired) << &report - reports.begin();
        }
    };
    expect({{0, {0, 0}}, {0, {1, 1}}, {5000, {1, 1}}});
    machine.Start();
    expect({{0, {0, 0}}, {0, {1, 1}}, {2900, {0, 0}}, {0, {1, 1}}, {2999, {1, 1}}});
    expect({{1, {1, 1}, kRemote}, {5000, {1, 1}}});
    machine.EnterRemote();
    expect({{0, {1, 1}}, {0, {0, 0}}, {0, {1, 0}}, {200, {1, 1}, kPlay}, {0, {1, 1}}});
    expect({{0, {1, 0}}, {5000, {1, 0}}, {0, {0, 0}}, {0, {1, 0}}, {3000, {1, 0}, kAuto}});
    platform::setClock(nullptr);
}

} // namespace
