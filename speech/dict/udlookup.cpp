// Lookups, sorting, and the conversions between symbols, accent types and marked pronunciations.

#include "speech/dict/hat.h"
#include "speech/dict/kanacodes.h"
#include "speech/dict/sjis.h"
#include "speech/dict/userdictionary.h"

#include <algorithm>
#include <cstdlib>
#include <cstring>
#include <utility>

using namespace speech;

namespace {

template <class Matches>
int collect(UD_CONTEXT* ctx, int* numbers, int capacity, int* count, Matches matches) {
    ctx->clearError();
    if (!numbers || !count || capacity <= 0)
        return 0;
    *count = 0;
    int found = 0;
    for (const UserEntry& entry : ctx->entries) {
        if (!matches(entry))
            continue;
        if (found == capacity)
            return ctx->fail(kUdTooManyResults);
        numbers[found++] = entry.number;
    }
    *count = found;
    return 1;
}

bool isEmpty(const char* text) {
    return !text || !*text;
}

/// Sorts by a key made once an entry. Entries without one come first, in their old order.
template <class Key>
int sortBy(UD_CONTEXT* ctx, Key key) {
    std::vector<std::pair<std::string, size_t>> order;
    for (const UserEntry& entry : ctx->entries)
        order.emplace_back(key(entry), order.size());
    std::ranges::sort(order); // equal keys keep their order by position
    std::vector<UserEntry> sorted;
    sorted.reserve(order.size());
    for (const auto& [text, position] : order)
        sorted.push_back(std::move(ctx->entries[position]));
    ctx->entries = std::move(sorted);
    return 1;
}

/// The next part of a list, which is cut from `rest`; `more` tells whether a separator followed.
std::string_view nextPart(std::string_view& rest, char separator, bool& more) {
    const size_t end = rest.find(separator);
    more = end != std::string_view::npos;
    const std::string_view part = rest.substr(0, end);
    rest.remove_prefix(more ? end + 1 : rest.size());
    return part;
}

/// Bytes of the first `moras` moras, npos when there are fewer.
size_t moraEnd(std::string_view symbols, int moras) {
    size_t end = 0;
    for (; moras > 0; --moras) {
        end = symbols.find_first_of(kMoraEnds, end);
        if (end == std::string_view::npos)
            return end;
        ++end;
    }
    return end;
}

constexpr size_t kMaxMarkedBytes = 1024;
constexpr size_t kMaxSymbolBytes = 254;
constexpr size_t kMaxAccentBytes = 255;

/// Full-width forms of ｡ to ﾟ.
constexpr const char* kWideKatakana[] = {
    "。", "「", "」", "、", "・", "ヲ", "ァ", "ィ", "ゥ", "ェ", "ォ", "ャ", "ュ", "ョ", "ッ", "ー",
    "ア", "イ", "ウ", "エ", "オ", "カ", "キ", "ク", "ケ", "コ", "サ", "シ", "ス", "セ", "ソ", "タ",
    "チ", "ツ", "テ", "ト", "ナ", "ニ", "ヌ", "ネ", "ノ", "ハ", "ヒ", "フ", "ヘ", "ホ", "マ", "ミ",
    "ム", "メ", "モ", "ヤ", "ユ", "ヨ", "ラ", "リ", "ル", "レ", "ロ", "ワ", "ン", "゛", "゜",
};

/// Full-width forms of the space to "/", of ":" to "@", "[" to "`" and "{" to "~".
constexpr const char* kWideSigns =
    "　！”＃＄％＆’（）＊＋，－．／：；＜＝＞？＠［￥］＾＿｀｛｜｝￣";

std::string wideAscii(char c) {
    const auto letter = [](char base, int offset) {
        return std::string{char(0x82), char(base + offset)};
    };
    if (c < ' ' || c > '~')
        return "　";
    if (c >= '0' && c <= '9')
        return letter(0x4F, c - '0');
    if (c >= 'A' && c <= 'Z')
        return letter(0x60, c - 'A');
    if (c >= 'a' && c <= 'z')
        return letter(char(0x81), c - 'a');
    const int sign = c < '0'   ? c - ' '
                     : c < 'A' ? c - ':' + 16
                     : c < 'a' ? c - '[' + 23
                               : c - '{' + 29;
    return std::string(kWideSigns + 2 * sign, 2);
}

} // namespace

std::string speech::fullWidth(const char*& p) {
    const size_t size = charLength(p);
    const auto c = uint8_t(*p);
    if (size == 2)
        return std::string(std::exchange(p, p + 2), 2);
    p += size;
    if (c < 0xA1 || c > 0xDF)
        return wideAscii(char(c));

    // Kana of the カ, サ, タ and ハ rows take the mark that follows into one character.
    std::string wide = kWideKatakana[c - 0xA1];
    const bool hRow = c >= 0xCA && c <= 0xCE;
    const int mark = uint8_t(*p) == 0xDE && (hRow || (c >= 0xB6 && c <= 0xC4)) ? 1
                     : uint8_t(*p) == 0xDF && hRow                             ? 2
                                                                               : 0;
    if (mark) {
        wide[1] = char(wide[1] + mark);
        ++p;
    }
    return wide;
}

std::string speech::fullWidth(std::string_view text) {
    const std::string terminated(text);
    std::string wide;
    for (const char* p = terminated.c_str(); *p;)
        wide += fullWidth(p);
    return wide;
}

