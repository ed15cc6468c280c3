#pragma once
// Readings are stored with one byte a kana, in the user dictionary and in morph.dic alike. The
// codes are part of both formats. Texts are code page 932.

#include <cstdint>
#include <string>
#include <string_view>

namespace speech {

struct KanaRow {
    const char* hiragana;
    const char* katakana;
    const char* halfWidth; // with its voicing mark
};

/// Row k belongs to code k; code 0 is never stored.
inline constexpr int kKanaCodeCount = 88;
extern const KanaRow kKanaRows[kKanaCodeCount];

/// The first row that holds the two-byte character as hiragana or, failing that, as katakana; 0
/// when none does.
uint8_t kanaCode(uint16_t character);

/// Codes of a reading in full-width kana or half-width katakana. False when a character has no
/// code.
bool encodeKana(std::string_view reading, std::string& codes);

/// The hiragana of a code, the empty text for a code without one.
inline const char* kanaText(uint8_t code) {
    return code < kKanaCodeCount ? kKanaRows[code].hiragana : "";
}

} // namespace speech
