#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "platform/files/safe_file.h"
#include "player/feeds/rsseditdlg1.h"
#include "player/media/downloaddlg.h"
#include "player/media/fileeditdlg.h"
#include "player/media/filenewdlg.h"
#include "player/media/newfolderdlg.h"
#include "player/media/playlisteditdlg.h"
#include "player/media/radioeditdlg.h"
#include "player/media/radionewdlg.h"
#include "player/media/radiourldlg.h"
#include "player/media/ttseditdlg.h"
#include "tests/player/media/panel.h"
#include "tests/support/http_server.h"

using FileEdit = FILEEDITDLG1::XS_FILEEDITDLG;
using FileNew = FILENEWDLG1::XS_FILENEWDLG;
using PlaylistEdit = PLAYLISTEDITDLG1::XS_PLAYLISTEDITDLG;
using RadioEdit = RADIOEDITDLG1::XS_RADIOEDITDLG;
using RadioNew = RADIONEWDLG1::XS_RADIONEWDLG;
using SpeechEdit = TTSEDITDLG1::XS_TTSEDITDLG;
using enum XS_MEDIAPANEL::Control;

namespace {

class Flows : public Panel {
protected:
    /// Makes empty files below it, and returns the folder.
    WSTRING diskFolder(const std::string& name, const std::vector<std::string>& files) {
        const std::string folder = platform::dataFolder() + name;
        for (const std::string& file : files) {
            platform::createFolders(platform::parentFolder(folder + "/" + file));
            platform::saveFile(folder + "/" + file, "");
        }
        return wide(folder);
    }
    template <class Kind>
    void fill(int folder, int count) {
        while (db->GetChildCount(folder) < count)
            db->AddItem(folder, Kind());
    }
    void importWithSubfolders(const WSTRING& folder) {
        in<FileNew>([](auto& dialog) {
            press(dialog, FileNew::kSubfoldersId);
            press(dialog, IDOK);
        });
        panel->NewFileGroups(folder);
    }

    const int myMusic = top(SpecialFolder::MyLibrary);
};

} // namespace

TEST_F(Flows, ANewFolderIsNamedAfterTheDiskUntilTheUserNamesIt) {
    const WSTRING jazz = diskFolder("Jazz", {"b.v2.MP3", "a.wav", "cover.jpg", "deeper/c.wma"});
    open();
    choose({u"Library", u"My music"});
    in<FileNew>([&](auto& dialog) {
        dialog.SetItemText(FileNew::kFolderId, u"/music/Rock");
        EXPECT_EQ(dialog.GetItemText(FileNew::kNameId), u"Rock");
        dialog.SetItemText(FileNew::kNameId, u"Mine");
        dialog.SetItemText(FileNew::kFolderId, jazz);
        press(dialog, IDOK);
    });
    click(kNewId);
    ASSERT_THAT(titlesIn(myMusic), ElementsAre(u"Mine"));
    EXPECT_THAT(titlesIn(db->GetChild(myMusic, 0)), ElementsAre(u"a", u"b.v2"));

    choose({u"Library", u"My music", u"Mine"});
    platform::dialogHooks().folder = [&](auto&&...) { return std::u16string(jazz.view()); };
    in<FileEdit>([](auto& dialog) {
        press(dialog, FileEdit::kAddFolderId);
        auto& files = controlOf<XS_LISTVIEWWND_listviewwnd1>(dialog, {FileEdit::kFilesId});
        files.Select(0);
        files.Select(3);
        press(dialog, FileEdit::kRemoveId);
        dialog.SetItemText(FileEdit::kNameId, u"");
        press(dialog, IDOK);
        dialog.SetItemText(FileEdit::kNameId, u"Renamed");
        press(dialog, IDOK);
    });
    click(kEditId);
    EXPECT_THAT(messages, ElementsAre(u"Please give the folder a name."));
    EXPECT_TRUE(nodeOf({u"Library", u"My music", u"Renamed"}));
    EXPECT_THAT(columnOf(list(), 0), ElementsAre(u"b.v2", u"a", u"c"));
}

