#include "speech/tts/kana.h"
#include "speech/tts/velt_tts.h"
#include "tests/speech/tts/chain.h"

#include <gtest/gtest.h>

using namespace tts;

TEST(KanaWord, IsReadWithItsAccent) {
    const struct {
        const char *surface, *pronunciation;
        int accent;
    } cases[] = {{"ラーメン", "ra-meN", 1}, {"コンピューター", "koNpyu-ta-", 3},
                 {"ヌェ", "nwe", 1},        {"かゞ", "kanga", 0},
                 {"ファイト", "faito", 1},  {"。", "", 0},
                 {"ー", "cho-oNkingo-", 5}, {"ソ", "so", 1}};
    for (const auto& c : cases) {
        WordChain words = chainOf({{c.surface}});
        EXPECT_EQ(ReadKanaWord(words, 1), 0) << c.surface;
        EXPECT_EQ(words[1].pronunciation, c.pronunciation) << c.surface;
        EXPECT_EQ(words[1].accentMarks[0], c.accent) << c.surface;
    }
    WordChain words = chainOf({{"ABC"}});
    EXPECT_EQ(ReadKanaWord(words, 1), -1);
}

TEST(LongVowelMark, LengthensKanaAndElseMeansFrom) {
    WordChain words =
        chainOf({{"ねえ", "ne-"}, {"～"}, {"東京", "to-kyo-"}, {"～"}, {"大阪", "o-saka"}});
    JoinLongVowelWords(words);
    EXPECT_EQ(words[1].pronunciation, "ne--");
    EXPECT_EQ(words[1].next, 3);
    EXPECT_EQ(words[4].accentClass, "AC格助詞から");
}

TEST(Moras, OfReadings) {
    EXPECT_EQ(CountReadingMoras("キャ"), 1);
    EXPECT_EQ(CountReadingMoras("ファ"), 1);
    EXPECT_EQ(CountReadingMoras("ティ"), 2);
    EXPECT_EQ(CountReadingMoras("がっこう"), 4);
}

TEST(Devoicing, InsideWordsAtTheirEndsAndAcross) {
    const auto marked = [](const char* pronunciation) {
        WordChain words = chainOf({{"", pronunciation}});
        MarkDevoicedVowels(words[1]);
        return words[1].pronunciation;
    };
    EXPECT_EQ(marked("kikai"), "k#ikai");
    EXPECT_EQ(marked("shikishi"), "sh#ikishi");
    EXPECT_EQ(marked("kiga"), "kiga");

    WordChain words = chainOf({{"です", "desu", 1}, {"です", "desu", 2}, {"です", "desu", 0}});
    MarkPartEndDevoicing(words);
    EXPECT_EQ(spoken(words), "des#u desu desu");

    const auto split = [](std::string symbols) {
        MarkSplitDevoicing(symbols);
        return symbols;
    };
    EXPECT_EQ(split("ki|ka"), "kI|ka");
    EXPECT_EQ(split("ku'5|ta"), "kU'5|ta");
    EXPECT_EQ(split("ki,1|ka"), "ki,1|ka");
    EXPECT_EQ(split("kI|ka"), "kI|ka");
}

TEST(FullWidth, KeepsTrackOfItsSource) {
    std::vector<size_t> sources;
    EXPECT_EQ(ToFullWidth("a ｶﾞｯﾂ\\あ\nb", &sources), "ａ　ガッツ￥あ");
    EXPECT_EQ(sources, (std::vector<size_t>{0, 1, 2, 4, 5, 6, 7, 9}));
}

TEST(Cleaning, DropsWhatIsNoText) {
    char text[] = "a\x01"
                  "b\t\x85\x40ソ\xFF";
    tts_creen_text(text);
    EXPECT_STREQ(text, "ab\t@ソ");
    char symbols[] = "えっ！！！！はい！！！----";
    EXPECT_EQ(tts_kigou_cut(symbols), 26);
    EXPECT_STREQ(symbols, "えっ！はい！！！-");
}
