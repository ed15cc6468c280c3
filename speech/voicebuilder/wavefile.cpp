#include "speech/voicebuilder/wavefile.h"

#include "speech/synth/result.h"

#include <cstring>
#include <fstream>
#include <stdexcept>

namespace voicebuilder {

namespace {

struct Header {
    char riff[4] = {'R', 'I', 'F', 'F'};
    uint32_t riffSize;
    char wave[8] = {'W', 'A', 'V', 'E', 'f', 'm', 't', ' '};
    uint32_t formatSize = 16;
    uint16_t format = 1, channels = 1;
    uint32_t sampleRate = synth::kSampleRate, byteRate = 2 * synth::kSampleRate;
    uint16_t blockSize = 2, bits = 16;
    char data[4] = {'d', 'a', 't', 'a'};
    uint32_t dataSize;
};
static_assert(sizeof(Header) == 44);

} // namespace

std::vector<int16_t> readWave(const std::string& path) {
    std::ifstream in(path, std::ios::binary);
    Header header, expected;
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
    Header header;
    header.dataSize = static_cast<uint32_t>(samples.size() * 2);
    header.riffSize = header.dataSize + 36;
    std::ofstream out(path, std::ios::binary);
    out.write(reinterpret_cast<const char*>(&header), sizeof header);
    out.write(reinterpret_cast<const char*>(samples.data()), header.dataSize);
    if (!out.flush())
        throw std::runtime_error("cannot write " + path);
}

} // namespace voicebuilder
