#pragma once
// Writers of the analyser's dictionary files.

#include "speech/compilers/costs.h"
#include "speech/compilers/grammar.h"

#include <functional>
#include <string>

namespace speech {

void writeAttributes(const Grammar& grammar, const std::string& path);
void writePartsOfSpeech(const Grammar& grammar, const Costs& costs, const std::string& path);
void writeConnections(const Grammar& grammar, const Costs& costs, const std::string& path);
void writeRules(const Grammar& grammar, const Costs& costs, const std::string& path);
void writePhraseClasses(const Grammar& grammar, const Costs& costs, const std::string& path);

/// Pronunciation symbols that the analyser derives from a reading, both in code page 932. False
/// when it derives none.
using ReadingToSymbols = std::function<bool(std::string_view reading, std::string& symbols)>;

void writeWords(const std::vector<Word>& words, const Costs& costs,
                const ReadingToSymbols& toSymbols, const std::string& path);

/// Reads a dictionary file of any kind back and writes it as text, for people and for tests.
std::string dumpDictionary(const std::string& path);

} // namespace speech
