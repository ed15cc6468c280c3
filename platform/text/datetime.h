#pragma once
// Calendar time, and dates and times as people read them: by the pictures that the texts of the
// language modules and the user's settings are written in ("yyyy/MM/dd", "H:mm").

#include <cstdint>
#include <string>
#include <string_view>

namespace platform {

/// 100 ns steps since 1601-01-01.
using FileTime = uint64_t;
constexpr FileTime kFileTimeSecond = 10'000'000;

struct CalendarTime {
    int year = 0, month = 0, day = 0;
    int hour = 0, minute = 0, second = 0, millisecond = 0;
    int weekday = 0; ///< 0 is Sunday; never read, always filled in
    bool operator==(const CalendarTime&) const = default;
};

/// False for a 31 April and the like.
bool isValidDate(int year, int month, int day);

/// The fields of a time, with no thought of time zones.
CalendarTime toCalendar(FileTime time);
/// 0 for a date that does not exist.
FileTime toFileTime(const CalendarTime& time);

/// UTC to local time and back, by the rules in force on that date. Where clocks are turned back, an
/// hour exists twice; the first is meant.
FileTime toLocal(FileTime utc);
FileTime toUtc(FileTime local);
/// Now, by the replaceable clock.
CalendarTime localNow();

enum class DateLanguage { English, Japanese };
/// The one that was chosen, else from the locale settings of the user (LC_ALL, LC_TIME, LANG).
DateLanguage userDateLanguage();
/// For the whole program, before it starts a thread.
void chooseDateLanguage(DateLanguage language);

enum class DatePicture { Short, Long, YearMonth, Time, TimeNoSeconds };
std::u16string_view picture(DatePicture which, DateLanguage language = userDateLanguage());

/// Fills a picture: d dd ddd dddd, M to MMMM, y yy yyyy, h hh H HH, m mm, s ss, t tt; text in
/// single quotes and all other characters stand for themselves. Empty for a time that does not
/// exist.
std::u16string formatTime(std::u16string_view picture, const CalendarTime& time,
                          DateLanguage language = userDateLanguage());
std::u16string formatTime(DatePicture which, const CalendarTime& time,
                          DateLanguage language = userDateLanguage());

/// "Sun" or "日".
std::u16string_view shortDayName(int weekday, DateLanguage language = userDateLanguage());

} // namespace platform
