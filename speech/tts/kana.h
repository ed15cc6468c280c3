#pragma once
// Kana to romanised moras, widths of characters, cleaning of texts.

#include "speech/tts/word.h"

namespace tts {

extern const std::array<const char*, 86> kKanaReadings;   // ァ to ヶ
extern const std::array<TextPair, 129> kKanaCombinations; // tried before the single kana

/// Reads a word of kana from its surface: pronunciation, accent and mora count. -1 when it holds a
/// one-byte character or a katakana word has no mora.
int ReadKanaWord(WordChain& words, int index);

/// Silences a word of symbols. -1 when it holds anything else.
int ClearSymbolWord(WordChain& words, int index);

/// Lets a separate ー or ～ lengthen the word before it.
void JoinLongVowelWords(WordChain& words);

/// Moras of a pronunciation. Each of a i u e o N Q - ends one.
int CountMoras(std::string_view pronunciation);
inline bool endsMora(char c) {
    return std::string_view("aiueoNQ-").find(c) != std::string_view::npos;
}

/// Moras of a reading in kana.
int CountReadingMoras(std::string_view kana);

std::string toKatakana(std::string_view text);

/// The full-width form of the text up to its first line feed. `sources`, when given, receives for
/// each character of the result where it began in the text, and the end of the last one.
std::string ToFullWidth(std::string_view text, std::vector<size_t>* sources = nullptr);

// A '#' in a pronunciation stands before a devoiced vowel.
void MarkDevoicedVowels(TTS_WORD& word);
/// The last moras of accented parts (des#u).
void MarkPartEndDevoicing(WordChain& words);
/// In the finished symbols of a sentence, across the '|' between two words.
void MarkSplitDevoicing(std::string& symbols);

} // namespace tts
