// Of the time that a long text takes, the share until the first sound can be heard.

#include "bench/ratio.h"

#include "speech/front/nativevoices.h"

#include <cstdlib>
#include <filesystem>

int main(int argc, char** argv) {
    std::string home = (std::filesystem::temp_directory_path() / "speech-bench-XXXXXX").string();
    if (!mkdtemp(home.data()))
        return 1;
    setenv("QUILLON_HOME", home.c_str(), 1);

    int failed = 1;
    speech::NativeVoices voices;
    const speech::VoiceSettings settings;
    if (voices.start(settings) == 0) {
        std::string text;
        for (int i = 0; i < (bench::isBrief(argc, argv) ? 100 : 400); ++i)
            text += "今日は朝から雨が降っています。明日は晴れるでしょう。";
        std::string bytes;
        failed = voices.speak(0, settings, "はい。", speech::kFormats[1], bytes);
        int result;
        const auto source = voices.sentences(0, settings, text, speech::kFormats[1], result);
        const double first = bench::seconds([&] { source(bytes); });
        const double rest = bench::seconds([&] {
            while (source(bytes))
                bytes.clear();
        });
        bench::report("first sound after %.4f of the whole time (%.1f of %.0f ms)\n",
                      first / (first + rest), first * 1e3, (first + rest) * 1e3);
    }
    voices.release();
    std::filesystem::remove_all(home);
    return failed;
}
