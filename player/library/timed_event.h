#pragma once

#include "base/wstring.h"
#include "platform/text/datetime.h"

#include <optional>

/// When an entry of the calendar happens. Times are file times in UTC. Fields and flags are those
/// of the calendar plug-in's event.
struct TimedEvent {
    enum Flags : uint32_t {
        kSpeech = 1, ///< announced by speech
        kRecurring = 2,
        kEveryDay = 4,    ///< with `kRecurring`; without it, on `daysofweek`
        kTimeLimited = 8, ///< a recurring one ends at `endtime`
    };

    WSTRING name;
    uint32_t flags = 0;
    platform::FileTime starttime = 0;
    platform::FileTime leading = 0; ///< it is announced so long before it happens
    platform::FileTime endtime = 0;
    uint32_t iconid = 0;
    uint32_t daysofweek = 0; ///< 1 Sunday, 2 Monday ... 64 Saturday

    bool has(Flags flag) const { return flags & flag; }
    bool isWeekly() const { return has(kRecurring) && !has(kEveryDay); }

    /// The first time that it happens at `from` or later, with no thought of `endtime`. A recurring
    /// event happens at its start's local time of day on each of its local days, from the start on.
    /// A time of day that the clocks skip or repeat comes once.
    std::optional<platform::FileTime> nextOccurrence(platform::FileTime from) const;

    bool operator==(const TimedEvent&) const = default;
};
