// Whatever the bytes of a text or of a dictionary file, the analyser answers and touches nothing
// that is not its own. The sanitizers watch.

#include "speech/compilers/tables.h"
#include "tests/speech/kjx/tinydictionary.h"

#include <gtest/gtest.h>

#include <fstream>
#include <random>

namespace {

std::string readFile(const std::string& path) {
    std::ifstream in(path, std::ios::binary);
    return {std::istreambuf_iterator<char>(in), {}};
}

constexpr unsigned kSeed = 20;

} // namespace

TEST(Damage, OfTextIsHarmless) {
    const Context ctx = openContext();
    std::mt19937 random(kSeed);
    const std::string pieces[] = {sjis("東京"), sjis("（"), sjis("）"), sjis("「"), sjis("」"),
                                  sjis("へ"),   sjis("。"), "[",        "]",        "\r\n",
                                  sjis("行っ"), sjis("１"), "a",        sjis("ー")};
    for (int round = 0; round < 400; ++round) {
        KJX_MODE mode;
        int32_t* words[] = {&mode.nestedBrackets, &mode.phraseLevel, &mode.spanLines,
                            &mode.spanBlanks,     &mode.dropBlanks,  &mode.wholeSentence};
        for (int32_t* word : words)
            *word = random() % 4 < 2;
        KjxSetMode(ctx.get(), &mode);
        std::string text;
        for (unsigned i = random() % 150; i > 0; --i)
            text += random() % 3 ? pieces[random() % std::size(pieces)]
                                 : std::string(1, char(random() % 255 + 1));
        int more = 0;
        for (int ok = KjxAnalyzeFirst(ctx.get(), text.c_str(), &more); ok && more;)
            ok = KjxAnalyzeNext(ctx.get(), &more);
        resultOf(ctx.get());
    }
}

TEST(Damage, OfDictionaryFilesIsHarmless) {
    const std::string folder = copyOfTinyDictionary("damaged");
    writeRankingRules(folder);
    const std::string text = sjis("今日は東京大学へ行った。田中さんを、食べ");
    std::mt19937 random(kSeed);
    for (const char* name : {"attr.dic", "pos.dic", "morph.dic", "rule.dic", "mtx.dic", "pccls.dic",
                             "expand.dic", "connect.dic", "mheuristics.dic", "pheuristics.dic",
                             "depend.dic", "usr.dic", "veltkjx.def"}) {
        const std::string path = folder + "/" + name, good = readFile(path);
        ASSERT_FALSE(good.empty()) << name;
        for (int round = 0; round < 60; ++round) {
            std::string bad = good;
            if (round % 8 == 0)
                bad.resize(random() % bad.size());
            for (unsigned i = random() % 4; i > 0 && bad.size() > 1; --i) {
                // Mostly in the numbers of the header, where damage reaches furthest.
                const size_t numbers = std::min<size_t>(bad.size(), 210);
                const size_t at = numbers > 128 && random() % 2 ? 128 + random() % (numbers - 128)
                                                                : random() % bad.size();
                bad[at] = char(random());
            }
            speech::writeFile(path, bad);
            const Context ctx = openContext(folder);
            if (!ctx)
                continue;
            KjxAnalyze(ctx.get(), text.c_str());
            resultOf(ctx.get());
            KjxSearchDic(ctx.get(), "", "*", 50, 1);
        }
        speech::writeFile(path, good);
    }
    EXPECT_TRUE(openContext(folder));
}
