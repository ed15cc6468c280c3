#pragma once
// Accent classes: what the accent rules know about a word. They are texts that begin with "AC".

#include "speech/tts/text.h"

#include <array>

namespace tts {

extern const std::array<TextPair, 83> kClassOfPartOfSpeech; // by the second field of the name

/// The accent class of a part-of-speech name ("名詞:一般名詞:普通名詞::::" is AC普通名詞).
std::string MapPosToAccentClass(std::string_view name);

/// A field of a part-of-speech name, from 1; empty when the name ends before it.
std::string_view posField(std::string_view name, int number);

/// Moras of a katakana text: its two-byte characters except the small kana.
int KanaMoraCount(std::string_view kana);
bool IsSmallKana(uint16_t character);

/// The default accent of a loanword, "nucleus/moras". `stem` is the reading without its suffix; it
/// decides instead of the whole reading when `useStem` is set.
std::string LoanwordAccent(std::string_view reading, std::string_view stem, bool useStem);

} // namespace tts