TEST_F(Flows, AnImportCutToTheRoomLeftLosesNoFolderThatItDoesNotReplace) {
    std::vector<std::string> files = {"A/1.mp3", "B/1.mp3"};
    for (int i = 0; i < 301; ++i)
        files.push_back("Z/" + std::to_string(i) + ".mp3");
    add<FILE_FOLDER>(myMusic, u"Z");
    fill<FILE_FOLDER>(myMusic, 499);
    open();
    importWithSubfolders(diskFolder("Many", files));
    ASSERT_EQ(db->GetChildCount(myMusic), 500);
    EXPECT_EQ(std::ranges::count(titlesIn(myMusic), u"Z"), 1);
    EXPECT_EQ(titlesIn(myMusic)[498], u"A");
    EXPECT_EQ(db->GetChildCount(db->GetChild(myMusic, 499)), 300);
}

TEST_F(Flows, EachLimitGivesItsMessage) {
    fill<FILE_FOLDER>(myMusic, 500);
    fill<RADIO_FOLDER>(top(SpecialFolder::Radio), 100);
    fill<RSS_MEDIA>(category(1), 299);
    fill<RSS_MEDIA>(category(2), 1);
    fill<TTS_MEDIA>(top(SpecialFolder::Tts), 300);
    fill<PLAYLIST_FOLDER>(top(SpecialFolder::Playlist), 100);
    open();
    const std::pair<STRINGLIST, const char16_t*> cases[] = {
        {{u"Library", u"My music"}, u"500 music folders"},
        {{u"Radio"}, u"100 radio stations"},
        {{u"News"}, u"300 news feeds"},
        {{u"Speech texts"}, u"300 speech texts"},
        {{u"Playlists"}, u"100 playlists"}};
    for (const auto& [path, words] : cases) {
        choose(path);
        click(kNewId);
        ASSERT_EQ(messages.size(), 1u);
        EXPECT_NE(messages[0].Find(words), -1) << messages[0];
        messages.clear();
    }
}

TEST_F(Flows, DeleteTakesTheRowAlsoAfterADialogAndWithoutTheFocus) {
    const int folder = add<FILE_FOLDER>(myMusic, u"Mine");
    for (const char16_t* path : {u"/a.mp3", u"/b.mp3", u"/c.mp3"})
        addFile(folder, path);
    open();
    choose({u"Library", u"My music", u"Mine"});
    chooseRow(1);
    in<FileNew>([](auto& dialog) { press(dialog, IDCANCEL); });
    panel->NewFileGroups(u"/");
    click(kDeleteId);
    EXPECT_THAT(columnOf(list(), 0), ElementsAre(u"a", u"c"));

    XS_WNDCTRL_wndctrl1 other;
    other.RegisterClass(nullptr, u"MediaTestFrame");
    other.Create(0, WS_POPUP | WS_VISIBLE, 600, 0, 50, 50, nullptr, 0);
    other.SetFocus();
    ASSERT_TRUE(platform::pumpUntil([&] { return !list().HasFocus(); }, 2000));
    click(kDeleteId);
    EXPECT_THAT(columnOf(list(), 0), ElementsAre(u"a"));
    EXPECT_FALSE(isEnabled(kDeleteId)) << "no row is chosen now";
}

