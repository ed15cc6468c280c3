#pragma once

#include <string>

namespace speech {

/// The analyser's settings from a table of keys and values.
void writeSettings(const std::string& source, const std::string& path);

/// Alternative parts of speech of a word: none so far.
void writeEmptyExpansions(const std::string& path);

/// Rules for characters whose reading depends on the words beside them: none so far.
void writeEmptyConnectionRules(const std::string& path);

} // namespace speech
