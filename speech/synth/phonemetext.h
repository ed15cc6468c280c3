#pragma once

#include "speech/synth/dataprs.h"

#include <string>
#include <string_view>
#include <vector>

namespace synth {

constexpr int kMostMorasInPhrase = 48;

/// What the tags before a phrase set; it stays in force until another tag changes it.
struct SpeechTags {
    float duration = 1;
    float pitch = 1;
    int volume = 100; // percent
};

struct AccentPhrase {
    std::vector<SymbolPair> moras;
    int accent = 0; // the mora with the last high pitch, counted from 1; 0 without accent
    float strength = 1;
    SpeechTags tags;
    char following = '.'; // first character behind the phrase: of a mora, or a mark
};

struct BreathGroup {
    std::vector<AccentPhrase> phrases;
    char mark = '.';         // what ended it: one of . , ; ? !
    float pause = 1;         // share of the mark's pause
    char previousMark = '.'; // what ended the group before it
};

/// Reads one phoneme block. White space and inline tags between backslashes do not count.
/// Returns 0, or what is wrong: PhraseTooLong, TagNotClosed or SyntaxError.
int16_t readPhonemeText(std::string_view text, std::vector<BreathGroup>& groups);

inline bool endsBreathGroup(char c) {
    return std::string_view(".,;?!").find(c) != std::string_view::npos;
}

} // namespace synth