TEST_F(Flows, ASpeechTextGoesIntoAPlaylistWhoseCopiesFollowIt) {
    addFile(add<FILE_FOLDER>(myMusic, u"Mine"), u"/song.mp3");
    const int playlists = top(SpecialFolder::Playlist);
    const auto write = [&](const char16_t* text) {
        in<SpeechEdit>([=](auto& dialog) {
            dialog.SetItemText(SpeechEdit::kTextId, text);
            press(dialog, IDOK);
        });
    };
    open();
    choose({u"Speech texts"});
    for (const char16_t* text : {u"おはよう", u"おやすみ"}) {
        write(text);
        click(kNewId);
    }
    choose({u"Playlists"});
    in<PlaylistEdit>([](auto& dialog) {
        chooseTopFolder(dialog, PlaylistEdit::kFoldersId, SpecialFolder::Tts);
        for (const char16_t* text : {u"おはよう", u"おやすみ", u"おはよう"}) {
            pick(dialog, {text});
            press(dialog, PlaylistEdit::kAddId);
        }
        press(dialog, IDOK);
    });
    click(kNewId);

    choose({u"Playlists", u"New playlist"});
    const int passing = addFile(db->GetChild(myMusic, 0), u"/passing.mp3");
    in<PlaylistEdit>([&](auto& dialog) {
        chooseTopFolder(dialog, PlaylistEdit::kFoldersId, SpecialFolder::MyLibrary);
        pick(dialog, {u"Mine"});
        EXPECT_FALSE(dialog.IsItemEnabled(PlaylistEdit::kAddId));
        for (const char16_t* title : {u"song", u"passing"}) {
            pick(dialog, {u"Mine", title});
            press(dialog, PlaylistEdit::kAddId);
        }
        // As when a disc is taken out; the next item gets its id.
        db->RemoveItem(passing);
        announce(kChangeDisc);
        addFile(db->GetChild(myMusic, 0), u"/stranger.mp3");

        controlOf<XS_LISTVIEWWND_listviewwnd1>(
            dialog, {PlaylistEdit::kListId, MEDIALISTWND1::XS_MEDIALISTWND::kListId})
            .Select(3);
        EXPECT_FALSE(dialog.IsItemEnabled(PlaylistEdit::kDownId));
        press(dialog, PlaylistEdit::kUpId);
        press(dialog, PlaylistEdit::kUpId);
        press(dialog, IDOK);
    });
    click(kEditId);

    choose({u"Speech texts"});
    chooseRow(0);
    write(u"こんばんは");
    click(kEditId);
    EXPECT_THAT(titlesIn(db->GetChild(playlists, 0)),
                ElementsAre(u"こんばんは", u"song", u"おやすみ", u"こんばんは"));
    WSTRING text, voice;
    childOf<TTS_MEDIA>(db->GetChild(playlists, 0), 3).GetInfo(&text, &voice);
    EXPECT_EQ(text, u"こんばんは");
    EXPECT_FALSE(voice.IsEmpty());
}

TEST_F(Flows, PlayingGoesOnBehindASongThatTheDialogRemovesWhateverElseItMoves) {
    const int playlist = add<PLAYLIST_FOLDER>(top(SpecialFolder::Playlist), u"Trip");
    for (const char16_t* path : {u"/a.mp3", u"/b.mp3", u"/c.mp3", u"/d.mp3", u"/e.mp3"})
        addFile(playlist, path);
    const int cursor = db->NewPlayCursor(true);
    db->SetPlayCursor(cursor, db->GetChild(playlist, 2), playlist, playlist, playlist);
    open();
    choose({u"Playlists", u"Trip"});
    in<PlaylistEdit>([&](auto& dialog) {
        auto& rows = controlOf<XS_LISTVIEWWND_listviewwnd1>(
            dialog, {PlaylistEdit::kListId, MEDIALISTWND1::XS_MEDIALISTWND::kListId});
        rows.Select(2);
        press(dialog, PlaylistEdit::kRemoveId);
        rows.Select(1);
        press(dialog, PlaylistEdit::kDownId);
        press(dialog, PlaylistEdit::kDownId);
        press(dialog, IDOK);
    });
    click(kEditId);
    EXPECT_THAT(titlesIn(playlist), ElementsAre(u"a", u"d", u"e", u"b"));
    db->StepPlayCursor(cursor, Boundary::First, true, nullptr);
    EXPECT_EQ(db->GetItemTitle(db->GetCurrentPlayItem()), u"d");
}

