#include "player/library/timed_event.h"

using platform::FileTime;

namespace {

constexpr FileTime kDay = 24 * 60 * 60 * platform::kFileTimeSecond;
constexpr FileTime kEndOfCalendar = 8399 * 365 * kDay; // late in the 100th century

/// File times begin on a Monday.
uint32_t weekdayBit(FileTime day) {
    return 1u << (day + 1) % 7;
}

} // namespace

std::optional<FileTime> TimedEvent::nextOccurrence(FileTime from) const {
    if (!has(kRecurring))
        return starttime >= from ? std::optional(starttime) : std::nullopt;
    from = std::max(from, starttime);
    if (from >= kEndOfCalendar)
        return {};

    const FileTime localStart = platform::toLocal(starttime);
    const FileTime firstDay = localStart / kDay, timeOfDay = localStart % kDay;
    // From the day before: a time that the clocks skipped may have moved past midnight.
    const FileTime earliest = std::max(firstDay + 1, platform::toLocal(from) / kDay) - 1;
    for (FileTime day = earliest; day <= earliest + 8; ++day) {
        if (isWeekly() && !(daysofweek & weekdayBit(day)))
            continue;
        // The start itself may lie in the second of two equal hours.
        const FileTime time = day == firstDay ? starttime : platform::toUtc(day * kDay + timeOfDay);
        if (time >= from)
            return time;
    }
    return {};
}
