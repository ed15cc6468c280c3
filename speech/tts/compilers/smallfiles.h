#pragma once
// Writers of natural.dic, prefix.dic and suffix.dic.

#include <istream>
#include <string>

namespace accentrules {

/// Recorded phrases. Each begins with a line "= PHRASE EMOTION STRENGTH PITCH SPEED VOLUME"; its
/// prosody text follows, with the sections [LABEL], [PITCH] and [VOLUME].
std::string compilePhrases(std::istream& source);

/// Affixes of English words, one a line.
std::string compileAffixes(std::istream& source);

} // namespace accentrules
