#pragma once

#include <array>
#include <vector>

namespace voicebuilder {

constexpr int kOrder = 24;
constexpr int kBins = 257; // of a power spectrum, 0 to half the sample rate

/// Short-time spectrum as line spectral frequencies. Between two sounds these move as the mouth
/// does: formants shift instead of fading into each other.
struct Sound {
    std::array<double, kOrder> lines{}; // radians, rising
    double level = -100;                // dB, 0 is a mean square of 1

    /// Mean square per bin; `stretch` above 1 moves all formants up, as a shorter throat does.
    std::vector<double> power(double stretch = 1) const;
};

/// `share` of b, the rest of a.
Sound between(const Sound& a, const Sound& b, double share);

Sound average(const std::vector<Sound>& sounds);

/// The sound around sample `centre`, its harmonics smoothed away. `period` is that of the voice;
/// any length will do for noise.
Sound analyse(const std::vector<double>& samples, int centre, double period);

/// All-pole fit: `coefficients` and the power that is left to excite it.
struct Predictor {
    std::vector<double> coefficients; // a1 to an of 1 + a1/z + a2/z^2 ...
    double excitation;
};
Predictor predictorOf(const std::vector<double>& power, int order);

} // namespace voicebuilder
