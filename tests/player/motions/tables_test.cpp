#include "base/folders.h"
#include "platform/files/paths.h"
#include "platform/files/safe_file.h"
#include "platform/text/unicode.h"
#include "player/motions/keyword_table.h"
#include "player/motions/motion_table.h"
#include "player/paths/paths.h"

#include <gmock/gmock.h>

#include <filesystem>

namespace fs = std::filesystem;

namespace {

class Tables : public testing::Test {
protected:
    Tables() {
        setenv("LC_ALL", "ja_JP.UTF-8", 1); // a process has one language for life
        fs::remove_all(own);
        fs::create_directories(own);
    }
    /// As the owner's own table of that name.
    WSTRING write(const std::string& name, const std::string& xml) {
        platform::saveFile(own + name, xml);
        return platform::toWide(own + name);
    }
    static std::string cells(int count, const std::string& element = "CONTENTS") {
        std::string text;
        for (int cell = 1; cell <= count; ++cell)
            text += "<" + element + "><ID>" + std::to_string(cell) + "</ID></" + element + ">";
        return text;
    }

    const std::string own = platform::dataFolder() + "system/";
};

TEST_F(Tables, AMotionIsFoundByItsIdAndBothFlags) {
    MOTION_TABLE table;
    ASSERT_TRUE(table.Load(write(
        "a.xml",
        R"(<MOTIONTABLE><ENTRY NAME="first"><CONTENTS><L_ID>1</L_ID><ID>aB</ID></CONTENTS><OTHER/></ENTRY>
        <ENTRY><CONTENTS><TITLE>Bow</TITLE><L_ID>0x12</L_ID><M_ID>34</M_ID><S_ID>156</S_ID><LEVEL>78</LEVEL><MW>7</MW></CONTENTS></ENTRY></MOTIONTABLE>)")));
    EXPECT_FALSE(table.Load(write("b.xml", "<MOTIONTABLE>")));
    EXPECT_EQ(table.FindMotion(0xAB, 0, 0), table.GetGroupEntry(table.FindGroup(u"first"), 0));
    EXPECT_EQ(table.GetEntryTitle(table.FindMotion(0x12345678, 1, 0)), u"Bow");
    EXPECT_EQ(table.FindMotion(0x12345678, 0, 0), -1);
    EXPECT_EQ(table.GetGroupEntry(table.FindGroup(u""), 0), 1);
    EXPECT_EQ(table.GetGroupEntry(0, 1), -1);
    EXPECT_EQ(GetMotionTable(-1).GetOrderEntry(0), -1);
}

TEST_F(Tables, AGridIsPickedByFractionsAndTakenOnlyWhenItIsWhole) {
    const auto pick = [&](const std::string& grid, float x, float y) {
        MOTION_TABLE table;
        table.Load(
            write("a.xml", "<MOTIONTABLE><DANCE_ENTRY>" + grid + "</DANCE_ENTRY></MOTIONTABLE>"));
        uint32_t id = 0;
        table.PickDance(x, y, &id, nullptr, nullptr);
        return id;
    };
    const std::string size = "<X>3</X><Y>2</Y>";
    EXPECT_EQ(pick(size + cells(6), 0.34f, 0), 2u);
    EXPECT_EQ(pick(size + cells(6), 0, 0.5f), 4u);
    EXPECT_EQ(pick(size + cells(6), 1, 1e30f), 6u);
    EXPECT_EQ(pick(size + cells(6), -0.1f, 0), 0u);
    EXPECT_EQ(pick(size + cells(5), 0, 0), 0u);
    EXPECT_EQ(pick(size + cells(5) + cells(1, "OTHER"), 0, 0), 0u);
    EXPECT_EQ(pick("<X>80000001</X><Y>2</Y>" + cells(2), 0, 0), 0u); // 2 in 32 bits
}

TEST_F(Tables, KeywordsAreMatchedInOrderAndFarEnoughApart) {
    write("motion_tts.xml", "<MOTIONTABLE><ENTRY>" + cells(3) + "</ENTRY></MOTIONTABLE>");
    LoadAllMotionTables();
    KEYWORD_TABLE keywords;
    keywords.Load(write("words.xml",
                        "<KEYWORDTABLE><ENTRY><CONTENTS><KEYWORD>sun</KEYWORD><ID>1</ID></CONTENTS>"
                        "<CONTENTS><KEYWORD>gone</KEYWORD><ID>9</ID></CONTENTS><CONTENTS><ID>2</"
                        "ID></CONTENTS></ENTRY></KEYWORDTABLE>"));
    EXPECT_EQ(keywords.GetCount(), 2); // one of them empty
    EXPECT_TRUE(keywords.AddKeyword(u"sunny", kMotionTableTts, 1, false));
    EXPECT_TRUE(keywords.AddKeyword(u"rain", kMotionTableTts, 2, false));
    EXPECT_FALSE(keywords.AddKeyword(u"rain", kMotionTableTts, 0, false));
    EXPECT_FALSE(keywords.AddKeyword(u"rain", kMotionTableTts, 3, true));
    EXPECT_FALSE(keywords.AddKeyword(u"snow", kMotionTableAction, 0, true));

    const auto matches = [&](const char16_t* text) {
        std::string found;
        for (const KEYWORD_MATCH& match : keywords.MatchKeywords(text))
            found += std::to_string(match.motionId) + "@" + std::to_string(match.position) + " ";
        return found;
    };
    EXPECT_EQ(matches(u"rain, and sun, rain and then Sun and sunny"), "3@0 3@15 1@37 ");
    EXPECT_EQ(matches(u""), "");
    keywords.AddKeyword(u"sun", kMotionTableTts, 0, true); // now behind "sunny"
    EXPECT_EQ(matches(u"sunny"), "2@0 ");
}

TEST_F(Tables, TheShippedOnesHaveAllThatIsLookedUpInBothLanguages) {
    for (const std::string folder : {"system/", "system/Japan/"}) {
        SCOPED_TRACE(folder);
        for (const auto& file : fs::directory_iterator(platform::shippedFolder() + folder)) {
            if (file.path().extension() == ".xml")
                fs::copy(file, own, fs::copy_options::overwrite_existing);
        }
        LoadAllMotionTables();
        EXPECT_GE(GetMotionTable(kMotionTablePlayer).GetOrderCount(), 60);
        const MOTION_TABLE& actions = GetMotionTable(kMotionTableAction);
        EXPECT_GE(actions.GetGroupEntryCount(actions.FindGroup(u"NORMAL_MOTION")), 25);
        EXPECT_GT(actions.GetGroupEntryCount(actions.FindGroup(u"HOLD_KOVANE")), 0);
        for (const char16_t* title :
             {u"VPR", u"VoiceRecognition", u"TouchSensor", u"HOLD", u"Capture"})
            EXPECT_NE(GetMotionTable(kMotionTableSystem).FindEntryByTitle(title), -1);
        for (const int table : {kMotionTablePlayer, kMotionTableTtsPlayer})
            EXPECT_TRUE(GetMotionTable(table).PickDance(0, 0, nullptr, nullptr, nullptr));

        KEYWORD_TABLE keywords; // drops what is not valid
        keywords.Load(PathKeywordTable());
        WSTRING file;
        file.LoadTextFile(PathKeywordTable());
        EXPECT_EQ(keywords.GetCount(), file.CountOf(u"<KEYWORD>"));
        EXPECT_GE(keywords.GetCount(), 60);
    }
}

TEST_F(Tables, TheOwnersTableGoesBeforeTheTranslatedOneAndThatBeforeTheEnglishOne) {
    write("TTS.XML", "<TTSTABLE/>");
    const auto below = [](const WSTRING& path) {
        return platform::toUtf8(path.view()).substr(platform::dataFolder().size());
    };
    EXPECT_EQ(below(PathSpeechTextTable()), "system/tts.xml");
    EXPECT_EQ(below(PathKeywordTable()), "system/Japan/keyword_init.xml");
    EXPECT_EQ(below(PathShippedTable(u"untranslated.csv")), "system/untranslated.csv");
    EXPECT_EQ(below(PathDiaryDayFolder(20050130)), "diary/20050130");
}

} // namespace
