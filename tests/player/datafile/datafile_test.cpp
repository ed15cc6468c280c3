#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "platform/files/safe_file.h"
#include "player/paths/paths.h"
#include "tests/player/datafile/program_run.h"
#include "tests/player/datafile/saved_fields.h"

#include <gmock/gmock.h>

#include <csignal>
#include <sys/resource.h>

using namespace KOVAMEDIA2;
using testing::HasSubstr;
namespace fs = std::filesystem;

namespace {

constexpr uint64_t kStart = 127'700'000'000'000'000;

template <class Kind>
Kind titled(const char16_t* title) {
    Kind media;
    media.SetTitle(title);
    return media;
}

void addItems(ProgramRun& run) {
    auto& db = *run.db;
    const int library = run.folder(SpecialFolder::MyLibrary);
    for (int i = 0; i < 40; ++i) // they go again, so that the ids of the others change
        db.AddItem(run.folder(SpecialFolder::Album), FILE_FOLDER());

    auto song = titled<FILE_MEDIA>(u"散歩");
    song.SetPath(u"/music/散歩.mp3");
    const int music = db.AddItem(library, titled<FILE_FOLDER>(u"Music"));
    const int songId = db.AddItem(db.AddItem(music, titled<SYSTEM_FOLDER>(u"Inner")), song);

    auto radio = titled<RADIO_FOLDER>(u"Jazz");
    radio.SetInfo(u"http://radio.test/a.asx", u"author", u"rights", u"about");
    db.InsertItem(run.folder(SpecialFolder::Radio), 0, radio);

    auto text = titled<TTS_MEDIA>(u"Greeting");
    text.SetInfo(u"Hello", u"some voice");
    const int textId = db.AddItem(run.folder(SpecialFolder::Tts), text);

    auto station = titled<RADIO_MEDIA>(u"Station");
    station.SetInfo(u"mms://radio.test/1", u"author", u"rights", u"about", u"more", nullptr,
                    nullptr);
    auto track = titled<CD_MEDIA>(u"Track 4");
    track.SetTrack(1, 3);
    track.SetDuration(DurationState::Known, 1500.5);
    const int list =
        db.AddItem(run.folder(SpecialFolder::Playlist), titled<PLAYLIST_FOLDER>(u"Evening"));
    db.AddItem(list, station);
    db.AddItem(list, track);
    db.CopyItemTree(list, -1, db.GetChild(db.GetChild(run.folder(SpecialFolder::Motion), 0), 0));

    auto news = titled<RSS_MEDIA>(u"News");
    news.SetFeed({u"http://news.test/rss",
                  u"http://news.test/",
                  {1, 0, 1, 0, 1},
                  true,
                  20,
                  false,
                  7,
                  u"reader"});
    news.SetReadDate(12345);
    db.InsertItem(db.GetChild(run.folder(SpecialFolder::Feeds), 2), 0, news);

    for (const int id : {songId, textId, list})
        db.AddToHistory(id);
    db.SetCardItem(3, music);
    db.SetCardItem(19, textId);
    db.DeleteChildren(run.folder(SpecialFolder::Album));
}

void addEntriesAndSettings(ProgramRun& run) {
    auto& db = *run.db;
    const int gone = db.AddTimedEntry(0, {u"Gone", 0, kStart}, false);
    db.AddTimedEntry(2, {u"Once", TimedEvent::kSpeech, kStart, 600, kStart + 5, 4}, false);
    db.AddTimedEntry(-1, {u"Daily", TimedEvent::kRecurring | TimedEvent::kEveryDay, kStart}, false);
    db.AddTimedEntry(0, {u"Weekly", TimedEvent::kRecurring, kStart, 0, 0, 0, 18}, false);
    db.DeleteTimedEntry(gone);

    KEYWORD_TABLE keywords;
    keywords.AddKeyword(u"おすわり", kMotionTableTts, 1, false);
    db.SetKeywordTable(keywords);

    PLAYER_SETTINGS settings;
    settings.webUser = u"owner";
    settings.webPassword = u"secret";
    settings.connection.SetAll(true, -1, {192, 168, 0, 10});
    settings.micMode = 3;
    settings.view3dColor2 = {1, 2, 3};
    settings.recFolder = u"/films";
    settings.blog.Set({u"tool",
                       u"https://blog.test/",
                       0,
                       u"me",
                       u"hidden",
                       kBlogAuthWsse,
                       true,
                       {{u"Days", u"7"}}});
    settings.owners[1].name = u"花子";
    settings.owners[1].value1 = 12;
    settings.owners[1].value2 = 24;
    settings.robotName = u"ポチ";
    db.SetPlayerSettings(settings);
    run.stream->SetLocalMute(true);
}

class DataFileTest : public testing::Test {
protected:
    void SetUp() override {
        for (const std::string& file : {path, damaged})
            fs::remove_all(file);
        first.emplace();
        addItems(*first);
        addEntriesAndSettings(*first);
        ASSERT_TRUE(first->file.SaveDataFile());
        sound = bytes();
    }

