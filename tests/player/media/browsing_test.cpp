#include "audio/pcm/wave_header.h"
#include "base/filereader.h"
#include "base/filewriter.h"
#include "platform/core/clock.h"
#include "platform/files/paths.h"
#include "platform/files/safe_file.h"
#include "player/media/actionselectdlg.h"
#include "player/media/media_drag.h"
#include "tests/audio/disc/discs.h"
#include "tests/player/media/panel.h"
#include "tests/support/http_server.h"

using enum XS_MEDIAPANEL::Control;

namespace {

/// So many rows down the list, in the coordinates of another window.
POINT pointIn(const XS_LISTVIEWWND_listviewwnd1& list, double rows,
              const XS_WNDBASE_wndbase2& window) {
    RECT first;
    POINT at;
    list.GetItemRect(0, &first);
    list.ClientToScreen(&at, {120, first.top + int(rows * first.height())});
    window.ScreenToClient(&at, at);
    return at;
}

class Browsing : public Panel {
protected:
    int addPlaylist(const WSTRING& title, const STRINGLIST& texts) {
        const int playlist = add<PLAYLIST_FOLDER>(top(SpecialFolder::Playlist), title);
        for (const WSTRING& text : texts)
            add<TTS_MEDIA>(playlist, text);
        return playlist;
    }

    /// Judged by the pixels.
    int markedRow() {
        platform::pumpWaiting();
        const platform::Raster picture = GrabWindow(frame.GetHwnd());
        for (const int row : {0, 1, 2}) {
            const POINT at = pointIn(list(), row + 0.2, frame);
            if ((picture.row(at.y)[at.x] & 0xFFFFFF) == 0xD2E6F0)
                return row;
        }
        return -1;
    }

    std::string savedState() {
        FILEWRITER writer;
        EXPECT_TRUE(writer.OpenMemory() && panel->SaveState(writer));
        return {reinterpret_cast<const char*>(writer.GetMemoryData()), writer.GetSize()};
    }
    bool load(const std::string& state) {
        FILEREADER reader;
        reader.OpenMemory(state);
        return panel->LoadState(reader);
    }
};

/// With its drive in place before the library is built.
class Discs : protected DriveInPlace, public Panel {
protected:
    Discs() : DriveInPlace({{1, true, 1, 0, 75 * 61}, {2, true, 1, 75 * 61, 750}}) {}
    MoodyDrive& drive() { return *operator->(); }
};

} // namespace

TEST_F(Browsing, TheButtonsFollowWhatIsChosen) {
    addFile(add<FILE_FOLDER>(top(SpecialFolder::MyLibrary), u"Mine"), u"/a.mp3");
    addFile(add<FILE_FOLDER>(top(SpecialFolder::Album), u"Live"), u"/a.mp3");
    addFile(top(SpecialFolder::MyVoice), u"/a.wav");
    add<RSS_MEDIA>(category(0), u"Feed");
    addPlaylist(u"Walk", {u"a"});
    open();
    const WSTRING news = db->GetItemTitle(category(0));
    const struct {
        STRINGLIST path;
        int row;
        std::string buttons;
    } cases[] = {{{u"Library"}, -1, ""},
                 {{u"Library", u"My music"}, -1, "N"},
                 {{u"Library", u"My music", u"Mine"}, -1, "ED"},
                 {{u"Library", u"My music", u"Mine"}, 0, "D"},
                 {{u"Library", u"Albums", u"Live"}, -1, ""},
                 {{u"Library", u"Albums", u"Live"}, 0, ""},
                 {{u"Library", u"My voice"}, -1, ""},
                 {{u"Library", u"My voice"}, 0, "D"},
                 {{u"News", news}, -1, "N"},
                 {{u"News", news}, 0, "ED"},
                 {{u"Motions"}, -1, ""},
                 {{u"Playlists", u"Walk"}, -1, "ED"},
                 {{u"Playlists", u"Walk"}, 0, ""}};
    for (const auto& [path, row, buttons] : cases) {
        choose(path);
        if (row != -1)
            chooseRow(row);
        EXPECT_EQ(std::string(isEnabled(kNewId), 'N') + std::string(isEnabled(kEditId), 'E') +
                      std::string(isEnabled(kDeleteId), 'D'),
                  buttons)
            << path.back() << row;
    }
    tree().SetFocus(); // the node stays the same
    EXPECT_TRUE(isEnabled(kDeleteId));
    EXPECT_FALSE(tree().Expand(nodeOf({u"Playlists", u"Walk"})));
    EXPECT_FALSE(tree().Expand(nodeOf({u"Library", u"My voice"})));
}

