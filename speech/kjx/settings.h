#pragma once

#include "speech/kjx/text.h"

#include <cstdint>
#include <optional>
#include <string>

namespace kjx {

/// A part of speech named in the configuration. The code is found once the dictionaries are loaded.
struct PosSetting {
    std::string name;
    uint16_t code = 0xFFFF;
};

/// The words that a kind of characters makes without a dictionary.
struct ClassSetting {
    PosSetting pos;
    uint16_t cost = 0; // percent of the cost of the part of speech
};

/// A phrase class, named by how the phrase receives (受け) and modifies (係り).
struct PhraseClassSetting {
    std::string receiving, modifying;
    uint16_t code = 0;
};

/// Of all ways to reach a state, those that are kept.
struct Pruning {
    int maxLinks = 0;
    int relativeWidth = 0; // percent of the best cost
    int absoluteWidth = 0; // always kept when the difference is at most this; -1: no limit
};

/// The configuration file: lines of a key and a value, masked. A missing key has its default.
struct Settings {
    static std::optional<Settings> read(const char* path);

    int cellBytes = 0;
    int cellCount = 0;
    MarkList embedIn, embedOut, readingIn, readingOut, bracketIn, bracketOut;
    ClassSetting numerals, latin, katakana, symbols, hiragana, kanji, blanks, others;
    PosSetting phraseHead, phraseEnd, epsilon;
    int unknownCharacterCost = 0;
    PhraseClassSetting sentenceHead, sentenceEnd, unknownPhrase;
    int phrasePaths = 0;
    int morphPaths = 0;
    int maxMorphSequences = 0;
    Pruning morphPruning, phrasePruning;
    int maxSentenceBytes = 0;
    bool authoring = false;
    int authoringMaxRules = 0;
};

} // namespace kjx
