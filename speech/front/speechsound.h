#pragma once

#include <cstdint>
#include <functional>
#include <span>
#include <stop_token>
#include <string>
#include <string_view>
#include <vector>

namespace speech {

struct OutputFormat {
    int rate;
    int bits; // 8: unsigned, 16: signed; always one channel
};

constexpr OutputFormat kFormats[] = {{22050, 16}, {16000, 16}, {8000, 8}};

/// From 16 bits at 22050 Hz to the samples of a format. False when they cannot be converted.
bool toFormat(std::span<const int16_t> samples, const OutputFormat& format, std::string& bytes);

/// Multiplies all samples, as loud as the format allows at most.
void amplify(std::string& bytes, const OutputFormat& format, double gain);

/// A wave file in memory.
std::string waveImage(std::string_view bytes, const OutputFormat& format);

/// Appends the next piece of sound; false when there is none.
using SoundSource = std::function<bool(std::string& bytes)>;

/// Plays on the computer until all has been heard, and asks for more sound while it plays. False
/// when it was told to stop, or when no device knows the format.
bool play(const SoundSource& source, const OutputFormat& format, std::stop_token stop = {});

} // namespace speech
