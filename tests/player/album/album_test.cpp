// The album on folders that are made here.
#include <gmock/gmock.h>

#include <atomic>
#include <filesystem>
#include <fstream>

#include "base/program.h"
#include "platform/core/clock.h"
#include "platform/files/files.h"
#include "platform/media/jpeg.h"
#include "platform/text/unicode.h"
#include "platform/window/dialogs.h"
#include "player/album/album_text.h"
#include "player/album/albumwnd.h"
#include "player/library/datactrl.h"

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

static std::atomic<bool> isDiskStuck = false;

/// In place of the system's. What the disk was asked for while it was stuck fails.
extern "C" int unlink(const char* path) {
    if (!isDiskStuck)
        return unlinkat(AT_FDCWD, path, 0);
    isDiskStuck.wait(true);
    return -1;
}

namespace {

namespace fs = std::filesystem;
using testing::ElementsAre;
using Album = ALBUMWND1::XS_ALBUMWND;
using Photos = PHOTOWND1::XS_PHOTOWND;
using Movies = MOVIEWND1::XS_MOVIEWND;

std::string jpeg() {
    const auto bytes = platform::encodeJpeg(std::vector<uint8_t>(412 * 318 * 3, 90), 412, 318, 80);
    return {bytes.begin(), bytes.end()};
}

void put(const fs::path& path, const std::string& content = "x") {
    fs::create_directories(path.parent_path());
    std::ofstream(path, std::ios::binary) << content;
}

std::set<std::string> filesBelow(const fs::path& folder) {
    std::set<std::string> names;
    for (const auto& entry : fs::recursive_directory_iterator(folder))
        if (!entry.is_directory() || fs::is_empty(entry))
            names.insert(fs::relative(entry, folder));
    return names;
}

class AlbumTest : public testing::Test {
protected:
    AlbumTest() {
        setenv("TZ", "JST-9", 1);
        tzset();
        platform::setClock(&clock);
        LoadKovaCommonCtrl(u"KovaCommonCtrl.dll");
        fs::remove_all(photos);
        fs::remove_all(films);
        PLAYER_SETTINGS settings;
        settings.recFolder = platform::toWide(films.string());
        database->SetPlayerSettings(settings);
        platform::dialogHooks().message = [this](HWND, auto& text, auto&, uint32_t) {
            messages.push_back(text);
            return answer;
        };
        platform::dialogHooks().file = [this](HWND, auto&) {
            return platform::toWide(saveAs.string());
        };
    }
    ~AlbumTest() override {
        platform::dialogHooks() = {};
        platform::setClock(nullptr);
    }

    void open(int pageId) {
        album.Init(nullptr, database, nullptr);
        ASSERT_TRUE(album.Create(nullptr));
        album.Show(true);
        page = GetDlgItem(album.GetHwnd(), pageId);
        ShowWindow(page, SW_SHOW);
    }
    void openNewestFilms(size_t count) {
        open(Album::kMoviesId);
        album.RefreshMovies(true);
        ASSERT_TRUE(until([&] { return rows().size() == count; }));
    }
    HWND item(int id) const { return GetDlgItem(page, id); }
    void press(int id) {
        ASSERT_TRUE(IsWindowEnabled(item(id))) << id;
        SendMessage(page, WM_COMMAND, WPARAM(MAKELPARAM(id, BN_CLICKED)), item(id));
    }
    /// The first time the owner says no.
    void deleteAtSecondAsking(int button) {
        const auto before = filesBelow(home);
        answer = IDCANCEL;
        press(button);
        EXPECT_EQ(filesBelow(home), before);
        answer = IDOK;
        press(button);
    }
    XS_LISTVIEWWND_listviewwnd1& list(int id) const {
        return dynamic_cast<XS_LISTVIEWWND_listviewwnd1&>(
            *XS_WNDBASE_wndbase2::FromHandle(item(id)));
    }
    void turnRound(int id) {
        const NMLISTVIEW click = {.hdr = {item(id), uint32_t(id), LVN_COLUMNCLICK}};
        SendMessage(page, WM_NOTIFY, WPARAM(id), LPARAM(&click));
    }
    /// Lets time pass on the clock.
    bool until(const std::function<bool()>& done) {
        for (int i = 0; i < 2000 && !platform::pumpUntil(done, 3); ++i)
            clock.advance(100);
        return done();
    }

