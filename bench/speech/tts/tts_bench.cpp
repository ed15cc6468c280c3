// What the symbols of a text cost beside its analysis alone, and how that grows with the text.

#include "bench/ratio.h"
#include "speech/dict/codepage.h"
#include "speech/tts/velt_tts.h"

#include <fstream>
#include <string>
#include <vector>

namespace {

constexpr size_t kFeedBytes = 200'000;

std::vector<char> out(8'000'000);

void convert(const std::string& text) {
    if (const int result = tts_txt2symb_low(text.c_str(), out.data(), int(out.size())))
        std::fprintf(stderr, "conversion failed: %d\n", result);
}

void analyze(const std::string& text) {
    int more = 0;
    KjxAnalyzeFirst(p_ctx, text.c_str(), &more);
    while (KjxIsContinue(p_ctx) && KjxAnalyzeNext(p_ctx, &more)) {
    }
}

} // namespace

int main(int argc, char** argv) {
    const bool brief = bench::isBrief(argc, argv);
    const int rounds = brief ? 1 : 7;
    if (const int result = tts_init_low(DICTIONARY)) {
        std::fprintf(stderr, "no engine in " DICTIONARY ": %d\n", result);
        return 1;
    }
    const std::string sentence =
        speech::toCodePage932("気象庁は関東地方に大雨注意報を発表しました。");
    const int repeats = brief ? 20 : 500;
    convert(sentence);
    bench::compare(
        "symbols of a sentence, against its analysis", rounds,
        [&] {
            for (int i = 0; i < repeats; ++i)
                convert(sentence);
        },
        [&] {
            for (int i = 0; i < repeats; ++i)
                analyze(sentence);
        });

    std::string feed, start;
    std::ifstream file(MANUAL_TEXT);
    for (std::string line; feed.size() < kFeedBytes && std::getline(file, line);) {
        feed += speech::toCodePage932(line) + "\n";
        if (start.empty() && feed.size() >= kFeedBytes / 8)
            start = feed;
    }
    bench::compare(
        "symbols of 200 KB, against their analysis", rounds, [&] { convert(feed); },
        [&] { analyze(feed); });
    bench::compare(
        "symbols of 200 KB, against those of 25 KB (8 is linear)", rounds, [&] { convert(feed); },
        [&] { convert(start); });
    tts_close_low();
    return 0;
}
