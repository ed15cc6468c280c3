// What fills the tree from outside: the media lister, a disc, a web server, a folder.
#include "base/folders.h"
#include "platform/core/messages.h"
#include "platform/files/paths.h"
#include "player/library/folder_scan_queue.h"
#include "player/library/tts_table.h"
#include "player/motions/motion_table.h"
#include "player/paths/paths.h"
#include "tests/player/library/library.h"
#include "tests/support/http_server.h"
#include "tests/support/programs.h"

#include <filesystem>
#include <fstream>

using namespace KOVAMEDIA2;
namespace fs = std::filesystem;

namespace {

fs::path home() {
    return platform::dataFolder();
}

bool eventually(const std::function<bool()>& done) {
    for (int i = 0; i < 10000; ++i, std::this_thread::sleep_for(std::chrono::milliseconds(5))) {
        if (done())
            return true;
    }
    return false;
}

void insertDisc() {
    constexpr int tracks = 3;
    std::ofstream sheet(home() / "songs.cue");
    sheet << "FILE \"songs.bin\" BINARY\n";
    for (int track = 1; track <= tracks; ++track)
        sheet << "TRACK 0" << track << " AUDIO\nINDEX 01 00:0" << 2 * (track - 1) << ":00\n";
    std::ofstream(home() / "songs.bin") << std::string(2352 * 75 * 2 * tracks, '\0');
    setenv("QUILLON_DISC", (home() / "songs.cue").c_str(), 1);
}

struct WithDisc {
    WithDisc() { insertDisc(); }
    ~WithDisc() { unsetenv("QUILLON_DISC"); }
};
class Start : public WithDisc, public Library {};

TEST_F(Start, BuildsArtistsAlbumsMotionsCategoriesAndTheDisc) {
    setenv("HOME", home().c_str(), 1);
    setenv("XDG_CONFIG_HOME", home().c_str(), 1);
    std::ofstream(home() / "user-dirs.dirs") << "XDG_MUSIC_DIR=\"$HOME/Music\"\n";
    fs::create_directory(home() / "Music");
    for (const auto& [title, artist] : {std::pair("one", "Ann"), {"two", "Bob"}}) {
        ASSERT_EQ(runProgram({"ffmpeg", "-v", "error", "-f", "lavfi", "-i", "sine=duration=0.1",
                              "-metadata", std::string("title=") + title, "-metadata",
                              std::string("artist=") + artist, "-metadata", "album=散歩",
                              home() / "Music" / (std::string(title) + ".mp3")})
                      .exitCode,
                  0);
    }
    LoadAllMotionTables();
    db.BuildLibrary(nullptr);
    EXPECT_EQ(drawn(SpecialFolder::Artist), "Ann(one) Bob(two)");
    EXPECT_EQ(drawn(SpecialFolder::Album), "散歩(one two)");
    EXPECT_EQ(drawn(SpecialFolder::Feeds), "Headlines Technology Sport Culture Other");
    const int motion = db.GetChild(db.GetChild(db.GetSpecialFolder(SpecialFolder::Motion), 0), 0);
    EXPECT_TRUE(db.peekItemMedia(motion)->as<MOTION_MEDIA>()->GetMotion(nullptr, nullptr, nullptr,
                                                                        nullptr));

    const int drive = db.GetCdDriveCount() - 1, disc = db.GetCdDriveFolder(drive);
    const auto takesTracks = [&] {
        return eventually(
            [&] { return db.ApplyFillResults(), db.GetFillState(disc) == FillState::Filled; });
    };
    ASSERT_TRUE(takesTracks());
    EXPECT_TRUE(db.RefreshCdDrive(drive));
    EXPECT_EQ(title(disc) + ": " + drawn(disc), "songs: Track 1 Track 2 Track 3");
    double milliseconds = 0;
    EXPECT_EQ(db.GetItemDuration(db.GetChild(disc, 1), &milliseconds), DurationState::Known);
    EXPECT_EQ(milliseconds, 2000);

    const int watch = db.NewItemWatch(db.GetChild(disc, 0));
    db.AddItem(disc, CD_MEDIA()); // as if the last disc had had one more
    db.UpdateCdDrive(drive);
    ASSERT_TRUE(takesTracks());
    EXPECT_EQ(drawn(disc), "Track 1 Track 2 Track 3");
    EXPECT_TRUE(db.IsWatchCleared(watch));
}

TEST_F(Start, TakesSoManyArtistsAndFilesAndNoNamelessGroup) {
    fs::create_directories(home() / "work/mediaplayer");
    std::ofstream file(home() / "work/mediaplayer/mediaplayer.xml");
    file << "<MediaPlayer><Artist>";
    for (int artist = 0; artist < 600; ++artist) {
        file << "<MediaList MediaListName='" << (artist == 1 ? "" : "name") << "'>";
        for (int track = 0; track < (artist == 0 ? 450 : 1); ++track)
            file << "<Media FileName='track' FilePath='/a.mp3'/>";
        file << "</MediaList>";
    }
    file << "</Artist></MediaPlayer>" << std::flush;
    db.FillMediaPlayerFolders(nullptr, MEDIALISTER1::HelperRun::None);
    const int artists = db.GetSpecialFolder(SpecialFolder::Artist);
    EXPECT_EQ(db.GetChildCount(artists), 499);
    EXPECT_EQ(db.GetChildCount(db.GetChild(artists, 0)), 300);
}

class Radio : public Library {
protected:
    int addFolder(const std::string& path) {
        RADIO_FOLDER folder;
        folder.SetInfo(platform::toWide(server.address(path)).c_str(), nullptr, nullptr, nullptr);
        const int added = db.AddItem(top, folder);
        db.GetChildCount(added, nullptr, true);
        return added;
    }
    bool fillsUntil(const std::function<bool()>& done) {
        return eventually([&] { return db.ApplyFillResults(), done(); });
    }

