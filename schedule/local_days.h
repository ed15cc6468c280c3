#pragma once
// Between the UTC times of records and the days of the owner's calendar (`base/days.h`). A day may
// have 23 or 25 hours, and in some countries one has no midnight.

#include "base/days.h"
#include "platform/window/controls.h"
#include "schedule/qzsched.h"

namespace schedule {

platform::CalendarTime localTime(uint64_t utc);
int dayOf(uint64_t utc);
/// The local time of day of `clock` on that day, in UTC.
uint64_t timeOn(int day, const platform::CalendarTime& clock);
uint64_t startOf(int day);
/// One step before the next day begins.
uint64_t endOf(int day);

SYSTEMTIME toSystemTime(const platform::CalendarTime& time);
platform::CalendarTime fromSystemTime(const SYSTEMTIME& time);
inline SYSTEMTIME dayToSystemTime(int day) {
    return toSystemTime(days::toCalendar(day));
}
inline int dayFromSystemTime(const SYSTEMTIME& time) {
    return days::fromCalendar(fromSystemTime(time));
}

uint32_t weekdayBit(int day);

/// When an event takes place: on the day of `near` if it does then, else in its first week, on the
/// same weekday if possible. 0 for an event that never takes place.
uint64_t GetEventOccurrence(const QZS_EVENT& event, uint64_t near);

} // namespace schedule
