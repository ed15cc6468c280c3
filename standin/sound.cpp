#include "standin/sound.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "audio/pcm/wave_header.h"

namespace standin {
namespace {

constexpr double kHum = 0.05, kBeep = 0.4;

double tone(double time, double pitch) {
    return std::sin(time * 2 * std::numbers::pi * pitch);
}

} // namespace

SoundFormat SoundFormat::fromObjectCode(uint32_t code) {
    const uint32_t mode = (code >> 8) * 4 + (code & 0xFF) - 1;
    return {mode & 4 ? 8000 : 16000, mode & 8 ? 8 : 16, mode & 3 ? 1 : 2};
}

std::string SoundFormat::text() const {
    return "rate=" + std::to_string(rate) + " bits=" + std::to_string(bits) +
           " channels=" + std::to_string(channels);
}

bool RoomSound::isBeeping(double time) {
    return time - std::floor(time) < 0.15;
}

void RoomSound::makeNoise(double time, double loudness) {
    noiseBegan_ = time;
    loudness_ = std::clamp(loudness, 0.0, 1.0);
}

double RoomSound::noise(double time) const {
    return time >= noiseBegan_ && time < noiseBegan_ + 1 ? loudness_ : 0;
}

double RoomSound::level(double time) const {
    return std::min(1.0, kHum + (isBeeping(time) ? kBeep : 0) + noise(time));
}

std::vector<uint8_t> RoomSound::packet(double time, const SoundFormat& format) const {
    ByteWriter out;
    for (long i = 0; i < std::lround(format.rate * kPacketSeconds); ++i) {
        const double now = time + double(i) / format.rate;
        const double sum = tone(now, 100) * kHum + (isBeeping(now) ? tone(now, 880) * kBeep : 0) +
                           tone(now, 310) * tone(now, 47) * noise(now);
        const double value = std::clamp(sum, -1.0, 1.0);
        for (int channel = 0; channel < format.channels; ++channel)
            if (format.bits == 8)
                out.put(uint8_t(128 + value * 127));
            else
                out.put(int16_t(value * 32767));
    }
    return out.data();
}

void SpeakerFile::add(const SoundFormat& format, Bytes sound) {
    constexpr uint32_t kLargest = 0x7FFF0000;
    if (path_.empty())
        return;
    if (!file_.is_open() || format != format_ || size_ > kLargest) {
        file_ = std::ofstream(path_, std::ios::binary | std::ios::trunc);
        file_ << WaveHeader(format.rate, format.bits, format.channels, 0).bytes();
        format_ = format;
        size_ = 0;
    }
    std::string samples(sound.begin(), sound.end());
    if (format.bits == 8)
        for (char& sample : samples)
            sample = char(sample ^ 0x80);
    size_ += uint32_t(samples.size());
    file_.seekp(0, std::ios::end) << samples;
    file_.seekp(0) << WaveHeader(format.rate, format.bits, format.channels, size_).bytes()
                   << std::flush;
}

} // namespace standin
