#include "tests/speech/kjx/tinydictionary.h"

#include <gtest/gtest.h>

namespace {

class Results : public testing::Test {
protected:
    void SetUp() override {
        ASSERT_TRUE(ctx);
        // 今日は | 東京へ | 行っ た
        ASSERT_TRUE(KjxAnalyze(ctx.get(), sjis("[a]今日は東京へ行った").c_str()));
        target = KjxExGetTopTarget(ctx.get());
    }

    const Context ctx = openContext();
    KJX_TARGET* target = nullptr;
};

} // namespace

TEST_F(Results, CursorGoesFromPhrasesToWords) {
    KJX_CONTEXT* c = ctx.get();
    EXPECT_EQ(KjxExGetPlCandidateNum(c, target), 1);
    EXPECT_EQ(KjxExGetPhraseNum(c, target), -1); // nothing is current yet
    EXPECT_FALSE(KjxExSetCurPlCandidate(c, target, 1));
    EXPECT_TRUE(KjxExSetCurPlCandidate(c, target, 0));
    EXPECT_EQ(KjxExGetPhraseNum(c, target), 3);
    EXPECT_TRUE(KjxExSetCurPhrase(c, target, 2));
    EXPECT_EQ(KjxExGetMorphNum(c, target), -1);
    EXPECT_FALSE(KjxExSetCurPhraseNext(c, target));  // the last one stays
    EXPECT_GE(KjxExGetMlCandidateNum(c, target), 2); // 行っ reads い or おこな
    EXPECT_TRUE(KjxExSetCurMlCandidate(c, target, 0));
    EXPECT_EQ(KjxExGetMorphNum(c, target), 3);
    EXPECT_TRUE(KjxExSetCurMorph(c, target, 1));
    EXPECT_FALSE(KjxExSetCurMorph(c, target, 3));

    // Words are read while the result is pinned.
    int start, end;
    EXPECT_FALSE(KjxExGetMorphPosition(c, target, &start, &end));
    EXPECT_TRUE(KjxLock(c) && KjxLock(c) && KjxUnlock(c));
    EXPECT_TRUE(KjxExGetMorphPosition(c, target, &start, &end));
    EXPECT_EQ(start * 100 + end, 708);
    EXPECT_TRUE(KjxExGetMorphSrcPosition(c, target, &start, &end));
    EXPECT_EQ(start * 100 + end, 1719); // three bytes of option text stand before
    EXPECT_EQ(KjxExGetAT(c, target, "AT"), -1);
    EXPECT_EQ(KjxExGetAT(c, target, sjis("後接AT").c_str()), KjxExGetPostAT(c, target));
    KjxUnlock(c);
    EXPECT_EQ(KjxExIsUnknown(c, target), 0);
    EXPECT_EQ(KjxExGetPrevAT(c, target), -1);
}

TEST_F(Results, GettersByNumberAgreeWithThem) {
    KJX_CONTEXT* c = ctx.get();
    char text[64];
    ASSERT_EQ(KjxGetPhraseNum(c), 3);
    EXPECT_EQ(KjxGetMorphNum(c, 1), 2);
    EXPECT_EQ(KjxGetMorphNum(c, 3), -1);
    EXPECT_TRUE(KjxGetKana(c, 1, 0, text, 63));
    EXPECT_EQ(text, sjis("とうきょう"));
    EXPECT_TRUE(KjxGetHat(c, 1, 0, text, 63));
    EXPECT_STREQ(text, "to-kyo-");
    EXPECT_TRUE(KjxGetHat(c, 1, 1, text, 63)); // as spoken, not as written
    EXPECT_STREQ(text, "e");
    EXPECT_TRUE(KjxGetAcc(c, 0, 0, text, 63));
    EXPECT_STREQ(text, "1/2");
    EXPECT_FALSE(KjxGetHyouki(c, 1, 0, text, 3)); // does not fit
    EXPECT_STREQ(text, "");
    EXPECT_TRUE(KjxGetPhraseHyouki(c, 1, text, 5)); // only whole words
    EXPECT_EQ(text, sjis("東京"));
    EXPECT_TRUE(KjxGetPhraseClassStr(c, 1, text));
    EXPECT_EQ(text, sjis("[名,ヘ]"));
    int start, end;
    EXPECT_TRUE(KjxGetPhraseSrcPosition(c, 1, &start, &end));
    EXPECT_EQ(start * 100 + end, 915);
    EXPECT_GT(KjxGetTotalCost(c), 0);

    EXPECT_TRUE(KjxClearOut(c));
    EXPECT_EQ(KjxGetPhraseNum(c) + KjxExGetPlCandidateNum(c, target), 0);
}