    std::string bytes() const { return platform::readFile(path).value_or(""); }
    /// The sound file with other numbers, as the reader in Python writes it.
    void rewrite(std::vector<std::string> changes) {
        platform::saveFile(path, sound);
        changes.insert(changes.begin(), {dataFileScript(), path});
        ASSERT_EQ(runPython(changes).exitCode, 0);
    }

    const std::string path = platform::dataFolder() + "Quillon.dat", damaged = path + ".damaged";
    std::optional<ProgramRun> first;
    std::string sound;
};

TEST_F(DataFileTest, AFirstStartHasTheShippedTablesAndAnotherProcessFindsAllThatWasAdded) {
    EXPECT_EQ(fs::status(path).permissions(), fs::perms::owner_read | fs::perms::owner_write);
    const std::string found = runProgram({platform::shippedFolder() + "second_start"}).output;
    EXPECT_EQ(found, first->everything());
    EXPECT_THAT(found, HasSubstr("card Greeting"));

    int before = -1, after = -1;
    ProgramRun second;
    first->db->GetCardItem(19, &before);
    second.db->GetCardItem(19, &after);
    EXPECT_NE(before, after);
    EXPECT_FALSE(fs::exists(damaged));

    fs::remove(path);
    ProgramRun fresh;
    EXPECT_GT(fresh.db->GetKeywordTable().GetCount(), 50);
    EXPECT_GT(fresh.db->GetFeedCount(), 0);
    EXPECT_GT(fresh.db->GetChildCount(fresh.folder(SpecialFolder::Radio)), 0);
}

TEST_F(DataFileTest, WhatAnotherLanguageHasSuppliedIsReplacedAndWhatTheOwnerChoseStays) {
    KEYWORD_TABLE english, japanese;
    english.Load(PathKeywordTable());
    japanese.Load(JoinPath(PathSystemFolder(), u"Japan/keyword_init.xml"));
    ASSERT_GT(japanese.GetCount(), 50);
    PLAYER_SETTINGS settings = first->db->GetPlayerSettings();
    settings.owners[0].name = u"オーナー";
    first->db->SetPlayerSettings(settings);
    for (const bool isChanged : {false, true}) {
        if (isChanged)
            japanese.RemoveAt(0);
        first->db->SetKeywordTable(japanese);
        ASSERT_TRUE(first->file.SaveDataFile());
        ProgramRun next;
        EXPECT_EQ(next.db->GetKeywordTable(), isChanged ? japanese : english);
        EXPECT_EQ(next.db->GetPlayerSettings().owners[0].name, u"Owner");
        EXPECT_EQ(next.db->GetPlayerSettings().owners[1].name, u"花子");
    }
}

TEST_F(DataFileTest, AnotherReaderFindsEachFieldInItsPlace) {
    const std::map<std::string, std::string> expected = {
        {"version", "8"},
        {"stream.localMute", "1"},
        {"tree.MYLIBRARY.0.0.0.file.path", "/music/散歩.mp3"},
        {"tree.RADIO.0.radioFolder.author", "author"},
        {"tree.RADIO.0.radioFolder.copyright", "rights"},
        {"tree.TTS.0.tts.engine", "some voice"},
        {"tree.PLAYLIST.0.0.radio.abstract", "about"},
        {"tree.PLAYLIST.0.1.cd.track", "3"},
        {"tree.PLAYLIST.0.1.cd.duration", "1500.5"},
        {"tree.PLAYLIST.0.2.motion.table", "0"},
        {"tree.RSS.2.0.rss.feed.speakTitle", "0"},
        {"tree.RSS.2.0.rss.feed.askEvery", "7"},
        {"tree.RSS.2.0.rss.readDate", "12345"},
        {"tree.HISTORY.0.title", "Evening"},
        {"entries.0.index", "1"},
        {"entries.0.lead", "600"},
        {"entries.1.item", "-1"},
        {"entries.2.days", "18"},
        {"keywords.0.word", "おすわり"},
        {"settings.connection.typed3", "10"},
        {"settings.micMode", "3"},
        {"settings.webPassword", "secret"},
        {"settings.remoteLimitMs", "7200000"},
        {"settings.view3dColor2", "010203"},
        {"settings.recSegmentMinutes", "5"},
        {"settings.recFolder", "/films"},
        {"settings.blog.0.0.name", "Days"},
        {"settings.owners.1.day", "24"},
        {"settings.robotName", "ポチ"},
    };
    auto fields = savedFields(path);
    for (const auto& [name, value] : expected)
        EXPECT_EQ(fields[name], value) << name;
    EXPECT_EQ(fields["cards.19.item"], fields["tree.VPR.1.id"]);
    EXPECT_EQ(fields["entries.0.item"], fields["tree.SCHEDULE.0.id"]);
}

TEST_F(DataFileTest, OlderVersionsLoad) {
    for (const int version : {13, 14, 15}) {
        rewrite({"settings.version=" + std::to_string(version), "*.tts.version=1",
                 "*.rss.version=1", "*.feed.version=1"});
        ProgramRun run;
        const PLAYER_SETTINGS& settings = run.db->GetPlayerSettings();
        EXPECT_EQ(settings.webUser, u"owner");
        EXPECT_EQ(settings.blog.Get(u"tool") != nullptr, version >= 14);
        EXPECT_EQ(settings.owners[1].name, version >= 15 ? u"花子" : u"Owner");
        EXPECT_EQ(settings.robotName, u"KOVA");

        const auto* news = run.db
                               ->peekItemMedia(run.db->GetChild(
                                   run.db->GetChild(run.folder(SpecialFolder::Feeds), 2), 0))
                               ->as<RSS_MEDIA>();
        EXPECT_EQ(news->GetFeed().engine, u"reader");
        EXPECT_EQ(news->GetFeed().siteUrl, u"");
        EXPECT_EQ(news->GetReadDate(), 0u);
    }

    rewrite({"version=7", "tree.version=2", "tree.folderCount=13"}); // from before there were feeds
    ProgramRun run;
    EXPECT_EQ(run.db->GetCardTitle(3), u"Music");
    EXPECT_EQ(run.db->GetFeedCount(), first->db->GetFeedCount() - 1); // the shipped ones
    EXPECT_FALSE(fs::exists(damaged));
}

TEST_F(DataFileTest, ASaveThatRunsOutOfRoomLeavesTheOldFileAndNothingBesideIt) {
    first->db->SetItemTitle(first->db->GetHistoryItem(0), u"Changed, and longer than before");
    std::signal(SIGXFSZ, SIG_IGN);
    rlimit usual;
    getrlimit(RLIMIT_FSIZE, &usual);
    for (rlim_t room = 0; room < sound.size(); room += 97) {
        const rlimit small = {room, usual.rlim_max};
        setrlimit(RLIMIT_FSIZE, &small);
        const bool isSaved = first->file.SaveDataFile();
        setrlimit(RLIMIT_FSIZE, &usual);
        ASSERT_FALSE(isSaved) << room;
        ASSERT_EQ(bytes(), sound) << room;
    }
    for (const auto& entry : fs::directory_iterator(platform::dataFolder()))
        EXPECT_FALSE(entry.path().filename().string().starts_with(platform::kUnfinishedFile));
    EXPECT_TRUE(first->file.SaveDataFile());
}

TEST_F(DataFileTest, OnlyAChangeThatTheFileKeepsIsWorthASave) {
    auto& db = *first->db;
    const int texts = first->folder(SpecialFolder::Tts), text = db.GetChild(texts, 0);
    const struct {
        DataChange kind;
        std::function<void()> change;
        bool isKept;
    } cases[] = {
        {kChangeItemsAdded, [&] { db.CopyItemTree(texts, -1, text); }, true},
        {kChangeItemsEdited, [&] { db.SetItemTitle(text, u"Farewell"); }, true},
        {kChangeItemsEdited, [&] { db.SetItemTitle(text, u"Farewell"); }, false},
        {kChangeCard, [&] { db.SetCardItem(0, text); }, true},
        {kChangeTimedEntries,
         [&] {
             db.AddTimedEntry(-1, {u"Vet", 0, kStart}, false);
         },
         true},
        {kChangeSettings, [&] { db.SetPlayerSettings({}); }, true},
        {kChangeItemsAdded, // enough to raise the highest id
         [&] {
             for (int i = 0; i < 100; ++i)
                 db.CopyItemTree(first->folder(SpecialFolder::CardPlay), -1, text);
         },
         false},
        {kChangeItemsRemoved, [&] { db.RemoveItem(text); }, true},
    };
    for (const auto& each : cases) {
        fs::remove(path);
        {
            const DATACTRL2::ChangeBatch batch(db, each.kind);
            each.change();
        }
        EXPECT_TRUE(first->file.SaveChanges());
        EXPECT_EQ(fs::exists(path), each.isKept) << &each - cases;
    }
}

TEST_F(DataFileTest, WhatStandsBeforeADamagedSectionLoadsAndTheFileIsKept) {
    enum Kept { kNothing, kTree, kCards, kEntries, kKeywords };
    const std::pair<const char*, Kept> cases[] = {
        {"version=9", kNothing},
        {"stream.version=5", kNothing},
        {"tree.folderCount=15", kNothing},
        {"tree.RSS.count=4", kNothing},
        {"tree.TTS.0.id=100000", kNothing},
        {"cards.3.item=0", kTree}, // an item that is not saved
        {"entries.2.index=1", kCards},
        {"entries.2.index=10000", kCards},
        {"keywords.0.version=2", kEntries},
        {"settings.owners.count=2", kKeywords},
    };
    for (const auto& [change, kept] : cases) {
        SCOPED_TRACE(change);
        fs::remove(damaged);
        rewrite({change});
        const std::string broken = bytes();
        ProgramRun run;
        const auto has = [&](SpecialFolder slot) {
            return run.db->GetChildCount(run.folder(slot)) > 0;
        };
        EXPECT_EQ(has(SpecialFolder::MyLibrary), kept >= kTree);
        EXPECT_EQ(has(SpecialFolder::Cards), kept >= kCards);
        EXPECT_EQ(run.db->GetCardTitle(3), kept >= kCards ? u"Music" : u"---");
        EXPECT_EQ(has(SpecialFolder::Schedule), kept >= kEntries);
        EXPECT_EQ(run.db->timedEntries().GetCount(), kept >= kEntries ? 3 : 0);
        EXPECT_EQ(run.db->GetKeywordTable().FindKeyword(u"おすわり") == 0, kept >= kKeywords);
        EXPECT_EQ(run.db->GetPlayerSettings(), PLAYER_SETTINGS());
        EXPECT_TRUE(run.file.SaveDataFile());
        EXPECT_EQ(platform::readFile(damaged), broken);
    }
}

TEST_F(DataFileTest, ADamagedFileThatCannotBeCopiedIsNeverReplaced) {
    const std::string cut = sound.substr(0, sound.size() - 1);
    platform::saveFile(path, cut);
    fs::create_directory(damaged);
    EXPECT_FALSE(ProgramRun().file.SaveDataFile());
    EXPECT_EQ(bytes(), cut);
}

TEST_F(DataFileTest, NoCutAndNoChangedByteDoesHarm) {
    auto& db = *first->db;
    db.DeleteChildren(first->folder(SpecialFolder::Radio)); // many of a kind make it no better
    for (const int category : {0, 1, 3, 4})
        db.DeleteChildren(db.GetChild(first->folder(SpecialFolder::Feeds), category));
    FILEWRITER writer;
    writer.OpenMemory();
    ASSERT_TRUE(db.Save(writer));
    const std::string whole(reinterpret_cast<const char*>(writer.GetMemoryData()),
                            writer.GetSize());
    const auto load = [&](const std::string& section) {
        FILEREADER reader;
        reader.OpenMemory(section);
        const bool isWhole = db.Load(reader);
        db.timedEntries().FindDue(kStart, kStart * 2, Lead::Use);
        return isWhole;
    };

    rusage before, after;
    getrusage(RUSAGE_SELF, &before);
    for (size_t at = 0; at < whole.size(); ++at) {
        ASSERT_FALSE(load(whole.substr(0, at))) << at;
        for (const char change : {'\x01', '\x7F', '\xFF'}) {
            std::string changed = whole;
            changed[at] ^= change;
            load(changed);
        }
    }
    getrusage(RUSAGE_SELF, &after);
    EXPECT_LT(after.ru_maxrss - before.ru_maxrss,
              1 << 20); // KB; a sanitizer holds freed memory back
    EXPECT_TRUE(load(whole));
}

TEST_F(DataFileTest, TheStateFileKeepsItsOldSectionWhenANewOneFails) {
    ASSERT_TRUE(SaveStateFile([](FILEWRITER& writer) { return WSTRING(u"old").Write(writer); }));
    EXPECT_FALSE(SaveStateFile([](FILEWRITER& writer) { return !WSTRING(u"new").Write(writer); }));
    WSTRING state;
    const auto read = [&](FILEREADER& reader) { return state.Read(reader); };
    EXPECT_TRUE(LoadStateFile(read));
    EXPECT_EQ(state, u"old");

    const std::string file = platform::dataFolder() + "QuillonState.dat";
    platform::saveFile(file, platform::readFile(file)->replace(0, 1, "\2"));
    EXPECT_FALSE(LoadStateFile(read));
}

} // namespace
