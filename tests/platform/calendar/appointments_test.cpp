#include "platform/calendar/appointments.h"
#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "platform/files/safe_file.h"
#include "platform/text/unicode.h"
#include "tests/support/local_time.h"
#include "tests/support/programs.h"

#include <gmock/gmock.h>

#include <random>
#include <sstream>

namespace {

using namespace platform;
using testing::ElementsAre;
using Lines = std::vector<std::string>;

const std::atomic<bool> kGoOn = false;

std::string event(std::string lines) {
    std::ranges::replace(lines, '|', '\n');
    return "BEGIN:VEVENT\n" + lines + "\nEND:VEVENT\n";
}

std::string calendar(const std::string& content) {
    return "BEGIN:VCALENDAR\nVERSION:2.0\n" + content + "END:VCALENDAR\n";
}

CalendarContents read(const std::string& bytes, const std::atomic<bool>& cancel = kGoOn) {
    saveFile(dataFolder() + "test.ics", bytes);
    return readCalendars({dataFolder() + "test.ics"}, cancel);
}

Lines describe(const CalendarContents& contents) {
    EXPECT_EQ(contents.failedFile, "");
    Lines lines;
    for (const Appointment& each : contents.appointments)
        lines.push_back(
            toUtf8(formatTime(u"yyyy-MM-dd HH:mm|", toCalendar(each.start)) + each.subject));
    return lines;
}

Lines startsOf(const std::string& events) {
    return describe(read(calendar(events)));
}

class Appointments : public testing::Test {
    LocalTime now_{"Europe/Berlin", {2027, 3, 20, 12}}; // eight days before summer time
};

TEST_F(Appointments, AreLocalAndComeInTheOrderInWhichTheyMatter) {
    EXPECT_THAT(
        startsOf(event("SUMMARY:old|DTSTART:20200101T100000") +
                 event("SUMMARY:UTC|DTSTART:20270701T100000Z") +
                 event("SUMMARY:Tokyo|DTSTART;TZID=Asia/Tokyo:20270321T100000") +
                 event("SUMMARY:nowhere|DTSTART;TZID=Moon/Base:20270322T100000") +
                 event("DTSTART:20270320T110000") +
                 event("SUMMARY:today|DTSTART;VALUE=DATE:20270320") +
                 event("SUMMARY:off|STATUS:CANCELLED|DTSTART:20270401T100000") +
                 event("SUMMARY:some day") + "BEGIN:VTODO\nDTSTART:20270401T100000\nEND:VTODO\n"),
        ElementsAre("2027-03-20 00:00|today", "2027-03-21 02:00|Tokyo", "2027-03-22 10:00|nowhere",
                    "2027-07-01 12:00|UTC", "2027-03-20 11:00|", "2020-01-01 10:00|old"));
}

TEST_F(Appointments, TakeTheirReminderFromTheFirstAlarm) {
    const std::pair<std::string, int> cases[] = {
        {"TRIGGER:-PT15M|END:VALARM|BEGIN:VALARM|TRIGGER:-PT5M", 15},
        {"TRIGGER:-P1DT1H", 1500},
        {"TRIGGER:PT10M", 0},
        {"TRIGGER;RELATED=END:-PT90M", 30},
        {"TRIGGER;VALUE=DATE-TIME:20270401T074000Z", 20},
        {"TRIGGER:soon", 0},
    };
    const std::string times = "DTSTART:20270401T100000|DTEND:20270401T110000";
    for (const auto& [alarm, minutes] : cases)
        EXPECT_EQ(read(calendar(event(times + "|BEGIN:VALARM|" + alarm + "|END:VALARM")))
                      .appointments.at(0)
                      .reminderMinutes,
                  minutes)
            << alarm;
    EXPECT_FALSE(read(calendar(event(times))).appointments.at(0).reminderMinutes);
}

TEST_F(Appointments, OfASeriesAreTheComingOnes) {
    const std::pair<std::string, Lines> cases[] = {
        // New York has summer time already; Berlin follows on the 28th.
        {event("UID:a|SUMMARY:w|DTSTART;TZID=America/New_York:20100104T090000|"
               "RRULE:FREQ=WEEKLY;UNTIL=20270419T130000Z|EXDATE:20270405T130000Z") +
             event("UID:a|SUMMARY:moved|RECURRENCE-ID;TZID=America/New_York:20270412T090000|"
                   "DTSTART:20270413T180000") +
             event(
                 "UID:a|STATUS:CANCELLED|RECURRENCE-ID:20270329T130000Z|DTSTART:20270329T130000Z"),
         {"2027-03-22 14:00|w", "2027-04-13 18:00|moved", "2027-04-19 15:00|w"}},
        {event("DTSTART:20270318T080000|RRULE:FREQ=DAILY;INTERVAL=2;COUNT=4|RDATE:20270401T090000"),
         {"2027-03-22 08:00|", "2027-03-24 08:00|", "2027-04-01 09:00|"}},
        {event("DTSTART:20270105T080000|RRULE:FREQ=WEEKLY;INTERVAL=5;BYDAY=MO,TU"),
         {"2027-04-19 08:00|", "2027-04-20 08:00|"}},
        {event("SUMMARY:next|DTSTART;VALUE=DATE:19801224|RRULE:FREQ=YEARLY"),
         {"2027-12-24 00:00|next"}},
        {event("SUMMARY:ended|DTSTART:20200101T080000|RRULE:FREQ=DAILY;COUNT=9|EXDATE;VALUE=DATE:"
               "20200101"),
         {"2020-01-02 08:00|ended"}},
        {event("DTSTART:20200101T080000|RRULE:FREQ=SECONDLY;BYMONTH=2;BYMONTHDAY=30"),
         {"2020-01-01 08:00|"}},
    };
    for (const auto& [events, starts] : cases)
        EXPECT_EQ(startsOf(events), starts);

    const Lines everySecond = startsOf(event("DTSTART:20000101T080000Z|RRULE:FREQ=SECONDLY"));
    EXPECT_EQ(everySecond, Lines(60, "2027-03-20 12:00|"));
}

TEST_F(Appointments, TakeTheirOwnZoneOnlyIfItsClocksChangeAsRealOnesDo) {
    const auto parts = [](int count, const std::string& start, const std::string& rule) {
        std::string all;
        while (count-- > 0)
            all += "BEGIN:STANDARD\nDTSTART:" + start +
                   "0101T000000\nTZOFFSETFROM:+0500\n"
                   "TZOFFSETTO:+0500\nRRULE:FREQ=YEARLY;" +
                   rule + "\nEND:STANDARD\n";
        return all;
    };
    const std::string usual = "BYMONTH=3;BYDAY=-1SU";
    const std::pair<std::string, bool> cases[] = {
        {parts(2, "1601", usual), true},
        {parts(40, "1916", usual + ";UNTIL=19500101T000000Z") +
             parts(20, "1950", usual + ";COUNT=9") +
             parts(2, "1996", "BYMONTH=4;BYDAY=FR;BYMONTHDAY=23,24,25,26,27,28,29"),
         true},
        {parts(1, "1601", "BYDAY=MO,TU,WE,TH,FR,SA,SU"), false},
        {parts(1, "1601", usual + ";BYHOUR=1,2"), false},
        {parts(1, "1601", "BYMONTH=2;BYMONTHDAY=30"), false},
        {parts(1000, "1601", usual), false},
    };
    for (const auto& [zone, counts] : cases)
        EXPECT_THAT(startsOf("BEGIN:VTIMEZONE\nTZID:Own\n" + zone + "END:VTIMEZONE\n" +
                             event("DTSTART;TZID=Own:20270321T100000")),
                    ElementsAre(counts ? "2027-03-21 06:00|" : "2027-03-21 10:00|"))
            << zone.substr(0, 150);
}

TEST_F(Appointments, FailForAFileThatIsNoCalendar) {
    const std::string whole = calendar(event("DTSTART:20270401T100000"));
    std::string noise(100'000, 0), deep;
    std::ranges::generate(noise, std::mt19937(1));
    while (deep.size() < 1'000'000)
        deep += "BEGIN:VEVENT\n";
    for (const std::string& bytes : {whole.substr(0, 50), whole + whole.substr(0, 50), noise, deep})
        EXPECT_EQ(read(bytes).failedFile, dataFolder() + "test.ics");

    EXPECT_THAT(describe(read("")), ElementsAre());
    EXPECT_THAT(describe(read(whole, std::atomic(true))), ElementsAre());
    EXPECT_EQ(describe(read(whole + whole)).size(), 2u);
}

TEST_F(Appointments, AreFoundWhereCalendarProgramsKeepThem) {
    const std::string data = dataFolder() + "share/";
    setenv("XDG_DATA_HOME", data.c_str(), 1);
    EXPECT_THAT(findCalendarFiles(""), ElementsAre());
    const Lines files = {data + "evolution/calendar/system/calendar.ics", data + "orage/orage.ics",
                         data + "khal/calendars/home/a.ics", data + "khal/calendars/home/b.ics"};
    for (const std::string& file : files) {
        createFolders(parentFolder(file));
        saveFile(file, "");
        saveFile(file + ".bak", "");
    }
    EXPECT_EQ(findCalendarFiles(""), files);
    EXPECT_THAT(findCalendarFiles(parentFolder(files[2])), ElementsAre(files[2], files[3]));
    EXPECT_THAT(findCalendarFiles(files[1]), ElementsAre(files[1]));
    EXPECT_THAT(findCalendarFiles(data + "missing.ics"), ElementsAre());
}

TEST_F(Appointments, ComeFromAnotherCalendarProgram) {
    const std::string folder = dataFolder() + "calcurse";
    createFolders(folder);
    saveFile(folder + "/apts", "04/01/2027 @ 10:00 -> 04/01/2027 @ 11:00 !Dentist, again\n"
                               "04/02/2027 [1] 休日\n");
    const CalendarContents contents = read(runProgram({"calcurse", "-D", folder, "-x"}).output);
    ASSERT_THAT(describe(contents),
                ElementsAre("2027-04-01 10:00|Dentist, again", "2027-04-02 00:00|休日"));
    EXPECT_TRUE(contents.appointments[0].reminderMinutes);
    EXPECT_TRUE(contents.appointments[1].isAllDay);
}

TEST(ForeignCalendars, AreReadAsAnotherLibraryReadsThem) {
    const Lines files = findCalendarFiles("/usr/lib/python3/dist-packages/icalendar/tests");
    ASSERT_GE(files.size(), 13u);
    for (const int year : {1996, 2012}) { // each while a series of theirs runs
        const LocalTime now("Europe/Berlin", {year, 4, 1, 12});
        for (const std::string& file : files) {
            const Ran theirs = runPython({JUDGE, file, std::to_string(year) + "-04-01T12:00"});
            ASSERT_EQ(theirs.exitCode, 0) << file;
            Lines expected;
            std::istringstream output(theirs.output);
            for (std::string line; std::getline(output, line);)
                expected.push_back(line);
            EXPECT_THAT(describe(readCalendars({file}, kGoOn)),
                        testing::UnorderedElementsAreArray(expected))
                << file;
        }
    }
}

} // namespace
