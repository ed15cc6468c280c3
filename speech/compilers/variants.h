#pragma once
// Thirteen characters that read one way or another depending on the words beside them, as 家 after
// a surname (け) and after other words (か). Words that are such a character say which reading they
// are; rules in connect.dic then favour one.

#include "speech/compilers/grammar.h"

#include <string>
#include <string_view>

namespace speech {

/// Where the reading of a word stands in its record of 13 bytes: `place` from 0, -1 for a word that
/// is none of these characters.
struct ReadingVariant {
    int place = -1;
    int value = 0;
};

/// Kana may be hiragana or katakana. Texts are UTF-8.
ReadingVariant readingVariant(std::string_view surface, const std::string& reading);

/// Rules from a table, or none for a file without rows.
void writeConnectionRules(const std::string& source, const Grammar& grammar,
                          const std::string& path);

} // namespace speech
