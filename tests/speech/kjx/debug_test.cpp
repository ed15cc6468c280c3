// What a test tool can see of a context.

#include "tests/speech/kjx/tinydictionary.h"

#include <gmock/gmock.h>

namespace {

using speech::fromCodePage932;
using testing::HasSubstr;

constexpr int kNoCell = 0xFFFF;

class Debug : public testing::Test {
protected:
    void SetUp() override {
        KJX_MODE mode;
        mode.phraseLevel = mode.nestedBrackets = 1;
        KjxSetMode(ctx, &mode);
        KjxDebug options;
        ASSERT_TRUE(DbgGetDbgOption(ctx, &options));
        options.user = &printed;
        options.print = [](void* user, const char* text) {
            *static_cast<std::string*>(user) += fromCodePage932(text);
        };
        ASSERT_TRUE(DbgSetDbgOption(ctx, &options));
    }
    KJX_TARGET* analyze(const char* sentence) {
        EXPECT_TRUE(KjxAnalyze(ctx, sjis(sentence).c_str()));
        return DbgGetTarget(ctx);
    }
    std::string textOf(int (*get)(KJX_CONTEXT*, int, char*, int), int cell) {
        char text[256] = "";
        EXPECT_TRUE(get(ctx, cell, text, sizeof text - 1));
        return fromCodePage932(text);
    }
    int codeOf(const char* partOfSpeech) {
        return KjxGetPosCodeFromSym(ctx, sjis(partOfSpeech).c_str());
    }

    const Context context = openContext();
    KJX_CONTEXT* const ctx = context.get();
    std::string printed;
};

} // namespace

TEST_F(Debug, DumpsEveryWordOfTheLatticeAndIndentsABracketedSentence) {
    EXPECT_FALSE(DbgDumpMorphs(ctx));
    EXPECT_EQ(DbgGetCellEntNum(ctx), -1);
    EXPECT_EQ(printed, "");

    analyze("今日「大学へ」は");
    ASSERT_TRUE(DbgDumpMorphs(ctx));
    EXPECT_THAT(printed, testing::StartsWith("======================= 形態素候補 ="));
    for (const char* line : {"\n--------------- 0 -", "\n今日:きょう:名詞:一般名詞:普通名詞",
                             "\n今日:こんにち:", "\n  大学:だいがく:", "\nは:は:助詞"})
        EXPECT_THAT(printed, HasSubstr(line));
    EXPECT_THAT(printed,
                testing::EndsWith("\nentnum = " + std::to_string(DbgGetCellEntNum(ctx)) + "\n"));
    EXPECT_GT(DbgGetCellEntNum(ctx), 0);
    EXPECT_GE(DbgGetCellMaxNo(ctx), DbgGetCellEntNum(ctx));
}

