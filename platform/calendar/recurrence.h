#pragma once

#include "platform/calendar/event_time.h"

#include <atomic>
#include <functional>

namespace platform::ical {

/// Hands `take` the wall times of a rule in order, until it answers false. Those before `from` may
/// be left out. The work is bounded: a rule that goes on for very long without a result, or whose
/// count is huge, ends early.
void forEachOccurrence(icalrecurrencetype rule, const EventTime& start, FileTime from,
                       const std::atomic<bool>& cancel, const std::function<bool(FileTime)>& take);

} // namespace platform::ical
