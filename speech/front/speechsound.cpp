#include "speech/front/speechsound.h"

#include "audio/pcm/wave_header.h"
#include "platform/media/rate_converter.h"
#include "platform/media/sound_device.h"

#include <algorithm>
#include <chrono>
#include <cmath>
#include <cstring>
#include <thread>

namespace speech {

namespace {

constexpr int kSynthesizerRate = 22050;

} // namespace

bool toFormat(std::span<const int16_t> samples, const OutputFormat& format, std::string& bytes) {
    std::vector<int16_t> converted;
    if (format.rate == kSynthesizerRate) {
        converted.assign(samples.begin(), samples.end());
    } else {
        platform::RateConverter converter(kSynthesizerRate, format.rate);
        if (!converter.isReady())
            return false;
        converted = converter.add(samples);
        const std::vector<int16_t> rest = converter.finish();
        converted.insert(converted.end(), rest.begin(), rest.end());
    }
    bytes.clear();
    if (format.bits == 16)
        bytes.assign(reinterpret_cast<const char*>(converted.data()), converted.size() * 2);
    else
        for (const int16_t sample : converted)
            bytes += static_cast<char>((sample >> 8) + 128);
    return true;
}

void amplify(std::string& bytes, const OutputFormat& format, double gain) {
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

std::string waveImage(std::string_view bytes, const OutputFormat& format) {
    const WaveHeader header(format.rate, format.bits, 1, static_cast<uint32_t>(bytes.size()));
    return std::string(header.bytes()).append(bytes);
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
