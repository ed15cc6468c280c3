// What becomes of a text on its way to the engine, and of its symbols on their way to the voice.

#include "speech/front/enginefolder.h"
#include "speech/front/japanese.h"
#include "speech/front/lumextts.h"
#include "speech/front/nativevoices.h"
#include "speech/front/spokentext.h"

#include <gtest/gtest.h>

using namespace speech;

namespace {

struct Change {
    const char* written;
    const char* becomes;
};

} // namespace

TEST(Characters, BecomeTheirNearestForm) {
    const Change changes[] = {
        {"𠮟る 剝ぐ 頰 補塡 𠮷田 麵 戶", "叱る 剥ぐ 頬 補填 吉田 麺 戸"},
        {"café Dvořák Straße", "cafe Dvorak Strasse"},
        {"5€ ¥5 2㎥ ½", "5ユーロ ￥5 2立方メートル ２分の１"},
        {"か\u3099っこう ハ\u309Aン cafe\u0301", "がっこう パン cafe"},
        {"葛\U000E0100飾 辻\uFE00堂 子\u200B犬", "葛飾 辻堂 子犬"},
        {"\uFA30 ﬁ ㉑", "侮 fi 21"},
        {"髙﨑①ｶﾞ…é", "髙﨑①ｶﾞ…e"}, // what the code page has stays
    };
    for (const auto& [written, becomes] : changes) {
        EXPECT_EQ(fromJapanese(toJapanese(written)), becomes);
        EXPECT_FALSE(losesCharacters(written)) << written;
    }
    EXPECT_EQ(toJapanese("a🎉b한c"), "a b c");
    EXPECT_TRUE(losesCharacters("a🎉"));
}

TEST(SpokenText, IsWhatAReaderWouldSay) {
    const Change changes[] = {
        {"ごめんm(_ _)m", "ごめん、"},
        {"わーい＼(^o^)／ やった(≧▽≦)(>_<)(´・ω・`)(T_T)", "わーい、 やった、、、、"},
        {"おかしいwww 詳細はhttps://example.com/a?b=1です", "おかしい、 詳細は、です"},
        {"①2人 ⑫ ㈱山田 5㎏ 80㎡ №5", "1、2人 12、 (株)山田 5kg 80平方メートル ナンバー5"},
        {"2026-01-05 9:00AM 3pm", "2026/01/05 午前9時 午後3時"},
        {"01月05日 10:00-11:30 15時～", "1月5日 10時から11:30 15時から"},
        {"月・水・金", "月曜・水曜・金曜"},
        {"楽しい1日 1日3回 1日あたり 4月1日を", "楽しい一日 1日3回 一日あたり 4月1日を"},
        {"3-1で勝つ U-18 3F 2L 5°C", "3対1で勝つ U18 3階 2リットル 5度"},
        {"2Lの水 2Lサイズ 3LのTシャツ", "2リットルの水 2Lサイズ 3LのTシャツ"},
        {R"([速報]\1,000と\500)", "［速報］￥1,000と￥500"},
        {"は～い 金がない 金の価格 お金がない", "はーい かねがない 金の価格 お金がない"},
    };
    for (const auto& [written, becomes] : changes)
        EXPECT_EQ(fromJapanese(toSpokenJapanese(written)), becomes);

    for (const char* same :
         {"(A・B) (TV) (a_b) (1) (月) f(x) (…)", "03-1234-5678 1.05分 100:00 10:00:30",
          "年・月・日", "二〇〇五年", "行った方がいい この方法 大きい方に 来月の1日が",
          R"(\koe=4歩=しほ\\song\\C4,4\ら\\song\)", R"(\spd=50\500 a\\500)"})
        EXPECT_EQ(fromJapanese(toSpokenJapanese(same)), same);
}

class Voices : public testing::Test {
protected:
    void SetUp() override { ASSERT_EQ(voices.start({}), kTtsOk); }

    NativeVoices voices;
};

TEST_F(Voices, KeepThePauseOfACommaBeforeANoun) {
    for (const char* text : {"その後、店に行く", "午後、人に会う", "昨日、本を買った"})
        EXPECT_NE(symbolsOf(text).find(','), std::string::npos) << text;
}

TEST_F(Voices, GiveTheKanaOfEveryLine) {
    EXPECT_EQ(readingOf("雨。\r\n\r\n雪。\n"), "あめ。\nゆき。");
}

/// Whether it is made for the computer's speaker, for a file or by the synthesizer in one piece.
TEST_F(Voices, GiveATextOneLength) {
    const OutputFormat& format = kFormats[kTts22050x16];
    CVtrKP synthesizer;
    ASSERT_EQ(synthesizer.InitDataSS(EngineFolder().voices().at(0).c_str()), 0);
    std::string longText;
    for (int i = 0; i < 30; ++i)
        longText += "今日は、朝から雨です。";
    for (const std::string& text :
         {std::string("「はい。そうです。」と言った。本当？すごい！ええ。"), std::string("はい"),
          longText, std::string(R"(歌う。\song\\C4,4\ら\\song\どう？いいね。)")}) {
        long whole = 0;
        ASSERT_EQ(synthesizer.Synthe(symbolsOf(text).c_str(), nullptr, &whole), 0);
        std::string file, played;
        EXPECT_EQ(voices.speak(0, {}, text, format, file), kTtsOk);
        EXPECT_EQ(file.size(), whole * sizeof(int16_t)) << text;

        int result;
        for (const SoundSource source = voices.sentences(0, {}, text, format, result);
             source(played);) {
        }
        EXPECT_EQ(result, kTtsOk);
        EXPECT_EQ(played.size(), file.size()) << text;
    }
}
