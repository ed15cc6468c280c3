#include "player/library/feed.h"

#include "player/radio/address.h"

#include <algorithm>
#include <ranges>

bool RSS_FEED_ITEM::contentBeginsWithDescription() const {
    std::u16string_view beginning = qzasxparse::trimmed(description.view());
    for (const std::u16string_view signOfACut : {u"[…]", u"[...]", u"…", u"..."}) {
        if (beginning.ends_with(signOfACut)) {
            beginning.remove_suffix(signOfACut.size());
            break;
        }
    }
    // Only one of them may have come as HTML, where lines end elsewhere.
    const auto withoutBlanks = std::views::filter([](char16_t c) {
        return std::u16string_view(u" \t\r\n\u00A0\u3000").find(c) == size_t(-1);
    });
    auto expected = beginning | withoutBlanks, found = content.view() | withoutBlanks;
    return std::ranges::mismatch(expected, found).in1 == expected.end();
}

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
