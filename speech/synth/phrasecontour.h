#pragma once

#include "speech/synth/phonemetext.h"

#include <vector>

namespace synth {

/// Where an accent phrase stands and what it is like: all that its melody and volume depend on.
struct PhrasePlace {
    static constexpr int kNoPrevious = -1;

    int moras = 0;
    int accent = 0;
    float strength = 1;
    int index = 0; // in its breath group
    bool isLast = false;
    char mark = '.'; // that ends the breath group
    char previousMark = '.';
    int previousAccent = kNoPrevious;
    int precedingMoras = 0; // of the breath group

    bool isFirst() const { return index == 0; }
    bool isQuestionEnd() const { return isLast && mark == '?'; }
};

/// A point of a contour: how many moras from the start of the phrase, and how high or loud.
struct Target {
    float moras;
    float value;
};

/// 0 is low, 1 the height of an accent, 2 the end of a question.
std::vector<Target> melodyOf(const PhrasePlace& place);
/// 1 is the voice's own volume.
std::vector<Target> volumeOf(const PhrasePlace& place, int tagVolume);

} // namespace synth
