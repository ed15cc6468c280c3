#include "speech/synth/phonemetext.h"
#include "speech/synth/result.h"
#include "speech/synth/symbol_check.h"
#include "speech/synth/symbolstring.h"

#include <gtest/gtest.h>

using namespace synth;

namespace {

std::vector<BreathGroup> read(std::string_view text) {
    std::vector<BreathGroup> groups;
    EXPECT_EQ(readPhonemeText(text, groups), Ok) << text;
    return groups;
}

} // namespace

TEST(PhonemeText, IsCutIntoGroupsPhrasesAndMoras) {
    const auto groups = read("ka'7aa//<P7>xx ta'5\r\nmi ,3<S0>na?? \x82\xA0");
    ASSERT_EQ(groups.size(), 2u);
    EXPECT_EQ(groups[0].mark, ',');
    EXPECT_FLOAT_EQ(groups[0].pause, 0.3f);
    EXPECT_EQ(groups[0].previousMark, '.');
    ASSERT_EQ(groups[0].phrases.size(), 2u);
    EXPECT_EQ(groups[0].phrases[0].accent, 1);
    EXPECT_FLOAT_EQ(groups[0].phrases[0].strength, 1.25f);
    EXPECT_EQ(groups[0].phrases[0].following, 'x') << "behind the tag";
    EXPECT_EQ(groups[0].phrases[1].moras.size(), 3u);
    EXPECT_FLOAT_EQ(groups[0].phrases[1].tags.pitch, 1.4f);

    const AccentPhrase& last = groups[1].phrases[0];
    EXPECT_EQ(groups[1].previousMark, ',');
    EXPECT_FLOAT_EQ(groups[1].pause, 1.0f);
    EXPECT_FLOAT_EQ(last.tags.pitch, 1.4f) << "in force until changed";
    EXPECT_FLOAT_EQ(last.tags.duration, 1.34f);
}

TEST(PhonemeText, TreatsAnAccentOnTheLastMoraAsNone) {
    EXPECT_EQ(read("kata'5..")[0].phrases[0].accent, 0);
    EXPECT_EQ(read("ka'5ta'5na..")[0].phrases[0].accent, 2) << "the later mark counts";
}

TEST(PhonemeText, LeavesOutInlineTags) {
    EXPECT_EQ(read("\\vol=50\\kata\\emp\\..")[0].phrases[0].moras.size(), 2u);
}

TEST(PhonemeText, SaysWhatIsWrong) {
    std::string longest;
    for (int i = 0; i < 48; ++i)
        longest += "ka";
    const std::pair<std::string, int16_t> cases[] = {
        {"ka..", Ok},
        {"", Ok},
        {"ka//..", Ok},
        {longest + "..", Ok},
        {"ka", SyntaxError},
        {"kat..", SyntaxError},
        {"kata.", SyntaxError},
        {"ka<S3>ta..", SyntaxError},
        {"ka////ta..", SyntaxError},
        {"<S3ka..", TagNotClosed},
        {longest + "ka..", PhraseTooLong},
    };
    for (const auto& [text, result] : cases) {
        std::vector<BreathGroup> groups;
        EXPECT_EQ(readPhonemeText(text, groups), result) << text;
    }
}

TEST(SymbolString, IsCutIntoBlocks) {
    SymbolReader reader("ka..\r\n$PROSODY MIX\r\n[LABEL]\r\n0 ka\r\n$END\r\n"
                        "$RELOAD\r\nC:\\voices\\a.phd7\r\n$END\r\nta..$PROSODY\n$END");
    using enum SymbolBlock::Kind;
    const std::pair<SymbolBlock::Kind, std::string_view> expected[] = {
        {Phonemes, "ka..\r\n"},
        {MixedProsody, "[LABEL]\r\n0 ka\r\n"},
        {Reload, "C:\\voices\\a.phd7"},
        {Phonemes, "ta.."},
        {Prosody, ""},
    };
    for (const auto& [kind, body] : expected) {
        SymbolBlock block;
        ASSERT_EQ(reader.next(block), Ok);
        EXPECT_EQ(block.kind, kind);
        EXPECT_EQ(block.body, body);
    }
    EXPECT_TRUE(reader.atEnd());
}

TEST(SymbolString, SeesMixInTheFirstLineOnly) {
    const std::string text = "$PROSODY" + std::string(1100, ' ') + "MIX\n[LABEL]\n$END";
    SymbolReader reader(text);
    SymbolBlock block;
    ASSERT_EQ(reader.next(block), Ok);
    EXPECT_EQ(block.kind, SymbolBlock::Kind::Prosody);
}

TEST(SymbolCheck, TellsWhatTheSynthesizerWouldRefuse) {
    const SymbolFault fine = checkSymbolString("koxxni'5ciwa,3qqta..\r\n");
    EXPECT_FALSE(fine);
    EXPECT_EQ(fine.unknown, "qq ");
    EXPECT_EQ(checkSymbolString("ka..$PROSODY\n[LABEL]\n0 ka").code, SyntaxError);
    EXPECT_EQ(checkSymbolString("$PROSODY\n[LABEL]\nka\n$END").code, BadProsodyText);
    EXPECT_EQ(checkSymbolString("ka..$5..").unknown, "$5 ") << "a stray sign";
    const SymbolFault open = checkSymbolString("ka..\r\n$RELOAD\na\n$END\nta,,na");
    EXPECT_EQ(open.code, SyntaxError);
    EXPECT_EQ(open.where, "ta,,na");
}