TEST_F(Results, TellWhatIsNotInADictionary) {
    KJX_CONTEXT* c = ctx.get();
    char text[64];
    ASSERT_TRUE(KjxAnalyze(c, sjis("コーヒーαを１２").c_str()));
    EXPECT_EQ(resultOf(c), "コーヒー()|α()を(を)|１２()");
    EXPECT_TRUE(KjxIsUnknown(c, 0, 0) && KjxIsUnknownWord(c, 0, 0));
    EXPECT_TRUE(KjxIsNotRegisteredWord(c, 2, 0) && !KjxIsUnknownWord(c, 2, 0)); // a number
    EXPECT_EQ(KjxGetPrevAT(c, 0, 0), -1);
    EXPECT_FALSE(KjxGetAccType(c, 0, 0, text, 63));
    EXPECT_EQ(text, sjis("ACデフォルト"));
    EXPECT_FALSE(KjxGetHat(c, 0, 0, text, 63));
}

TEST_F(Results, AnotherReadingCanBeChosen) {
    KJX_CONTEXT* c = ctx.get();
    char surface[32], reading[32], symbols[32];
    KjxMorphData data{surface, reading, symbols};
    ASSERT_EQ(KjxAuGetAllMorphPos(c, 6, 1), 2); // 行
    ASSERT_TRUE(KjxAuGetMorphDatabyPosition(c, 6, 1, 0, &data, 31));
    EXPECT_FALSE(KjxAuGetMorphDatabyPosition(c, 6, 1, 3, &data, 31));

    EXPECT_FALSE(KjxAuReSelect(c, 6, 1, nullptr, sjis("ぎょう").c_str(), nullptr, 0xFFFF, 0));
    EXPECT_TRUE(KjxAuReSelect(c, 6, 1, nullptr, sjis("おこな").c_str(), nullptr, 0xFFFF, 0));
    EXPECT_TRUE(KjxAuReSelect(c, 0, 2, nullptr, sjis("こんにち").c_str(), nullptr, 0xFFFF, 0));
    EXPECT_EQ(resultOf(c), "今日(こんにち)は(は)|東京(とうきょう)へ(へ)|行(おこな)っ(っ)た(た)");
    // Later choices win where they meet earlier ones.
    EXPECT_TRUE(KjxAuReSelect(c, 0, 2, nullptr, sjis("きょう").c_str(), nullptr, 0xFFFF, 0));
    EXPECT_FALSE(KjxAuReSelect(c, 3, 1, nullptr, nullptr, nullptr, 0xFFFF, 1)); // no phrase 東|京
    EXPECT_EQ(resultOf(c), "今日(きょう)は(は)|東京(とうきょう)へ(へ)|行(おこな)っ(っ)た(た)");

    const std::string own = sjis("みやこ");
    data.reading = const_cast<char*>(own.c_str());
    data.posCode = 0xFFFF;
    EXPECT_TRUE(KjxAuReSelectwithUnkown(c, 3, 2, &data, 0));
    EXPECT_EQ(resultOf(c), "今日(きょう)は(は)|東京(みやこ)へ(へ)|行(おこな)っ(っ)た(た)");
    EXPECT_TRUE(KjxIsNotRegisteredWord(c, 1, 0));
}
