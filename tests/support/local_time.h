#pragma once

#include "platform/core/clock.h"
#include "platform/text/datetime.h"

#include <cstdlib>
#include <ctime>

inline platform::FileTime utcOf(const platform::CalendarTime& local) {
    return platform::toUtc(platform::toFileTime(local));
}

/// A time zone, and a clock that stands at a local time there until it is advanced.
class LocalTime : public platform::ManualClock {
public:
    LocalTime(const char* zone, const platform::CalendarTime& now)
        : ManualClock((setenv("TZ", zone, 1), tzset(), utcOf(now))) {
        platform::setClock(this);
    }
    ~LocalTime() override { platform::setClock(nullptr); }
};
