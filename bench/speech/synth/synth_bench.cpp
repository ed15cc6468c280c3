// Seconds of speech made in a second of work, beside another synthesizer of the same machine.

#include "bench/ratio.h"

#include "speech/synth/vtrkp.h"

#include <cstdio>
#include <cstdlib>
#include <string>

namespace {

constexpr int kPhrases = 40; // about 250 moras

/// Speaks and returns the length in samples.
long speak(CVtrKP& voice, const std::string& symbols) {
    long length = 0;
    voice.Synthe(symbols.c_str(), nullptr, &length);
    std::vector<int16_t> samples(length);
    if (voice.Synthe(symbols.c_str(), samples.data(), &length))
        std::exit(1);
    return length;
}

/// Seconds of speech in what espeak-ng wrote: 22050 Hz, 16 bits, mono.
double secondsIn(const std::string& wave) {
    std::FILE* file = std::fopen(wave.c_str(), "rb");
    if (!file)
        return 0;
    std::fseek(file, 0, SEEK_END);
    const long size = std::ftell(file);
    std::fclose(file);
    return (size - 44) / 44100.0;
}

} // namespace

int main(int argc, char** argv) {
    const int rounds = bench::isBrief(argc, argv) ? 1 : 9;
    const std::string file = VOICE_FOLDER "/ZEST3_VOICE.phd7";
    CVtrKP voice;
    if (voice.InitDataSS(file.c_str()))
        return 1;

    std::string symbols, kana;
    for (int i = 0; i < kPhrases; ++i) {
        symbols += "koxxni'5ciwa,3";
        kana += "こんにちわ、";
    }
    symbols += "kata..";
    const double speech = speak(voice, symbols) / 22050.0;
    const double work = bench::seconds([&] { speak(voice, symbols); });
    bench::report("%.0f s of speech in %.1f ms: %.0f times real time\n", speech, work * 1e3,
                  speech / work);

    if (std::system("command -v espeak-ng > /dev/null") == 0) {
        char wave[] = "/tmp/synth-bench-XXXXXX";
        if (mkstemp(wave) < 0)
            return 1;
        const std::string command = std::string("espeak-ng -v ja -w ") + wave + " '" + kana + "'";
        std::system(command.c_str());
        const double theirSpeech = secondsIn(wave);
        // Starting the program is no speaking.
        const std::string start = std::string("espeak-ng -v ja -w ") + wave + ".start ''";
        const double starting = bench::seconds([&] { std::system(start.c_str()); });
        double theirs = 1e9;
        for (int i = 0; i < rounds; ++i)
            theirs =
                std::min(theirs, bench::seconds([&] { std::system(command.c_str()); }) - starting);
        const double share = speech / work / (theirSpeech / std::max(theirs, 1e-4));
        bench::report(
            "%.2f of the speech that espeak-ng makes in the same time (%.0f times real time)\n",
            share, theirSpeech / theirs);
        std::remove(wave);
        std::remove((std::string(wave) + ".start").c_str());
    }

    CVtrKP another;
    const double first =
        bench::seconds([&] { CVtrKP().InitDataSS((VOICE_FOLDER "/ZEST4_VOICE.phd7")); });
    const double second = bench::seconds([&] { another.InitDataSS(file.c_str()); });
    bench::report("a voice that is already loaded opens in %.3f of the time\n", second / first);
}