TEST_F(Flows, AStationIsSearchedForAndKeepsItsTextsWhileItsAddressStays) {
    const HttpServer server([](const HttpServer::Request& request) {
        if (request.path() == "/silent")
            request.staySilent();
        return HttpServer::answer("<asx><title>Jazz</title><author>Ann</author></asx>",
                                  request.path() == "/list" ? "200 OK" : "404 Not Found");
    });
    const auto search = [&](RadioNew& dialog, const char* path) {
        dialog.SetItemText(RadioNew::kAddressId, wide(server.address(path) + " "));
        press(dialog, RadioNew::kSearchId);
    };
    open();
    choose({u"Radio"});
    in<RadioNew>([&](auto& dialog) {
        EXPECT_FALSE(dialog.IsItemEnabled(IDOK));
        search(dialog, "/list");
        in<DownloadDialog>([](auto& waiting) { press(waiting, IDCANCEL); });
        search(dialog, "/silent");
        in<DownloadDialog>([](auto& waiting) {
            platform::pumpUntil([&] { return waiting.GetItemText(IDCANCEL) == u"OK"; }, 10000);
            EXPECT_NE(waiting.GetItemText(DownloadDialog::kStatusId).Find(u".m3u"), -1);
            press(waiting, IDCANCEL);
        });
        search(dialog, "/gone");
        press(dialog, IDOK);
    });
    click(kNewId);

    choose({u"Radio", u"Jazz"});
    const auto authorAfter = [&](int box, const WSTRING& text, bool downloads) {
        in<RadioEdit>([&](auto& dialog) {
            dialog.SetItemText(box, text);
            if (downloads)
                press(dialog, RadioEdit::kDownloadId);
            press(dialog, IDOK);
        });
        click(kEditId);
        WSTRING author;
        const auto& station = childOf<RADIO_FOLDER>(top(SpecialFolder::Radio), 0);
        station.GetInfo(nullptr, &author);
        return station.GetTitle().Concat(u" by ").Concat(author);
    };
    EXPECT_EQ(authorAfter(RadioEdit::kTitleId, u"Mine", false), u"Mine by Ann");
    EXPECT_EQ(authorAfter(RadioEdit::kAddressId, wide(server.address("/gone")), false),
              u"Mine by ");
    EXPECT_EQ(authorAfter(RadioEdit::kAddressId, wide(server.address("/list")), true),
              u"Jazz by Ann");
}

TEST_F(Flows, AFeedThatTheDialogMovesKeepsItsReadDate) {
    constexpr int kCategoryBox = 1080;
    RSS_MEDIA feed;
    feed.SetFeed({.xmlUrl = u"http://127.0.0.1/feed"});
    feed.SetReadDate(1234);
    add(category(0), u"Feed", feed);
    open();
    choose({u"News", db->GetItemTitle(category(0))});
    chooseRow(0);
    in<RSSEDITDLG1::XS_RSSEDITDLG>([](ui::Dialog& dialog) {
        dialog.SetComboSel(kCategoryBox, 3);
        press(dialog, IDOK);
    });
    click(kEditId);
    EXPECT_EQ(list().GetItemCount(), 0);
    ASSERT_THAT(titlesIn(category(3)), ElementsAre(u"Feed"));
    EXPECT_EQ(childOf<RSS_MEDIA>(category(3), 0).GetReadDate(), 1234u);
}

TEST_F(Flows, AnExportThatCannotBeWrittenSaysSo) {
    add<PLAYLIST_FOLDER>(top(SpecialFolder::Playlist), u"Walk");
    open();
    for (const STRINGLIST& path : {STRINGLIST{u"Playlists", u"Walk"}, {u"News"}}) {
        choose(path);
        for (const std::string& folder : {platform::dataFolder(), std::string("/proc/")}) {
            messages.clear();
            platform::dialogHooks().file = [&](auto&&...) {
                return platform::toWide(folder + "out");
            };
            SendMessage(treeWindow().GetHwnd(), WM_COMMAND,
                        MEDIATREEWND1::XS_MEDIATREEWND::kExportId, 0);
            EXPECT_EQ(messages.size(), folder == "/proc/" ? 1u : 0u);
        }
    }
}

TEST_F(Flows, ANameAndAnAddressAreCutToTheirBytes) {
    const auto fillIn = [&]<class Dialog>(Dialog& dialog, int box) {
        in<Dialog>([box](auto& open) {
            open.SetItemText(box, std::u16string(200, u'あ').c_str());
            press(open, IDOK);
        });
        return dialog.DoModal(&frame);
    };
    NEWFOLDERDLG1::XS_NEWFOLDERDLG name;
    ASSERT_TRUE(fillIn(name, name.kNameId));
    EXPECT_EQ(name.GetName().GetLength(), 127);
    RADIOURLDLG1::XS_RADIOURLDLG address;
    ASSERT_TRUE(fillIn(address, address.kAddressId));
    EXPECT_EQ(address.GetUrl().GetLength(), 129);
}
