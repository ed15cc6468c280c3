#pragma once
// The readings of every kanji, made while building (speech/compilers/kanjireadings.cpp).

#include "speech/dict/kanjireader.h"

namespace speech {

/// In order of their codes.
extern const KanjiReadings kKanjiReadings[];
extern const size_t kKanjiReadingCount;

} // namespace speech