    std::atomic<int> silences = 0;
    HttpServer server{[this](const HttpServer::Request& request) {
        if (request.path() == "/silent.asx") {
            ++silences;
            request.staySilent();
        }
        if (request.path() != "/jazz.asx")
            return HttpServer::answer("", "404 Not Found");
        return HttpServer::answer(
            "<ASX version='3.0'><ENTRY><TITLE>Swing</TITLE><REF "
            "HREF='http://a.test/1.mp3'/></ENTRY>"
            "<ENTRY><TITLE>Bop</TITLE><REF HREF='http://a.test/2.mp3'/></ENTRY></ASX>");
    }};
};

TEST_F(Radio, ACursorWaitsForTheStationsAndPassesAFolderThatFailed) {
    const int missing = addFolder("/missing.asx"), jazz = addFolder("/jazz.asx");
    const int cursor = db.NewPlayCursor(true);
    db.SetPlayCursor(cursor, top, top, top, top);
    EXPECT_FALSE(db.SettlePlayCursor(cursor, Boundary::First));
    ASSERT_TRUE(fillsUntil([&] { return db.SettlePlayCursor(cursor, Boundary::First); }));
    EXPECT_EQ(db.GetFillState(missing), FillState::Failed);
    EXPECT_EQ(drawn(jazz), "Swing Bop");
    EXPECT_EQ(title(db.GetCurrentPlayItem()), "Swing");

    WSTRING playlist;
    INT_LIST way;
    db.peekItemMedia(db.GetChild(jazz, 1))
        ->as<RADIO_MEDIA>()
        ->GetInfo(nullptr, nullptr, nullptr, nullptr, nullptr, &playlist, &way);
    EXPECT_EQ(platform::toUtf8(playlist.view()), server.address("/jazz.asx"));
    EXPECT_EQ(way, INT_LIST{1});

    db.SetItemMedia(jazz, *db.GetItemMedia(jazz));
    EXPECT_EQ(drawn(jazz), "");
    EXPECT_EQ(db.GetFillState(jazz), FillState::NotFilled);
    ASSERT_TRUE(
        fillsUntil([&] { return db.StepPlayCursor(cursor, Boundary::First, false, nullptr); }));
    EXPECT_EQ(title(db.GetCurrentPlayItem()), "Bop") << "behind the station that has come back";
}

TEST_F(Radio, ASilentServerHoldsUpNeitherTheNextFolderNorTheEnd) {
    const int silent = addFolder("/silent.asx");
    ASSERT_TRUE(fillsUntil([&] { return silences == 1; }));
    db.RemoveItem(silent);
    ASSERT_EQ(addFolder("/jazz.asx"), silent); // the id, but not the failure
    ASSERT_TRUE(fillsUntil([&] { return db.IsFillIdle(); }));
    EXPECT_EQ(drawn(silent), "Swing Bop");

    addFolder("/silent.asx");
    addFolder("/silent.asx");
    ASSERT_TRUE(fillsUntil([&] { return silences == 2; }));
    db.StopFills();
    EXPECT_TRUE(eventually([&] { return db.IsFillIdle(); }));
}

TEST(FolderScan, ListsTheMediaFilesOfOneFolderAfterTheOther) {
    fs::create_directories(home() / "scan/folder.wav");
    for (const char* name : {"a.wav", "a.WAV", "a.txt"})
        std::ofstream(home() / "scan" / name);
    FOLDER_SCAN_QUEUE queue;
    queue.Queue(JoinPath(GetWorkBaseFolder(), u"scan"), 1);
    queue.Queue(u"/not asked twice", 1);
    queue.Queue(u"/no such folder", 2);
    for (const int expected : {1, 2}) {
        ASSERT_TRUE(eventually([&] { return queue.Poll(); }));
        FolderListing listing;
        int item = -1;
        bool failed = false;
        queue.GetResult(&listing, &item, &failed);
        EXPECT_EQ(item, expected);
        EXPECT_EQ(failed, item == 2);
        EXPECT_EQ(listing.files, STRINGLIST{u"a.wav"});
    }
    EXPECT_FALSE(queue.IsQueued(FOLDER_SCAN_QUEUE::kAnyItem));
}

TEST(SpeechTexts, AreReadFromTheShippedFileAndKeptWhenAnotherIsMissing) {
    TTS_TABLE table;
    ASSERT_TRUE(table.Load(PathSpeechTextTable()));
    EXPECT_FALSE(table.Load(u"/missing.xml"));
    EXPECT_EQ(table.GetCount(), 10);
    EXPECT_EQ(table.GetEntry(1).title, u"Hello");
    EXPECT_EQ(table.GetEntry(1).text.Find(u"Hello!"), 0);
}

} // namespace
