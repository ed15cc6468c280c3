#pragma once
// Readings of words in Latin letters: short words in capitals are spelled, others go through letter
// rules that give English phonemes, and those become katakana.

#include "speech/tts/word.h"

namespace tts {

/// The pattern's letters become the phonemes when the letters around them fit the contexts.
struct LetterRule {
    const char* left;
    const char* pattern;
    const char* right;
    bool fromStart; // the left context begins at the start of the word
    bool toEnd;     // the right context reaches its end
    const char* phonemes;
};

struct SpelledLetter {
    const char* letter;
    const char* pronunciation;
    int moras;
};

extern const std::array<LetterRule, 724> kLetterRules;
extern const std::array<TextPair, 43> kPhonemeSpellings;
extern const std::array<TextPair, 334> kSpellingKatakana;
extern const std::array<TextPair, 26> kLetterNames;
extern const std::array<SpelledLetter, 26> kSpelledLetters;

/// Common endings of English words in capitals; the accent is that of the word without them.
using Suffixes = std::vector<std::string>;

/// The suffixes of a dictionary folder, whose name ends in a separator; none when the file is
/// missing. (Its companion prefix.dic has no influence on a reading.)
Suffixes loadSuffixes(const std::string& folder);

struct EnglishReading {
    std::string katakana;
    std::string accent; // "nucleus/moras" of each word, joined by '+'
};

EnglishReading ReadEnglishText(std::string_view text, const Suffixes& suffixes);

/// Reads a word of Latin letters: pronunciation, accent and parts. -1 when it holds anything else.
int ReadAlphabetWord(WordChain& words, int index, bool spell, const Suffixes& suffixes);

} // namespace tts
