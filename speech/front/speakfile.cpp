// Speaks a text file (UTF-8) into a wave file: speakfile TEXT.txt OUT.wav [voice]
// Without a text, lists the voices.

#include "speech/front/lumextts.h"

#include <cstdio>
#include <cstdlib>
#include <fstream>
#include <iterator>
#include <string>

int main(int argc, char** argv) {
    CLUMEXTTS speech;
    if (const int result = speech.Init()) {
        std::fprintf(stderr, "speakfile: no voice, result %d\n", result);
        return 1;
    }
    if (argc < 3) {
        int count = 0;
        speech.GetTTSEngineNum(count);
        char name[256];
        for (int i = 0; i < count && speech.GetTTSEngineName(i, name) == kTtsOk; ++i)
            std::printf("%2d %s\n", i, name);
        return 0;
    }
    std::ifstream in(argv[1], std::ios::binary);
    const std::string text{std::istreambuf_iterator<char>(in), {}};
    const int voice = argc > 3 ? std::atoi(argv[3]) : 0;
    int result = speech.SetVoiceEngine(voice);
    if (!result) {
        speech.SetOutputFormat(speech.GetTTSEngineKind(voice) == kTtsEngineNative ? kTts22050x16
                                                                                  : kTts16000x16);
        result = speech.MakeWaveFile(text.c_str(), argv[2]);
    }
    if (result)
        std::fprintf(stderr, "speakfile: result %d\n", result);
    return result ? 1 : 0;
}