    /// `utc` in seconds since 1970.
    void putPhoto(const char* name, time_t utc, const std::string& content = jpeg()) {
        put(photos / name, content);
        const timespec times[] = {{utc, 0}, {utc, 0}};
        utimensat(AT_FDCWD, (photos / name).c_str(), times, 0);
    }
    WSTRING shownPhoto() const { return album.GetPhotoPage().GetShownPath().GetFileName(); }

    /// Named by the hour of its start.
    fs::path putFilm(const char* day, const char* recording, int hour, const char* type = ".wmv") {
        const fs::path folder = films / day / recording;
        const std::string start = day + std::to_string(hour),
                          name = start + "0000-" + start + "0500";
        put(folder / "info.dat", std::string("\1\0\0\0\12\0\0\0\1\0", 10));
        put(folder / "thumbnails" / (name + ".jpg"), jpeg());
        put(folder / "movies" / (name + type), "film");
        return folder / "movies" / (name + type);
    }
    const std::vector<MovieRow>& rows() const { return album.GetMoviePage().GetRows(); }
    std::vector<int> hours() const {
        std::vector<int> found;
        for (const MovieRow& row : rows())
            found.push_back(int(row.file.start / 10000 % 100));
        return found;
    }

    platform::ManualClock clock;
    const fs::path home = getenv("QUILLON_HOME");
    const fs::path photos = home / "Album", films = home / "わたしの films";
    fs::path saveAs;
    std::vector<WSTRING> messages;
    int answer = IDOK; ///< to each of them
    DATACTRL2::DataCtrlHandle database;
    Album album;
    HWND page = 0;
};

constexpr time_t kMarch7 = 1110153600, kHour = 3600; // 9 in the morning in Japan

TEST_F(AlbumTest, PhotosAreFoundByLocalDayAndWalkedThroughByTime) {
    putPhoto("old.jpg", kMarch7);
    putPhoto("b.JPG", kMarch7 + 15 * kHour + 1800); // half past midnight
    putPhoto("a.jpg", kMarch7 + 20 * kHour);
    putPhoto("damaged.jpg", kMarch7 + 21 * kHour, "no picture");
    putPhoto("c.jpeg", kMarch7 + 20 * kHour);
    putPhoto("keep\\a.jpg", kMarch7 + 20 * kHour);
    open(Album::kPhotosId);
    EXPECT_EQ(album.CountPhotos(20050307), 1);
    EXPECT_EQ(album.CountPhotos(20050308), 3);
    EXPECT_EQ(list(Photos::kDaysId).GetItemText(0, 1), FormatDayText(20050308));

    EXPECT_EQ(shownPhoto(), u"b.JPG");
    SendMessage(item(Photos::kStripId), WM_KEYDOWN, VK_RIGHT, 0);
    EXPECT_EQ(shownPhoto(), u"a.jpg");
    SendMessage(item(Photos::kStripId), WM_LBUTTONDOWN, 0, MAKELPARAM(130, 20));
    EXPECT_EQ(shownPhoto(), u"");
    EXPECT_FALSE(IsWindowEnabled(item(Photos::kSaveId)));

    list(Photos::kDaysId).Select(0);
    turnRound(Photos::kDaysId);
    EXPECT_EQ(list(Photos::kDaysId).GetSelectedIndex(), 1);
    EXPECT_EQ(shownPhoto(), u"old.jpg");
    putPhoto("new.jpg", kMarch7 + 22 * kHour);
    album.RefreshPhotos(true);
    EXPECT_EQ(shownPhoto(), u"new.jpg");

    putPhoto("older.jpg", kMarch7 - kHour);
    fs::remove(photos / "old.jpg");
    list(Photos::kDaysId).Select(1);
    EXPECT_EQ(shownPhoto(), u"") << "a step in the days does not read the folder";
    album.Show(false);
    album.Show(true);
    EXPECT_EQ(shownPhoto(), u"older.jpg") << "opening the album does";
}

TEST_F(AlbumTest, APhotoIsCopiedAndDeletedAndThenItsDay) {
    for (const char* name : {"1.jpg", "2.jpg", "3.jpg", "notes.txt"})
        putPhoto(name, kMarch7 + 24 * kHour);
    putPhoto("old.jpg", kMarch7);
    open(Album::kPhotosId);

    const auto save = [&](const fs::path& target) {
        saveAs = target;
        press(Photos::kSaveId);
        EXPECT_FALSE(IsWindowEnabled(item(Photos::kSaveId))) << "one at a time";
        EXPECT_TRUE(until([&] { return IsWindowEnabled(item(Photos::kSaveId)); }));
    };
    save(home / "copy.jpg");
    EXPECT_EQ(platform::readFile(saveAs), jpeg());
    save(photos / "1.jpg");
    EXPECT_THAT(messages, ElementsAre(GetMessageText(191908)));
    EXPECT_EQ(platform::readFile(saveAs), jpeg());

    SendMessage(item(Photos::kStripId), WM_LBUTTONDOWN, 0, MAKELPARAM(70, 20));
    deleteAtSecondAsking(Photos::kDeleteId);
    EXPECT_THAT(filesBelow(photos), ElementsAre("1.jpg", "3.jpg", "notes.txt", "old.jpg"));
    SetFocus(item(Photos::kDaysId));
    deleteAtSecondAsking(Photos::kDeleteId);
    EXPECT_THAT(filesBelow(photos), ElementsAre("notes.txt", "old.jpg"));
    EXPECT_EQ(shownPhoto(), u"old.jpg");
    press(Photos::kDeleteId);
    EXPECT_FALSE(IsWindowEnabled(item(Photos::kDeleteId)));
}

TEST_F(AlbumTest, FilmsShowWhatIsKnownOfThemAndTheListFollowsTheDisk) {
    putFilm("20050307", "REC_0", 12);
    const fs::path gone = putFilm("20050307", "REC_0", 13);
    putFilm("20050307", "REC_1", 14, ".AVI");
    putFilm("20050307", "REC_1 copy", 15);
    putFilm("20050309 copy", "REC_0", 15);
    put(films / "20050307/REC_1/info.dat", "short");
    fs::remove_all(films / "20050307/REC_1/thumbnails");
    openNewestFilms(3);
    EXPECT_EQ(list(Movies::kDaysId).GetItemCount(), 1);
    ASSERT_THAT(hours(), ElementsAre(12, 13, 14));

    ASSERT_TRUE(until([&] { return rows()[2].thumbnail.has_value(); }));
    EXPECT_TRUE(rows()[2].thumbnail->empty());
    EXPECT_EQ(rows()[0].thumbnail->size(), (SIZE{120, 92}));
    EXPECT_EQ(rows()[0].GetLines()[3], u"Mode: Time-lapse  every 10 s, sound");
    EXPECT_EQ(rows()[2].GetLines()[3], u"Mode: ---");

    turnRound(Movies::kMoviesId);
    fs::remove(gone);
    putFilm("20050307", "REC_2", 11); // the clock was set back
    ASSERT_TRUE(until([&] { return hours() == std::vector{14, 12, 11}; }));
    EXPECT_TRUE(rows()[1].thumbnail) << "it is kept";
    EXPECT_EQ(list(Movies::kMoviesId).GetSelectedIndex(), 0);
}

TEST_F(AlbumTest, AFilmIsPlayedCopiedAndDeleted) {
    putFilm("20050307", "REC_0", 12);
    const fs::path film = putFilm("20050307", "REC_1", 13);
    put(home / "bin/xdg-open", "#!/bin/sh\nprintf '%s|%s' $# \"$1\" > \"$QUILLON_HOME/opened\"\n");
    fs::permissions(home / "bin/xdg-open", fs::perms::owner_all);
    setenv("PATH", ((home / "bin:").string() + getenv("PATH")).c_str(), 1);
    openNewestFilms(2);

    press(Movies::kPlayId);
    EXPECT_TRUE(until([&] { return platform::readFile(home / "opened") == "1|" + film.string(); }));
    saveAs = home / "copy.wmv";
    press(Movies::kSaveId);
    EXPECT_FALSE(IsWindowEnabled(item(Movies::kSaveId))) << "one at a time";
    EXPECT_FALSE(IsWindowEnabled(item(Movies::kDeleteId))) << "the copy may fail";
    EXPECT_TRUE(until([&] { return IsWindowEnabled(item(Movies::kSaveId)); }));
    EXPECT_EQ(platform::readFile(saveAs), "film");

    deleteAtSecondAsking(Movies::kDeleteId);
    EXPECT_THAT(hours(), ElementsAre(12));
    EXPECT_EQ(list(Movies::kMoviesId).GetSelectedIndex(), 0);
    EXPECT_TRUE(until([&] { return !fs::exists(films / "20050307/REC_1"); }));
    press(Movies::kDeleteId);
    EXPECT_TRUE(until([&] { return !IsWindowEnabled(item(Movies::kDeleteId)); }));
    EXPECT_TRUE(fs::is_empty(films));
}

TEST_F(AlbumTest, WhileAFilmIsDeletedItIsNotListedAndTheOwnersChoiceStays) {
    for (const int hour : {11, 12, 13})
        putFilm("20050307", "REC_0", hour);
    openNewestFilms(3);
    list(Movies::kMoviesId).Select(0);
    isDiskStuck = true;
    press(Movies::kDeleteId);
    EXPECT_THAT(hours(), ElementsAre(12, 13));
    EXPECT_EQ(list(Movies::kMoviesId).GetSelectedIndex(), 0);
    list(Movies::kMoviesId).Select(1);
    putFilm("20050307", "REC_1", 14);
    album.RefreshMovies(true); // it has ended by itself
    EXPECT_TRUE(until([&] { return hours() == std::vector{12, 13, 14}; }));

    isDiskStuck = false;
    isDiskStuck.notify_all();
    EXPECT_TRUE(until([&] { return hours() == std::vector{11, 12, 13, 14}; })) << "it is there";
    EXPECT_EQ(list(Movies::kMoviesId).GetSelectedIndex(), 2);
}

TEST_F(AlbumTest, DeletingADaySparesForeignFilesAndTheRunningRecording) {
    for (const char* recording : {"REC_0", "REC_1", "REC_2"}) {
        putFilm("20050307", recording, 12);
        put(films / "20050307" / recording / "movies/~1A.TMP");
    }
    put(films / "20050307/REC_1/movies/holiday.wmv");
    const auto folders =
        RecordingFolder::List(platform::toWide((films / "20050307").string()).c_str());
    folders[2].SetRunning(true);
    openNewestFilms(3);
    list(Movies::kMoviesId).Select(-1);
    putFilm("20050308", "REC_0", 12);
    album.RefreshMovies(true); // it has ended by itself
    EXPECT_TRUE(until([&] { return list(Movies::kDaysId).GetItemCount() == 2; }));
    deleteAtSecondAsking(Movies::kDeleteId);
    EXPECT_TRUE(until([&] { return rows().empty(); }));
    folders[2].SetRunning(false);
    EXPECT_THAT(messages, ElementsAre(GetMessageText(200024), GetMessageText(200024)));
    EXPECT_THAT(filesBelow(films / "20050307"),
                ElementsAre("REC_1/movies/holiday.wmv", "REC_2/info.dat", "REC_2/movies/~1A.TMP",
                            "REC_2/thumbnails"));
}

TEST(AlbumText, SizesTakeTheUnitThatSuitsThem) {
    const std::pair<uint64_t, const char16_t*> sizes[] = {
        {1023, u"1023B"},    {1024, u"1.0KB"},       {1600, u"1.6KB"},
        {1 << 20, u"1.0MB"}, {5ull << 29, u"2.5GB"}, {1ull << 40, u"---"}};
    for (const auto& [bytes, text] : sizes)
        EXPECT_EQ(FormatSizeText(bytes), text);
    EXPECT_EQ(FormatTotalText(2048, 3), u"Total:2.0KB(3files)");
}

} // namespace
