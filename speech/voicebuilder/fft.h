#pragma once

#include <complex>
#include <vector>

namespace voicebuilder {

using Spectrum = std::vector<std::complex<double>>;

/// In place; the size is a power of two.
void fft(Spectrum& values);

/// Power at 0 to half the sample rate of `samples`, padded with zeros to `size`.
std::vector<double> powerSpectrum(const std::vector<double>& samples, int size);

/// The autocorrelation that belongs to such a power spectrum.
std::vector<double> autocorrelation(const std::vector<double>& power, int lags);

} // namespace voicebuilder
