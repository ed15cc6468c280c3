#pragma once
// Pronunciation symbols of the user dictionary: romanised moras, "N" and "Q" for ん and っ, "-" for
// a long vowel, "#" before a devoiced one. The analyser has rules and a table of its own for the
// words of its dictionary: they differ on purpose and share nothing with these.

#include <cstdint>
#include <string>
#include <string_view>

namespace speech {

/// The letters that end a mora.
inline constexpr std::string_view kMoraEnds = "aiueoNQ-";

/// Hiragana as katakana, any other character as it is.
uint16_t toKatakana(uint16_t code);

/// False when the reading holds a single-byte character: `symbols` then has what stands before it.
bool kanaToSymbols(std::string_view kana, std::string& symbols);

/// Marks the vowels that are not voiced. Of two in a row only the first is marked.
void devoice(std::string& symbols);

int countMoras(std::string_view symbols);

} // namespace speech
