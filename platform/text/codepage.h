#pragma once
// Text in the code pages of older files and of the speech chain. Every character is converted by
// itself, and the locale of the process plays no part.

#include <cstdint>
#include <string>
#include <string_view>

namespace platform {

enum class CodePage { Japanese = 932, Western = 1252 };

/// Bytes that mean nothing become U+FFFD.
std::u16string fromCodePage(CodePage page, std::string_view bytes);

/// Characters that the code page lacks become `replacement`. Where a character has several codes,
/// the lowest is written: 髙 is EE E0, so no first byte from FA on ever appears.
std::string toCodePage(CodePage page, std::u16string_view text, char replacement = '?');

/// True for the first byte of a two-byte character of code page 932.
constexpr bool isLeadByte(uint8_t byte) {
    return (byte >= 0x81 && byte <= 0x9F) || (byte >= 0xE0 && byte <= 0xFC);
}

/// Length in bytes of code page 932, in which the limits of names and texts are given: 1 for ASCII
/// and half-width katakana, 2 for every other character.
size_t codePageLength(std::u16string_view text);
/// The start of `text` that is no longer than `length` by that measure, in whole characters.
std::u16string_view withinCodePageLength(std::u16string_view text, size_t length);

/// Text of a foreign file: by its byte order mark, else UTF-8 where it is valid, else `page`.
std::u16string fromOutside(std::string_view bytes, CodePage page = CodePage::Japanese);

} // namespace platform
