#pragma once
// Writes arule.dic and frule.dic; speech/tts/rule_reader.cpp reads them.

#include "speech/tts/compilers/rulesource.h"

namespace accentrules {

enum class Kind { WordRules, PhraseRules };

/// The bytes of the file. Throws SourceError for a name that the engine does not know.
std::string compileRules(const RuleSource& source, Kind kind);

} // namespace accentrules