TEST_F(Browsing, TimesAreMeasuredOnceAndADamagedFileSaysSo) {
    const std::string good = platform::dataFolder() + "long.wav", bad = good + ".mp3";
    constexpr int kRate = 8000, kBytes = kRate * 62;
    platform::saveFile(good, std::string(WaveHeader(kRate, 8, 1, kBytes).bytes()) +
                                 std::string(kBytes, 1));
    platform::saveFile(bad, "no sound");
    const int folder = top(SpecialFolder::MyVoice);
    addFile(folder, wide(good));
    addFile(folder, wide(bad));
    db->SetItemDuration(addFile(folder, u"/gone.wma"), DurationState::Known, 3725400);
    open();
    choose({u"Library", u"My voice"});
    platform::pumpUntil([&] { return !list().GetItemText(1, 1).IsEmpty(); }, 10000);
    add<TTS_MEDIA>(folder, u"Refreshes");
    EXPECT_THAT(columnOf(list(), 1), ElementsAre(u"01:02", u"---", u"62:05", u"---"));
    EXPECT_THAT(columnOf(list(), 2), ElementsAre(u"WAV", u"MP3", u"WMA", u"Speech"));
}

TEST_F(Browsing, ThePlayingMarkStaysWithItsItemAndGoesAtTheEnd) {
    const int playlist = addPlaylist(u"Walk", {u"a", u"b", u"c"});
    open();
    choose({u"Playlists", u"Walk"});
    const int cursor = db->NewPlayCursor(true);
    db->SetPlayCursor(cursor, db->GetChild(playlist, 2), -1, -1, -1);
    announce(kChangeCursorMoved);
    EXPECT_EQ(markedRow(), 2);
    db->RemoveItem(db->GetChild(playlist, 0));
    announce(kChangeItemsRemoved);
    EXPECT_EQ(markedRow(), 1);
    db->ReleasePlayCursor(cursor);
    announce(kChangeCursorReleased);
    EXPECT_EQ(markedRow(), -1);
}

TEST_F(Browsing, AStationIsFetchedWhenItIsChosenAndNotBefore) {
    std::atomic<bool> isMended = false;
    const HttpServer server([&](const HttpServer::Request& request) {
        return HttpServer::answer(request.path() == "/good" || isMended ? "http://far/a.mp3"
                                                                        : "nonsense");
    });
    addStation(top(SpecialFolder::Radio), u"Good", wide(server.address("/good")));
    addStation(top(SpecialFolder::Radio), u"Bad", wide(server.address("/bad")));
    open();
    choose({u"Radio"});
    ASSERT_TRUE(nodeOf({u"Radio", u"Good"}));
    EXPECT_TRUE(db->IsFillIdle());
    for (const auto& [station, row] :
         {std::pair(u"Good", u"a"), {u"Bad", u"Not available"}, {u"Bad", u"a"}}) {
        choose({u"Radio"});
        choose({u"Radio", station});
        EXPECT_THAT(columnOf(list(), 0), ElementsAre(u"Loading…"));
        platform::pumpUntil([&] { return db->ApplyFillResults(), db->IsFillIdle(); }, 10000);
        EXPECT_THAT(columnOf(list(), 0), ElementsAre(row));
        isMended = std::u16string_view(station) == u"Bad";
    }
    EXPECT_EQ(controlOf<INFOWND1::XS_INFOWND>(*panel, {kInfoId}).GetText(),
              u" By: Author  About: Abstract");
}

