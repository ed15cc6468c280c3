#pragma once

#include "speech/synth/voicedatabase.h"

#include <array>

namespace synth {

/// White noise through an all-pole filter, added to what is there.
class FilteredNoise {
public:
    void use(const NoiseFilter& filter) { filter_ = &filter; }
    void setGain(float gain) { gain_ = static_cast<int>(gain * 256); }
    void add(int16_t* samples, long count);

private:
    static constexpr int kBlock = 256;

    const NoiseFilter* filter_ = nullptr;
    int gain_ = 256;
    std::array<int32_t, kFilterOrder + kBlock> output_{}; // the last outputs lie in front
};

} // namespace synth
