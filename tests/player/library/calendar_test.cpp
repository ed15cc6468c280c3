#include "platform/core/clock.h"
#include "tests/player/library/library.h"
#include "tests/support/programs.h"

#include <sstream>

using platform::FileTime;
using testing::ElementsAre;

namespace {

constexpr FileTime kMinute = 60 * platform::kFileTimeSecond, kDay = 24 * 60 * kMinute;
constexpr uint32_t kDaily = TimedEvent::kRecurring | TimedEvent::kEveryDay;

void moveTo(const char* zone) {
    setenv("TZ", zone, 1);
    tzset();
}

FileTime at(int month, int day, int hour, int minute) {
    return platform::toUtc(platform::toFileTime({2026, month, day, hour, minute}));
}

class Calendar : public Library {
protected:
    ~Calendar() override { platform::setClock(nullptr); }

    void setTime(FileTime time) { platform::setClock(&clock.emplace(time)); }
    std::string head() const {
        WSTRING name = u"none";
        db.GetDueHead(nullptr, &name, nullptr, nullptr);
        return platform::toUtf8(name.view());
    }

    std::optional<platform::ManualClock> clock;
};

TEST_F(Calendar, AgreesWithAnotherCalendar) {
    const std::string script = QUILLON_SOURCE_DIR "/tests/player/library/occurrences.py";
    for (const char* zone : {"Asia/Tokyo", "Europe/Berlin", "America/Los_Angeles"}) {
        moveTo(zone);
        const Ran other = runPython({script, zone});
        ASSERT_EQ(other.exitCode, 0);
        std::istringstream lines(other.output);
        for (std::string line; std::getline(lines, line);) {
            TimedEvent event;
            FileTime from, to;
            bool isListed, isDue;
            size_t count;
            std::istringstream in(line);
            in >> event.flags >> event.starttime >> event.leading >> event.endtime >>
                event.daysofweek >> from >> to >> isListed >> isDue >> count;
            std::vector<FileTime> theirs(count), ours;
            for (FileTime& time : theirs)
                in >> time;
            for (auto next = event.nextOccurrence(from); next && *next <= to;
                 next = event.nextOccurrence(*next + 1))
                ours.push_back(*next);

            TIMED_LIST list;
            list.AddEntry(-1, event, false);
            ASSERT_EQ(ours, theirs) << zone << ' ' << line;
            ASSERT_EQ(list.Select(from, to, Lead::Use).size(), isListed) << zone << ' ' << line;
            ASSERT_EQ(list.FindDue(from, to, Lead::Use).size(), isDue) << zone << ' ' << line;
        }
    }
}

TEST_F(Calendar, EachOccurrenceFallsDueOnceWhileTheClocksChange) {
    moveTo("Europe/Berlin");
    constexpr uint32_t kSundayAndMonday = 3;
    setTime(at(2, 1, 12, 0)); // what is due in the minute in which it is added comes at once
    db.AddTimedEntry(-1, {u"alarm", kDaily, at(1, 1, 7, 0)}, false);
    db.AddTimedEntry(-1, {u"night", kDaily, at(1, 1, 2, 30)}, false); // skipped, and repeated
    db.AddTimedEntry(
        -1,
        {u"weekly", TimedEvent::kRecurring, at(1, 1, 0, 5), 10 * kMinute, 0, 0, kSundayAndMonday},
        false);

    for (const FileTime monday : {at(3, 23, 0, 0), at(10, 19, 0, 0)}) {
        const bool isSpring = monday < at(6, 1, 0, 0);
        std::map<std::string, int> seen;
        setTime(monday);
        while (clock->fileTime() < monday + 13 * kDay + kDay / 2) {
            for (db.CheckDueEntries(nullptr); db.HasDueEntry(); db.DropDueHead()) {
                const auto picture = head() == "weekly" ? u" ddd HH:mm" : u" HH:mm";
                ++seen[head() +
                       platform::toUtf8(platform::formatTime(picture, platform::localNow(),
                                                             platform::DateLanguage::English))];
            }
            clock->advance(500);
        }
        std::map<std::string, int> expected = {{"alarm 07:00", 14},
                                               {"night 02:30", 14 - isSpring},
                                               {"weekly Sat 23:55", 2},
                                               {"weekly Sun 23:55", 1}};
        if (isSpring)
            expected["night 03:30"] = 1;
        EXPECT_EQ(seen, expected);
    }
}

TEST_F(Calendar, TheHeadStaysAndTheOldestThatWaitsIsMissed) {
    grow("a");
    db.AddToHistory(id['a']);
    const FileTime noon = at(6, 1, 12, 0);
    setTime(noon - kMinute);
    for (const char16_t* name : {u"1", u"2", u"3", u"4"})
        db.AddTimedEntry(0, {name, 0, noon}, false);
    db.AddTimedEntry(0, {u"slept through", 0, noon + 2 * kMinute}, false);

    bool missed = false;
    clock->advance(30'000);
    EXPECT_EQ(db.CheckDueEntries(&missed), 0);
    clock->advance(60'000);
    EXPECT_EQ(db.CheckDueEntries(&missed), 3);
    clock->advance(120'000);
    EXPECT_EQ(db.CheckDueEntries(&missed), 3);
    EXPECT_TRUE(missed);
    ASSERT_EQ(db.GetMissedCount(), 1);
    EXPECT_EQ(db.GetMissedEntry(0).name, u"2");

    db.DeleteTimedEntry(0);
    EXPECT_EQ(drawn(SpecialFolder::SchedulePlay), "a a a");
    std::string played;
    for (; db.HasDueEntry(); db.DropDueHead())
        played += head();
    EXPECT_EQ(played, "134");
    EXPECT_EQ(drawn(SpecialFolder::SchedulePlay), "");
}

TEST_F(Calendar, AnEntryForThisMinuteIsDueAtOnceAndWaitsOnlyOnce) {
    const FileTime noon = at(6, 1, 12, 0);
    setTime(noon + kMinute / 2);
    db.AddTimedEntry(-1, {u"next minute", 0, noon + kMinute}, false);
    db.AddTimedEntry(-1, {u"playing", 0, noon}, false);
    const int entry = db.AddTimedEntry(-1, {u"before", 0, noon + 5 * kMinute, 5 * kMinute}, false);
    db.SetTimedEntry(entry, -1, false, {u"changed", 0, noon});
    EXPECT_EQ(db.CheckDueEntries(nullptr), 2);
    db.DropDueHead();
    EXPECT_EQ(head(), "changed");
}

TEST_F(Calendar, WhatWasDueAtOnceIsNotFoundAgainUnlessItIsPutOff) {
    const FileTime noon = at(6, 1, 12, 0);
    setTime(noon);
    db.CheckDueEntries(nullptr);
    db.AddTimedEntry(-1, {u"just now ", 0, noon}, false);
    db.AddTimedEntry(-1, {u"in this minute ", 0, noon + kMinute / 2}, false);
    const int entry = db.AddTimedEntry(-1, {u"now ", 0, noon}, false);
    db.SetTimedEntry(entry, -1, false, {u"put off", 0, noon + kMinute});

    std::string played;
    for (int check = 0; check < 4; ++check, clock->advance(25'000)) {
        for (db.CheckDueEntries(nullptr); db.HasDueEntry(); db.DropDueHead())
            played += head();
    }
    EXPECT_EQ(played, "just now in this minute now put off");
}

TEST_F(Calendar, ListsInTheOrderOfAddingAndByTheWeekdayOfTheStart) {
    moveTo("Asia/Tokyo");
    TIMED_LIST list;
    for (const int day : {1, 2, 3}) // Monday on
        list.AddEntry(-1, {u"", TimedEvent::kRecurring, at(6, day, 0, 30), 0, 0, 0, 127}, false);
    list.DeleteEntry(1, nullptr);
    EXPECT_EQ(list.AddEntry(-1, {u"", TimedEvent::kRecurring, at(6, 8, 23, 0)}, false), 1);
    list.AddEntry(-1, {u"", kDaily, at(6, 1, 9, 0)}, false);
    EXPECT_THAT(list.SelectWeekday(2), ElementsAre(0, 1));
    EXPECT_THAT(list.SelectWeekday(3), ElementsAre(0, 2, 1));
}

} // namespace
