#include "tests/speech/kjx/tinydictionary.h"

#include <gtest/gtest.h>

namespace {

/// The text as it was cut and normalised: surfaces only, one sentence a line.
std::string sentences(KJX_CONTEXT* ctx, std::string_view text) {
    std::string lines;
    int more = 1;
    for (int ok = KjxAnalyzeFirst(ctx, sjis(text).c_str(), &more); ok;
         ok = more ? KjxAnalyzeNext(ctx, &more) : 0) {
        for (int p = 0; p < KjxGetPhraseNum(ctx); ++p) {
            char phrase[600];
            KjxGetPhraseHyouki(ctx, p, phrase, sizeof phrase - 1);
            lines += speech::fromCodePage932(phrase);
        }
        lines += "\n";
    }
    return lines;
}

std::string repeated(std::string_view text, int times) {
    std::string all;
    while (times-- > 0)
        all += text;
    return all;
}

} // namespace

TEST(Analysis, FindsPhrasesWordsAndReadings) {
    const Context ctx = openContext();
    const struct {
        const char *text, *result;
    } cases[] = {
        {"今日は東京へ行った。",
         "今日(きょう)は(は)|東京(とうきょう)へ(へ)|行(い)っ(っ)た(た)。(。)"},
        {"大学を行う", "大学(だいがく)を(を)|行(おこな)う(う)"}, // 行 reads おこな after を
        {"田中さんは人、", "田中(たなか)さん(さん)は(は)|人(ひと)、(、)"},
        {"東京都へ行く", "東京都(とうきょうと)へ(へ)|行(い)く(く)"},
        // What no dictionary has is known by its characters.
        {"１２．５と", "１２．５()|と()"},
        {"コーヒーを", "コーヒー()を(を)"},
        {"ｶﾞｽへ", "ガス()へ(へ)"},
        {"人々は", "人々()は(は)"},
        {"ABC-", "ＡＢＣ()|－()"},
        // A word never begins with a small kana, and Greek letters are no class of their own.
        {"てぃへ", "てぃ()へ(へ)"},
        {"人αβへ", "人(ひと)|αβ()へ(へ)"},
    };
    for (const auto& c : cases)
        EXPECT_EQ(analyze(ctx.get(), c.text), std::string(c.result) + "\n") << c.text;
}

TEST(Analysis, CutsTextIntoSentences) {
    const Context ctx = openContext();
    const std::string a64 = repeated("あ", 64);
    const struct {
        std::string text, sentences;
    } cases[] = {
        {"人は。東京へ！？行く", "人は。\n東京へ！？\n行く\n"},
        {"「人。東京」へ。人", "「人。東京」へ。\n人\n"}, // not inside brackets
        {"人\r\n東京\n今日", "人\n東京\n今日\n"},
        // Too long for one sentence: the last comma, a period that is not part of a number, or any
        // character that does not belong to the one before.
        {a64 + "、いい、" + a64, a64 + "、いい、\n" + a64 + "\n"},
        {a64 + "３．１４い．" + a64, a64 + "３．１４い．\n" + a64 + "\n"},
        {a64 + a64 + "ーいい", a64 + repeated("あ", 63) + "\nあーいい\n"},
    };
    for (const auto& c : cases)
        EXPECT_EQ(sentences(ctx.get(), c.text), c.sentences) << c.text;

    // Blanks end a sentence unless the mode says otherwise, and a run of them is one.
    KJX_MODE mode;
    mode.phraseLevel = 1;
    KjxSetMode(ctx.get(), &mode);
    EXPECT_EQ(sentences(ctx.get(), "人　 東京"), "人\n　　\n東京\n");
}

