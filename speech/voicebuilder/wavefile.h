#pragma once

#include <cstdint>
#include <string>
#include <vector>

namespace voicebuilder {

/// 16-bit mono at the synthesizer's sample rate. Both throw std::runtime_error.
std::vector<int16_t> readWave(const std::string& path);
void writeWave(const std::string& path, const std::vector<int16_t>& samples);

} // namespace voicebuilder
