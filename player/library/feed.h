#pragma once

#include "base/array.h"

/// One entry of a feed.
struct RSS_FEED_ITEM {
    WSTRING title, description, content, dateText, link;
    uint64_t date = 0; ///< a file time in local time; 0 when there is none

    /// The description is the whole text or its first words, so that both together repeat them.
    bool contentBeginsWithDescription() const;

    bool operator==(const RSS_FEED_ITEM&) const = default;
};

/// What one fetch of a feed yields. A plain value: copies are independent.
class RSS_FEED {
public:
    WSTRING address; ///< where it was fetched
    WSTRING title, description, content, dateText, link;
    uint64_t date = 0; ///< as that of an entry
    ARRAY<RSS_FEED_ITEM> items;

    int GetItemCount() const { return int(items.size()); }

    /// Removes what has been read already. Entries without a date stay; so do all for the date 0.
    void RemoveItemsNotNewer(uint64_t readDate);
    /// The earliest first, those without a date last.
    void SortByDate();

    bool operator==(const RSS_FEED&) const = default;
};
