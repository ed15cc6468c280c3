#include "speech/compilers/smallfiles.h"
#include "speech/compilers/tables.h"
#include "speech/kjx/pronunciation.h"
#include "tests/speech/kjx/tinydictionary.h"

#include <gtest/gtest.h>

#include <filesystem>

namespace {

int posCode(KJX_CONTEXT* ctx, std::string_view name) {
    return KjxGetPosCodeFromSym(ctx, sjis(name).c_str());
}

} // namespace

TEST(Dictionaries, AreSharedByCopiesOfAContext) {
    const std::string file = tinyDictionary() + "/morph.dic";
    const Context ctx = openContext();
    const Context copy(KjxCopyCtx(ctx.get()));
    KJX_DIC* words = KjxGetDicNo(ctx.get(), "morph.dic");
    ASSERT_TRUE(words);
    EXPECT_EQ(KjxGetDicNo(ctx.get(), file.c_str()), words);

    EXPECT_TRUE(KjxUnloadDic(ctx.get(), words));
    EXPECT_EQ(KjxGetDicNo(ctx.get(), "morph.dic"), nullptr);
    EXPECT_EQ(analyze(ctx.get(), "東京"), "東京()\n");
    EXPECT_EQ(analyze(copy.get(), "東京"), "東京(とうきょう)\n");
    EXPECT_TRUE(KjxUnloadDic(copy.get(), words));
    EXPECT_TRUE(KjxUnloadDic(copy.get(), words)); // long gone

    // Replacing a dictionary leaves the other context its own.
    ASSERT_TRUE(KjxGetDicNo(ctx.get(), "rule.dic"));
    EXPECT_TRUE(KjxLoadDic(ctx.get(), (tinyDictionary() + "/rule.dic").c_str()));
    EXPECT_EQ(KjxGetDicNo(ctx.get(), "rule.dic"), nullptr) << "that one is gone";
    EXPECT_TRUE(KjxLoadDic(copy.get(), file.c_str()));
    EXPECT_EQ(analyze(copy.get(), "人は"), "人(ひと)は(は)\n");
}

TEST(Dictionaries, HoldAsManyWordListsAsTheContextHasRoomFor) {
    const std::string file = tinyDictionary() + "/morph.dic";
    const Context ctx = openContext(); // with morph.dic and usr.dic
    for (int i = 2; i < 32; ++i)
        ASSERT_TRUE(KjxLoadDic(ctx.get(), file.c_str()));
    EXPECT_FALSE(KjxLoadDic(ctx.get(), file.c_str()));
    EXPECT_EQ(analyze(ctx.get(), "東京へ"), "東京(とうきょう)へ(へ)\n");
}

TEST(Dictionaries, AreSearchedByTextAndPartOfSpeech) {
    const Context ctx = openContext();
    KJX_CONTEXT* c = ctx.get();
    KjxUdAddEntry(c, nullptr, sjis("東京駅").c_str(), sjis("とうきょうえき").c_str(),
                  posCode(c, "名詞:一般名詞:普通名詞"));
    const auto search = [&](const char* text, const char* pos, int capacity, int mode) {
        return KjxSearchDic(c, sjis(text).c_str(), sjis(pos).c_str(), capacity, mode);
    };
    EXPECT_EQ(search("今日", "*", 100, 0), 2);
    EXPECT_EQ(search("行", "動詞:*イク*", 100, 0), 1);
    EXPECT_EQ(search("行", "動詞:特殊語幹", 100, 0), 0);
    EXPECT_EQ(search("", "*", 5, 1), 5);
    ASSERT_EQ(search("東京", "名詞:*", 100, 1), 3);
    char text[64];
    EXPECT_TRUE(KjxSearchGetKana(c, 1, text, 63));
    EXPECT_EQ(text, sjis("とうきょうと"));
    EXPECT_EQ(KjxSearchGetDicClassName(c, 2), sjis("ユーザ辞書"));
    EXPECT_EQ(KjxSearchGetPosCode(c, 3), 0xFFFF);
    KjxClearSearchOut(c);
    EXPECT_EQ(KjxSearchGetPosCode(c, 0), 0xFFFF);
}

TEST(UserWords, AreFoundAtOnceAndKept) {
    const std::string folder = copyOfTinyDictionary("user");
    Context ctx = openContext(folder);
    const int noun = posCode(ctx.get(), "名詞:一般名詞:普通名詞");
    EXPECT_EQ(analyze(ctx.get(), "東京大学へ"), "東京(とうきょう)|大学(だいがく)へ(へ)\n");
    EXPECT_EQ(KjxUdAddEntry(ctx.get(), nullptr, sjis("東").c_str(), nullptr, noun), -1);
    EXPECT_GE(
        KjxUdAddEntry(ctx.get(), nullptr, sjis("東京大学").c_str(), sjis("とうだい").c_str(), noun),
        0);
    EXPECT_EQ(analyze(ctx.get(), "東京大学へ"), "東京大学(とうだい)へ(へ)\n");

    ctx.reset(); // saves them
    ctx = openContext(folder);
    EXPECT_EQ(analyze(ctx.get(), "東京大学へ"), "東京大学(とうだい)へ(へ)\n");
}

