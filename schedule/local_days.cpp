#include "schedule/local_days.h"

namespace schedule {

platform::CalendarTime localTime(uint64_t utc) {
    return platform::toCalendar(platform::toLocal(utc));
}

int dayOf(uint64_t utc) {
    return days::fromCalendar(localTime(utc));
}

uint64_t timeOn(int day, const platform::CalendarTime& clock) {
    platform::CalendarTime time = days::toCalendar(day);
    time.hour = clock.hour;
    time.minute = clock.minute;
    time.second = clock.second;
    time.millisecond = clock.millisecond;
    return platform::toUtc(platform::toFileTime(time));
}

uint64_t startOf(int day) {
    return timeOn(day, {});
}

uint64_t endOf(int day) {
    return startOf(days::add(day, 1)) - 1;
}

SYSTEMTIME toSystemTime(const platform::CalendarTime& time) {
    return {uint16_t(time.year), uint16_t(time.month),  uint16_t(time.weekday), uint16_t(time.day),
            uint16_t(time.hour), uint16_t(time.minute), uint16_t(time.second)};
}

platform::CalendarTime fromSystemTime(const SYSTEMTIME& time) {
    return {time.wYear, time.wMonth, time.wDay, time.wHour, time.wMinute, time.wSecond};
}

uint32_t weekdayBit(int day) {
    return 1u << days::toCalendar(day).weekday;
}

uint64_t GetEventOccurrence(const QZS_EVENT& event, uint64_t near) {
    if (!(event.flags & QZS_EVENTF_RECURRING))
        return event.starttime;

    const platform::CalendarTime start = localTime(event.starttime);
    const int firstDay = days::fromCalendar(start);
    const uint64_t end = event.flags & QZS_EVENTF_TIMELIMITED ? event.endtime : UINT64_MAX;
    const bool isDaily = event.flags & QZS_EVENTF_EVERYDAY;
    const auto occurrenceOn = [&](int day) -> uint64_t {
        if (day < firstDay || !(isDaily || event.daysofweek & weekdayBit(day)))
            return 0;
        const uint64_t time = day == firstDay ? event.starttime : timeOn(day, start);
        return time <= end ? time : 0;
    };

    const int nearDay = near ? dayOf(near) : firstDay;
    if (const uint64_t time = occurrenceOn(nearDay))
        return time;
    if (isDaily)
        return occurrenceOn(firstDay);

    uint64_t earliest = 0;
    for (int i = 0; i < 7; ++i) {
        const int day = days::add(firstDay, i);
        const uint64_t time = occurrenceOn(day);
        if (time && weekdayBit(day) == weekdayBit(nearDay))
            return time;
        earliest = earliest ? earliest : time;
    }
    return earliest;
}

} // namespace schedule
