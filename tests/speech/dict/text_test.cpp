#include "speech/dict/codepage.h"
#include "speech/dict/kanacodes.h"
#include "speech/dict/sjis.h"

#include <gtest/gtest.h>

using namespace speech;

TEST(CodePage, ExtensionCharactersGetTheCodesThatTheChainKnows) {
    EXPECT_EQ(toCodePage932("髙"), "\xEE\xE0");
    EXPECT_EQ(fromCodePage932("\xFB\xFC\xEE\xE0"), "髙髙");
    EXPECT_EQ(toCodePage932("ⅰ"), "\xFA\x40");
    EXPECT_EQ(toCodePage932("〜−"), toCodePage932("～－")); // the same signs from other systems
}

TEST(CodePage, UnknownAndBrokenCharactersAreCounted) {
    int lost = 0;
    EXPECT_EQ(fromCodePage932(toCodePage932("表😀\xE3\x81", &lost)), "表〓〓〓");
    EXPECT_EQ(lost, 3);
    EXPECT_EQ(fromCodePage932("a\x83"), "a\uFFFD"); // a lone lead byte
}

TEST(KanaCodes, ReadingsComeBackInHiragana) {
    const struct {
        const char *reading, *text;
    } cases[] = {{"カなー", "かなー"}, {"ｶﾞﾊﾟﾜ", "がぱわ"}, {"ヴ", "ぶ"}, {"ヵ", "か"}};
    for (const auto& [reading, text] : cases) {
        std::string codes, back;
        ASSERT_TRUE(encodeKana(toCodePage932(reading), codes)) << reading;
        for (const char code : codes)
            back += kanaText(uint8_t(code));
        EXPECT_EQ(fromCodePage932(back), text);
    }
    std::string codes;
    for (const char* reading : {"漢", "a", "ｱﾞ"})
        EXPECT_FALSE(encodeKana(toCodePage932(reading), codes)) << reading;
}
