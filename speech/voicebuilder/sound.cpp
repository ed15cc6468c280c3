#include "speech/voicebuilder/sound.h"

#include "speech/voicebuilder/fft.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <numeric>

namespace voicebuilder {

namespace {

constexpr double kPi = std::numbers::pi;
constexpr int kSize = 2048;
constexpr double kPreEmphasis = 0.9; // speech falls with frequency; a flatter spectrum fits better

double emphasis(double angle) {
    return 1 + kPreEmphasis * kPreEmphasis - 2 * kPreEmphasis * std::cos(angle);
}

/// The polynomial's value at the angle whose cosine is `x`, its linear phase taken out, so that it
/// is real.
double onCircle(const std::vector<double>& symmetric, double x) {
    double next = 0, afterNext = 0; // Clenshaw: the sum of cosines without a cosine
    for (size_t k = 0; k < symmetric.size() / 2; ++k) {
        const double value = symmetric[k] + 2 * x * next - afterNext;
        afterNext = next;
        next = value;
    }
    return symmetric[symmetric.size() / 2] + 2 * (x * next - afterNext);
}

std::vector<double> roots(const std::vector<double>& symmetric) {
    std::vector<double> found;
    constexpr int kSteps = 4000;
    double previous = onCircle(symmetric, 1);
    for (int i = 1; i <= kSteps; ++i) {
        double low = kPi * (i - 1) / kSteps, high = kPi * i / kSteps;
        const double value = onCircle(symmetric, std::cos(high));
        if ((value > 0) != (previous > 0)) {
            for (int halving = 0; halving < 20; ++halving) {
                const double middle = (low + high) / 2;
                ((onCircle(symmetric, std::cos(middle)) > 0) == (previous > 0) ? low : high) =
                    middle;
            }
            found.push_back((low + high) / 2);
        }
        previous = value;
    }
    return found;
}

/// Empty when two lines lie too close together to be told apart.
std::vector<double> lineFrequencies(std::vector<double> a) {
    a.insert(a.begin(), 1);
    const int n = static_cast<int>(a.size());
    std::vector<double> sum(n), difference(n);
    // The known roots at -1 and 1 are divided out.
    for (int i = 0; i < n; ++i) {
        const double mirrored = i ? a[n - i] : 0;
        sum[i] = a[i] + mirrored - (i ? sum[i - 1] : 0);
        difference[i] = a[i] - mirrored + (i ? difference[i - 1] : 0);
    }
    std::vector<double> lines = roots(sum);
    const std::vector<double> others = roots(difference);
    lines.insert(lines.end(), others.begin(), others.end());
    std::sort(lines.begin(), lines.end());
    return lines.size() == a.size() - 1 ? lines : std::vector<double>();
}

/// Keeps the mean over two thirds of the distance between harmonics.
std::vector<double> withoutHarmonics(std::vector<double> power, double period) {
    const double harmonic = kSize / period;
    const int top = kSize / 2;
    const auto lowest = power;
    for (int i = 0; i < harmonic; ++i) // fold in what the window hides below the fundamental
        power[i] += lowest[std::clamp(static_cast<int>(harmonic - i), 0, top)];

    const int reach = std::max(1, static_cast<int>(harmonic / 3 + 0.5));
    std::vector<double> smooth(top + 1);
    for (int i = 0; i <= top; ++i) {
        for (int k = i - reach; k <= i + reach; ++k)
            smooth[i] += power[k < 0 ? -k : k > top ? 2 * top - k : k];
        smooth[i] /= 2 * reach + 1;
    }

    // The rest of the ripple lies at one quefrency: take it out of the cepstrum.
    Spectrum cepstrum(kSize);
    for (int i = 0; i < kSize; ++i)
        cepstrum[i] = std::log(smooth[std::min(i, kSize - i)] + 1e-6);
    fft(cepstrum);
    for (int i = 1; i < kSize; ++i) {
        const double q = kPi * std::min(i, kSize - i) / period;
        cepstrum[i] *= std::sin(q) / q * (1.18 - 0.18 * std::cos(2 * q));
    }
    fft(cepstrum);
    for (int i = 0; i <= top; ++i)
        smooth[i] = std::exp(cepstrum[i].real() / kSize);
    return smooth;
}

} // namespace

Predictor predictorOf(const std::vector<double>& power, int order) {
    std::vector<double> r = autocorrelation(power, order + 1);
    r[0] *= 1 + 1e-7;
    std::vector<double> a(order + 1);
    a[0] = 1;
    double error = r[0];
    for (int i = 1; i <= order; ++i) {
        double sum = 0;
        for (int k = 0; k < i; ++k)
            sum += a[k] * r[i - k];
        const double reflection = -sum / error;
        const auto before = a;
        for (int k = 1; k <= i; ++k)
            a[k] += reflection * before[i - k];
        error *= 1 - reflection * reflection;
    }
    return {{a.begin() + 1, a.end()}, error};
}

Sound analyse(const std::vector<double>& samples, int centre, double period) {
    const int reach = static_cast<int>(1.5 * period);
    std::vector<double> window(2 * reach + 1), weights(window.size());
    double sum = 0, weight = 0, energy = 0, squares = 0;
    for (int i = -reach; i <= reach; ++i) {
        const double w = 0.5 + 0.5 * std::cos(kPi * i / (reach + 1));
        const int at = std::clamp(centre + i, 0, static_cast<int>(samples.size()) - 1);
        weights[i + reach] = w;
        window[i + reach] = samples[at] * w;
        sum += window[i + reach];
        weight += w;
    }
    for (size_t i = 0; i < window.size(); ++i) {
        window[i] -= weights[i] * sum / weight;
        energy += window[i] * window[i];
        squares += weights[i] * weights[i];
    }
    std::vector<double> power = withoutHarmonics(powerSpectrum(window, kSize), period);
    for (size_t i = 0; i < power.size(); ++i)
        power[i] *= emphasis(2 * kPi * static_cast<double>(i) / kSize);

    Sound sound;
    sound.level = 10 * std::log10(energy / squares + 1e-3);
    Predictor predictor = predictorOf(power, kOrder);
    for (;;) {
        const auto lines = lineFrequencies(predictor.coefficients);
        if (!lines.empty()) {
            std::copy(lines.begin(), lines.end(), sound.lines.begin());
            return sound;
        }
        double damping = 1;
        for (double& a : predictor.coefficients)
            a *= damping *= 0.998;
    }
}

std::vector<double> Sound::power(double stretch) const {
    std::vector<double> power(kBins);
    double sum = 0;
    for (int i = 0; i < kBins; ++i) {
        const double angle = std::min(kPi, kPi * i / (kBins - 1) / stretch);
        // |A|^2 from the products over the odd and the even lines.
        double odd = 1 + std::cos(angle), even = 1 - std::cos(angle);
        for (int k = 0; k < kOrder; k += 2) {
            odd *= std::pow(2 * (std::cos(angle) - std::cos(lines[k])), 2);
            even *= std::pow(2 * (std::cos(angle) - std::cos(lines[k + 1])), 2);
        }
        power[i] = 1 / ((odd + even) / 2 + 1e-9) / emphasis(angle);
        sum += power[i] * (i == 0 || i == kBins - 1 ? 0.5 : 1);
    }
    const double scale = std::pow(10, level / 10) * (kBins - 1) / sum;
    for (double& value : power)
        value *= scale;
    return power;
}

Sound between(const Sound& a, const Sound& b, double share) {
    Sound mixed;
    for (int i = 0; i < kOrder; ++i)
        mixed.lines[i] = a.lines[i] * (1 - share) + b.lines[i] * share;
    mixed.level = a.level * (1 - share) + b.level * share;
    return mixed;
}

Sound average(const std::vector<Sound>& sounds) {
    Sound mean = sounds.front();
    for (size_t i = 1; i < sounds.size(); ++i)
        mean = between(mean, sounds[i], 1.0 / static_cast<double>(i + 1));
    return mean;
}

} // namespace voicebuilder
