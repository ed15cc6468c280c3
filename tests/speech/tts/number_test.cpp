#include "speech/tts/numbers.h"
#include "speech/tts/sentence.h"
#include "tests/speech/tts/chain.h"

#include <gtest/gtest.h>

using namespace tts;

TEST(Figures, BecomeKanjiNumerals) {
    const struct {
        const char *figures, *kanji;
    } cases[] = {{"１２３４５", "一万二千三百四十五"},
                 {"１０００００００", "一千万"},
                 {"３万５千", "三万五千"},
                 {"1,234.05", "千二百三十四．零五"},
                 {"００７", "零零七"},
                 {"０", "零"},
                 {"１０００００００００", "十億"},
                 {"１２３４５６７８９０１２３４５６７８９０１",
                  "一二三四五六七八九零一二三四五六七八九零一"}};
    for (const auto& c : cases)
        EXPECT_EQ(DigitsToKanji(c.figures, false), c.kanji) << c.figures;
    EXPECT_EQ(DigitsToKanji("１２０", true), "一二零");
}

TEST(KanjiNumber, ChangesSoundsAndFallsIntoAccentUnits) {
    const struct {
        const char *numeral, *reading, *accents;
    } cases[] = {{"三百", "saNbyaku", "1"},
                 {"六百", "roQpyaku", "4"},
                 {"三千", "saNzeN", "3"},
                 {"八百", "haQpyaku", "4"},
                 {"五十", "goju-", "2"},
                 {"二十五", "niju-go", "1/3+1"},
                 {"三．一四", "saNteNichiyoN", "1/4+3"},
                 {"一二三四", "ichini-saNyoN", "3/4+3"},
                 {"一．五", "iQteNgo", "1/4+1"}};
    for (const auto& c : cases) {
        const KanjiNumber number = ReadKanjiNumber(c.numeral, {});
        EXPECT_EQ(number.reading, c.reading);
        TTS_WORD word;
        word.accentMarks = number.accentMarks;
        word.parts = number.parts;
        EXPECT_EQ(accentsOf(word), c.accents) << c.reading;
    }
    // sa'Nbyaku / niju- / gomaN: the digit before the myriad is set apart least.
    const KanjiNumber number = ReadKanjiNumber("三百二十五万", {});
    ASSERT_EQ(number.parts.size(), 2u);
    EXPECT_EQ(number.parts[0].boundary, Boundary::Low);
    EXPECT_EQ(number.parts[1].boundary, Boundary::Plain);
}

TEST(NumberAndCounter, FitEachOther) {
    const auto native = "助数和語AT パターン10";
    const struct {
        TestWord number, counter;
        const char* spoken;
    } cases[] = {{numeral("６"), counter("本", "hoN"), "roQ poN"},
                 {numeral("３"), counter("本", "hoN"), "saN boN"},
                 {numeral("１"), counter("本", "hoN"), "iQ poN"},
                 {numeral("１０００"), counter("本", "hoN"), "seN boN"},
                 {numeral("４"), counter("分", "huN"), "yoN puN"},
                 {numeral("３"), counter("階", "kai"), "saN gai"},
                 {numeral("１"), counter("キロ", "kiro"), "ichi kiro"},
                 {numeral("８"), counter("個", "ko"), "haQ ko"},
                 {numeral("８"), counter("ｈＰａ", "hekutopasukaru"), "hachi hekutopasukaru"},
                 {numeral("１"), counter("匹", "h#iki"), "iQ p#iki"},
                 {numeral("３"), counter("匹", "h#iki"), "saN biki"},
                 {numeral("２"), counter("日", "nichi", {native}), "hutsu ka"},
                 {numeral("１"), counter("日", "nichi", {native}), "tsuitachi"},
                 {numeral("１"), counter("日目", "nichime", {native}), "ichi nichime"},
                 {numeral("１４"), counter("日", "nichi", {native}), "ju-yoQ ka"},
                 {numeral("３"), counter("日間", "nichikaN", {native}), "miQ kakaN"},
                 {numeral("１"), counter("日間", "nichikaN", {native}), "ichi nichikaN"},
                 {numeral("１"), counter("箱", "hako", {"助数和語AT パターン2"}), "hito hako"},
                 {numeral("３"), counter("箱", "hako", {"助数和語AT パターン2"}), "saN pako"},
                 {numeral("２"), counter("人", "niN", {"助数和語AT パターン2"}), "huta ri"},
                 {numeral("３"), counter("人", "niN", {"助数和語AT パターン2"}), "saN niN"},
                 {numeral("６"), counter("つ", "tsu", {"助数和語AT パターン9"}), "muQ tsu"},
                 {numeral("４"), counter("月", "ngatsu"), "shi ngatsu"},
                 {numeral("９"), counter("時", "ji"), "ku ji"},
                 {numeral("０"), counter("時", "ji"), "re- ji"},
                 {numeral("３"), {"アンダー", "aNda-"}, "suri- aNda-"}};
    for (const auto& c : cases) {
        WordChain words = chainOf({c.number, c.counter});
        ReadNumberWord(words, 1, false);
        EXPECT_EQ(spoken(words), c.spoken);
    }
}

