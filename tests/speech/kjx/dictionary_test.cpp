#include "speech/compilers/dictionaryimage.h"
#include "speech/kjx/pronunciation.h"
#include "tests/speech/kjx/tinydictionary.h"

#include <gtest/gtest.h>

#include <filesystem>

using speech::appendBe;

namespace {

int posCode(KJX_CONTEXT* ctx, std::string_view name) {
    return KjxGetPosCodeFromSym(ctx, sjis(name).c_str());
}

/// Numbers of 2 or 4 bytes, as {value, bytes}.
std::string record(std::initializer_list<std::pair<uint32_t, int>> fields) {
    std::string bytes;
    for (const auto& [value, size] : fields)
        appendBe(bytes, value, size);
    return bytes;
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
    EXPECT_TRUE(KjxLoadDic(ctx.get(), (tinyDictionary() + "/rule.dic").c_str()));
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

TEST(Rules, OfOtherDictionariesChangeTheRanking) {
    const std::string folder = copyOfTinyDictionary("rules");
    const std::string file = folder + "/extra.dic";
    const Context ctx = openContext(folder);
    KJX_CONTEXT* c = ctx.get();
    const uint32_t noun = uint32_t(posCode(c, "名詞:一般名詞:普通名詞"));
    const uint32_t topic = uint32_t(posCode(c, "助詞:係助詞::係助詞は"));
    ASSERT_EQ(analyze(c, "今日は"), "今日(きょう)は(は)\n");

    // 今日(きょう) before は costs three times as much.
    speech::DictionaryImage words("VELT KJX2 MHEURISTICS DIC");
    std::string index;
    for (uint32_t code = 0; code <= noun; ++code)
        index += record({{0, 4}, {code == noun, 2}, {0, 2}});
    const std::string texts = sjis("今日きょう");
    words.addSection(128, index);
    words.setWord(132, noun + 1);
    words.addSection(136, record({{0, 4}, {1, 4}, {1, 2}, {300, 2}, {0, 4}}));
    words.setWord(140, 1);
    words.addSection(144, record({{0, 4},
                                  {4, 2},
                                  {0, 2},
                                  {4, 4},
                                  {6, 2},
                                  {0, 2},
                                  {noun, 2},
                                  {0, 2},
                                  {0, 4},
                                  {0, 4},
                                  {0, 4},
                                  {0, 4},
                                  {topic, 2},
                                  {0, 2}}));
    words.setWord(148, 2);
    words.addSection(152, texts);
    words.setWord(156, uint32_t(texts.size()));
    words.save(file);
    KJX_DIC* heuristics = KjxLoadDic(c, file.c_str());
    ASSERT_TRUE(heuristics);
    EXPECT_EQ(analyze(c, "今日は"), "今日(こんにち)は(は)\n");
    EXPECT_EQ(analyze(c, "今日を"), "今日(きょう)を(を)\n");
    const KJX_HEURISTIC_WORD pair[2] = {};
    EXPECT_FALSE(KjxAddHeuristics(c, pair, 2, 100)); // only when authoring is switched on
    KjxUnloadDic(c, heuristics);

    // A noun also stands for a family name.
    speech::DictionaryImage expansion("VELT KJX2 EXPAND DIC");
    expansion.addSection(128, record({{1, 4}, {0, 4}, {noun, 2}, {0, 2}}));
    expansion.setWord(132, 1);
    expansion.addSection(136, record({{uint32_t(posCode(c, "名詞:一般名詞:固有名詞:名:姓")), 2}}));
    expansion.setWord(140, 1);
    expansion.save(file);
    EXPECT_EQ(KjxSearchDic(c, sjis("大学").c_str(), "*", 9, 0), 1);
    ASSERT_TRUE(KjxLoadDic(c, file.c_str()));
    EXPECT_EQ(KjxSearchDic(c, sjis("大学").c_str(), "*", 9, 0), 2);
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
