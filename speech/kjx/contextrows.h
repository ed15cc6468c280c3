#pragma once

#include <cstdint>
#include <string_view>

namespace kjx {

/// Rows of the context rules' tables, a bit each, whose condition a word or part of speech meets.
struct ContextRows {
    uint64_t afterPhrase = 0;  // as the first word of a phrase
    uint16_t lastInPhrase = 0; // as the last one
    uint16_t beforeWord = 0, asNextWord = 0;
    uint16_t afterWord = 0, asPreviousWord = 0;
};

ContextRows contextRowsOf(std::string_view posName);

/// The rows for a first word that ask for this kind of phrase before it.
uint64_t contextRowsAfter(std::string_view modifyingSymbol);

} // namespace kjx
