#include "speech/voicebuilder/fft.h"

#include <algorithm>
#include <numbers>

namespace voicebuilder {

void fft(Spectrum& values) {
    const size_t size = values.size();
    for (size_t i = 1, j = 0; i < size; ++i) {
        size_t bit = size >> 1;
        for (; j & bit; bit >>= 1)
            j ^= bit;
        j ^= bit;
        if (i < j)
            std::swap(values[i], values[j]);
    }
    for (size_t length = 2; length <= size; length *= 2) {
        const auto step = std::polar(1.0, -2 * std::numbers::pi / static_cast<double>(length));
        for (size_t start = 0; start < size; start += length) {
            std::complex<double> turn = 1;
            for (size_t i = start; i < start + length / 2; ++i, turn *= step) {
                const auto odd = values[i + length / 2] * turn;
                values[i + length / 2] = values[i] - odd;
                values[i] += odd;
            }
        }
    }
}

std::vector<double> powerSpectrum(const std::vector<double>& samples, int size) {
    Spectrum values(size);
    std::copy_n(samples.begin(), std::min<size_t>(samples.size(), size), values.begin());
    fft(values);
    std::vector<double> power(size / 2 + 1);
    for (size_t i = 0; i < power.size(); ++i)
        power[i] = std::norm(values[i]);
    return power;
}

std::vector<double> autocorrelation(const std::vector<double>& power, int lags) {
    const size_t size = (power.size() - 1) * 2;
    Spectrum values(size);
    for (size_t i = 0; i < size; ++i)
        values[i] = power[std::min(i, size - i)];
    fft(values);
    std::vector<double> result(lags);
    for (int i = 0; i < lags; ++i)
        result[i] = values[i].real() / static_cast<double>(size);
    return result;
}

} // namespace voicebuilder
