#pragma once

#include "speech/synth/emoparam.h"
#include "speech/synth/phonemetext.h"
#include "speech/synth/voicedatabase.h"

namespace synth {

/// Factors of the user's settings; 1 is the voice as it is.
struct ProsodyFactors {
    float accent = 1;
    float pitch = 1;
    float duration = 1;
};

/// Gives breath groups their durations, melody and volume.
class ProsodyGenerator {
public:
    ProsodyFactors factors;
    CEmoParam emotion;
    int16_t emotionSwitch = 1; // 0 applies the emotion

    /// Call it at the start of a phoneme block: what was spoken last colours the next vowel.
    void startBlock() { context_ = '.'; }
    int16_t generate(const BreathGroup& group, const VoiceDatabase& voice, CDataPrs& target);

private:
    char context_ = '.';
};

} // namespace synth
