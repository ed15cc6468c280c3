#include "speech/front/speechsound.h"

#include "audio/pcm/wave_header.h"
#include "platform/files/safe_file.h"
#include "platform/media/sound_device.h"

#include <algorithm>
#include <chrono>
#include <cmath>
#include <cstring>
#include <thread>

namespace speech {

FormatConverter::FormatConverter(const OutputFormat& format) : format_(format) {
    if (format.rate != kVoiceRate)
        rate_.emplace(kVoiceRate, format.rate);
}

void FormatConverter::reserve(long samples, std::string& bytes) const {
    constexpr long kRounding = 64;
    bytes.reserve((samples * format_.rate / kVoiceRate + kRounding) * format_.bits / 8);
}

void FormatConverter::append(std::span<const int16_t> samples, std::string& bytes) {
    // The rate converter takes several times the size of what it is given.
    constexpr size_t kBlock = 16384;
    if (!rate_)
        return encode(samples, bytes);
    for (size_t at = 0; at < samples.size(); at += kBlock)
        encode(rate_->add(samples.subspan(at, std::min(kBlock, samples.size() - at))), bytes);
}

void FormatConverter::finish(std::string& bytes) {
    if (rate_)
        encode(rate_->finish(), bytes);
}

void FormatConverter::encode(std::span<const int16_t> samples, std::string& bytes) const {
    if (format_.bits == 16) {
        bytes.append(reinterpret_cast<const char*>(samples.data()), samples.size_bytes());
        return;
    }
    for (const int16_t sample : samples)
        bytes += static_cast<char>((sample >> 8) + 128);
}

void amplify(std::span<char> bytes, const OutputFormat& format, double gain) {
    if (gain == 1)
        return;
    if (format.bits == 8) {
        for (char& byte : bytes)
            byte = static_cast<char>(std::clamp(
                std::floor((static_cast<uint8_t>(byte) - 128) * gain + 128), 0.0, 255.0));
        return;
    }
    for (size_t at = 0; at + 1 < bytes.size(); at += 2) {
        int16_t sample;
        std::memcpy(&sample, bytes.data() + at, 2);
        sample = static_cast<int16_t>(std::clamp(std::floor(sample * gain), -32768.0, 32767.0));
        std::memcpy(bytes.data() + at, &sample, 2);
    }
}

bool saveWave(const std::string& path, std::string_view bytes, const OutputFormat& format) {
    const WaveHeader header(format.rate, format.bits, 1, static_cast<uint32_t>(bytes.size()));
    platform::SafeFile file;
    return file.open(path) && file.write(header.bytes().data(), header.bytes().size()) &&
           file.write(bytes.data(), bytes.size()) && file.commit();
}

bool play(const SoundSource& source, const OutputFormat& format, std::stop_token stop) {
    using namespace std::chrono_literals;
    constexpr size_t kSecondsAhead = 2;
    platform::SoundLoop loop;
    const platform::SoundFormat device{format.rate, format.bits, 1};
    if (!loop.open(platform::SoundDirection::Play, "", device,
                   kSecondsAhead * device.bytesPerSecond(), platform::SoundReserve::Ample))
        return false;
    const size_t ahead = loop.size() * 3 / 4;
    const char silence = format.bits == 8 ? '\x80' : '\0';

    std::string waiting; // sound that has not reached the ring yet
    bool ended = false;
    size_t written = 0, played = 0, cursor = 0; // since the start
    size_t end = 0;                             // of the speech; silence follows until it is out
    while (!ended || played < end) {
        if (stop.stop_requested())
            return false;
        while (written < played + ahead) {
            if (!ended && waiting.empty() && !source(waiting)) {
                ended = true;
                end = written;
            }
            if (waiting.empty()) {
                if (!ended)
                    continue;
                waiting.assign(ahead, silence);
            }
            const size_t part = std::min(
                {waiting.size(), played + ahead - written, loop.size() - written % loop.size()});
            loop.write(written % loop.size(),
                       std::span(reinterpret_cast<const uint8_t*>(waiting.data()), part));
            waiting.erase(0, part);
            written += part;
        }
        if (!loop.isRunning())
            loop.start();
        std::this_thread::sleep_for(10ms);
        const size_t now = loop.cursor();
        played += (now + loop.size() - cursor) % loop.size();
        cursor = now;
    }
    return true;
}

} // namespace speech
