#pragma once

#include "speech/compilers/grammar.h"

namespace speech {

/// Gives counters the accent column and the native numbers that counters.txt names.
void addCounterAccents(const std::string& path, const Grammar& grammar, std::vector<Word>& words);

} // namespace speech
