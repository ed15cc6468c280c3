// The small files of the dictionary folder, from their sources to what the engine does with them.

#include "speech/synth/symbol_check.h"
#include "speech/tts/compilers/smallfiles.h"
#include "speech/tts/english.h"
#include "speech/tts/templates.h"
#include "speech/tts/velt_tts.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>
#include <sstream>

using namespace tts;

namespace {

std::string folder() {
    return std::string(std::getenv("QUILLON_HOME")) + "/";
}

void write(const std::string& name, const std::string& bytes) {
    std::ofstream(folder() + name, std::ios::binary) << bytes;
}

std::string phrasesFile(const char8_t* source) {
    std::istringstream in(reinterpret_cast<const char*>(source));
    return accentrules::compilePhrases(in);
}

constexpr char8_t kPhrases[] = u8R"(
= おはよう 0 8 100 90 110
[LABEL]
0 .o
2000 oo
[PITCH]
0 60
[VOLUME]
0 100
= おはよう 2 8 120 90 110
[LABEL]
0 .o
[PITCH]
[VOLUME]
= ＯＫ 0 8 100 100 100
[LABEL]
)";

} // namespace

TEST(RecordedPhrases, AreTakenWhereTheyStandFree) {
    write("natural.dic", phrasesFile(kPhrases));
    ProsodyTemplates templates;
    ASSERT_TRUE(templates.load(folder() + "natural.dic"));
    std::string out;
    const auto find = [&](const char* text, int emotion = 0, int strength = 8) {
        const Markup found = templates.convert(text, emotion, strength, out);
        EXPECT_EQ(found.result, found.end - found.start);
        return std::pair(found.start, found.end);
    };
    using Span = std::pair<int, int>;
    EXPECT_EQ(find("おはよう。"), Span(0, 8));
    EXPECT_EQ(out,
              "$PROSODY\r\n[PITCH_BASE] 100\r\n[SPEED_BASE] 90\r\n[VOLUME_BASE] 110\r\n"
              "[LABEL]\r\n0  .o\r\n2000  oo\r\n[PITCH]\r\n0  60\r\n[VOLUME]\r\n0  100\r\n$END\r\n");
    EXPECT_FALSE(synth::checkSymbolString(out));
    EXPECT_EQ(find("ab おはよう"), Span(3, 11));
    EXPECT_EQ(find("OK!"), Span(0, 2));
    EXPECT_EQ(find("おはようございます"), Span(0, 0));
    EXPECT_EQ(find("いおはよう"), Span(0, 0));
    EXPECT_EQ(find("はい\nおはよう"), Span(0, 0));

    find("おはよう", 2);
    EXPECT_NE(out.find("[PITCH_BASE] 120"), out.npos);
    find("おはよう", 5, 5);
    EXPECT_NE(out.find("[USE_EMO_ATTRIBUTES]"), out.npos);
}

TEST(RecordedPhrases, AreRefusedWhenDamaged) {
    const std::string bytes = phrasesFile(kPhrases);
    ProsodyTemplates templates;
    EXPECT_FALSE(templates.load(folder() + "none.dic"));
    for (size_t length = 0; length < bytes.size(); length += 7) {
        write("cut.dic", bytes.substr(0, length));
        EXPECT_FALSE(templates.load(folder() + "cut.dic")) << length;
    }
}

TEST(Affixes, ComeFromTheDictionaryFolder) {
    std::istringstream source("# endings\nING\nED\n");
    write("suffix.dic", accentrules::compileAffixes(source));
    EXPECT_EQ(loadSuffixes(folder()), (Suffixes{"ING", "ED"}));
    EXPECT_EQ(loadSuffixes(folder() + "none/"), Suffixes());
}

TEST(EngineStart, NamesWhatIsMissing) {
    namespace fs = std::filesystem;
    const fs::path dictionaries = DICTIONARIES, own = folder() + "dic";
    fs::create_directory(own);
    for (const auto& file : fs::directory_iterator(dictionaries))
        fs::create_symlink(file, own / file.path().filename());
    const auto startWithout = [&](const char* name) {
        fs::remove(own / name);
        const int result = tts_init_low((own / "").c_str());
        tts_close_low();
        fs::create_symlink(dictionaries / name, own / name);
        return result;
    };
    EXPECT_EQ(startWithout("frule.dic"), -1);
    EXPECT_EQ(startWithout("veltkjx.def"), -2);
    EXPECT_EQ(startWithout("morph.dic"), -3);
    EXPECT_EQ(startWithout("usr.dic"), -5);
    EXPECT_EQ(startWithout("connect.dic"), -5);
    EXPECT_EQ(startWithout("expand.dic"), 0);
    EXPECT_EQ(startWithout("natural.dic"), -1);
    EXPECT_EQ(tts_init_low(own.c_str()), -1); // the separator at the end is missing
    tts_close_low();
}
