#include "speech/tts/english.h"
#include "tests/speech/tts/chain.h"

#include <gtest/gtest.h>

using namespace tts;

TEST(English, IsSpelledOrReadByRule) {
    const struct {
        const char *surface, *pronunciation, *accents;
    } cases[] = {{"ＮＨＫ", "enueichike-", "6"},
                 {"cat", "kyaQto", "1"},
                 {"Ｂ＆Ｂ", "bi-aNdobi-", "1/2+1/5+1"},
                 {"water", "wata-", "1"},
                 {"computer", "koNpyu-ta-", "3"}};
    for (const auto& c : cases) {
        WordChain words = chainOf({{c.surface}});
        EXPECT_EQ(ReadAlphabetWord(words, 1, false, {}), 0) << c.surface;
        EXPECT_EQ(words[1].pronunciation, c.pronunciation) << c.surface;
        EXPECT_EQ(accentsOf(words[1]), c.accents) << c.surface;
    }
    WordChain words = chainOf({{"３Ｄ"}});
    EXPECT_EQ(ReadAlphabetWord(words, 1, false, {}), -1);
}

TEST(English, AccentIsThatOfTheStem) {
    EXPECT_EQ(ReadEnglishText("Printing", {}).accent, "4/6");
    EXPECT_EQ(ReadEnglishText("Printing", {"ING"}).accent, "2/6");
    EXPECT_EQ(ReadEnglishText("Sing", {"ING"}).accent, "1/3"); // no vowel would be left
}
