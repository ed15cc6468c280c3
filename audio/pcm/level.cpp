#include "audio/pcm/level.h"

#include <algorithm>
#include <cmath>

namespace {
constexpr double kFullGain = 256.0;
}

double MinDecibels() {
    return -72.0;
}

double DecibelsToGain(double decibels) {
    return kFullGain * std::pow(10.0, decibels * 0.05);
}

double MinGain() {
    static const double gain = DecibelsToGain(MinDecibels());
    return gain;
}

double GainToDecibels(double gain) {
    return gain <= MinGain() ? MinDecibels() : 20.0 * std::log10(gain / kFullGain);
}

double MaxDecibels() {
    static const double decibels = GainToDecibels(1.0);
    return decibels;
}

double GainToVolumeFraction(double gain, bool clamp) {
    const double fraction =
        (GainToDecibels(gain) - MinDecibels()) / (MaxDecibels() - MinDecibels());
    return clamp ? std::clamp(fraction, 0.0, 1.0) : fraction;
}

double VolumeFractionToGain(double fraction) {
    return DecibelsToGain(MinDecibels() + (MaxDecibels() - MinDecibels()) * fraction);
}
