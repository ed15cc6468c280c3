#pragma once

#include "speech/synth/dataprs.h"

#include <string>
#include <string_view>

/// The text form of explicit prosody: what songs and fixed phrases are written in.
namespace synth {

/// What the voice's own pitch, speed and volume are; a text states its values relative to them.
/// Texts that follow the mood count from the emotion values.
struct BaseValues {
    int16_t pitch = 100;
    int16_t speed = 100;
    int16_t volume = 100;
    int16_t emotionPitch = 100;
    int16_t emotionSpeed = 100;
    int16_t emotionVolume = 100;
};

/// 0, or BadProsodyText with an empty target.
int16_t readProsodyText(std::string_view text, CDataPrs& target, const BaseValues& bases);

std::string writeProsodyText(const CDataPrs& prosody);

} // namespace synth
