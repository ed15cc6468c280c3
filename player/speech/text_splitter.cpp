#include "player/speech/text_splitter.h"

#include <span>

namespace RSSPLAYER1 {
namespace {

using Separators = std::span<const std::u16string_view>;

constexpr std::u16string_view kSentenceEnds[] = {u". ", u".\n", u".\r\n", u"｡", u"。"};
constexpr std::u16string_view kClauseBreaks[] = {u", ", u",\n", u",\r\n", u"､", u"、"};
constexpr std::u16string_view kLastResort[] = {u"\u3000", u".", u",", u" "};
constexpr Separators kBreakGroups[] = {kSentenceEnds, kClauseBreaks, kLastResort};

/// The position behind the last separator that begins before `limit`; 0 when there is none.
size_t endOfLast(Separators separators, std::u16string_view text, size_t limit) {
    for (size_t start = limit; start-- > 0;) {
        for (const std::u16string_view separator : separators) {
            if (text[start] == separator[0] && text.substr(start).starts_with(separator))
                return start + separator.size();
        }
    }
    return 0;
}

bool isSecondOfPair(char16_t unit) {
    return (unit & 0xFC00) == 0xDC00;
}

} // namespace

void TEXT_SPLITTER::Split(const WSTRING& text) {
    pieces_.clear();
    for (std::u16string_view rest = text.view(); !rest.empty();) {
        const std::u16string_view piece = SplitOnce(rest);
        pieces_.emplace_back(piece);
        rest.remove_prefix(piece.size());
    }
}

std::u16string_view TEXT_SPLITTER::SplitOnce(std::u16string_view text, size_t limit) {
    if (text.size() <= limit)
        return text;
    for (const Separators group : kBreakGroups) {
        if (const size_t end = endOfLast(group, text, limit))
            return text.substr(0, end);
    }
    return text.substr(0, limit > 1 && isSecondOfPair(text[limit]) ? limit - 1 : limit);
}

} // namespace RSSPLAYER1
