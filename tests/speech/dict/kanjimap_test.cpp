#include "speech/dict/kanjimap.h"

#include "speech/dict/codepage.h"

#include <gtest/gtest.h>

#include <string>

namespace {

using Getter = int (*)(const UW_RESULT*, int, char*, int);

std::string field(Getter getter, const UW_RESULT* result, int morph) {
    char buffer[256] = "?";
    getter(result, morph, buffer, sizeof buffer);
    return speech::fromCodePage932(buffer);
}

/// "surface(reading)" of each part, empty when the word cannot be read.
std::string read(const char* word) {
    const std::string text = speech::toCodePage932(word);
    UW_RESULT* result = UwAnalyze(text.c_str());
    if (!result)
        return "";
    std::string all;
    for (int i = 0; i < UwGetMorphNum(result); ++i)
        all += field(UwGetHyouki, result, i) + "(" + field(UwGetKana, result, i) + ")";
    UwFree(result);
    return all;
}

} // namespace

TEST(UnknownKanji, AreReadInPairsWithAffixesApart) {
    const struct {
        const char *word, *reading;
    } cases[] = {
        {"学校", "学校(がっこう)"},
        {"人々", "人々(じんじん)"},
        {"々", "々(のま)"},
        {"東京都庁", "東京(とうきょう)都(と)庁(ちょう)"},
        {"超高速", "超(ちょう)高速(こうそく)"},
        {"たまご漬け", "たまご(たまご)漬け(づけ)"},
        {"トマト畑", "トマト(トマト)畑(ばたけ)"},
        {"学Ａ", ""},
        {"学a", ""},
        {"", ""},
    };
    for (const auto& [word, reading] : cases)
        EXPECT_EQ(read(word), reading) << word;
    EXPECT_EQ(read("髙木"), "髙木" + read("高木").substr(6)); // a variant reads as its common form
}

TEST(UnknownKanji, GettersFillOnlyBuffersThatHoldEverything) {
    const std::string word = speech::toCodePage932("学校");
    UW_RESULT* result = UwAnalyze(word.c_str());
    ASSERT_TRUE(result);
    EXPECT_EQ(field(UwGetHat, result, 0), "gaQkou");
    EXPECT_EQ(field(UwGetAcc, result, 0), "0/4");
    char pos[33];
    EXPECT_EQ(UwGetPosCodeStr(result, 0, pos, 32), 0);
    EXPECT_EQ(UwGetPosCodeStr(result, 0, pos, 33), 1);
    EXPECT_EQ(speech::fromCodePage932(pos), "名詞:サ変形動化名詞:普通名詞::::");
    EXPECT_EQ(UwGetKana(result, 1, pos, sizeof pos), 0);
    EXPECT_EQ(UwGetAT(result, 0, speech::toCodePage932("語幹AT").c_str(), pos, 1), 1);
    EXPECT_EQ(UwGetAT(result, 0, "AT", pos, 1), 0);
    UwFree(result);
}
