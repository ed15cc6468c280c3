#include "platform/text/codepage.h"

#include "platform/text/codepage932.h"
#include "platform/text/unicode.h"

#include <algorithm>
#include <array>
#include <vector>

namespace platform {
namespace {

constexpr char16_t kReplacement = 0xFFFD;
constexpr uint16_t kFirstUserCode = 0xF040; ///< 10 rows for the user's own characters
constexpr int kUserRows = 10, kTrailBytes = 188;

/// What code page 1252 has at 0x80 to 0x9F.
constexpr char16_t kWestern[] = {0x20AC, 0x0081, 0x201A, 0x0192, 0x201E, 0x2026, 0x2020, 0x2021,
                                 0x02C6, 0x2030, 0x0160, 0x2039, 0x0152, 0x008D, 0x017D, 0x008F,
                                 0x0090, 0x2018, 0x2019, 0x201C, 0x201D, 0x2022, 0x2013, 0x2014,
                                 0x02DC, 0x2122, 0x0161, 0x203A, 0x0153, 0x009D, 0x017E, 0x0178};

/// Characters that other tables use for a code of page 932, so that their text is not lost.
constexpr struct {
    char16_t character;
    uint16_t code;
} kAlternatives[] = {
    {0x00A5, 0x5C},   {0x203E, 0x7E},   {0x00A6, 0x7C},   {0x00A2, 0x8191}, {0x00A3, 0x8192},
    {0x00AC, 0x81CA}, {0x00AF, 0x8150}, {0x00B7, 0x8145}, {0x00B8, 0x8143}, {0x2014, 0x815C},
    {0x2016, 0x8161}, {0x2212, 0x817C}, {0x301C, 0x8160}, {0x3094, 0x8394}, {0x00A0, 0x20},
};

uint16_t nextCode(uint16_t code) {
    if ((code & 0xFF) == 0x7E)
        return code + 2;
    return code + 1;
}

struct Tables {
    std::vector<char16_t> toWide = std::vector<char16_t>(0x10000, 0);
    std::vector<uint16_t> toCode = std::vector<uint16_t>(0x10000, 0);

    Tables() {
        for (int byte = 0; byte < 0x100; ++byte) {
            if (byte <= 0x80)
                add(byte, char16_t(byte));
            else if (byte >= 0xA1 && byte <= 0xDF)
                add(byte, char16_t(0xFF61 + byte - 0xA1));
        }
        // Ascending, so the lowest code of a character is the one that stays.
        for (const CodePageRow& row : kCodePage932) {
            uint16_t code = row.firstCode;
            for (const char16_t* c = row.characters; *c; ++c, code = nextCode(code)) {
                if (*c != u'.')
                    add(code, *c);
            }
        }
        for (int i = 0; i < kUserRows * kTrailBytes; ++i) {
            const int trail = i % kTrailBytes;
            add(kFirstUserCode + i / kTrailBytes * 0x100 + trail + (trail >= 0x3F),
                char16_t(0xE000 + i));
        }
        for (const auto& other : kAlternatives)
            toCode[other.character] = other.code;
    }

    void add(uint16_t code, char16_t character) {
        toWide[code] = character;
        if (toCode[character] == 0)
            toCode[character] = code;
    }
};

const Tables& tables() {
    static const Tables instance;
    return instance;
}

std::u16string fromJapanese(std::string_view bytes) {
    const Tables& table = tables();
    std::u16string text;
    text.reserve(bytes.size());
    for (size_t i = 0; i < bytes.size(); ++i) {
        const auto byte = uint8_t(bytes[i]);
        char16_t character = isLeadByte(byte) ? 0 : table.toWide[byte];
        if (isLeadByte(byte) && i + 1 < bytes.size()) {
            character = table.toWide[byte << 8 | uint8_t(bytes[i + 1])];
            // A byte that ends a broken pair may well be a sound character of its own.
            if (character || uint8_t(bytes[i + 1]) >= 0x80)
                ++i;
        }
        text += character || byte == 0 ? character : kReplacement;
    }
    return text;
}

std::u16string fromWestern(std::string_view bytes) {
    std::u16string text;
    for (const char c : bytes) {
        const auto byte = uint8_t(c);
        text += byte >= 0x80 && byte < 0xA0 ? kWestern[byte - 0x80] : char16_t(byte);
    }
    return text;
}

/// 0 where there is none; the character 0 itself is handled by the caller.
uint16_t westernCode(char16_t character) {
    if (character < 0x80 || (character >= 0xA0 && character < 0x100))
        return character;
    const auto* found = std::find(std::begin(kWestern), std::end(kWestern), character);
    return found == std::end(kWestern) ? 0 : uint16_t(0x80 + (found - kWestern));
}

bool isSurrogate(char16_t unit) {
    return unit >= 0xD800 && unit < 0xE000;
}
bool isLowSurrogate(char16_t unit) {
    return unit >= 0xDC00 && unit < 0xE000;
}

/// Calls `take` for each character; a pair of surrogates is one, given by its first half.
template <class Take>
void forEachCharacter(std::u16string_view text, Take&& take) {
    for (size_t i = 0; i < text.size(); ++i) {
        const char16_t unit = text[i];
        if (isSurrogate(unit) && i + 1 < text.size() && isLowSurrogate(text[i + 1]))
            ++i;
        take(unit);
    }
}

std::u16string fromUtf16(std::string_view bytes, bool bigEndian) {
    std::u16string text;
    for (size_t i = 0; i + 1 < bytes.size(); i += 2) {
        const auto first = uint8_t(bytes[i]), second = uint8_t(bytes[i + 1]);
        text += char16_t(bigEndian ? first << 8 | second : second << 8 | first);
    }
    return text;
}

} // namespace

std::u16string fromCodePage(CodePage page, std::string_view bytes) {
    return page == CodePage::Japanese ? fromJapanese(bytes) : fromWestern(bytes);
}

std::string toCodePage(CodePage page, std::u16string_view text, char replacement) {
    const Tables& table = tables();
    std::string bytes;
    bytes.reserve(text.size() * 2);
    forEachCharacter(text, [&](char16_t character) {
        uint16_t code = 0;
        if (!isSurrogate(character))
            code = page == CodePage::Japanese ? table.toCode[character] : westernCode(character);
        if (code == 0 && character != 0)
            code = uint8_t(replacement);
        if (code > 0xFF)
            bytes += char(code >> 8);
        bytes += char(code);
    });
    return bytes;
}

size_t codePageLength(std::u16string_view text) {
    size_t length = 0;
    forEachCharacter(text, [&](char16_t character) {
        const bool isNarrow = character < 0x80 || (character >= 0xFF61 && character <= 0xFF9F);
        length += isNarrow ? 1 : 2;
    });
    return length;
}

std::u16string_view withinCodePageLength(std::u16string_view text, size_t length) {
    size_t end = std::min(text.size(), length);
    while (codePageLength(text.substr(0, end)) > length)
        --end;
    if (end > 0 && end < text.size() && isLowSurrogate(text[end]))
        --end;
    return text.substr(0, end);
}

std::u16string fromOutside(std::string_view bytes, CodePage page) {
    if (bytes.starts_with("\xEF\xBB\xBF"))
        return toWide(bytes.substr(3));
    if (bytes.starts_with("\xFF\xFE"))
        return fromUtf16(bytes.substr(2), false);
    if (bytes.starts_with("\xFE\xFF"))
        return fromUtf16(bytes.substr(2), true);
    return isValidUtf8(bytes) ? toWide(bytes) : fromCodePage(page, bytes);
}

} // namespace platform