TEST(UserWords, OfTwoProgramsAreBothKept) {
    const std::string folder = copyOfTinyDictionary("conflict");
    // Files that change within one tick of the clock have the same time.
    std::filesystem::last_write_time(folder + "/usr.dic",
                                     std::filesystem::file_time_type::clock::now() -
                                         std::chrono::seconds(10));
    Context first = openContext(folder), second = openContext(folder);
    const int noun = posCode(first.get(), "名詞:一般名詞:普通名詞");
    KjxUdAddEntry(first.get(), nullptr, sjis("赤").c_str(), sjis("あか").c_str(), noun);
    KjxUdAddEntry(second.get(), nullptr, sjis("青").c_str(), sjis("あお").c_str(), noun);
    first.reset();
    second.reset(); // finds that the file changed

    const Context ctx = openContext(folder);
    EXPECT_EQ(analyze(ctx.get(), "赤"), "赤(あか)\n");
    EXPECT_TRUE(KjxLoadDic(ctx.get(), (folder + "/usr.1.dic").c_str()));
    EXPECT_EQ(analyze(ctx.get(), "青"), "青(あお)\n");
}

TEST(RankingRules, ChangeWhatTheyName) {
    const std::string folder = copyOfTinyDictionary("rules");
    writeRankingRules(folder);
    const auto costOf = [](KJX_CONTEXT* ctx, std::string_view text) {
        KjxAnalyze(ctx, sjis(text).c_str());
        KJX_TARGET* target = KjxExGetTopTarget(ctx);
        KjxExSetCurPlCandidate(ctx, target, 0);
        return KjxExGetPlCandidateCost(ctx, target);
    };
    const struct {
        const char *file, *touched, *untouched;
    } cases[] = {
        {"pheuristics.dic", "東京へ行く", "東京は行く"},
        {"connect.dic", "人を", "人は"},
    };
    for (const auto& c : cases) {
        const Context ctx = openContext();
        const int touched = costOf(ctx.get(), c.touched);
        const int untouched = costOf(ctx.get(), c.untouched);
        ASSERT_TRUE(KjxLoadDic(ctx.get(), (folder + "/" + c.file).c_str()));
        EXPECT_GT(costOf(ctx.get(), c.touched), touched) << c.file;
        EXPECT_EQ(costOf(ctx.get(), c.untouched), untouched) << c.file;
    }

    const Context ctx = openContext();
    ASSERT_TRUE(KjxLoadDic(ctx.get(), (folder + "/mheuristics.dic").c_str()));
    EXPECT_EQ(analyze(ctx.get(), "今日は"), "今日(こんにち)は(は)\n");
    EXPECT_EQ(analyze(ctx.get(), "今日を"), "今日(きょう)を(を)\n");

    EXPECT_EQ(KjxSearchDic(ctx.get(), sjis("大学").c_str(), "*", 9, 0), 1);
    ASSERT_TRUE(KjxLoadDic(ctx.get(), (folder + "/expand.dic").c_str()));
    EXPECT_EQ(KjxSearchDic(ctx.get(), sjis("大学").c_str(), "*", 9, 0), 2);
}

TEST(RankingRules, CanBeAddedWhileAuthoring) {
    const std::string folder = copyOfTinyDictionary("authoring"), rules = folder + "/rules";
    std::filesystem::copy(folder, rules);
    writeRankingRules(rules);
    std::filesystem::copy(rules + "/mheuristics.dic", folder);
    const std::string surface = sjis("今日"), reading = sjis("きょう");
    Context ctx = openContext(folder);
    const auto code = [&](const char* name) { return uint32_t(posCode(ctx.get(), name)); };
    const KjxHeuristicWord words[] = {
        {surface.c_str(), reading.c_str(), nullptr, code("名詞:一般名詞:普通名詞")},
        {nullptr, nullptr, nullptr, code("助詞:格助詞::格助詞を")}};
    EXPECT_FALSE(KjxAddHeuristics(ctx.get(), words, 2, 300)); // switched off

    speech::writeFile(folder + "/settings.txt", "オーサリング.オーサリング適用 TRUE\n"
                                                "オーサリング.オーサリング最大パス数 3\n");
    speech::writeSettings(folder + "/settings.txt", folder + "/veltkjx.def");
    ctx = openContext(folder);
    EXPECT_FALSE(KjxAddHeuristics(ctx.get(), words, 1, 300));
    EXPECT_TRUE(KjxAddHeuristics(ctx.get(), words, 2, 300));
    EXPECT_EQ(analyze(ctx.get(), "今日を"), "今日(こんにち)を(を)\n");
    EXPECT_TRUE(KjxAddHeuristics(ctx.get(), words, 2, 20)); // the same one: 300 * 20 / 100
    EXPECT_EQ(analyze(ctx.get(), "今日を"), "今日(きょう)を(を)\n");
    const KjxHeuristicWord others[2] = {};
    EXPECT_TRUE(KjxAddHeuristics(ctx.get(), others, 2, 100));
    EXPECT_FALSE(KjxAddHeuristics(ctx.get(), others, 2, 100)); // there is room for three
}

TEST(Pronunciation, FollowsTheReading) {
    const struct {
        const char *reading, *symbols;
    } cases[] = {
        {"がっこう", "gaQko-"},    {"かがみ", "kangami"}, {"きく", "k#iku"},
        {"きた", "kita"},          {"ヲ", "o"},           {"ちいさい", "chi-sai"},
        {"キャッシュ", "kyaQshu"}, {"づつ", "zutsu"},
    };
    for (const auto& c : cases) {
        std::string symbols;
        EXPECT_TRUE(kjx::kanaToHat(sjis(c.reading), symbols)) << c.reading;
        EXPECT_EQ(symbols, c.symbols) << c.reading;
    }
    std::string symbols;
    EXPECT_FALSE(kjx::kanaToHat(sjis("か字"), symbols) || kjx::kanaToHat("ka", symbols));
    EXPECT_EQ(symbols, "");
}
