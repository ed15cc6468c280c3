#include "player/library/feed.h"

void RSS_FEED::RemoveItemsNotNewer(uint64_t readDate) {
    if (readDate == 0)
        return;
    std::erase_if(items, [&](const RSS_FEED_ITEM& item) {
        return item.date != 0 && int64_t(item.date) <= int64_t(readDate);
    });
}

void RSS_FEED::SortByDate() {
    std::ranges::stable_sort(items, {}, [](const RSS_FEED_ITEM& item) {
        return std::pair(item.date == 0, int64_t(item.date));
    });
}