TEST(Analysis, ActsOnMarksInTheText) {
    const Context ctx = openContext();
    KJX_MODE mode;
    mode.phraseLevel = mode.spanBlanks = mode.nestedBrackets = 1;
    KjxSetMode(ctx.get(), &mode);

    // A reading chooses among the words before it, also when kana of the word follow it.
    EXPECT_EQ(analyze(ctx.get(), "今日（こんにち）は"), "今日(こんにち)は(は)\n");
    EXPECT_EQ(analyze(ctx.get(), "食（た）べは"), "食べ(たべ)は(は)\n");
    // One that fits no word is text.
    EXPECT_NE(analyze(ctx.get(), "今日（あした）は").find("（"), std::string::npos);
    // A trail byte of ゾ and ソ looks like a mark.
    EXPECT_EQ(sentences(ctx.get(), "ソ[ゾabc]ゾ"), "ソゾ\n");

    char option[32];
    ASSERT_TRUE(KjxAnalyze(ctx.get(), sjis("東[x]京[yy]へ[z]").c_str()));
    EXPECT_TRUE(KjxGetPhraseOption(ctx.get(), 0, option, 7));
    EXPECT_STREQ(option, "[x][yy]");
    EXPECT_FALSE(KjxGetPhraseOption(ctx.get(), 0, option, 6));
    EXPECT_TRUE(KjxGetTailOption(ctx.get(), option, 31));
    EXPECT_STREQ(option, "[z]");

    // A bracketed sentence stands in the text as one character.
    ASSERT_TRUE(KjxAnalyze(ctx.get(), sjis("今日「東京へ」は「」").c_str()));
    EXPECT_EQ(resultOf(ctx.get()), "今日(きょう)|<埋め込み文>()は(は)|「」()");
    KjxLock(ctx.get());
    KJX_TARGET* target = KjxExGetTopTarget(ctx.get());
    KjxExSetCurPhrase(ctx.get(), target, 1);
    KjxExSetCurMlCandidate(ctx.get(), target, 0);
    KjxExSetCurMorph(ctx.get(), target, 0);
    EXPECT_TRUE(KjxExIsNested(ctx.get(), target));
    EXPECT_EQ(resultOf(ctx.get(), KjxExGetTarget(ctx.get(), target)), "東京(とうきょう)へ(へ)");
}

TEST(Analysis, TakesAnyBytesAsText) {
    const Context ctx = openContext();
    // A lead byte without its trail, control bytes and the code of a nested sentence.
    for (const char* text : {"\x88", "\x93\x8C\x01\x8B\x9E", "\x81\x3F", "\x81\x0A\xFD\xFF\x80"}) {
        int more = 0;
        EXPECT_TRUE(KjxAnalyzeFirst(ctx.get(), text, &more));
        while (more && KjxAnalyzeNext(ctx.get(), &more)) {
        }
    }
    // As many characters as a sentence can have, in one word.
    EXPECT_EQ(sentences(ctx.get(), repeated("a", 256)), repeated("ａ", 256) + "\n");
}

TEST(Analysis, TellsWhyThereIsNoResult) {
    EXPECT_EQ(KjxCreateCtx("missing.def"), nullptr);
    const Context empty(KjxCreateCtx((tinyDictionary() + "/veltkjx.def").c_str()));
    int more = 0;
    EXPECT_FALSE(KjxAnalyzeFirst(empty.get(), "a", &more)); // no dictionaries
    EXPECT_FALSE(KjxLock(empty.get()));

    const Context ctx = openContext();
    EXPECT_FALSE(KjxAnalyzeNext(ctx.get(), &more));
    EXPECT_EQ(KjxGetErrCode(ctx.get()), 6);
    EXPECT_TRUE(KjxAnalyzeFirst(ctx.get(), sjis("人。東京").c_str(), &more));
    EXPECT_TRUE(more && KjxIsContinue(ctx.get()));
    EXPECT_TRUE(KjxAnalyzeNext(ctx.get(), &more));
    EXPECT_FALSE(more || KjxIsContinue(ctx.get()));
    EXPECT_FALSE(KjxAnalyzeNext(ctx.get(), &more));
    EXPECT_EQ(KjxGetErrCode(ctx.get()), 0);

    // More text than the cells can hold.
    EXPECT_FALSE(KjxAnalyze(ctx.get(), sjis(repeated("東京", 20000)).c_str()));
    EXPECT_EQ(KjxGetErrCode(ctx.get()), 3);
    EXPECT_STREQ(KjxGetErrMsg(ctx.get()), "");
    EXPECT_FALSE(KjxAnalyze(ctx.get(), std::string(70000, ' ').c_str()));
}
