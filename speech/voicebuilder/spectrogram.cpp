// Shows a wave file of the synthesizer as a picture: spectrogram IN.wav OUT.png [samples a column]

#include "speech/voicebuilder/picture.h"
#include "speech/voicebuilder/wavefile.h"

#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <exception>

int main(int argc, char** argv) {
    if (argc < 3) {
        std::fprintf(stderr, "usage: spectrogram IN.wav OUT.png [samples a column]\n");
        return 2;
    }
    try {
        const std::vector<int16_t> samples = voicebuilder::readWave(argv[1]);
        const int step = argc > 3 ? std::max(1, std::atoi(argv[3])) : 32;
        voicebuilder::writeSpectrogram(argv[2], {samples.begin(), samples.end()}, step);
    } catch (const std::exception& error) {
        std::fprintf(stderr, "spectrogram: %s\n", error.what());
        return 1;
    }
}
