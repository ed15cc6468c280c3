#pragma once

#include "speech/synth/character.h"
#include "speech/synth/dataprs.h"
#include "speech/synth/voicedatabase.h"

namespace synth {

/// The caller's sample buffer. Nothing is ever written outside it.
struct SampleBuffer {
    int16_t* samples = nullptr; // null: only lengths are wanted
    long count = 0;
};

/// Told after each unit; whatever is not 0 stops the synthesis.
using NotifyCallback = int16_t (*)(void* user, int16_t* samples);

/// Turns explicit prosody into sound with the units of a voice.
class WaveGenerator {
public:
    void setNotify(NotifyCallback callback, void* user) {
        notify_ = callback;
        notifyUser_ = user;
    }
    bool hasNotify() const { return notify_ != nullptr; }
    void setVolume(float factor) { volume_ = factor; }
    /// On top of the volume, which songs take into account once more.
    void setLevel(float factor) { level_ = factor; }

    /// Adds the sound of `prosody` to the buffer, starting at `base`.
    int16_t render(const CDataPrs& prosody, const VoiceDatabase& voice, const CCharacter& character,
                   SampleBuffer buffer, long base);

private:
    NotifyCallback notify_ = nullptr;
    void* notifyUser_ = nullptr;
    float volume_ = 1, level_ = 1;
};

} // namespace synth
