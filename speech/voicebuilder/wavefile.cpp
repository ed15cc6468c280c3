#include "speech/voicebuilder/wavefile.h"

#include "audio/pcm/wave_header.h"
#include "speech/synth/result.h"

#include <cstring>
#include <fstream>
#include <stdexcept>

namespace voicebuilder {

namespace {

WaveHeader headerFor(uint32_t sampleBytes) {
    return {synth::kSampleRate, 16, 1, sampleBytes};
}

} // namespace

std::vector<int16_t> readWave(const std::string& path) {
    std::ifstream in(path, std::ios::binary);
    WaveHeader header = headerFor(0), expected = header;
    in.read(reinterpret_cast<char*>(&header), sizeof header);
    expected.riffSize = header.riffSize;
    expected.dataSize = header.dataSize;
    if (!in || std::memcmp(&header, &expected, sizeof header))
        throw std::runtime_error(path + " is no 16-bit mono wave file of 22050 Hz");
    std::vector<int16_t> samples(header.dataSize / 2);
    in.read(reinterpret_cast<char*>(samples.data()), header.dataSize);
    samples.resize(in.gcount() / 2);
    return samples;
}

void writeWave(const std::string& path, const std::vector<int16_t>& samples) {
    const WaveHeader header = headerFor(static_cast<uint32_t>(samples.size() * 2));
    std::ofstream out(path, std::ios::binary);
    out.write(reinterpret_cast<const char*>(&header), sizeof header);
    out.write(reinterpret_cast<const char*>(samples.data()), header.dataSize);
    if (!out.flush())
        throw std::runtime_error("cannot write " + path);
}

} // namespace voicebuilder
