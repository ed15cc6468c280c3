#include "speech/compilers/dictionarywriter.h"
#include "speech/compilers/tables.h"
#include "speech/compilers/variants.h"
#include "speech/compilers/wordlist.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cstdlib>
#include <filesystem>

using namespace speech;

namespace {

/// A folder with the smallest tables that hold together.
class Tables : public testing::Test {
protected:
    void SetUp() override {
        folder = std::string(std::getenv("QUILLON_HOME")) + "/" +
                 testing::UnitTest::GetInstance()->current_test_info()->name();
        std::filesystem::create_directories(folder);
        write("dependency-classes", "受け 名 x\n係り 無 x\n");
        write("parts-of-speech", "特別品詞:文節頭 - - - - x\n特別品詞:文節末 - - - - x\n"
                                 "名詞:普通 名 無 - - x\n助詞:は - 無 - - x\n"
                                 "動詞:カ行 名 - +カ行 - x\n語尾:カ行::::: - 無 =カ行 - x\n");
        write("endings", "く 語尾:カ行\n");
        write("words", "山 やま 名詞:普通 3000 2/2\nは は 助詞:は 1000 0/1 ワ\n"
                       "書 か 動詞:カ行 3000 1/1\n㌔ きろ 名詞:普通 3000 1/2\n");
    }

    void write(const std::string& name, const std::string& rows) {
        writeFile(folder + "/" + name + ".txt", rows);
    }

    std::string failure() {
        try {
            const Grammar grammar(folder, lexicon);
            collectWords(folder, lexicon, grammar);
        } catch (const TableError& error) {
            return std::string(error.what()).substr(folder.size() + 1);
        }
        return "";
    }

    std::string folder;
    FreeLexicon lexicon;
};

} // namespace

TEST_F(Tables, BecomeFilesThatCanBeShown) {
    const Grammar grammar(folder, lexicon);
    const auto words = collectWords(folder, lexicon, grammar);
    const Costs costs(grammar, lexicon, words);
    writeAttributes(grammar, folder + "/attr.dic");
    writePartsOfSpeech(grammar, costs, folder + "/pos.dic");
    writeConnections(grammar, costs, folder + "/mtx.dic");
    writeWords(
        words, costs, [](auto, std::string&) { return false; }, folder + "/morph.dic");

    const std::string parts = dumpDictionary(folder + "/pos.dic");
    EXPECT_NE(parts.find("2 名詞:普通::::: cost "), std::string::npos) << parts;
    // Head, end, noun, particle, stem, ending: what may follow each.
    EXPECT_EQ(dumpDictionary(folder + "/mtx.dic"), "0: 2 3 4\n1:\n2: 1 3\n3: 1 3\n4: 5\n5: 1 3\n");
    const std::string shown = dumpDictionary(folder + "/morph.dic");
    EXPECT_NE(shown.find("山 やま 2 "), std::string::npos) << shown;
    EXPECT_EQ(std::ranges::count(shown, '\n'), 5);
    EXPECT_THROW(dumpDictionary(folder + "/words.txt"), TableError);
}

TEST_F(Tables, ReadingsThatDependOnTheNeighbourGetRules) {
    EXPECT_EQ(readingVariant("家", "け").value, 3);
    EXPECT_EQ(readingVariant("中", "ジュウ").place, 7);
    EXPECT_EQ(readingVariant("中", "なか").place, -1);
    const Grammar grammar(folder, lexicon);
    write("connections", "前 山 * 家 け 20 200\n前 * 名詞:普通 人 ひと 20 200\n");
    EXPECT_THROW(writeConnectionRules(folder + "/connections.txt", grammar, folder + "/c.dic"),
                 TableError);
    write("connections", "前 山 * 家 け 20 200\n");
    writeConnectionRules(folder + "/connections.txt", grammar, folder + "/c.dic");
    EXPECT_EQ(std::filesystem::file_size(folder + "/c.dic"), 1024u + 16 + 12 + 3 + 2);
}

TEST_F(Tables, FaultsAreReportedWithTheirPlace) {
    write("words", "# comment\n山 やま 名詞:川 3000 2/2\n");
    EXPECT_EQ(failure(), "words.txt:2: no part of speech 名詞:川");
    write("words", "山 やま 名詞:普通 x 2/2\n");
    EXPECT_EQ(failure(), "words.txt:1: the cost is a number");
    write("words", "山 やま\n");
    EXPECT_EQ(failure(), "words.txt:1: 5 fields expected");
    write("parts-of-speech", "名詞 名 無 - - x\n名詞::: 名 無 - - x\n");
    EXPECT_EQ(failure(), "parts-of-speech.txt:2: the name stands twice");
    write("parts-of-speech", "名詞 動 無 - - x\n");
    EXPECT_EQ(failure(), "parts-of-speech.txt:1: no dependency class 動");
}

TEST(PartOfSpeechCodes, NeverChangeOnceReleased) {
    // Users' dictionaries store the codes. New parts of speech go to the end of both lists.
    const Grammar grammar(SPEECH_TABLES, FreeLexicon());
    const std::vector<TableRow> released = readTable(SPEECH_TABLES "/released-codes.txt", 1);
    ASSERT_GT(released.size(), 700u);
    ASSERT_LE(released.size(), grammar.parts().size());
    for (size_t code = 0; code < released.size(); ++code)
        EXPECT_EQ(grammar.parts()[code].name, released[code].fields[0]) << "code " << code;
}
