#pragma once
// A day as one number, yyyymmdd, as albums, diaries and calendars store it. Steps go by the
// calendar, so a day with 23 or 25 hours is one day too.

#include "platform/text/datetime.h"

namespace days {

/// By the local time.
int today();
bool isValid(int day);

platform::CalendarTime toCalendar(int day);
int fromCalendar(const platform::CalendarTime& time);

/// `day` must be valid; the result is 0 beyond the year 9999.
int add(int day, int count);
/// How many days `to` comes after `from`.
int between(int from, int to);

} // namespace days