TEST_F(Discs, TheListFollowsTheDriveAndReadsADiscOfDataOnce) {
    platform::ManualClock clock;
    platform::setClock(&clock);
    int reads = 0;
    DATACTRL2::CK_DATACTRL listener;
    listener.Attach(db);
    listener.Register(
        [](int kind, void* count, int, int) { *static_cast<int*>(count) += kind == kChangeDisc; },
        &reads);
    const auto until = [&](const std::function<bool()>& done) {
        for (int i = 0; i < 2000 && !platform::pumpUntil(done, 3); ++i) {
            clock.advance(100);
            db->ApplyFillResults();
        }
        return done();
    };
    open();
    choose({u"CD (test)"});
    EXPECT_TRUE(until([&] { return list().GetItemCount() == 2; }));
    EXPECT_THAT(columnOf(list(), 1), ElementsAre(u"01:01", u"00:10"));
    drive().complaints = 1'000'000;
    EXPECT_TRUE(until([&] { return list().GetItemCount() == 0; }));

    reads = 0;
    drive().insert({{1, false, 1, 0, 750}});
    drive().complaints = 0;
    EXPECT_TRUE(until([&] { return reads == 1; }));
    int rounds = 0;
    until([&] { return ++rounds > 100; });
    EXPECT_EQ(reads, 1);
    platform::setClock(nullptr);
}

TEST_F(Browsing, RowsAreDraggedWithinAPlaylist) {
    const int playlist = addPlaylist(u"Walk", {u"A", u"B", u"C", u"D"});
    using MEDIALISTWND1::XS_MEDIALISTWND;
    MEDIALISTWND1::XS_MEDIALISTWND_DRAGABLE window;
    window.Init(nullptr, XS_MEDIALISTWND::Mode::Folder, nullptr, db,
                XS_MEDIALISTWND::ShowSelection::Always);
    window.Create(0, WS_CHILD | WS_VISIBLE, 0, 0, 300, 300, &frame, 1);
    window.SetFolder(playlist);
    platform::pumpWaiting();
    auto& rows = controlOf<XS_LISTVIEWWND_listviewwnd1>(window, {XS_MEDIALISTWND::kListId});
    const auto drag = [&](int from, double toRow, uint32_t end = WM_LBUTTONUP) {
        rows.Select(from);
        NMLISTVIEW begin{{rows.GetHwnd(), XS_MEDIALISTWND::kListId, LVN_BEGINDRAG}, from};
        SendMessage(window.GetHwnd(), WM_NOTIFY, 0, reinterpret_cast<LPARAM>(&begin));
        const POINT at = pointIn(rows, toRow, window);
        for (const uint32_t message : {WM_MOUSEMOVE, end})
            SendMessage(window.GetHwnd(), message, 0, MAKELPARAM(at.x, at.y));
        WSTRING order;
        for (const WSTRING& title : columnOf(rows, 0))
            order.Append(title);
        return order.Concat(u" ").Concat(db->GetItemTitle(window.GetSelectedItem()));
    };
    EXPECT_EQ(drag(0, 2.8), u"BCAD A");
    EXPECT_EQ(drag(3, 1.3), u"BDCA D");
    EXPECT_EQ(drag(0, 3.8), u"DCAB B");
    EXPECT_EQ(drag(0, 4.5), u"DCAB D") << "below the last row";
    EXPECT_EQ(drag(0, 2.8, WM_RBUTTONDOWN), u"DCAB D");

    platform::TransferData data = dragDataOf(7);
    EXPECT_EQ(draggedItem(data), 7);
    ++data.formats.at("ZVK_DropMedia")[offsetof(MEDIA_DROP_DATA, processId)];
    EXPECT_EQ(draggedItem(data), std::nullopt);
}