TEST(NumberAndCounter, HaveOneAccent) {
    const struct {
        const char* number;
        TestWord counter;
        const char* accents;
    } cases[] = {
        {"１", counter("月", "ngatsu", {"助数AT パターン5"}), "4"},
        {"３", counter("月", "ngatsu", {"助数AT パターン5"}), "1"},
        {"２", counter("日", "nichi", {"助数AT パターン10", "助数和語AT パターン10"}), "0"},
        {"１４", counter("日", "nichi", {"助数AT パターン10", "助数和語AT パターン10"}), "1/2+0"},
        {"２０００", counter("円", "eN", {"助数AT パターン3"}), "0"}};
    for (const auto& c : cases) {
        WordChain words = chainOf({numeral(c.number), c.counter});
        ReadNumberWord(words, 1, false);
        CounterAccent(words, 2);
        EXPECT_EQ(accentsOf(words[1]), c.accents) << words[1].pronunciation;
    }
}

namespace {

std::string readFormats(std::initializer_list<TestWord> list) {
    WordChain words = chainOf(list);
    prepareWords(words);
    for (int i = words[0].next; words.isWord(i); i = words[i].next)
        if (words[i].accentClass == "AC数詞")
            ReadNumberWord(words, i, false);
    return spoken(words);
}

TestWord mark(const char* surface) {
    return {surface, "", 0, "ACその他の記号", "(記号;;)"};
}

} // namespace

TEST(WrittenFormats, AreRead) {
    EXPECT_EQ(readFormats({mark("￥"), numeral("５００")}), "gohyaku eN");
    EXPECT_EQ(readFormats({mark("＄"), numeral("５")}), "go doru");
    EXPECT_EQ(readFormats({numeral("１２"), mark("／"), numeral("２５")}),
              "ju-ni ngatsu niju-go nichi");
    EXPECT_EQ(readFormats({numeral("２５"), mark("／"), numeral("１２")}), "niju-go ju-ni");
    EXPECT_EQ(readFormats({numeral("１０"), mark("："), numeral("０５")}), "ju- ji go huN");
    EXPECT_EQ(readFormats({numeral("２５"), mark("："), numeral("００")}), "niju-go zerozero");
    EXPECT_EQ(readFormats({mark("（"), numeral("０３"), mark("）"), numeral("３４５６"), mark("－"),
                           numeral("７８９０")}),
              "zerosaN no saNyoNgo-roku no nanahachikyu-zero");
    EXPECT_EQ(readFormats({numeral("三"), mark("・"), numeral("五")}), "saNteNgo");
    EXPECT_EQ(readFormats({numeral("二"), numeral("十"), numeral("三")}), "niju-saN");
    EXPECT_EQ(readFormats({numeral("１０"), counter("分", "huN"), {"の", "no"}, numeral("３")}),
              "ju- buN no saN");
    EXPECT_EQ(readFormats({mark("－"), numeral("５")}), "mainas#u go");
    EXPECT_EQ(readFormats({numeral("７"), mark("－"), numeral("５")}), "nana go");
    TestWord which = numeral("何");
    which.pronunciation = "naN";
    EXPECT_EQ(readFormats({which, numeral("百"), counter("本", "hoN")}), "naNbyaQ poN");
}
