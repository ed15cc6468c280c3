#pragma once
// The two measures of music, computed the slow and obvious way.

#include <algorithm>
#include <cmath>
#include <vector>

#include "player/sound/sound_analyser.h"

/// One pair for every four seconds of a sound with left and right in turn.
inline std::vector<SoundAnalysis> analysePlainly(const std::vector<float>& stereo, int rate) {
    const float attack = float(std::exp(-1 / (0.001 * rate)));
    const float release = float(std::exp(-1 / (0.6575 * rate)));
    std::vector<SoundAnalysis> windows;
    std::vector<int> counters(31);
    float envelope = 0;
    for (size_t frame = 0; frame < stereo.size() / 2; ++frame) {
        const float a = std::abs((stereo[2 * frame] + stereo[2 * frame + 1]) * 0.5f);
        const float c = a > envelope ? attack : release, previous = envelope;
        envelope = (1 - c) * a + c * envelope;
        for (size_t j = 0; j <= 30; ++j)
            counters[j] += previous <= float(j) / 30 && envelope > float(j) / 30;
        if ((frame + 1) % size_t(4 * rate) != 0)
            continue;
        size_t best = 0;
        for (size_t j = 0; j <= 30; ++j)
            best = counters[j] > counters[best] ? j : best;
        windows.push_back({std::min(float(counters[best]) / 45, 1.0f), float(best) / 30});
        counters.assign(31, 0);
    }
    return windows;
}
