#include "platform/text/datetime.h"

#include "platform/core/clock.h"

#include <algorithm>
#include <chrono>
#include <cstdlib>
#include <ctime>
#include <optional>

namespace platform {
namespace {

namespace chrono = std::chrono;

constexpr int64_t kSecondsTo1970 = 11'644'473'600; ///< from 1601 on

struct Names {
    std::u16string_view pictures[5]; ///< as DatePicture
    std::u16string_view days[7], shortDays[7];
    std::u16string_view months[12], shortMonths[12];
    std::u16string_view halves[2], shortHalves[2];
};

constexpr Names kNames[] = {
    {
        {u"M/d/yyyy", u"dddd, MMMM dd, yyyy", u"MMMM yyyy", u"h:mm:ss tt", u"h:mm tt"},
        {u"Sunday", u"Monday", u"Tuesday", u"Wednesday", u"Thursday", u"Friday", u"Saturday"},
        {u"Sun", u"Mon", u"Tue", u"Wed", u"Thu", u"Fri", u"Sat"},
        {u"January", u"February", u"March", u"April", u"May", u"June", u"July", u"August",
         u"September", u"October", u"November", u"December"},
        {u"Jan", u"Feb", u"Mar", u"Apr", u"May", u"Jun", u"Jul", u"Aug", u"Sep", u"Oct", u"Nov",
         u"Dec"},
        {u"AM", u"PM"},
        {u"A", u"P"},
    },
    {
        {u"yyyy/MM/dd", u"yyyy'年'M'月'd'日'", u"yyyy'年'M'月'", u"H:mm:ss", u"H:mm"},
        {u"日曜日", u"月曜日", u"火曜日", u"水曜日", u"木曜日", u"金曜日", u"土曜日"},
        {u"日", u"月", u"火", u"水", u"木", u"金", u"土"},
        {u"1月", u"2月", u"3月", u"4月", u"5月", u"6月", u"7月", u"8月", u"9月", u"10月", u"11月",
         u"12月"},
        {u"1", u"2", u"3", u"4", u"5", u"6", u"7", u"8", u"9", u"10", u"11", u"12"},
        {u"午前", u"午後"},
        {u"午", u"午"},
    },
};

void appendNumber(std::u16string& text, int value, size_t digits) {
    const std::string number = std::to_string(value);
    if (number.size() < digits)
        text.append(digits - number.size(), u'0');
    text.append(number.begin(), number.end());
}

/// One run of equal letters; false when the letter means nothing.
bool appendField(std::u16string& text, char16_t letter, size_t count, const CalendarTime& time,
                 const Names& names) {
    const int hour12 = time.hour % 12 == 0 ? 12 : time.hour % 12;
    switch (letter) {
    case u'd':
        if (count <= 2)
            appendNumber(text, time.day, count);
        else
            text += count == 3 ? names.shortDays[time.weekday] : names.days[time.weekday];
        return true;
    case u'M':
        if (count <= 2)
            appendNumber(text, time.month, count);
        else
            text += (count == 3 ? names.shortMonths : names.months)[time.month - 1];
        return true;
    case u'y':
        appendNumber(text, count <= 2 ? time.year % 100 : time.year, std::min<size_t>(count, 4));
        return true;
    case u'h':
        appendNumber(text, hour12, std::min<size_t>(count, 2));
        return true;
    case u'H':
        appendNumber(text, time.hour, std::min<size_t>(count, 2));
        return true;
    case u'm':
        appendNumber(text, time.minute, std::min<size_t>(count, 2));
        return true;
    case u's':
        appendNumber(text, time.second, std::min<size_t>(count, 2));
        return true;
    case u't':
        text += (count == 1 ? names.shortHalves : names.halves)[time.hour >= 12];
        return true;
    default:
        return false;
    }
}

bool isValidTime(const CalendarTime& t) {
    return isValidDate(t.year, t.month, t.day) && t.hour >= 0 && t.hour < 24 && t.minute >= 0 &&
           t.minute < 60 && t.second >= 0 && t.second < 60;
}

std::optional<DateLanguage> chosenLanguage;

} // namespace

bool isValidDate(int year, int month, int day) {
    // chrono keeps month and day in a byte each, so larger numbers would be cut to valid ones.
    return year >= 1601 && year <= 9999 && month >= 1 && month <= 12 && day >= 1 && day <= 31 &&
           chrono::year_month_day(chrono::year(year), chrono::month(month), chrono::day(day)).ok();
}

CalendarTime toCalendar(FileTime time) {
    const int64_t seconds = int64_t(time / kFileTimeSecond) - kSecondsTo1970;
    const chrono::sys_seconds moment{chrono::seconds(seconds)};
    const auto midnight = chrono::floor<chrono::days>(moment);
    const chrono::year_month_day date(midnight);
    const int ofDay = int((moment - midnight).count());
    return {int(date.year()),
            int(unsigned(date.month())),
            int(unsigned(date.day())),
            ofDay / 3600,
            ofDay / 60 % 60,
            ofDay % 60,
            int(time % kFileTimeSecond / 10'000),
            int(chrono::weekday(midnight).c_encoding())};
}

FileTime toFileTime(const CalendarTime& t) {
    if (!isValidTime(t))
        return 0;
    const chrono::sys_days midnight(chrono::year_month_day(
        chrono::year(t.year), chrono::month(unsigned(t.month)), chrono::day(unsigned(t.day))));
    const int64_t seconds = midnight.time_since_epoch().count() * 86'400LL + t.hour * 3600 +
                            t.minute * 60 + t.second + kSecondsTo1970;
    return FileTime(seconds) * kFileTimeSecond + FileTime(t.millisecond) * 10'000;
}

FileTime toLocal(FileTime utc) {
    const time_t seconds = time_t(int64_t(utc / kFileTimeSecond) - kSecondsTo1970);
    tm local{};
    if (!localtime_r(&seconds, &local))
        return utc;
    return utc + int64_t(local.tm_gmtoff) * int64_t(kFileTimeSecond);
}

FileTime toUtc(FileTime local) {
    // With the offsets of the day before and of the day after; mktime is slow and has a memory.
    constexpr FileTime kDay = 86'400 * kFileTimeSecond;
    const auto withOffsetOf = [local](FileTime utc) { return local - (toLocal(utc) - utc); };
    const FileTime before = withOffsetOf(local - std::min(local, kDay));
    const FileTime after = withOffsetOf(local + kDay);
    return toLocal(before) != local && toLocal(after) == local ? after : before;
}

CalendarTime localNow() {
    return toCalendar(toLocal(clock().fileTime()));
}

void chooseDateLanguage(DateLanguage language) {
    chosenLanguage = language;
}

DateLanguage userDateLanguage() {
    if (chosenLanguage)
        return *chosenLanguage;
    for (const char* name : {"LC_ALL", "LC_TIME", "LANG"}) {
        const char* value = std::getenv(name);
        if (value && *value)
            return std::string_view(value).starts_with("ja") ? DateLanguage::Japanese
                                                             : DateLanguage::English;
    }
    return DateLanguage::English;
}

std::u16string_view picture(DatePicture which, DateLanguage language) {
    return kNames[int(language)].pictures[int(which)];
}

std::u16string formatTime(std::u16string_view picture, const CalendarTime& time,
                          DateLanguage language) {
    if (!isValidTime(time))
        return {};
    const CalendarTime full = toCalendar(toFileTime(time)); // fills in the weekday
    std::u16string text;
    for (size_t i = 0; i < picture.size();) {
        const char16_t letter = picture[i];
        if (letter == u'\'') {
            // Up to the closing quote; a doubled one stands for itself.
            for (++i; i < picture.size(); ++i) {
                if (picture[i] == u'\'' && (++i >= picture.size() || picture[i] != u'\''))
                    break;
                text += picture[i];
            }
            continue;
        }
        const size_t end = std::min(picture.find_first_not_of(letter, i), picture.size());
        if (!appendField(text, letter, end - i, full, kNames[int(language)]))
            text.append(end - i, letter);
        i = end;
    }
    return text;
}

std::u16string formatTime(DatePicture which, const CalendarTime& time, DateLanguage language) {
    return formatTime(picture(which, language), time, language);
}

std::u16string_view shortDayName(int weekday, DateLanguage language) {
    return kNames[int(language)].shortDays[((weekday % 7) + 7) % 7];
}

} // namespace platform
