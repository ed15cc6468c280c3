#include "speech/synth/symbol_check.h"
#include "speech/tts/compilers/rulefile.h"
#include "speech/tts/symbols.h"
#include "tests/speech/tts/chain.h"

#include <gtest/gtest.h>

#include <cstdlib>
#include <cstring>
#include <filesystem>
#include <fstream>
#include <sstream>

using namespace tts;

namespace {

/// In the folder that this run of the tests has for itself.
std::string path(const char* name) {
    return std::string(std::getenv("QUILLON_HOME")) + "/" + name;
}

std::string utf8(const char8_t* text) {
    return reinterpret_cast<const char*>(text);
}

/// Compiles rules and reads the file back.
RuleFile rulesOf(const char8_t* source, accentrules::Kind kind = accentrules::Kind::WordRules) {
    std::istringstream in(utf8(source));
    const std::string file = path("tts_phrase_test.dic");
    std::ofstream(file, std::ios::binary)
        << accentrules::compileRules(accentrules::readRuleSource(in), kind);
    RuleFile rules;
    EXPECT_EQ(rules.ReadRuleFile(file), 0);
    std::filesystem::remove(file);
    return rules;
}

std::string phrasesAfter(const char8_t* source, WordChain words) {
    PhraseBuilder(words, rulesOf(source), {}).build({});
    std::string text;
    for (int i = words[0].next; words.isWord(i); i = words[i].next)
        text += (text.empty() ? "" : " ") + words[i].pronunciation + ":" + accentsOf(words[i]);
    return text;
}

int actionNamed(const char* name) {
    for (size_t i = 0; i < kActions.size(); ++i)
        if (!std::strcmp(kActions[i], name))
            return int(i);
    ADD_FAILURE() << name;
    return 0;
}

/// The symbols of words whose boundaries have these rules; the first one stands behind the start.
std::string symbolsOf(std::initializer_list<TestWord> list, std::vector<const char*> boundaries) {
    WordChain words = chainOf(list);
    for (size_t i = 0; i < boundaries.size(); ++i)
        words[int(i)].phraseRule = *boundaries[i] ? actionNamed(boundaries[i]) : 0;
    const std::string symbols = SymbolWriter(words).write();
    std::string heard = symbols;
    std::erase(heard, '|');
    EXPECT_FALSE(synth::checkSymbolString(heard)) << symbols;
    return symbols;
}

} // namespace

TEST(RuleConditions, CountMorasAndAccents) {
    EXPECT_TRUE(holdsMoras("m==M", 8));
    EXPECT_FALSE(holdsMoras("m==M", 9));
    EXPECT_TRUE(holdsMoras("m==L", 9));
    EXPECT_TRUE(holdsMoras("m>=10", 10));
    const auto holds = [](const char* condition, int accent, int moras) {
        for (size_t i = 0; i < kAccentConditions.size(); ++i)
            if (!std::strcmp(kAccentConditions[i], condition))
                return holdsAccent(int(i), accent, moras);
        return false;
    };
    EXPECT_TRUE(holds("ac==M3", 2, 4));
    EXPECT_FALSE(holds("ac==M3", 1, 4));
    EXPECT_TRUE(holds("ac!=T", 1, 1));
    EXPECT_TRUE(holds("(ac>=2)&&(ac!=mora)", 2, 4));
}

TEST(WordRules, JoinWordsWithTheirAccents) {
    const TestWord economy = {"経済", "keizai", 1}, measure = {"対策", "taisaku", 0};
    EXPECT_EQ(phrasesAfter(u8"== a\n[AC普通名詞] [AC普通名詞] => AC普通名詞 融合(m1+1)\n",
                           chainOf({economy, measure})),
              "keizai|taisak#u:5");
    EXPECT_EQ(phrasesAfter(u8"== a\n[AC普通名詞] [AC普通名詞] => AC普通名詞 結合\n",
                           chainOf({economy, measure})),
              "keizai|taisaku:1/4+0");
    EXPECT_EQ(phrasesAfter(u8"== a\n[AC普通名詞] [AC普通名詞] => AC普通名詞 複合\n",
                           chainOf({economy, measure})),
              "keizai|taisak#u:5");
    // The accent moves off a mora that cannot carry it.
    EXPECT_EQ(phrasesAfter(u8"== a\n[*] [AC普通名詞] => AC普通名詞 融合(m1)\n",
                           chainOf({economy, {"", "bi"}})),
              "keizai|bi:3");
    // A class that the rule gives counts at once; with 再 the group begins again.
    EXPECT_EQ(phrasesAfter(u8"== a\n[AC名詞] [*] => AC述語 融合(0)\n[AC普通名詞] [AC普通名詞] => "
                           u8"AC名詞 融合(1) 再\n",
                           chainOf({economy, measure, {"", "a", 1, "AC副詞"}})),
              "keizai|taisaku|a:0");
    EXPECT_EQ(
        phrasesAfter(u8"== a 語順\n[AC普通名詞] [AC普通名詞 字=対*|x] => AC普通名詞 融合(0)\n",
                     chainOf({economy, economy})),
        "keizai:1 keizai:1");
}