TEST_F(Browsing, TheTreeComesBackAsItWasLeftAndADamagedStateChangesNothing) {
    const auto words = [](std::vector<int32_t> all) {
        return std::string(reinterpret_cast<const char*>(all.data()), all.size() * sizeof(int32_t));
    };
    add<FILE_FOLDER>(top(SpecialFolder::MyLibrary), u"Mine");
    open();
    const std::string untouched = savedState(), head = words({1, 205, 2, 1, 1});
    EXPECT_EQ(untouched, head + words({0, 0, 0}));
    choose({u"Library", u"My music", u"Mine"});
    tree().Expand(nodeOf({u"News"}));
    controlOf<XS_DIVIDEWND_dividewnd2>(*panel, {kDividerId}).SetPosition(150);
    const std::string state = savedState();

    panel.reset();
    open();
    for (size_t length = 0; length < state.size(); ++length)
        EXPECT_FALSE(load(state.substr(0, length)));
    const std::string emptyText = words({1}) + std::string(2, 0);
    for (const std::string& tree :
         {words({INT32_MAX}), words({1, 5, 0, 0}), words({0, 0, INT32_MAX}),
          words({1, 0, 1, 0, 1, -1, 1, 1, 0}) + emptyText + words({0})})
        EXPECT_FALSE(load(head + tree));
    EXPECT_EQ(savedState(), untouched);

    EXPECT_TRUE(load(state));
    EXPECT_EQ(savedState(), state);
    EXPECT_EQ(db->GetItemTitle(treeWindow().GetSelectedItem()), u"Mine");
}

TEST_F(Browsing, TheOwnerHearsOfEachWishOnce) {
    add<TTS_MEDIA>(top(SpecialFolder::Tts), u"Hello");
    open();
    const auto pressDanceKey = [&] {
        SendMessage(panel->GetHwnd(), WM_COMMAND, MAKELPARAM(100, 1), 0);
    };
    pressDanceKey();
    panel->EnableDance(true);
    pressDanceKey();
    click(kDanceId);
    panel->SetDanceCheck(false);
    choose({u"Speech texts"});
    chooseRow(0);
    list().NotifyParent(kListDoubleClick);
    EXPECT_THAT(told, ElementsAre("rest", "dance", "play"));

    int item = -1, folder = -1;
    bool isForRobot = false;
    panel->GetSelection(&item, &folder, nullptr, &isForRobot);
    EXPECT_EQ(db->GetItemTitle(item), u"Hello");
    EXPECT_EQ(folder, top(SpecialFolder::Tts));
    EXPECT_TRUE(isForRobot);
}

TEST_F(Browsing, TheActionDialogGivesAnItemAndRemembersItsFolder) {
    using ACTIONSELECTDLG1::XS_ACTIONSELECTDLG;
    const WSTRING group = db->GetItemTitle(db->GetChild(top(SpecialFolder::Motion), 1));
    const int motion = db->GetChild(db->GetChild(top(SpecialFolder::Motion), 1), 0);
    for (const bool isFirstTime : {true, false}) {
        in<XS_ACTIONSELECTDLG>([&](auto& dialog) {
            if (isFirstTime)
                chooseTopFolder(dialog, XS_ACTIONSELECTDLG::kFoldersId, SpecialFolder::Motion);
            pick(dialog, {group});
            EXPECT_FALSE(dialog.IsItemEnabled(IDOK));
            pick(dialog, {group, db->GetItemTitle(motion)});
            press(dialog, IDOK);
        });
        XS_ACTIONSELECTDLG dialog;
        dialog.SetMediaDatabase(db);
        EXPECT_TRUE(dialog.DoModal(&frame));
        EXPECT_EQ(dialog.GetSelection(), motion);
    }
}