extern "C" {

int UdConsultDicAtStart(UD_CONTEXT* ctx, const char* text, int* numbers, int capacity, int* count) {
    return isEmpty(text) ? 0 : collect(ctx, numbers, capacity, count, [&](const UserEntry& entry) {
        return entry.surface.starts_with(text);
    });
}

int UdConsultDicAtPosByDic(UD_CONTEXT* ctx, const char* text, int offset, int* numbers,
                           int capacity, int* count) {
    if (isEmpty(text) || offset < 0)
        return 0;
    const std::string_view rest = text + strnlen(text, size_t(offset));
    return collect(ctx, numbers, capacity, count, [&](const UserEntry& entry) {
        return !entry.surface.empty() && rest.starts_with(entry.surface);
    });
}

int UdSearchEntryByHyouki(UD_CONTEXT* ctx, const char* surface, int* numbers, int capacity,
                          int* count) {
    return isEmpty(surface) ? 0
                            : collect(ctx, numbers, capacity, count, [&](const UserEntry& entry) {
                                  return entry.surface == surface;
                              });
}

int UdSearchEntryByKana(UD_CONTEXT* ctx, const char* reading, int* numbers, int capacity,
                        int* count) {
    std::string codes;
    if (isEmpty(reading) || !encodeKana(reading, codes))
        return 0;
    return collect(ctx, numbers, capacity, count,
                   [&](const UserEntry& entry) { return entry.item(kItemReading) == codes; });
}

int UdSearchEntryByPos(UD_CONTEXT* ctx, int posCode, int* numbers, int capacity, int* count) {
    return collect(ctx, numbers, capacity, count,
                   [&](const UserEntry& entry) { return entry.posCode == uint16_t(posCode); });
}

int UdSortByHyouki(UD_CONTEXT* ctx) {
    return sortBy(ctx, [](const UserEntry& entry) { return fullWidth(entry.surface); });
}

int UdSortByKana(UD_CONTEXT* ctx) {
    return sortBy(ctx, readingText);
}

int UdSortByPos(UD_CONTEXT* ctx) {
    return sortBy(ctx, [&](const UserEntry& entry) -> std::string {
        const char* name = UdGetPosStringFromCode(ctx, entry.posCode);
        return name ? name : "";
    });
}

const char* UdGetHatStr(UD_CONTEXT* ctx, const char* marked) {
    std::string text(marked);
    if (text.size() > kMaxMarkedBytes)
        return nullptr;
    std::erase(text, '\'');
    if (text.size() > kMaxSymbolBytes)
        return nullptr;
    ctx->symbols = std::move(text);
    return ctx->symbols.c_str();
}

const char* UdGetAccentStr(UD_CONTEXT* ctx, const char* marked) {
    std::string_view rest(marked);
    if (rest.size() > kMaxAccentBytes)
        return nullptr;
    std::string accent;
    for (bool more = true; more;) {
        const std::string_view part = nextPart(rest, '/', more);
        const size_t mark = part.find('\'');
        const int nucleus = mark == std::string_view::npos ? 0 : countMoras(part.substr(0, mark));
        accent +=
            std::to_string(nucleus) + '/' + std::to_string(countMoras(part)) + (more ? "+" : "");
    }
    if (accent.size() > kMaxAccentBytes)
        return nullptr;
    ctx->accent = std::move(accent);
    return ctx->accent.c_str();
}

const char* UdGetHatsuonStr(UD_CONTEXT* ctx, const char* symbols, const char* accent) {
    std::string_view rest(symbols), accents(accent ? accent : "");
    if (rest.size() > kMaxAccentBytes)
        return nullptr;
    if (accents.empty() || accents.size() > kMaxAccentBytes) {
        ctx->marked = rest;
        return ctx->marked.c_str();
    }

    std::string marked;
    for (bool more = true; more;) {
        const std::string accentPart(nextPart(accents, '+', more));
        const size_t slash = accentPart.find('/');
        if (slash == std::string::npos)
            continue; // writes nothing for its part of the pronunciation
        std::string_view part = rest;
        bool marksPart = false;
        if (more && rest.find('/') != std::string_view::npos) {
            part = nextPart(rest, '/', marksPart);
        } else if (more) {
            const int moras = std::atoi(accentPart.c_str() + slash + 1);
            const size_t end = moras > 0 ? moraEnd(rest, moras) : std::string_view::npos;
            if (end == std::string_view::npos)
                return nullptr;
            part = rest.substr(0, end);
            rest.remove_prefix(end);
        }
        const int nucleus = std::atoi(accentPart.c_str());
        const size_t mark = nucleus > 0 ? moraEnd(part, nucleus) : 0;
        if (mark == std::string_view::npos)
            return nullptr;
        marked += part.substr(0, mark);
        if (nucleus > 0)
            marked += '\'';
        marked += part.substr(mark);
        if (more)
            marked += '/';
    }
    ctx->marked = std::move(marked);
    return ctx->marked.c_str();
}

const char* UdSbToMb(UD_CONTEXT* ctx, const char** cursor) {
    ctx->wide = **cursor ? fullWidth(*cursor) : "";
    return ctx->wide.c_str();
}

int UdIsKanaString(const UD_CONTEXT*, const char* text) {
    for (; *text; text += 2) {
        const uint8_t code = charLength(text) == 2 ? kanaCode(charCode(text)) : 0;
        if (!code || charCode(kanaText(code)) != charCode(text))
            return 0;
    }
    return 1;
}

int UdIsZenkakuString(const UD_CONTEXT*, const char* text) {
    for (; *text; text += 2)
        if (charLength(text) != 2)
            return 0;
    return 1;
}

} // extern "C"
