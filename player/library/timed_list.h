#pragma once

#include "base/array.h"
#include "player/library/item_id_map.h"
#include "player/library/slot_table.h"
#include "player/library/timed_event.h"

/// Whether an event counts from its announcement or from its start.
enum class Lead { Ignore, Use };

/// In the place of an entry's index.
constexpr int kNoEntry = -1;

/// The entries of the calendar, each with the item that it plays, or kNoItem. An entry's index
/// stays the same for life, also over a save; one that names nothing is answered with kNoEntry or
/// false. Lists of them come in the order of adding. Spans include both their ends, and any out may
/// be null.
class TIMED_LIST {
public:
    using Time = platform::FileTime;

    /// kNoEntry when the list is full, or, with `refuseDuplicates`, has an entry of that name and
    /// start.
    int AddEntry(int item, const TimedEvent& event, bool refuseDuplicates);
    /// `oldItem` is the item that was replaced, else kNoItem.
    int ModifyEntry(int entry, int newItem, bool replaceItem, const TimedEvent& event,
                    int* oldItem);
    bool DeleteEntry(int entry, int* item);
    void Clear() { *this = {}; }

    int GetCount() const { return int(order_.size()); }
    bool GetEntry(int entry, int* item, TimedEvent* event) const;

    /// Those that touch a span anywhere between announcement and start: what a calendar shows.
    INT_LIST Select(Time from, Time to, Lead lead) const;
    /// Those that are announced within a span.
    INT_LIST FindDue(Time from, Time to, Lead lead) const;
    bool IsDue(int entry, Time from, Time to, Lead lead) const;
    /// The weekly entries that start on that local weekday (1 Sunday, 2 Monday, 4 Tuesday ...); all
    /// weekly ones for any other value.
    INT_LIST SelectWeekday(uint32_t day) const;

    bool Save(FILEWRITER& writer) const;
    /// Empty after a failure.
    bool Load(FILEREADER& reader, const ItemIdMap& ids);

private:
    struct TIMED_ENTRY {
        int item = kNoItem;
        TimedEvent event;

        /// The last answer of `nextOccurrence`, which holds for every time from `askedFrom` up to
        /// itself. Local time is too slow to be computed for every entry twice a second.
        mutable Time askedFrom = 1, next = 0;

        bool happensIn(Time from, Time to) const;
        bool isSelected(Time from, Time to, Lead lead) const;
        bool isDue(Time from, Time to, Lead lead) const;
    };

    template <class Test>
    INT_LIST entriesWith(Test test) const;
    bool loadEntry(FILEREADER& reader, const ItemIdMap& ids);

    SlotTable<TIMED_ENTRY> entries_;
    INT_LIST order_;
};
