#pragma once

#include <string>
#include <vector>

namespace voicebuilder {

/// A spectrogram as a grey PNG, in strips below each other: `step` samples a column, 0 to 8 kHz
/// from the bottom up, 60 dB from white to black.
void writeSpectrogram(const std::string& path, const std::vector<double>& samples, int step);

} // namespace voicebuilder
