#pragma once

#include "speech/synth/prosodygenerator.h"
#include "speech/synth/vtrkp.h"

/// What copies of an engine share.
struct CVTRDLL::Engine {
    static constexpr long kCarry = 512;

    std::shared_ptr<const synth::VoiceDatabase> voice; // null until a file has been loaded
    synth::ProsodyGenerator prosody;
    synth::WaveGenerator waves;
    CCharacter character;

    struct Split {
        bool prepared = false;
        CDataPrs prosody;
        int32_t position = 0;
        std::vector<int16_t> carry; // the end of the last piece, still to be sounded over
    } split;

    void use(std::shared_ptr<const synth::VoiceDatabase> loaded) {
        voice = std::move(loaded);
        if (voice && voice->character())
            character = *voice->character();
    }
};
