#include "platform/text/unicode.h"

#include <algorithm>
#include <cstring>

namespace platform {
namespace {

constexpr char32_t kBroken = 0xFFFFFFFF;
constexpr char16_t kReplacement = 0xFFFD;

/// Takes the next character off `bytes`; a broken sequence is taken as far as it was sound.
char32_t takeCharacter(std::string_view& bytes) {
    const auto first = uint8_t(bytes[0]);
    size_t length = 1;
    char32_t character = first;
    // The second byte has a narrower range after some first ones: no overlong forms, no
    // surrogates, nothing above U+10FFFF.
    uint8_t low = 0x80, high = 0xBF;
    if (first >= 0xC2 && first <= 0xDF) {
        length = 2;
        character = first & 0x1F;
    } else if (first >= 0xE0 && first <= 0xEF) {
        length = 3;
        character = first & 0x0F;
        low = first == 0xE0 ? 0xA0 : 0x80;
        high = first == 0xED ? 0x9F : 0xBF;
    } else if (first >= 0xF0 && first <= 0xF4) {
        length = 4;
        character = first & 0x07;
        low = first == 0xF0 ? 0x90 : 0x80;
        high = first == 0xF4 ? 0x8F : 0xBF;
    } else if (first >= 0x80) {
        bytes.remove_prefix(1);
        return kBroken;
    }
    for (size_t i = 1; i < length; ++i) {
        if (i >= bytes.size() || uint8_t(bytes[i]) < low || uint8_t(bytes[i]) > high) {
            bytes.remove_prefix(i);
            return kBroken;
        }
        character = character << 6 | (uint8_t(bytes[i]) & 0x3F);
        low = 0x80;
        high = 0xBF;
    }
    bytes.remove_prefix(length);
    return character;
}

bool isHighSurrogate(char16_t unit) {
    return unit >= 0xD800 && unit < 0xDC00;
}
bool isLowSurrogate(char16_t unit) {
    return unit >= 0xDC00 && unit < 0xE000;
}

} // namespace

std::u16string toWide(std::string_view utf8) {
    // Most texts are ASCII, or begin so: that part is copied in one go.
    const auto plainEnd = std::ranges::find_if(utf8, [](char byte) { return byte & 0x80; });
    std::u16string text(utf8.begin(), plainEnd);
    utf8.remove_prefix(text.size());
    while (!utf8.empty()) {
        const char32_t character = takeCharacter(utf8);
        if (character == kBroken) {
            text += kReplacement;
        } else if (character >= 0x10000) {
            text += char16_t(0xD7C0 + (character >> 10));
            text += char16_t(0xDC00 + (character & 0x3FF));
        } else {
            text += char16_t(character);
        }
    }
    return text;
}

std::string toUtf8(std::u16string_view text) {
    std::string bytes;
    bytes.reserve(text.size() + text.size() / 2);
    for (size_t i = 0; i < text.size(); ++i) {
        char32_t c = text[i];
        if (isHighSurrogate(text[i]) && i + 1 < text.size() && isLowSurrogate(text[i + 1]))
            c = 0x10000 + ((c - 0xD800) << 10) + (text[++i] - 0xDC00);
        else if (isHighSurrogate(text[i]) || isLowSurrogate(text[i]))
            c = kReplacement;

        if (c < 0x80) {
            bytes += char(c);
            continue;
        }
        if (c < 0x800) {
            bytes += char(0xC0 | c >> 6);
        } else {
            if (c < 0x10000) {
                bytes += char(0xE0 | c >> 12);
            } else {
                bytes += char(0xF0 | c >> 18);
                bytes += char(0x80 | (c >> 12 & 0x3F));
            }
            bytes += char(0x80 | (c >> 6 & 0x3F));
        }
        bytes += char(0x80 | (c & 0x3F));
    }
    return bytes;
}

bool isValidUtf8(std::string_view bytes) {
    while (!bytes.empty()) {
        if (takeCharacter(bytes) == kBroken)
            return false;
    }
    return true;
}

size_t wholeCharacters(std::string_view utf8, size_t limit) {
    if (utf8.size() <= limit)
        return utf8.size();
    size_t length = limit;
    while (length > 0 && (uint8_t(utf8[length]) & 0xC0) == 0x80)
        --length;
    return length;
}

void copyToField(char* field, size_t size, std::string_view utf8) {
    if (size == 0)
        return;
    const size_t length = wholeCharacters(utf8, size - 1);
    std::copy_n(utf8.data(), length, field);
    std::memset(field + length, 0, size - length);
}

char16_t foldCase(char16_t c) {
    if (c < 0x80)
        return c >= 'A' && c <= 'Z' ? c + 32 : c;
    const bool byThirtyTwo = (c >= 0xC0 && c <= 0xDE && c != 0xD7) || // Latin
                             (c >= 0x391 && c <= 0x3A9) ||            // Greek
                             (c >= 0x410 && c <= 0x42F) ||            // Cyrillic
                             (c >= 0xFF21 && c <= 0xFF3A);            // full-width Latin
    if (byThirtyTwo)
        return c + 32;
    if (c >= 0x400 && c <= 0x40F)
        return c + 80;
    return c;
}

bool equalsNoCase(std::u16string_view a, std::u16string_view b) {
    return std::equal(a.begin(), a.end(), b.begin(), b.end(),
                      [](char16_t x, char16_t y) { return foldCase(x) == foldCase(y); });
}

bool equalsNoCase(std::string_view a, std::string_view b) {
    return equalsNoCase(toWide(a), toWide(b));
}

std::u16string widenKatakana(std::u16string_view text) {
    constexpr char16_t kFirstHalfWidth = 0xFF61;
    constexpr std::u16string_view kFullWidth =
        u"。「」、・ヲァィゥェォャュョッーアイウエオカキクケコサシスセソタ"
        u"チツテトナニヌネノハヒフヘホマミムメモヤユヨラリルレロワン゛゜";
    // Their voiced form is the next character; the half-voiced one of the last five comes after it.
    constexpr std::u16string_view kVoiceable = u"カキクケコサシスセソタチツテトハヒフヘホ";
    constexpr std::u16string_view kHalfVoiceable = u"ハヒフヘホ";
    std::u16string wide;
    for (const char16_t unit : text) {
        const char16_t last = wide.empty() ? u'\0' : wide.back();
        const size_t index = size_t(unit - kFirstHalfWidth);
        if (unit == u'ﾞ' && last == u'ウ')
            wide.back() = u'ヴ';
        else if (unit == u'ﾞ' && kVoiceable.find(last) != kVoiceable.npos)
            wide.back() += 1;
        else if (unit == u'ﾟ' && kHalfVoiceable.find(last) != kHalfVoiceable.npos)
            wide.back() += 2;
        else
            wide += index < kFullWidth.size() ? kFullWidth[index] : unit;
    }
    return wide;
}

} // namespace platform
