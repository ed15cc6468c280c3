// The whole way from text to symbols, with the dictionaries that the build makes.

#include "speech/dict/codepage.h"
#include "speech/synth/symbol_check.h"
#include "speech/tts/songs.h"
#include "speech/tts/velt_tts.h"
#include "tests/speech/tts/reference.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cstdio>
#include <cstring>
#include <filesystem>
#include <fstream>
#include <random>

namespace {

constexpr int kOutputSize = 1'702'400, kFull = -6;

struct Converted {
    int result;
    std::string symbols;
};

class Engine : public testing::Test {
protected:
    static void SetUpTestSuite() { ASSERT_EQ(tts_init_low(DICTIONARIES "/"), 0); }
    static void TearDownTestSuite() { tts_close_low(); }

    /// Converts and checks that the synthesizer can read the result.
    static Converted convert(const std::string& text, int size = kOutputSize) {
        static std::vector<char> out(kOutputSize);
        Converted converted{tts_txt2symb_low(text.c_str(), out.data(), size), out.data()};
        if (converted.result == kFull) // cut anywhere
            return converted;
        const auto fault = synth::checkSymbolString(converted.symbols);
        EXPECT_FALSE(fault) << fault.where;
        EXPECT_EQ(fault.unknown, "") << converted.symbols.substr(0, 200);
        return converted;
    }
    static std::string symbolsOf(const std::string& text) {
        const Converted converted = convert(text);
        EXPECT_EQ(converted.result, 0) << speech::fromCodePage932(text);
        return converted.symbols;
    }
};

} // namespace

TEST_F(Engine, ReadsTheReferenceListAsATokyoSpeakerDoes) {
    int right[2] = {}, read[2] = {}, all[2] = {};
    for (const reference::Line& line : reference::readList(TEST_SOURCES "/reference.txt")) {
        const auto heard = reference::hearSymbols(symbolsOf(speech::toCodePage932(line.text)));
        const auto match = reference::compare(heard, line);
        ++all[line.unseen];
        right[line.unseen] += match == reference::Match::All;
        read[line.unseen] += match != reference::Match::None;
        if (match != reference::Match::All && !line.unseen)
            std::printf("%s: %s\n", line.text.c_str(), reference::describe(heard).c_str());
    }
    ASSERT_GE(all[0] + all[1], 300);
    for (const int unseen : {0, 1})
        std::printf("%s texts: %.1f %% right, %.1f %% with the right reading\n",
                    unseen ? "unseen" : "seen", 100.0 * right[unseen] / all[unseen],
                    100.0 * read[unseen] / all[unseen]);
    EXPECT_GE(right[0], all[0] * 0.95);
}

TEST_F(Engine, PutsTagsInFrontOfTheirWords) {
    const std::string plain = symbolsOf("海です。山です。");
    EXPECT_EQ(symbolsOf("\\vol=50\\海です。山です。"), "\\vol=50\\" + plain);
    const std::string second = symbolsOf("山です。");
    EXPECT_EQ(symbolsOf("海です。\\VOL=50\\山です。"),
              symbolsOf("海です。") + "\\VOL=50\\" + second);
    EXPECT_EQ(symbolsOf("海です。山です。\\spd=3\\"), plain + "\\spd=3\\");
    EXPECT_EQ(symbolsOf("\\unknown=1\\海です。山です。"), plain);
    EXPECT_EQ(symbolsOf("\\emp\\海です。山です。"),
              "<P1>" + symbolsOf("海です。") + "<R>" + second);
    EXPECT_EQ(symbolsOf("\\koe=海=うみうし=2\\海です。"),
              symbolsOf("うみうし").substr(0, 0) + "uumi'5uuSidesU..");
}

TEST_F(Engine, KeepsTextAroundALoneBackslash) {
    EXPECT_EQ(convert("\\vol=50\\").result, -1);
    EXPECT_EQ(symbolsOf("海です。\\"), symbolsOf("海です。"));
    EXPECT_EQ(symbolsOf("\\1000です。"), symbolsOf("￥1000です。"));
}

TEST_F(Engine, ReadsTextThatCanBeCutIntoWordsInTooManyWays) {
    for (const std::string letter : {"ｗ", "漢"}) {
        std::string text;
        for (int i = 0; i < 100; ++i)
            text += letter;
        const std::string once = symbolsOf(letter).substr(0, 2), symbols = symbolsOf(text);
        size_t times = 0;
        for (size_t at = 0; (at = symbols.find(once, at)) != symbols.npos; at += once.size())
            ++times;
        EXPECT_GE(times, 100u) << symbols;
    }
}

