#include "platform/text/codepage.h"
#include "platform/text/unicode.h"

#include <gtest/gtest.h>

using namespace platform;

TEST(Unicode, BothWaysAndBrokenInput) {
    const std::u16string text = u"aé日本語😀";
    EXPECT_EQ(toWide(toUtf8(text)), text);

    const struct {
        std::string_view bytes;
        std::u16string_view text;
    } broken[] = {
        {"a\xFFz", u"a\uFFFDz"},                 // no first byte
        {"\xE6\x97", u"\uFFFD"},                 // ends early
        {"\xE6\x97z", u"\uFFFDz"},               // goes on with something else
        {"\xC0\xAF", u"\uFFFD\uFFFD"},           // "/" in too many bytes
        {"\xED\xA0\x80", u"\uFFFD\uFFFD\uFFFD"}, // half a pair
    };
    for (const auto& c : broken) {
        EXPECT_EQ(toWide(c.bytes), c.text);
        EXPECT_FALSE(isValidUtf8(c.bytes));
    }
    const char16_t half[] = {u'a', 0xD800, u'b', 0};
    EXPECT_EQ(toUtf8(half), "a\uFFFDb");
}

TEST(Unicode, FixedFieldsEndWithAWholeCharacter) {
    char field[6] = {1, 2, 3, 4, 5, 6};
    copyToField(field, "日本");
    EXPECT_EQ(std::string(field, 6), std::string("日\0\0\0", 6));
    copyToField(field, "abcdef");
    EXPECT_STREQ(field, "abcde");
}

TEST(CodePage, JapaneseBothWays) {
    const struct {
        std::string_view bytes;
        std::u16string_view text;
    } both[] = {
        {"\x83\x5C\x94\x5C", u"ソ能"}, // second byte is a backslash
        {"\xB1\xDD", u"ｱﾝ"},
        {"\x81\x60\x81\x7C\x81\x61\x81\xCA", u"～－∥￢"},
        {"\x87\x40\x81\xE0", u"①≒"},
        {"\xEE\xE0\xED\x95", u"髙﨑"},
        {"\xF0\x40\xF9\xFC", u"\uE000\uE757"},
    };
    for (const auto& c : both) {
        EXPECT_EQ(fromCodePage(CodePage::Japanese, c.bytes), c.text);
        EXPECT_EQ(toCodePage(CodePage::Japanese, c.text), c.bytes);
    }
    EXPECT_EQ(fromCodePage(CodePage::Japanese, "\xFB\xFC"), u"髙") << "other code of the same";
    EXPECT_EQ(toCodePage(CodePage::Japanese, u"〜−‖¬"), "\x81\x60\x81\x7C\x81\x61\x81\xCA");
    EXPECT_EQ(toCodePage(CodePage::Japanese, u"a😀é"), "a??");
}

TEST(CodePage, EveryCodeComesBackAsTheSameCharacter) {
    int characters = 0;
    for (int code = 0x8140; code <= 0xFCFC; ++code) {
        const std::string bytes = {char(code >> 8), char(code)};
        const std::u16string text = fromCodePage(CodePage::Japanese, bytes);
        if (!isLeadByte(uint8_t(code >> 8)) || text.size() != 1 || text[0] == 0xFFFD)
            continue;
        ++characters;
        const std::string back = toCodePage(CodePage::Japanese, text);
        EXPECT_EQ(fromCodePage(CodePage::Japanese, back), text) << std::hex << code;
        EXPECT_LT(uint8_t(back[0]), 0xFA);
    }
    EXPECT_EQ(characters, 7724 + 1880);
}

TEST(CodePage, BrokenJapaneseLosesOneCharacter) {
    EXPECT_EQ(fromCodePage(CodePage::Japanese, "\x82"), u"\uFFFD");
    EXPECT_EQ(fromCodePage(CodePage::Japanese, "\x82\nab"), u"\uFFFD\nab");
}

TEST(CodePage, Western) {
    EXPECT_EQ(fromCodePage(CodePage::Western, "\x80\xE9\x93"), u"€é“");
    EXPECT_EQ(toCodePage(CodePage::Western, u"€é“日"), "\x80\xE9\x93?");
}

TEST(CodePage, LengthCountsTheOldBytes) {
    EXPECT_EQ(codePageLength(u"aｱ日é😀"), 1u + 1 + 2 + 2 + 2);
}

TEST(CodePage, TextFromOutsideIsRecognised) {
    for (const std::string_view bytes :
         {std::string_view("\xEF\xBB\xBF日"), std::string_view("日"), std::string_view("\x93\xFA"),
          std::string_view("\xFF\xFE\xE5\x65"), std::string_view("\xFE\xFF\x65\xE5")})
        EXPECT_EQ(fromOutside(bytes), u"日");
}

TEST(Unicode, HalfWidthKatakanaBecomeFullWidth) {
    EXPECT_EQ(widenKatakana(u"｢ｶﾞｯﾂﾞﾎﾟｰｽﾞ｣ｳﾞｧｦﾝ｡"), u"「ガッヅポーズ」ヴァヲン。");
    EXPECT_EQ(widenKatakana(u"ﾞaｱﾞｶﾟハﾟ日"), u"゛aア゛カ゜パ日");
}
