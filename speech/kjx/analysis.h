#pragma once

#include "speech/kjx/context.h"

namespace kjx {

/// The whole text as one sentence.
bool analyzeWhole(KJX_CONTEXT& ctx, const char* text);
/// The first sentence of a text, and the next one. `more` becomes 1 when text is left.
bool analyzeFirst(KJX_CONTEXT& ctx, const char* text, int* more);
bool analyzeNext(KJX_CONTEXT& ctx, int* more);

/// Builds the result of an analysed target again, after the caller's choices. False, with the old
/// result in place, when no path fits them; with `bridgeGaps` unknown words fill the gaps.
bool analyzeAgain(KJX_CONTEXT& ctx, KJX_TARGET& target, bool bridgeGaps);

/// The number of words found, or -1. They are the cells from 0 on.
int searchDictionaries(KJX_CONTEXT& ctx, std::string_view text, std::string_view posPattern,
                       int capacity, bool prefix);

/// Forgets sentence and search results.
void clearResults(KJX_CONTEXT& ctx);

} // namespace kjx