TEST_F(Engine, SingsWhereTheTextHoldsASong) {
    const std::string song = "\\song\\\\C4,4\\ら\\\\song\\\r\n";
    std::string sung;
    tts::setVibratoRandom([] { return 128; });
    tts::singSong(song, sung);
    // Every sentence before the song is spoken; the last one ends at the song.
    EXPECT_EQ(symbolsOf("海です。山です。" + song + "空です。"),
              symbolsOf("海です。山です。") + "\r\n" + sung + symbolsOf("空です。"));
    EXPECT_EQ(symbolsOf("海\\vol=3\\" + song), "uu'5mi,,\r\n\\vol=3\\" + sung);
    EXPECT_EQ(convert("海です。\\song\\\\C4,4\\ら").result, -7);
}

TEST_F(Engine, FailsWhenTheOutputIsFull) {
    const std::string symbols = symbolsOf("海です。");
    EXPECT_EQ(convert("海です。", int(symbols.size()) + 1).result, 0);
    EXPECT_EQ(convert("海です。", int(symbols.size())).result, kFull);
}

TEST_F(Engine, ConvertsStepByStep) {
    char text[] = "海です。山です。";
    TTS_REQUEST request{kTtsStripTags, text};
    TTS_RESULT* list = nullptr;
    int slot = 0;
    EXPECT_EQ(tts_txt2symb(&slot, &request, &list, 0), 1);
    std::string first;
    for (const TTS_RESULT* record = list; record; record = record->next)
        first += record->text;
    EXPECT_EQ(first, symbolsOf("海です。"));
    tts_free_data(&list);
    EXPECT_EQ(list, nullptr);

    TtsMorpheme* morphemes = nullptr;
    EXPECT_EQ(LS_tts_txt2morp("海です。山です。", &morphemes), 0);
    EXPECT_STREQ(morphemes[0].surface, "海");
    EXPECT_STREQ(morphemes[0].reading, "うみ");
    int last = 0;
    for (int i = 0; morphemes[i].surface; ++i)
        last = morphemes[i].phrase;
    EXPECT_GE(last, 1);
    LS_tts_morp_free(&morphemes);
}

TEST_F(Engine, LearnsAWord) {
    const int name = KjxGetPosCodeFromSym_qvt("名詞:一般名詞:固有名詞:名:::");
    const std::string before = symbolsOf("海豹号です。");
    const int entry =
        KjxUdAddEntryEx_qvt(nullptr, "海豹号", "あざらしごう", name, "azarashigo-", "4/6");
    ASSERT_GE(entry, 0);
    EXPECT_EQ(symbolsOf("海豹号です。"), "aazaraSi'5gooodesU..");
    EXPECT_TRUE(KjxUdDeleteEntry_qvt(nullptr, entry));
    EXPECT_EQ(symbolsOf("海豹号です。"), before);
}

/// Whatever a feed holds, it is read to its end and opens nothing.
TEST_F(Engine, ReadsAnyTextFromOutside) {
    std::mt19937 random(1);
    const std::string pieces[] = {
        "\\",      "\\song\\",  "\\\\song\\", "\\mixing\\", "\\C4,4\\", "\\voice=\"/etc/passwd\"\\",
        "\\emp\\", "\\koe=海=", "海",         "ー",         "～",       "。",
        "？",      "！",        "\n",         "１",         "二",       "，",
        "．",      "％",        "Abc",        "ｱﾞ",         "|",        "$",
        "<P1>",    "'",         "//",         "々",         "ヌェ",     "\x82",
        "\xFF",    "\x01",      "　"};
    for (int i = 0; i < 400; ++i) {
        std::string text;
        for (int k = int(random() % 30); k >= 0; --k)
            text += pieces[random() % std::size(pieces)];
        const std::string symbols = convert(text).symbols;
        EXPECT_EQ(symbols.find("/etc"), symbols.npos);
        std::generate(text.begin(), text.end(), [&] { return char(random() % 255 + 1); });
        convert(text);
    }
    convert(std::string(20'000, 'a'));
    convert(std::string(20'000, '1'));
    convert(std::string(20'000, '\x81'));
}

/// Long, dry and full of numbers, English and symbols.
TEST_F(Engine, ReadsTheManualPages) {
    size_t bytes = 0;
    for (const char* page :
         {"man1/ls.1", "man1/tar.1", "man1/sort.1", "man1/date.1", "man8/fsck.8"}) {
        std::FILE* file =
            popen(("zcat -f /usr/share/man/ja/" + std::string(page) + "*").c_str(), "r");
        ASSERT_TRUE(file);
        std::string text;
        char line[4096];
        while (std::fgets(line, sizeof line, file))
            if (*line != '.' && *line != '\'')
                text += line;
        pclose(file);
        std::replace(text.begin(), text.end(), '\\', ' ');
        bytes += text.size();
        EXPECT_EQ(convert(speech::toCodePage932(text)).result, 0) << page;
    }
    EXPECT_GT(bytes, 10'000u);
}
