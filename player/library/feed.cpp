#include "player/library/feed.h"

#include <algorithm>
#include <ranges>

bool RSS_FEED_ITEM::contentBeginsWithDescription() const {
    // Only one of them may have come as HTML, where lines end elsewhere.
    const auto withoutBlanks = std::views::filter([](char16_t c) {
        return std::u16string_view(u" \t\r\n\u00A0\u3000").find(c) == size_t(-1);
    });
    const std::u16string_view summary = description.view();
    auto expected = summary | withoutBlanks, found = content.view() | withoutBlanks;
    const auto difference = std::ranges::mismatch(expected, found).in1;
    if (difference == expected.end())
        return true;

    // Behind the sign of a cut comes at most "Read more", or where the article appeared first.
    const size_t end = size_t(difference.base() - summary.begin());
    for (const std::u16string_view signOfACut : {u"[…]", u"[...]", u"…", u"..."}) {
        const size_t cut = summary.rfind(signOfACut, end), behind = cut + signOfACut.size();
        if (cut != summary.npos && behind > end)
            return summary.size() - behind <= cut;
    }
    return false;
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
