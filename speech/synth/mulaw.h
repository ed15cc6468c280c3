#pragma once

#include <cstdint>

namespace synth {

/// ITU-T G.711 mu-law, as the bursts of a voice are stored.
constexpr int16_t decodeMuLaw(uint8_t code) {
    code = static_cast<uint8_t>(~code);
    const int magnitude = ((((code & 0x0F) << 3) + 0x84) << ((code >> 4) & 7)) - 0x84;
    return static_cast<int16_t>(code & 0x80 ? -magnitude : magnitude);
}

constexpr uint8_t encodeMuLaw(int16_t sample) {
    const int sign = sample < 0 ? 0x80 : 0;
    int magnitude = sample < 0 ? -sample : sample;
    magnitude = (magnitude > 32635 ? 32635 : magnitude) + 0x84;
    int exponent = 7;
    while (exponent > 0 && !(magnitude & (0x80 << exponent)))
        --exponent;
    return static_cast<uint8_t>(~(sign | exponent << 4 | ((magnitude >> (exponent + 3)) & 0x0F)));
}

} // namespace synth
