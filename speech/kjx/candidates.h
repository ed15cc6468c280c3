#pragma once
// The words that may stand in a sentence: those of the dictionaries, and those that need none
// because their characters say what they are (numbers, Latin and katakana words, symbols).

#include "speech/kjx/context.h"

namespace kjx {

/// Fills the word chains of all positions. False, with an error code, when the cells are full.
bool addCandidates(KJX_CONTEXT& ctx, KJX_TARGET& target);

/// Makes a word of each stretch of the sentence where no phrase was found.
bool addUnresolved(KJX_CONTEXT& ctx, KJX_TARGET& target);

} // namespace kjx
