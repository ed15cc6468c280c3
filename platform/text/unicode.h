#pragma once
// UTF-8 and UTF-16, whatever the locale of the process. All narrow text in the system is UTF-8,
// all wide text UTF-16.

#include <string>
#include <string_view>

namespace platform {

/// Each broken byte sequence becomes one U+FFFD.
std::u16string toWide(std::string_view utf8);
/// A lone surrogate becomes U+FFFD.
std::string toUtf8(std::u16string_view text);

bool isValidUtf8(std::string_view bytes);

/// Bytes at the start of `utf8` that end at a character's end and are no more than `limit`.
size_t wholeCharacters(std::string_view utf8, size_t limit);

/// Fills a fixed narrow field: cut at a character's end, always terminated, the rest zeroed.
void copyToField(char* field, size_t size, std::string_view utf8);
template <size_t Size>
void copyToField(char (&field)[Size], std::string_view utf8) {
    copyToField(field, Size, utf8);
}

/// Without case, as far as the Latin, Greek and Cyrillic letters and their full-width forms go.
char16_t foldCase(char16_t unit);
bool equalsNoCase(std::u16string_view a, std::u16string_view b);
bool equalsNoCase(std::string_view a, std::string_view b); ///< UTF-8

/// Half-width katakana and their punctuation become full width. A half-width ﾞ or ﾟ joins the
/// katakana before it, of either width, where there is such a letter: ｶﾞ and カﾞ give ガ.
std::u16string widenKatakana(std::u16string_view text);

} // namespace platform
