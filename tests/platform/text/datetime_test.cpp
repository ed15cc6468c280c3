#include "platform/text/datetime.h"

#include <gtest/gtest.h>

#include <cstdlib>
#include <ctime>

using namespace platform;

namespace {

constexpr auto kEnglish = DateLanguage::English, kJapanese = DateLanguage::Japanese;

class TimeZone : public testing::Test {
protected:
    void use(const char* zone) {
        setenv("TZ", zone, 1);
        tzset();
    }
    void TearDown() override { use("UTC"); }
};

} // namespace

TEST(DatePictures, OfBothLanguages) {
    const CalendarTime time{2005, 3, 7, 0, 5, 9};
    const struct {
        std::u16string_view picture, english, japanese;
    } cases[] = {
        {u"d dd ddd dddd", u"7 07 Mon Monday", u"7 07 月 月曜日"},
        {u"M MM MMMM", u"3 03 March", u"3 03 3月"},
        {u"y yy yyyy", u"5 05 2005", u"5 05 2005"},
        {u"h hh H HH:mm:s tt", u"12 12 0 00:05:9 AM", u"12 12 0 00:05:9 午前"},
        {u"'day' d 'o''clock'", u"day 7 o'clock", u"day 7 o'clock"},
        {u"M月d日(", u"3月7日(", u"3月7日("},
    };
    for (const auto& c : cases) {
        EXPECT_EQ(formatTime(c.picture, time, kEnglish), c.english);
        EXPECT_EQ(formatTime(c.picture, time, kJapanese), c.japanese);
    }
    EXPECT_EQ(formatTime(DatePicture::Long, time, kEnglish), u"Monday, March 07, 2005");
    EXPECT_EQ(formatTime(DatePicture::Long, time, kJapanese), u"2005年3月7日");
    EXPECT_EQ(formatTime(DatePicture::Short, {2005, 2, 29}, kEnglish), u"") << "no such day";
    EXPECT_EQ(formatTime(DatePicture::Short, {2005, 258, 1}, kEnglish), u"");
}

TEST(FileTimes, CalendarBothWays) {
    const CalendarTime time{2004, 2, 29, 23, 59, 58, 7, 0};
    EXPECT_EQ(toCalendar(toFileTime(time)), time);
    EXPECT_EQ(toFileTime({1970, 1, 1}), 116'444'736'000'000'000u);
    EXPECT_EQ(toFileTime({2005, 4, 31}), 0u);
}

TEST_F(TimeZone, TheDateItselfDecidesAboutSummerTime) {
    use("CET-1CEST,M3.5.0,M10.5.0/3");
    const struct {
        CalendarTime utc, local;
    } cases[] = {
        {{2005, 1, 1, 12}, {2005, 1, 1, 13}},
        {{2005, 7, 1, 12}, {2005, 7, 1, 14}},
        {{2005, 10, 30, 0, 30}, {2005, 10, 30, 2, 30}}, // exists twice; the first is meant
    };
    for (const auto& c : cases) {
        EXPECT_EQ(toLocal(toFileTime(c.utc)), toFileTime(c.local));
        EXPECT_EQ(toUtc(toFileTime(c.local)), toFileTime(c.utc));
    }
    use("JST-9");
    EXPECT_EQ(toUtc(toFileTime({2005, 7, 1, 9})), toFileTime({2005, 7, 1}));
}
