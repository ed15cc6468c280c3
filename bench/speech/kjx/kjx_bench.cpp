// How fast sentences are analysed with the full dictionary, against mecab on the same text. mecab
// ranks words only; here whole phrase sequences are ranked too.

#include "bench/ratio.h"
#include "speech/dict/codepage.h"
#include "speech/kjx/veltkjx.h"

#include <cstdlib>
#include <fstream>
#include <string>

namespace {

const std::string kFolder = DICTIONARY;
const std::string kText = MANUAL_TEXT;

KJX_CONTEXT* open() {
    KJX_CONTEXT* ctx = KjxCreateCtx((kFolder + "/veltkjx.def").c_str());
    if (!ctx || !KjxLoadDicDir(ctx, kFolder.c_str())) {
        std::fprintf(stderr, "no dictionary in %s\n", kFolder.c_str());
        std::exit(1);
    }
    KJX_MODE mode;
    mode.phraseLevel = mode.spanBlanks = 1;
    KjxSetMode(ctx, &mode);
    return ctx;
}

void analyze(KJX_CONTEXT* ctx, const std::string& text) {
    int more = 0;
    for (int ok = KjxAnalyzeFirst(ctx, text.c_str(), &more); ok && more;)
        ok = KjxAnalyzeNext(ctx, &more);
}

/// Pages of memory that are in use.
long residentPages() {
    long size = 0, resident = 0;
    std::ifstream("/proc/self/statm") >> size >> resident;
    return resident;
}

} // namespace

int main(int argc, char** argv) {
    const bool brief = bench::isBrief(argc, argv);
    const int rounds = brief ? 1 : 5;
    std::vector<std::string> lines;
    std::ifstream in(kText);
    for (std::string line; std::getline(in, line) && (!brief || lines.size() < 5000);)
        lines.push_back(speech::toCodePage932(line));

    bench::compare(
        "start-up, against reading morph.dic", rounds, [] { KjxFreeCtx(open()); },
        [] {
            std::ifstream file(kFolder + "/morph.dic", std::ios::binary);
            std::string bytes((std::istreambuf_iterator<char>(file)), {});
        });

    KJX_CONTEXT* ctx = open();
    setenv("TEXT", kText.c_str(), 1); // whatever its folder is called
    const std::string command =
        "head -n " + std::to_string(lines.size()) +
        " \"$TEXT\".euc | mecab -d /var/lib/mecab/dic/naist-jdic-eucjp >/dev/null";
    int failed = 0;
    bench::compare(
        "sentences of manual pages, against mecab", rounds,
        [&] {
            for (const std::string& line : lines)
                analyze(ctx, line);
        },
        [&] { failed |= std::system(command.c_str()); });
    if (failed)
        std::fprintf(stderr, "mecab did not run\n");

    // One text of n sentences and one of 8 n: eight times the work, in the same memory.
    std::string once, eightTimes;
    for (size_t i = 0; i < 400 && i < lines.size(); ++i)
        once += lines[i];
    for (int i = 0; i < 8; ++i)
        eightTimes += once;
    analyze(ctx, once);
    const long before = residentPages();
    bench::compare(
        "a text eight times as long", rounds + 2, [&] { analyze(ctx, eightTimes); },
        [&] { analyze(ctx, once); });
    bench::report("memory after it: %ld pages more\n", residentPages() - before);
    KjxFreeCtx(ctx);
    return failed;
}