TEST(WordRules, VoiceTheSecondNoun) {
    const auto join = [](const char* sound, const char* pattern) {
        return phrasesAfter(
            u8"== a\n[*] [AC名詞] => AC普通名詞 融合(0)\n",
            chainOf({{"", "yama"}, {"", sound, 0, "AC名詞", "(名詞;;)", {pattern}}}));
    };
    EXPECT_EQ(join("kawa", "連濁AT パターン1"), "yama|ngawa:0");
    EXPECT_EQ(join("sh#ika", "連濁AT パターン1"), "yama|jika:0");
    EXPECT_EQ(join("haku", "連濁AT パターン2"), "yama|paku:0");
    EXPECT_EQ(join("kawa", "後接AT パターン1"), "yama|kawa:0");
}

TEST(RuleFile, IsRefusedWhenDamaged) {
    std::istringstream in(utf8(u8"@n = AC普通名詞 AC五段*\n== a\n[@n 形=連用 品=(名詞;*] "
                               u8"[AC普通名詞 字=あ*] => AC名詞 融合(0)\n"));
    const std::string bytes =
        accentrules::compileRules(accentrules::readRuleSource(in), accentrules::Kind::WordRules);
    const std::string file = path("tts_damaged_test.dic");
    RuleFile rules;
    EXPECT_EQ(rules.ReadRuleFile(file + ".none"), -1);
    const auto read = [&](const std::string& content) {
        std::ofstream(file, std::ios::binary) << content;
        return rules.ReadRuleFile(file);
    };
    EXPECT_EQ(read(bytes), 0);
    EXPECT_EQ(read("2.2"), -4);
    for (size_t length = 1030; length < bytes.size(); length += 37)
        EXPECT_NE(read(bytes.substr(0, length)), 0) << length;
    // Whatever stands in a file of the right version, reading and matching stay inside it.
    std::srand(1);
    WordChain words = chainOf({{"あ", "a"}, {"い", "i"}});
    for (int i = 0; i < 100; ++i) {
        std::string wild = bytes;
        for (int k = 0; k < 4; ++k)
            wild[size_t(128 + std::rand() % (int(wild.size()) - 128))] = char(std::rand());
        if (read(wild) == 0)
            PhraseBuilder(words, rules, rules).build({});
    }
    std::filesystem::remove(file);
}

TEST(RuleSource, NamesTheLineOfAnError) {
    const auto error = [](const char8_t* source) -> std::string {
        try {
            std::istringstream in(utf8(source));
            accentrules::compileRules(accentrules::readRuleSource(in),
                                      accentrules::Kind::WordRules);
        } catch (const accentrules::SourceError& e) {
            return e.what();
        }
        return "";
    };
    EXPECT_EQ(error(u8"== a\n[AC] => AC名詞 融合(0)\n"), utf8(u8"line 2: unknown name AC"));
    EXPECT_EQ(error(u8"== a\n\n[*] [*] AC名詞 融合(0)\n"), "line 3: no => in the rule");
}

TEST(MoraSymbols, LengthenAndWhisper) {
    EXPECT_EQ(ToMoraSymbols("ka-", 0), "kaaa");
    EXPECT_EQ(ToMoraSymbols("ka|-ta", 0), "ka|aata");
    EXPECT_EQ(ToMoraSymbols("-", 'o'), "oo");
    EXPECT_EQ(ToMoraSymbols("sh#ika", 0), "SIka");
    EXPECT_EQ(ToMoraSymbols("k#eta", 0), "keta"); // no voice whispers an e
    EXPECT_EQ(ToMoraSymbols("ka%ki", 0), "kaki");
}

TEST(Symbols, OfSentences) {
    const TestWord flat = {"水", "mizu", 0}, first = {"海", "umi", 1}, last = {"花", "hana", 2};
    const TestWord comma = {"、", "", 0, "AC読点", "(文記号;;)"},
                   question = {"？", "", 0, "AC句点", "(文記号;;)"},
                   shout = {"！", "", 0, "AC句点", "(文記号;;)"};
    EXPECT_EQ(symbolsOf({first}, {}), "uu'5mi..");
    EXPECT_EQ(symbolsOf({first, flat}, {"", "フレーズ[-2,0]"}), "uu'5mi|//mizu'4..");
    EXPECT_EQ(symbolsOf({flat, first}, {"フレーズ[0,0]", "フレーズ[+1,4]"}), "mizu'5|,4uu'5mi..");
    EXPECT_EQ(symbolsOf({first, comma, first}, {"", "フレーズ[0,12]", "フレーズ[0,0]"}),
              "uu'5mi|,,|uu'6mi..");
    EXPECT_EQ(symbolsOf({first, shout}, {}), "uu'9mi|!!");
    EXPECT_EQ(symbolsOf({first, question}, {"", "フレーズ[+1,4]"}), "uu'5miii|??");
}

TEST(Symbols, JoinPhrasesWhoseLevelHasNoStep) {
    // Two accents that meet at a boundary become one.
    EXPECT_EQ(symbolsOf({{"", "hana", 2}, {"", "umi", 1}}, {"フレーズ[+4,0]", "フレーズ[-0,0]"}),
              "hana|uu'7mi..");
    // A flat word belongs to the phrase before it.
    EXPECT_EQ(symbolsOf({{"", "umi", 1}, {"", "mizu", 0}}, {"", "フレーズ[-0,0]"}),
              "uu'5mi|mizu..");
}

TEST(Symbols, NeverHoldAPhraseThatTheSynthesizerRefuses) {
    std::string endless;
    for (int i = 0; i < 200; ++i)
        endless += "ka";
    const std::string symbols = symbolsOf({{"", endless.c_str(), 120}}, {});
    EXPECT_EQ(symbols.size(), 200 * 2 + 2 + 4 * 2 + 2);
}
