#include "player/library/timed_list.h"

#include "base/record.h"
#include "player/paths/limits.h"

#include <bit>

namespace {

using Time = TIMED_LIST::Time;

constexpr uint32_t kListVersion = 1;
constexpr uint32_t kEntryVersion = 1;
constexpr uint32_t kSaturday = 64;
constexpr Time kNever = UINT64_MAX;

Time later(Time time, Time span) {
    return time > kNever - span ? kNever : time + span;
}

Time leadOf(const TimedEvent& event, Lead lead) {
    return lead == Lead::Use ? event.leading : 0;
}

Time endOf(const TimedEvent& event) {
    const bool isLimited = event.has(TimedEvent::kRecurring) && event.has(TimedEvent::kTimeLimited);
    return isLimited ? event.endtime : kNever;
}

} // namespace

bool TIMED_LIST::TIMED_ENTRY::happensIn(Time from, Time to) const {
    to = std::min(to, endOf(event));
    if (from > to)
        return false;
    if (from < askedFrom || from > next) {
        askedFrom = from;
        next = event.nextOccurrence(from).value_or(kNever);
    }
    return next != kNever && next <= to;
}

bool TIMED_LIST::TIMED_ENTRY::isSelected(Time from, Time to, Lead lead) const {
    const Time before = leadOf(event, lead);
    if (event.has(TimedEvent::kRecurring) && to <= event.starttime - before)
        return false;
    return happensIn(from, later(to, before));
}

bool TIMED_LIST::TIMED_ENTRY::isDue(Time from, Time to, Lead lead) const {
    const Time before = leadOf(event, lead);
    return happensIn(later(from, before), later(to, before));
}

int TIMED_LIST::AddEntry(int item, const TimedEvent& event, bool refuseDuplicates) {
    const auto isSame = [&](int entry) {
        const TimedEvent& other = entries_.find(entry)->event;
        return other.starttime == event.starttime && other.name == event.name;
    };
    // A file with more entries would not load.
    if (GetCount() >= GetMaxTimedEntries() ||
        (refuseDuplicates && std::ranges::any_of(order_, isSame)))
        return kNoEntry;
    return order_.emplace_back(entries_.add({item, event}));
}

int TIMED_LIST::ModifyEntry(int entry, int newItem, bool replaceItem, const TimedEvent& event,
                            int* oldItem) {
    TIMED_ENTRY* found = entries_.find(entry);
    if (!found)
        return kNoEntry;
    setOut(oldItem, replaceItem ? found->item : kNoItem);
    *found = {replaceItem ? newItem : found->item, event};
    return entry;
}

bool TIMED_LIST::DeleteEntry(int entry, int* item) {
    if (!GetEntry(entry, item, nullptr))
        return false;
    entries_.remove(entry);
    std::erase(order_, entry);
    return true;
}

bool TIMED_LIST::GetEntry(int entry, int* item, TimedEvent* event) const {
    const TIMED_ENTRY* found = entries_.find(entry);
    if (!found)
        return false;
    setOut(item, found->item);
    setOut(event, found->event);
    return true;
}

template <class Test>
INT_LIST TIMED_LIST::entriesWith(Test test) const {
    INT_LIST accepted;
    for (const int entry : order_) {
        if (test(*entries_.find(entry)))
            accepted.push_back(entry);
    }
    return accepted;
}

INT_LIST TIMED_LIST::Select(Time from, Time to, Lead lead) const {
    return entriesWith([&](const TIMED_ENTRY& entry) { return entry.isSelected(from, to, lead); });
}

INT_LIST TIMED_LIST::FindDue(Time from, Time to, Lead lead) const {
    return entriesWith([&](const TIMED_ENTRY& entry) { return entry.isDue(from, to, lead); });
}

bool TIMED_LIST::IsDue(int entry, Time from, Time to, Lead lead) const {
    const TIMED_ENTRY* found = entries_.find(entry);
    return found && found->isDue(from, to, lead);
}

INT_LIST TIMED_LIST::SelectWeekday(uint32_t day) const {
    const bool isOneDay = std::has_single_bit(day) && day <= kSaturday;
    return entriesWith([&](const TIMED_ENTRY& entry) {
        return entry.event.isWeekly() &&
               (!isOneDay ||
                platform::toCalendar(platform::toLocal(entry.event.starttime)).weekday ==
                    std::countr_zero(day));
    });
}

bool TIMED_LIST::Save(FILEWRITER& writer) const {
    return writeFields(writer, kListVersion, GetCount()) &&
           std::ranges::all_of(order_, [&](int index) {
               const TIMED_ENTRY& entry = *entries_.find(index);
               const TimedEvent& event = entry.event;
               return writeFields(writer, index, kEntryVersion, entry.item, event.name, event.flags,
                                  event.starttime, event.leading, event.endtime, event.iconid,
                                  event.daysofweek);
           });
}

bool TIMED_LIST::Load(FILEREADER& reader, const ItemIdMap& ids) {
    Clear();
    uint32_t count = 0;
    if (!readVersion(reader, kListVersion) || !readFields(reader, count))
        return false;
    for (; count > 0; --count) {
        if (!loadEntry(reader, ids)) {
            Clear();
            return false;
        }
    }
    return true;
}

bool TIMED_LIST::loadEntry(FILEREADER& reader, const ItemIdMap& ids) {
    int32_t index = 0;
    TIMED_ENTRY entry;
    TimedEvent& event = entry.event;
    if (!readFields(reader, index) || index < 0 || index >= GetMaxTimedEntries() ||
        entries_.find(index) || !readVersion(reader, kEntryVersion) ||
        !readFields(reader, entry.item, event.name, event.flags, event.starttime, event.leading,
                    event.endtime, event.iconid, event.daysofweek) ||
        !ids.translate(entry.item))
        return false;
    entries_.put(index, std::move(entry));
    order_.push_back(index);
    return true;
}
