#pragma once

#include <string>
#include <vector>

namespace voicebuilder {

/// A spectrogram as a grey PNG: time to the right (`step` samples a column), 0 Hz at the bottom,
/// half the sample rate at the top, 60 dB from white to black. `marks` become thin lines.
void writeSpectrogram(const std::string& path, const std::vector<double>& samples, int step,
                      const std::vector<int>& marks = {});

} // namespace voicebuilder
