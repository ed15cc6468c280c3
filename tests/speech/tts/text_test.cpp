#include "speech/tts/accent_class.h"
#include "speech/tts/vocabulary.h"
#include "tests/speech/tts/chain.h"

#include <gtest/gtest.h>

using namespace tts;

TEST(Patterns, MatchWholeCharacters) {
    const struct {
        const char *text, *pattern;
        bool match;
    } cases[] = {{"AC普通名詞", "*名詞*", true},  {"AC普通名詞", "*名詞", true},
                 {"AC五段語幹", "*名詞", false},  {"AC普通名詞", "AC普通名詞", true},
                 {"AC普通", "AC普通名詞", false}, {"千円", "*?円", true},
                 {"円", "*?円", false},           {"ワン", "ワン*", true},
                 {"表示", "*|*", false},          {"AC文節格助が", "AC*格助*", true}};
    for (const auto& c : cases)
        EXPECT_EQ(matches(c.text, c.pattern), c.match) << c.text << " " << c.pattern;
}

TEST(AccentClass, ComesFromThePartOfSpeech) {
    const struct {
        const char *name, *accentClass;
    } cases[] = {{"名詞:一般名詞:普通名詞::::", "AC普通名詞"},
                 {"名詞:一般名詞:数::::", "ACデフォルト"},
                 {"名詞:サ変形動化名詞:普通名詞:英単語:::", "AC英単語"},
                 {"助詞:格助詞::格助詞が:::", "AC格助詞が"},
                 {"助詞:格助詞", "AC"},
                 {"助動詞:特別活用助動詞::助動詞ます:終止::", "AC助動詞ます"},
                 {"文記号:記号:句点::::", "AC句点"},
                 {"補助用言:五段補動語幹::補動融合:::", "AC五段融合補動語幹"},
                 {"補助用言:五段補動語幹::補動融合::クレル:", "AC一段補動語幹"},
                 {"", "ACサ変化名詞"}};
    for (const auto& c : cases)
        EXPECT_EQ(MapPosToAccentClass(c.name), c.accentClass) << c.name;
}

TEST(LoanwordAccent, LeavesMorasThatCannotCarryIt) {
    EXPECT_EQ(LoanwordAccent("テレビ", "テレビ", false), "1/3");
    EXPECT_EQ(LoanwordAccent("センター", "センター", false), "1/4");
    EXPECT_EQ(LoanwordAccent("ストライク", "ストライク", false), "3/5");
    EXPECT_EQ(LoanwordAccent("ワシントン", "ワシントン", false), "2/5");
}

TEST(Vocabulary, KeepsTheNumbersOfTheRuleFiles) {
    EXPECT_EQ(ClassNumberOf("ACアルファベット"), 0);
    EXPECT_EQ(ClassNumberOf("AC正負"), 772);
    EXPECT_EQ(ClassNumberOf("AC五形容詞語幹"), kUnknownClass);
    EXPECT_EQ(AtPatternNumber("追加AT2 パターン3"), 97);
    EXPECT_EQ(AtPatternNumber("助数和語AT パターン0"), -1);
    EXPECT_STREQ(kAccentConditions[578 - kFirstAccentCondition], "ac==M3");
    const Action& phrase = actionOf(724);
    EXPECT_EQ(phrase.kind, ActionKind::Phrase);
    EXPECT_EQ(phrase.level, "+1");
    EXPECT_EQ(phrase.pause, 1);
    EXPECT_EQ(actionOf(24).formula, "m1+a2");
}
