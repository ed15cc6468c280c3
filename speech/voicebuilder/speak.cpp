// Speaks a file of symbols into a wave file: speak VOICE.phd7 SYMBOLS OUT.wav
// "-" reads the symbols from standard input, as the text engine writes them.

#include "speech/synth/symbol_check.h"
#include "speech/synth/vtrkp.h"
#include "speech/voicebuilder/wavefile.h"

#include <cstdio>
#include <exception>
#include <fstream>
#include <iostream>
#include <iterator>

namespace {

std::string readAll(const std::string& path) {
    std::ifstream file(path, std::ios::binary);
    std::istream& in = path == "-" ? std::cin : file;
    return {std::istreambuf_iterator<char>(in), {}};
}

} // namespace

int main(int argc, char** argv) {
    if (argc != 4) {
        std::fprintf(stderr, "usage: speak VOICE.phd7 SYMBOLS OUT.wav\n");
        return 2;
    }
    const std::string symbols = readAll(argv[2]);
    const synth::SymbolFault fault = synth::checkSymbolString(symbols);
    if (fault)
        std::fprintf(stderr, "speak: result %d in \"%s\"\n", fault.code, fault.where.c_str());
    if (!fault.unknown.empty())
        std::fprintf(stderr, "speak: unknown moras: %s\n", fault.unknown.c_str());

    CVtrKP voice;
    long length = 0;
    int16_t result = voice.InitDataSS(argv[1]);
    if (!result)
        result = voice.Synthe(symbols.c_str(), nullptr, &length);
    std::vector<int16_t> samples(length);
    if (!result)
        result = voice.Synthe(symbols.c_str(), samples.data(), &length);
    if (result) {
        std::fprintf(stderr, "speak: synthesis failed with %d\n", result);
        return 1;
    }
    try {
        voicebuilder::writeWave(argv[3], samples);
    } catch (const std::exception& error) {
        std::fprintf(stderr, "speak: %s\n", error.what());
        return 1;
    }
}
