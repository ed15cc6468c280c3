#pragma once
// The words of morph.dic: converted ones, endings and our own.

#include "speech/compilers/grammar.h"

namespace speech {

/// Takes the free dictionary's words, endings.txt, words.txt and what excluded-words.txt leaves.
/// Inflected words come in as stems; a word that stands twice keeps its lower cost.
std::vector<Word> collectWords(const std::string& folder, const FreeLexicon& lexicon,
                               const Grammar& grammar);

} // namespace speech
