#pragma once

#include "platform/media/rate_converter.h"

#include <cstdint>
#include <functional>
#include <optional>
#include <span>
#include <stop_token>
#include <string>
#include <string_view>

namespace speech {

/// 0 to 100 each; 50 is the voice as it is.
struct VoiceSettings {
    unsigned speed = 50;
    unsigned pitch = 50;
    unsigned accent = 50;
    unsigned volume = 50;
};

struct OutputFormat {
    int rate;
    int bits; // 8: unsigned, 16: signed; always one channel
};

constexpr OutputFormat kFormats[] = {{22050, 16}, {16000, 16}, {8000, 8}};

/// Of all voices, as they are made.
constexpr int kVoiceRate = 22050;
/// Two hours, in samples of a voice. Longer sounds are refused.
constexpr long kLongestSound = 2L * 3600 * kVoiceRate;

/// Turns the 16-bit samples of a voice into those of a format, in as many pieces as they come.
class FormatConverter {
public:
    explicit FormatConverter(const OutputFormat& format);

    bool isReady() const { return !rate_ || rate_->isReady(); }
    /// Makes room for what so many samples become, so that `bytes` never moves while it grows.
    void reserve(long samples, std::string& bytes) const;
    void append(std::span<const int16_t> samples, std::string& bytes);
    /// Appends the last few samples, which were held back for those that might follow.
    void finish(std::string& bytes);

private:
    void encode(std::span<const int16_t> samples, std::string& bytes) const;

    OutputFormat format_;
    std::optional<platform::RateConverter> rate_;
};

/// Multiplies all samples, as loud as the format allows at most.
void amplify(std::span<char> bytes, const OutputFormat& format, double gain);

bool saveWave(const std::string& path, std::string_view bytes, const OutputFormat& format);

/// Appends the next piece of sound; false when there is none.
using SoundSource = std::function<bool(std::string& bytes)>;

/// Plays on the computer until all has been heard, and asks for more sound while it plays. False
/// when it was told to stop, or when no device knows the format.
bool play(const SoundSource& source, const OutputFormat& format, std::stop_token stop = {});

} // namespace speech