TEST_F(Debug, ShowsWhatBeginsAtEachPositionAndThePhrasesThatWereChosen) {
    enum { kName, kWithinName, kBracket, kParticle, kVerb };
    KJX_TARGET* target = analyze("[a]田中（たなか）「東京へ」へ行く");
    EXPECT_FALSE(DbgGetMcEntBlk(ctx));
    ASSERT_TRUE(DbgLockBlk(ctx));
    for (const auto block : {DbgGetMcEntBlk, DbgGetMgStateBlk, DbgGetMgTransBlk, DbgGetMgActiveBlk,
                             DbgGetPcEntBlk, DbgGetPgStateBlk, DbgGetPgTransBlk})
        EXPECT_TRUE(block(ctx));

    EXPECT_STREQ(DbgGetPsOption(target, kName), "[a]");
    EXPECT_STREQ(DbgGetPsKana(target, kBracket), sjis("たなか").c_str()) << "at the word's end";
    EXPECT_EQ(resultOf(ctx, DbgGetPsTarget(target, kBracket)), "東京(とうきょう)へ(へ)");
    EXPECT_FALSE(DbgGetPsTarget(target, kName) || DbgGetPsOption(target, -1));
    EXPECT_NE(DbgGetPsPcEntNo(target, kName), kNoCell);
    EXPECT_EQ(DbgGetPsPcEntNo(target, kWithinName), kNoCell);
    EXPECT_EQ(DbgGetPsMcEntNo(target, kWithinName), kNoCell);

    const auto wordAt = [&](int position) { return DbgGetPsMcEntNo(target, position); };
    EXPECT_TRUE(DbgIsUnknownMcEnt(ctx, wordAt(kBracket))) << "it has no record at all";
    EXPECT_FALSE(DbgIsUnknownMcEnt(ctx, wordAt(kName)));
    EXPECT_EQ(textOf(DbgGetMcEntHyouki, wordAt(kName)), "田中");
    EXPECT_EQ(textOf(DbgGetMcEntStr, wordAt(kName)), "田中:一般名詞:");
    EXPECT_EQ(textOf(DbgGetMcEntStr, wordAt(kVerb)), "行:特殊語幹:イク");
    EXPECT_EQ(textOf(DbgGetMcEntFullStr, wordAt(kParticle)),
              "へ:へ:助詞:格助詞::格助詞へ::::100[複合T:自立F] ref=1");
    EXPECT_TRUE(DbgUnlockBlk(ctx));

    char* tree = DbgCreatePlCandidateTreeStr(ctx, analyze("東京へ行く"), 0);
    ASSERT_TRUE(tree);
    EXPECT_THAT(
        fromCodePage932(tree),
        testing::MatchesRegex("├┬\\[名,ヘ]\n│└─東京＋へ [0-9]+\n└┬\\[動,動]\n　└─行＋く [0-9]+\n"));
    EXPECT_TRUE(DbgFreePlCandidateTreeStr(ctx, tree));
    EXPECT_FALSE(DbgCreatePlCandidateTreeStr(ctx, DbgGetTarget(ctx), 1));
}

TEST_F(Debug, TheTablesOfTheGrammarLeadThroughAPhrase) {
    const int stem = codeOf("動詞:特殊語幹::::イク"), ending = codeOf("語尾:イク語尾::一般:終止"),
              otherEnding = codeOf("語尾:ワ行五段語尾::一般:終止"),
              particle = codeOf("助詞:格助詞::格助詞へ");
    EXPECT_TRUE(DbgXdIsConnect(ctx, stem, ending));
    EXPECT_FALSE(DbgXdIsConnect(ctx, stem, otherEnding));
    EXPECT_EQ(DbgRdGetPosNum(ctx), DbgPdGetEntryNum(ctx));

    // -1 where the word cannot follow.
    const auto stateAfter = [&](int state, int word) {
        int first, count;
        uint16_t next, cost;
        uint8_t receiving, modifying;
        const char *text, *secondText;
        const bool follows =
            DbgRdGetRuleEntryId(ctx, state, word, &first, &count) &&
            DbgRdGetRuleEntry(ctx, first, &next, &cost, &receiving, &modifying, &text, &secondText);
        return follows ? int(next) : -1;
    };
    constexpr int kStart = 0;
    EXPECT_EQ(stateAfter(kStart, ending), -1);
    const int inVerb = stateAfter(kStart, stem);
    EXPECT_THAT(inVerb, testing::AllOf(testing::Gt(kStart), testing::Lt(DbgRdGetStateNum(ctx))));
    EXPECT_FALSE(DbgRdIsPhraseEnd(ctx, inVerb));
    EXPECT_TRUE(DbgRdIsPhraseEnd(ctx, stateAfter(inVerb, ending)));
    EXPECT_GT(DbgRdGetEntryNum(ctx), 1);

    // The classes are counted by the first analysis.
    analyze("東京");
    const int attribute = KjxGetAttrNo(ctx, sjis("文節係り属性").c_str());
    const int modifying = DbgPdGetDepK(ctx, particle), receiving = 3;
    EXPECT_STREQ(KjxGetAttrValSym(ctx, attribute, modifying), sjis("ヘ").c_str());
    EXPECT_EQ(DbgPdGetDepU(ctx, particle), 0) << "it begins no phrase";
    const int phraseClass = receiving * KjxGetAttrValNum(ctx, attribute) + modifying;
    EXPECT_EQ(DbgGetDepUFromPcClass(ctx, phraseClass), receiving);
    EXPECT_EQ(DbgGetDepKFromPcClass(ctx, phraseClass), modifying);
    EXPECT_EQ(DbgPdGetCost(ctx, DbgPdGetEntryNum(ctx)), 0) << "one past the last";
}
