#include "base/days.h"

namespace days {
namespace {

constexpr int64_t kDay = 86'400 * int64_t(platform::kFileTimeSecond);

int64_t number(int day) {
    return int64_t(platform::toFileTime(toCalendar(day))) / kDay;
}

} // namespace

int today() {
    return fromCalendar(platform::localNow());
}

bool isValid(int day) {
    return platform::isValidDate(day / 10000, day / 100 % 100, day % 100);
}

platform::CalendarTime toCalendar(int day) {
    const platform::CalendarTime date{day / 10000, day / 100 % 100, day % 100};
    const platform::FileTime time = platform::toFileTime(date);
    return time ? platform::toCalendar(time) : date; // with its weekday, when there is such a day
}

int fromCalendar(const platform::CalendarTime& time) {
    return time.year * 10000 + time.month * 100 + time.day;
}

int add(int day, int count) {
    const int64_t moved = (number(day) + count) * kDay;
    const int result = moved < 0 ? 0 : fromCalendar(platform::toCalendar(uint64_t(moved)));
    return isValid(result) ? result : 0;
}

int between(int from, int to) {
    return int(number(to) - number(from));
}

} // namespace days
