#pragma once

#include "platform/text/datetime.h"

#include <libical/ical.h>

#include <atomic>
#include <map>
#include <optional>
#include <string>

namespace platform::ical {

constexpr FileTime kDay = 24 * 3600 * kFileTimeSecond;

/// What the clock on the wall shows, with no thought of the time's zone; 0 for no time at all.
FileTime wallTimeOf(const icaltimetype& time);
icaltimetype toIcal(FileTime wallTime);

/// A time as a calendar gives it. libical takes one without a zone for UTC; here it is local.
struct EventTime {
    FileTime wall = 0;
    icaltimezone* zone = nullptr; ///< null: local already
    bool isDate = false;

    FileTime local() const;
    /// The same moment on the clock of another zone.
    FileTime wallIn(icaltimezone* other) const;
};

/// The zones that the times of one calendar name: its own, else those of the system.
class Zones {
public:
    /// A zone takes its time, and one event can name thousands: after `cancel` none counts.
    Zones(icalcomponent* calendar, const std::atomic<bool>& cancel)
        : calendar_(calendar), cancel_(cancel) {}

    /// Of a property that holds a date, a time or a period. It may be null.
    std::optional<EventTime> timeOf(icalproperty* property);

private:
    icaltimezone* find(const std::string& name) const;

    icalcomponent* calendar_;
    const std::atomic<bool>& cancel_;
    std::map<std::string, icaltimezone*> known_;
};

} // namespace platform::ical
