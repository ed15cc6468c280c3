#pragma once
// Stepping through code page 932 text, and the small text rules that the whole analyser shares.

#include "speech/dict/sjis.h"

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

namespace kjx {

inline constexpr uint16_t kBlank = 0x8140;       // the full-width space
inline constexpr uint16_t kPlaceholder = 0x813F; // stands for a nested sentence; no real character

inline bool isTrailByte(uint8_t c) {
    return c >= 0x40 && c != 0x7F && c <= 0xFC;
}

/// Bytes of the character at `at`. A lead byte without a trail byte behind it stands alone.
inline size_t charSize(std::string_view text, size_t at) {
    return speech::isLeadByte(uint8_t(text[at])) && at + 1 < text.size() &&
                   isTrailByte(uint8_t(text[at + 1]))
               ? 2
               : 1;
}

/// The two-byte character at a byte position of full-width text.
inline uint16_t codeAt(std::string_view text, size_t at) {
    return uint16_t(uint8_t(text[at]) << 8 | uint8_t(text[at + 1]));
}

inline void append(std::string& text, uint16_t character) {
    text += char(character >> 8);
    text += char(character);
}

/// The full-width form of the character at `at` and the bytes that it takes there: a half-width
/// katakana takes its voicing mark with it. Control bytes and stray bytes become blanks.
uint16_t fullWidth(std::string_view text, size_t at, size_t& used);

/// True when the two-byte character occurs in full-width text.
bool contains(std::string_view characters, uint16_t character);

/// "*" matches any run of characters, "?" exactly one.
bool wildcardMatch(std::string_view text, std::string_view pattern);

/// Copies as much as fits: `length` bytes of text, cut at a character, and the terminator.
void copyText(char* buffer, int length, std::string_view text);

/// Alternatives of a mark, written as one comma-separated text.
class MarkList {
public:
    MarkList() = default;
    explicit MarkList(std::string_view commaSeparated);

    /// The first alternative that the text begins with at `at`, or -1.
    int matchAt(std::string_view text, size_t at) const;
    /// Alternative `i`, the empty text when there are fewer.
    std::string_view operator[](int i) const;

private:
    std::vector<std::string> marks_;
};

/// The position of the mark from `from` on, looking at whole characters only; npos when missing.
size_t findMark(std::string_view text, std::string_view mark, size_t from);

} // namespace kjx
