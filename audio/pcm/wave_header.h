#pragma once

#include <cstdint>
#include <string_view>

/// The start of a WAVE file with plain samples, as it lies in the file. It needs no library.
struct WaveHeader {
    /// `sampleBytes` is the length of what follows the header.
    constexpr WaveHeader(int sampleRate, int sampleBits, int channelCount, uint32_t sampleBytes)
        : riffSize(uint32_t(sizeof(WaveHeader)) - 8 + sampleBytes),
          channels(uint16_t(channelCount)),
          rate(uint32_t(sampleRate)),
          bytesPerSecond(uint32_t(sampleRate) * uint32_t(sampleBits / 8 * channelCount)),
          bytesPerFrame(uint16_t(sampleBits / 8 * channelCount)),
          bits(uint16_t(sampleBits)),
          dataSize(sampleBytes) {}

    std::string_view bytes() const { return {reinterpret_cast<const char*>(this), sizeof *this}; }

    char riff[4] = {'R', 'I', 'F', 'F'};
    uint32_t riffSize; ///< of all that follows
    char wave[4] = {'W', 'A', 'V', 'E'};
    char format[4] = {'f', 'm', 't', ' '};
    uint32_t formatSize = 16;
    uint16_t coding = 1; ///< PCM
    uint16_t channels;
    uint32_t rate;
    uint32_t bytesPerSecond;
    uint16_t bytesPerFrame;
    uint16_t bits;
    char data[4] = {'d', 'a', 't', 'a'};
    uint32_t dataSize;
};
static_assert(sizeof(WaveHeader) == 44);
