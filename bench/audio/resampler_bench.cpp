// The rate converter for speech and robot sound, against the one of the media library.
#include "bench/ratio.h"

#include "audio/pcm/conversion.h"
#include "audio/pcm/resampler_channel.h"
#include "platform/media/rate_converter.h"

#include <cmath>

int main(int argc, char** argv) {
    const bool isBrief = bench::isBrief(argc, argv);
    constexpr int kChunk = 1024;
    std::vector<int16_t> sound(size_t(kChunk) * (isBrief ? 20 : 2000));
    for (size_t i = 0; i < sound.size(); ++i)
        sound[i] = int16_t(10000 * std::sin(double(i) * 0.05));

    for (const auto& [from, to] : {std::pair{22050, 48000}, {44100, 48000}, {48000, 8000}}) {
        const std::string what = std::to_string(from) + " to " + std::to_string(to) + " Hz";
        bench::compare(
            what.c_str(), isBrief ? 1 : 9,
            [&, from = from, to = to] {
                RESAMPLER_CHANNEL converter;
                converter.Init(uint32_t(from), uint32_t(to));
                std::vector<float> in(kChunk), out(size_t(kChunk) * 8);
                std::vector<int16_t> result(out.size());
                for (size_t at = 0; at < sound.size(); at += kChunk) {
                    S16ToFloat(in.data(), &sound[at], kChunk);
                    converter.PushSamples(in.data(), kChunk);
                    const int count = converter.PullSamples(out.data(), int(out.size()));
                    FloatToS16Clip(result.data(), out.data(), count);
                }
            },
            [&, from = from, to = to] {
                platform::RateConverter converter(from, to);
                for (size_t at = 0; at < sound.size(); at += kChunk)
                    converter.add(std::span(&sound[at], kChunk));
            });
    }
}
