#pragma once
// What the stand-in hears and says.

#include <cstdint>
#include <string>
#include <vector>

#include "platform/files/byte_writer.h"

namespace standin {

struct SoundFormat {
    int rate = 8000, bits = 8, channels = 1;
    /// From the code by which commands name one of the sixteen sound modes.
    static SoundFormat fromObjectCode(uint32_t code);
    size_t bytesPerSecond() const { return size_t(rate * bits / 8 * channels); }
};

/// A room with a clock that beeps each second over a soft hum.
class Hearing {
public:
    static constexpr int kPacketMs = 32;
    SoundFormat format;
    /// The next 32 ms; 8-bit samples are unsigned.
    std::vector<uint8_t> next();

private:
    uint32_t position_ = 0; ///< in samples
};

/// Signed 8-bit samples, as the speaker gets them, become the unsigned ones of the file.
bool saveSound(const std::string& path, const SoundFormat& format, Bytes sound);

} // namespace standin
