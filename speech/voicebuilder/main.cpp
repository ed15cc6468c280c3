// Makes the voices of the speech synthesizer: voicebuilder FOLDER

#include "speech/voicebuilder/voicefile.h"

#include <cstdio>
#include <exception>
#include <filesystem>

int main(int argc, char** argv) {
    if (argc != 2) {
        std::fprintf(stderr, "usage: voicebuilder FOLDER\n");
        return 2;
    }
    try {
        const std::filesystem::path folder = argv[1];
        std::filesystem::create_directories(folder);
        for (const auto& spec : voicebuilder::voiceSpecs())
            voicebuilder::writeVoice(spec, spec.name, folder / (spec.name + ".phd7"));
    } catch (const std::exception& error) {
        std::fprintf(stderr, "voicebuilder: %s\n", error.what());
        return 1;
    }
}
