#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace speech {

/// A stretch of a symbol string that the synthesizer can speak by itself.
struct Passage {
    std::string symbols;
    /// It begins with the end mark of the passage before it, and so with the pause between them.
    bool follows = false;
};

/// Cuts behind each sentence, so that a long text needs no more memory than its longest sentence or
/// song. A sentence without a sound, such as an empty line, adds no pause to the one before it.
std::vector<Passage> cutIntoPassages(std::string_view symbols);

/// The synthesizer applies its volume factor to a song twice. Above 1 that would distort, so the
/// songs of the string are made as much softer as they would be too loud.
std::string withSongsAsLoudAsSpeech(std::string symbols, float volumeFactor);

} // namespace speech
