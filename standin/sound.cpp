#include "standin/sound.h"

#include "audio/pcm/wave_header.h"

#include <cmath>
#include <fstream>
#include <numbers>

namespace standin {

SoundFormat SoundFormat::fromObjectCode(uint32_t code) {
    const uint32_t mode = (code >> 8) * 4 + (code & 0xFF) - 1;
    return {mode & 4 ? 8000 : 16000, mode & 8 ? 8 : 16, mode & 3 ? 1 : 2};
}

std::vector<uint8_t> Hearing::next() {
    ByteWriter out;
    const int samples = format.rate * kPacketMs / 1000;
    for (int i = 0; i < samples; ++i, ++position_) {
        const double time = double(position_) / format.rate;
        const bool beep = time - std::floor(time) < 0.15;
        const double value = std::sin(time * 2 * std::numbers::pi * 100) * 0.05 +
                             (beep ? std::sin(time * 2 * std::numbers::pi * 880) * 0.4 : 0);
        for (int channel = 0; channel < format.channels; ++channel)
            if (format.bits == 8)
                out.put(uint8_t(128 + value * 127));
            else
                out.put(int16_t(value * 32767));
    }
    return out.data();
}

bool saveSound(const std::string& path, const SoundFormat& format, Bytes sound) {
    std::vector<uint8_t> samples(sound.begin(), sound.end());
    if (format.bits == 8)
        for (uint8_t& sample : samples)
            sample ^= 0x80;
    ByteWriter head;
    head.put(WaveHeader(format.rate, format.bits, format.channels, uint32_t(samples.size())));
    head.bytes(samples);
    std::ofstream file(path, std::ios::binary | std::ios::trunc);
    file.write(reinterpret_cast<const char*>(head.data().data()), ptrdiff_t(head.data().size()));
    return bool(file.flush());
}

} // namespace standin
