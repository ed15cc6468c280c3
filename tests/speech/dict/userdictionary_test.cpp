#include "tests/speech/dict/userdictionary.h"

TEST_F(UserDictionary, CompletesWhatAWordLacks) {
    const int number = add("ｶﾞｯｺｳ");
    EXPECT_EQ(number, 1);
    EXPECT_EQ(text(UdGetHyouki, number), "ガッコウ");
    EXPECT_EQ(text(UdGetKana, number), "がっこう");
    EXPECT_EQ(text(UdGetHat, number), "gaQkou");
    EXPECT_EQ(text(UdGetAcc, number), "0/4");
    EXPECT_EQ(UdGetCost(ctx.get(), number), 100);
    EXPECT_EQ(text(UdGetHat, number, 3), "ga");
    EXPECT_EQ(text(UdGetHat, number, 1), "");

    EXPECT_EQ(add("学校"), -22); // nothing says how it reads
    EXPECT_EQ(add("学校", "がっこう"), 2);
    EXPECT_TRUE(UdIsModified(ctx.get()));
    EXPECT_EQ(UdFreeCtx(ctx.get(), 0), 0);
}

TEST_F(UserDictionary, OneEntryIsOpenAtATime) {
    UD_CONTEXT* ud = ctx.get();
    EXPECT_EQ(UdSetHat(ud, 1, "a"), 0);
    EXPECT_EQ(error(), 25);
    ASSERT_EQ(UdOpenEntry(ud, -1), 1);
    EXPECT_EQ(UdOpenEntry(ud, -1), -1);
    EXPECT_EQ(error(), 20);
    EXPECT_EQ(UdSetHat(ud, 2, "a"), 0);
    EXPECT_EQ(error(), 28);
    EXPECT_EQ(UdDeleteEntry(ud, 1), 1);
    EXPECT_FALSE(UdIsModified(ud));
    EXPECT_EQ(UdOpenEntry(ud, 5), -1);
    EXPECT_EQ(error(), 48);
    EXPECT_EQ(speech::fromCodePage932(UdGetErrorMessage(ud)), "辞書に無いエントリ番号です");
}

TEST_F(UserDictionary, AnEditReplacesTheWholeEntry) {
    const int number = add("山", "さん");
    ASSERT_EQ(UdOpenEntry(ctx.get(), number), number);
    UdSetHyouki(ctx.get(), number, sjis("かわ").c_str());
    UdSetPosCode(ctx.get(), number, pos());
    ASSERT_TRUE(UdCloseEntry(ctx.get(), number));
    EXPECT_EQ(words(), "かわ ");
    EXPECT_EQ(text(UdGetKana, number), "かわ");
}

TEST_F(UserDictionary, FlagsDependOnThePartOfSpeech) {
    UD_CONTEXT* ud = ctx.get();
    const int number = UdOpenEntry(ud, -1);
    UdSetHyouki(ud, number, sjis("さん").c_str());
    EXPECT_EQ(UdSetPrevAT(ud, number, 2), 0);
    EXPECT_EQ(error(), 30);
    EXPECT_EQ(UdSetAT(ud, number, "AT", 0), 0);
    EXPECT_EQ(error(), 29);
    ASSERT_TRUE(UdSetSfxAT(ud, number, 7));
    UdSetPosCode(ud, number, pos());
    EXPECT_EQ(UdCloseEntry(ud, number), 0);
    EXPECT_EQ(error(), 23); // nouns carry no suffix accent
    UdSetPosCode(ud, number, pos("接尾辞:名詞生成接尾辞::固名接続"));
    ASSERT_TRUE(UdCloseEntry(ud, number));
    EXPECT_EQ(UdGetSfxAT(ud, number), 7);
    EXPECT_EQ(UdGetPrevAT(ud, number), -1);
}

TEST_F(UserDictionary, FindsWordsBySurfaceReadingAndPlace) {
    const int city = add("東京", "とうきょう"), prefecture = add("東京都", "とうきょうと");
    int found[2], count = 0;
    UD_CONTEXT* ud = ctx.get();
    ASSERT_TRUE(UdConsultDicAtPosByDic(ud, sjis("新東京都庁").c_str(), 2, found, 2, &count));
    EXPECT_EQ(count, 2);
    EXPECT_EQ(found[1], prefecture);
    EXPECT_EQ(UdConsultDicAtPosByDic(ud, sjis("東京都庁").c_str(), 0, found, 1, &count), 0);
    EXPECT_EQ(error(), 42);
    EXPECT_EQ(count, 0);
    ASSERT_TRUE(UdConsultDicAtPosByDic(ud, "a", 99, found, 2, &count));
    EXPECT_EQ(count, 0);
    ASSERT_TRUE(UdConsultDicAtStart(ud, sjis("東京都庁").c_str(), found, 2, &count));
    EXPECT_EQ(count, 0);
    ASSERT_TRUE(UdSearchEntryByKana(ud, sjis("トウキョウ").c_str(), found, 2, &count));
    EXPECT_EQ(count, 1);
    EXPECT_EQ(found[0], city);
}

TEST_F(UserDictionary, SortsStably) {
    for (const char* word : {"ぬ", "た", "ヌ", "あ"})
        add(word);
    UdSortByKana(ctx.get());
    EXPECT_EQ(words(), "あ た ぬ ヌ ");
}

TEST_F(UserDictionary, ConvertsMarkedPronunciations) {
    UD_CONTEXT* ud = ctx.get();
    EXPECT_STREQ(UdGetAccentStr(ud, "ka'ki/ga"), "1/2+0/1");
    EXPECT_STREQ(UdGetAccentStr(ud, "sakura"), "0/3");
    EXPECT_STREQ(UdGetHatStr(ud, "ka'ki"), "kaki");
    EXPECT_STREQ(UdGetHatsuonStr(ud, "amega", "1/2+0/1"), "a'me/ga");
    EXPECT_STREQ(UdGetHatsuonStr(ud, "ame/ga", "2/2+0/1"), "ame'/ga");
    EXPECT_EQ(UdGetHatsuonStr(ud, "ame", "0/4+0/1"), nullptr);
}

TEST_F(UserDictionary, WidensHalfWidthCharacters) {
    const struct {
        const char *text, *wide;
        int bytes;
    } cases[] = {{"ﾊﾟ", "パ", 2}, {"ｶﾟ", "カ", 1}, {"A", "Ａ", 1}, {"z", "ｚ", 1}, {"~", "￣", 1},
                 {"@", "＠", 1},  {"`", "｀", 1},  {"ｰ", "ー", 1}, {"表", "表", 2}};
    for (const auto& [text, wide, bytes] : cases) {
        const std::string source = sjis(text);
        const char* cursor = source.c_str();
        EXPECT_EQ(speech::fromCodePage932(UdSbToMb(ctx.get(), &cursor)), wide);
        EXPECT_EQ(cursor - source.c_str(), bytes) << text;
    }
}

TEST_F(UserDictionary, CostsHaveThreeGrades) {
    const int cases[][2] = {{0, 50}, {74, 50}, {75, 100}, {150, 100}, {151, 200}};
    for (const auto& [cost, grade] : cases)
        EXPECT_EQ(UdGetUserCost(ctx.get(), cost), grade);
}
