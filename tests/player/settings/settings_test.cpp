// The sheet and its dialogs, worked by the keyboard.
#include "base/record.h"
#include "platform/core/clock.h"
#include "platform/text/unicode.h"
#include "platform/window/dialog.h"
#include "player/paths/paths.h"
#include "player/robot/dllcontrol.h"
#include "player/settings/dictionaryeditdlg.h"
#include "player/settings/errorlogwnd.h"
#include "player/settings/keywordsetpage.h"
#include "player/settings/kovasetpage.h"
#include "player/settings/optionpage.h"
#include "player/settings/projectsetdlg1.h"
#include "player/settings/ttssetpage.h"
#include "standin/robot.h"
#include "tests/platform/window/desk.h"
#include "tests/support/second_try.h"
#include "ui/core/postmessagewnd1.h"

#include <gmock/gmock.h>

#include <csignal>
#include <sys/resource.h>

using RobotPage = XS_KOVASETPAGE_kovasetpage1;
using Options = OPTIONPAGE1::XS_OPTIONPAGE;
using Voices = TTSSETPAGE1::XS_TTSSETPAGE;
using Keywords = KEYWORDSETPAGE1::XS_KEYWORDSETPAGE;
using Dictionary = DICTIONARYEDITDLG1::XS_DICTIONARYEDITDLG;
using testing::ElementsAre;

namespace {

/// Runs `user` inside the loop of the dialog that `open` shows.
void whileOpen(const std::function<void()>& open, std::function<void()> user) {
    std::function<void()> act = [&] {
        platform::pumpUntil([] { return QApplication::activeWindow() != nullptr; }, 30'000);
        desk::settle();
        user();
    };
    XS_POSTMESSAGEWND_postmessagewnd1 later;
    later.Register(
        nullptr, [](void* function) { (*static_cast<std::function<void()>*>(function))(); }, &act);
    later.Create();
    later.Post();
    open();
}

/// Of the page that is shown, or of the dialog itself.
HWND control(int id) {
    for (const HWND page : GetChildWindows(GetActiveWindow())) {
        if (IsWindowVisible(page) && GetDlgItem(page, id))
            return GetDlgItem(page, id);
    }
    return GetDlgItem(GetActiveWindow(), id);
}

/// The user acts inside the dialog's own loop, so this one has to treat keys as that does.
void press(int key) {
    const HWND dialog = GetActiveWindow();
    QTest::keyClick(QApplication::activeWindow(), Qt::Key(key));
    for (MSG message; PeekMessage(&message);) {
        if (platform::handleDialogKey(dialog, message))
            continue;
        TranslateMessage(message);
        DispatchMessage(message);
    }
}

void pressOn(int id, int key, int times = 1) {
    ASSERT_TRUE(IsWindowEnabled(control(id))) << id;
    SetFocus(control(id));
    for (int i = 0; i < times; ++i)
        press(key);
}
void push(int id) {
    pressOn(id, Qt::Key_Space);
}
/// As an input method hands it over, in place of what is there.
void type(int id, const std::u16string& text) {
    SetFocus(control(id));
    SetWindowText(control(id), u"");
    desk::settle();
    QInputMethodEvent event;
    event.setCommitString(QString::fromStdU16String(text));
    QApplication::sendEvent(QApplication::focusWidget(), &event);
    desk::settle();
}
int chosenLine(int id) {
    return int(SendMessage(control(id), CB_GETCURSEL, 0, 0));
}

/// "cell|cell" for each row.
std::vector<std::string> rowsOf(HWND window, int columns) {
    const auto* list =
        dynamic_cast<XS_LISTVIEWWND_listviewwnd1*>(XS_WNDBASE_wndbase2::FromHandle(window));
    std::vector<std::string> rows(list->GetItemCount());
    for (int row = 0; row < std::ssize(rows); ++row) {
        for (int column = 0; column < columns; ++column)
            rows[row] +=
                (column ? "|" : "") + platform::toUtf8(list->GetItemText(column, row).view());
    }
    return rows;
}

class Settings : public testing::Test {
protected:
    Settings() {
        setenv("QUILLON_SEARCH_FROM", "127.0.0.1", 1);
        LoadAllMotionTables();
        LoadKovaControlDll(PathControlDll());
        robot.Register();
        sound->GetVoicePresets(&now.presets);
        platform::dialogHooks().message = [this](HWND, const std::u16string& text,
                                                 const std::u16string&, uint32_t) {
            messages.push_back(text);
            return IDOK;
        };
    }
    ~Settings() override { platform::dialogHooks() = {}; }

    /// OK follows, unless the user has closed the sheet. What is confirmed goes to `now`.
    bool runSheet(int tab, const std::function<void()>& user) {
        XS_PROJECTSETDLG1_projectsetdlg1 sheet;
        sheet.SetData(robot, sound, now.keywords, now.settings, isVideoBusy,
                      !robot.IsDisconnected());
        bool isConfirmed = false;
        whileOpen([&] { isConfirmed = sheet.DoModal(nullptr, u"Settings", tab, &lastTab); },
                  [&] {
                      window = GetActiveWindow();
                      user();
                      PostMessage(window, PSM_PRESSBUTTON, PSBTN_OK, 0);
                  });
        if (isConfirmed) {
            now = sheet.GetResults();
            sound->SetVoicePresets(now.presets);
        }
        return isConfirmed;
    }

    KOVACTRLMANAGER1::SilentKova robot;
    StreamHandle sound;
    SettingsResults now;
    bool isVideoBusy = false;
    int lastTab = -1;
    HWND window = 0;
    std::vector<std::u16string> messages;
};

TEST_F(Settings, EachControlChangesItsOwnFieldsAndShowsThemAgain) {
    using S = PLAYER_SETTINGS;
    const struct {
        int tab, control, key;
        void (*change)(S&);
    } cases[] = {
        {kSettingsRobot, RobotPage::kLogInId, Qt::Key_Space, [](S& s) { s.webLoginOn = true; }},
        {kSettingsRobot, RobotPage::kUserId, Qt::Key_U, [](S& s) { s.webUser = u"u"; }},
        {kSettingsRobot, RobotPage::kPasswordId, Qt::Key_P, [](S& s) { s.webPassword = u"p"; }},
        {kSettingsRobot, RobotPage::kConnectAtStartId, Qt::Key_Space,
         [](S& s) { s.connectCheck = false; }},
        {kSettingsRobot, RobotPage::kReconnectId, Qt::Key_Space, [](S& s) { s.reconnect = false; }},
        {kSettingsRobot, RobotPage::kUseListId, Qt::Key_Down,
         [](S& s) { s.connection.SetAll(true, -1, {}); }},
        {kSettingsOptions, Options::kImageSizeId, Qt::Key_Down, [](S& s) { s.imageMode = 2; }},
        {kSettingsOptions, Options::kSensorRateId, Qt::Key_Down,
         [](S& s) { s.sensorSkipRate = 10; }},
        {kSettingsOptions, Options::kSoundQualityId, Qt::Key_Down,
         [](S& s) { s.soundOutMode = 4, s.micMode = 3; }},
        {kSettingsOptions, Options::kSpeakerStaysOpenId, Qt::Key_Space,
         [](S& s) { s.soundOutFlag = true; }},
        {kSettingsOptions, Options::kSoundDelayId, Qt::Key_End,
         [](S& s) { s.soundDelayMs = 3000; }},
        {kSettingsOptions, Options::kTakeControlId, Qt::Key_Space,
         [](S& s) { s.voiceCommandFlag = false; }},
        {kSettingsOptions, Options::kReactToCardsId, Qt::Key_Space,
         [](S& s) { s.optionFlag1 = false; }},
        {kSettingsOptions, Options::kReactToVoiceId, Qt::Key_Space,
         [](S& s) { s.postureCheck = false; }},
        {kSettingsOptions, Options::kGoToStationId, Qt::Key_Space,
         [](S& s) { s.lowBatteryAction = true; }},
        {kSettingsOptions, Options::kIdleLimitId, Qt::Key_Up,
         [](S& s) { s.remoteLimitMs = 90 * 60'000; }},
    };
    S expected;
    for (const auto& each : cases) { // each run also writes back what those before it have set
        runSheet(each.tab, [&] { pressOn(each.control, each.key); });
        each.change(expected);
        ASSERT_EQ(now.settings, expected) << each.control;
    }

    isVideoBusy = true;
    runSheet(kSettingsOptions, [] {
        for (const int id :
             {Options::kImageSizeId, Options::kSoundQualityId, Options::kSpeakerStaysOpenId,
              Options::kTakeControlId, Options::kVolumeId})
            EXPECT_FALSE(IsWindowEnabled(control(id))) << id;
    });
    EXPECT_EQ(now.settings, expected);
}

TEST_F(Settings, LookingAtEveryTabChangesNothingAndTheLastOneIsRemembered) {
    now.keywords.Load(PathKeywordTable());
    const SettingsResults before = now;
    ASSERT_TRUE(runSheet(kSettingsRobot, [&] {
        for (int tab = kSettingsRobot; tab <= kSettingsRecording; ++tab)
            SendMessage(window, PSM_SETCURSEL, tab, 0);
        EXPECT_FALSE(
            XS_PROJECTSETDLG1_projectsetdlg1().DoModal(nullptr, u"A second one", 0, nullptr));
    }));
    EXPECT_EQ(now.settings, before.settings);
    EXPECT_EQ(now.presets, before.presets);
    EXPECT_EQ(now.keywords, before.keywords);
    EXPECT_EQ(now.volume, -1);
    EXPECT_FALSE(now.connectRequest);

    EXPECT_FALSE(runSheet(kSettingsRobot, [&] {
        SendMessage(window, PSM_SETCURSEL, kSettingsSpeech, 0);
        press(Qt::Key_Escape);
    }));
    EXPECT_EQ(lastTab, kSettingsSpeech);
}

TEST_F(Settings, TheTabKeyGoesThroughTheKeywordPageInReadingOrder) {
    now.keywords.Load(PathKeywordTable());
    runSheet(kSettingsKeywords, [] {
        INT_LIST order;
        press(Qt::Key_Tab);
        press(Qt::Key_Down); // a chosen row wakes both buttons
        order.push_back(int(GetWindowLongPtr(GetParent(GetFocus()), GWLP_ID)));
        for (int i = 0; i < 5; ++i) {
            press(Qt::Key_Tab);
            order.push_back(int(GetWindowLongPtr(GetFocus(), GWLP_ID)));
        }
        EXPECT_THAT(order, ElementsAre(Keywords::kKeywordListId, Keywords::kDeleteKeywordId,
                                       Keywords::kKeywordId, Keywords::kMotionId,
                                       Keywords::kAddKeywordId, IDCANCEL));
    });
}

TEST_F(Settings, ASearchListsRobotsByNameAndOneThatFailsKeepsThem) {
    standin::Robot pet({.address = "", .name = "ポチ & Co", .answersSearch = true});
    ASSERT_TRUE(pet.start());
    const std::u16string address = platform::toWide(pet.address()),
                         line = u"ポチ & Co(" + address + u")";
    now.settings.webLoginOn = true; // for a robot that is not in the list any more
    runSheet(kSettingsRobot, [&] {
        const HWND list = control(RobotPage::kRobotListId),
                   connect = control(RobotPage::kConnectNowId);
        EXPECT_FALSE(IsWindowEnabled(connect));
        const HWND search = control(RobotPage::kSearchId);
        int found = -1;
        for (int tries = 8; tries > 0 && found == -1; --tries) { // a busy machine may answer late
            messages.clear();
            SendMessage(search, BM_CLICK, 0, 0);
            found = int(SendMessage(list, CB_FINDSTRINGEXACT, -1, LPARAM(line.c_str())));
            if (found == -1)
                noteSecondTry("the search did not find the robot");
        }
        ASSERT_GT(found, 0);
        EXPECT_FALSE(IsWindowEnabled(connect)) << "the login is not for whoever answers";
        EXPECT_EQ(messages.size(), 1u) << "so the owner is asked to choose";
        desk::settle(); // the sheet gets the keys back
        EXPECT_EQ(GetFocus(), list);
        pressOn(RobotPage::kRobotListId, Qt::Key_Down, found);

        setenv("QUILLON_SEARCH_FROM", "nowhere", 1);
        SendMessage(search, BM_CLICK, 0, 0);
        EXPECT_EQ(messages.size(), 2u);
        SendMessage(connect, BM_CLICK, 0, 0);
    });
    WSTRING chosen;
    now.settings.connection.GetSelectedAddress(&chosen);
    EXPECT_EQ(chosen.view(), address);
    EXPECT_TRUE(now.connectRequest);
}

TEST_F(Settings, TheVolumeListAsksTheRobot) {
    standin::Robot pet({.address = ""});
    ASSERT_TRUE(pet.start());
    robot.Connect(1, platform::toWide(pet.address()).c_str(), u"owner", u"pass", nullptr);
    ASSERT_TRUE(
        platform::pumpUntil([&] { return robot.SetVolume(1) && pet.seen().volume == 1; }, 20'000));
    const auto lines = [] { return SendMessage(control(Options::kVolumeId), CB_GETCOUNT, 0, 0); };

    runSheet(kSettingsOptions, [&] {
        ASSERT_TRUE(platform::pumpUntil([&] { return lines() == 4; }, 10'000));
        EXPECT_EQ(chosenLine(Options::kVolumeId), 2);
        pressOn(Options::kVolumeId, Qt::Key_Up);
    });
    EXPECT_EQ(now.volume, 2);

    pet.setScript({.answersQuestions = false});
    runSheet(kSettingsOptions, [&] {
        pressOn(Options::kVolumeId, Qt::Key_Down);
        EXPECT_EQ(lines(), 5);
    });
    EXPECT_EQ(now.volume, 3);
    robot.Disconnect();
}

TEST_F(Settings, EachVoiceKeepsItsSlidersAtEveryPosition) {
    const auto preset = [&](int index) { return *(now.presets.begin() + index); };
    now.presets.SelectDefault(preset(0).name);
    sound->SetVoicePresets(now.presets);
    runSheet(kSettingsSpeech, [] {
        const HWND speed = control(Voices::kSpeedId);
        for (int position = 0; position <= 100; ++position) {
            SendMessage(speed, TBM_SETPOS, true, position);
            pressOn(Voices::kVoiceId, Qt::Key_Down);
            ASSERT_EQ(SendMessage(speed, TBM_GETPOS, 0, 0), 50);
            press(Qt::Key_Up);
            ASSERT_EQ(SendMessage(speed, TBM_GETPOS, 0, 0), position);
        }
        press(Qt::Key_Down);
        pressOn(Voices::kPitchId, Qt::Key_Right, 7);
        pressOn(Voices::kAccentId, Qt::Key_Home);
        pressOn(Voices::kVolumeId, Qt::Key_Left);
        pressOn(Voices::kIsDefaultId, Qt::Key_Space, 2);
        EXPECT_TRUE(SendMessage(control(Voices::kIsDefaultId), BM_GETCHECK, 0, 0));
    });
    EXPECT_EQ(preset(0).params, (VOICE_PARAMS{1, 0.5, 0.5, 1}));
    EXPECT_EQ(preset(1).params, (VOICE_PARAMS{0.5, 0.57, 0, 0.99}));
    EXPECT_EQ(now.presets.GetDefaultName(), preset(1).name);
}

TEST_F(Settings, KeywordsAreAddedReplacedAndDeleted) {
    KEYWORD_ENTRY orphan;
    orphan.Set(u"orphan", 0x7F7F7F00, 0, 0);
    FILEWRITER writer;
    writer.OpenMemory();
    writeFields(writer, 1, 1, orphan);
    FILEREADER reader;
    reader.OpenMemory({reinterpret_cast<const char*>(writer.GetMemoryData()), writer.GetSize()});
    ASSERT_TRUE(now.keywords.Read(reader));

    const std::u16string longWord(10'000, u'あ');
    runSheet(kSettingsKeywords, [&] {
        const HWND list = GetDlgItem(control(Keywords::kKeywordListId),
                                     KEYWORDLISTWND1::XS_KEYWORDLISTWND::kListId);
        const auto add = [](const std::u16string& word, int key) {
            type(Keywords::kKeywordId, word);
            pressOn(Keywords::kMotionId, key);
            push(Keywords::kAddKeywordId);
        };
        EXPECT_FALSE(IsWindowEnabled(control(Keywords::kAddKeywordId)));
        add(u"おすわり", Qt::Key_Home);
        add(u"paw", Qt::Key_Down);
        add(u"おすわり", Qt::Key_Down);
        EXPECT_THAT(rowsOf(list, 2), ElementsAre("orphan|---", "paw|No", "おすわり|Pardon?"));

        SetFocus(list);
        press(Qt::Key_Up);
        EXPECT_EQ(GetWindowText(control(Keywords::kKeywordId)), u"paw");
        EXPECT_EQ(chosenLine(Keywords::kMotionId), 1);
        pressOn(Keywords::kDeleteKeywordId, Qt::Key_Space);
        EXPECT_EQ(GetWindowText(control(Keywords::kKeywordId)), u"おすわり");
        EXPECT_EQ(chosenLine(Keywords::kMotionId), 2);
        press(Qt::Key_Space);
        EXPECT_EQ(GetWindowText(control(Keywords::kKeywordId)), u"");
        EXPECT_FALSE(IsWindowEnabled(control(Keywords::kDeleteKeywordId)));
        SetWindowText(control(Keywords::kKeywordId), longWord.c_str()); // pasted
        push(Keywords::kAddKeywordId);
    });
    ASSERT_EQ(now.keywords.GetCount(), 2);
    EXPECT_EQ(*now.keywords.GetAt(0), orphan);
    EXPECT_TRUE(now.keywords.GetAt(1)->keyword.view() == longWord);
}

TEST_F(Settings, TheDictionarySaysWhatItDoesNotTake) {
    Dictionary dialog(kTtsLexiconNative);
    whileOpen([&] { dialog.DoModal(nullptr); },
              [&] {
                  const HWND list = control(Dictionary::kWordListId);
                  const auto add = [](const char16_t* word, const char16_t* reading) {
                      type(Dictionary::kWordId, word);
                      type(Dictionary::kReadingId, reading);
                      press(Qt::Key_Return);
                  };
                  add(u"小鳥遊", u"タカナシ");
                  pressOn(Dictionary::kPartId, Qt::Key_End);
                  add(u"☆", u"ほし");
                  const auto both = rowsOf(list, 3);
                  EXPECT_THAT(both, testing::UnorderedElementsAre("小鳥遊|たかなし|普通名詞",
                                                                  "☆|ほし|記号"));
                  EXPECT_THAT(messages, ElementsAre());

                  add(u"月見里", u"yamanashi");
                  add(u"犬🐕", u"いぬ");
                  EXPECT_EQ(messages.size(), 2u);
                  EXPECT_EQ(GetWindowText(control(Dictionary::kWordId)), u"犬🐕");

                  pressOn(Dictionary::kWordListId, Qt::Key_Down, 2);
                  std::signal(SIGXFSZ, SIG_IGN);
                  rlimit usual;
                  getrlimit(RLIMIT_FSIZE, &usual);
                  const rlimit full = {0, usual.rlim_max};
                  setrlimit(RLIMIT_FSIZE, &full);
                  push(Dictionary::kDeleteWordId);
                  add(u"月見里", u"やまなし");
                  setrlimit(RLIMIT_FSIZE, &usual);
                  EXPECT_EQ(messages.size(), 4u);
                  EXPECT_EQ(rowsOf(list, 3), both);

                  push(Dictionary::kDeleteWordId);
                  EXPECT_THAT(rowsOf(list, 3), ElementsAre(both.at(0)));
                  press(Qt::Key_Escape);
              });
}

TEST(MissedEntries, AreListedUntilTheWindowIsClosed) {
    using Window = ERRORLOGWND1::XS_ERRORLOGWND;
    const platform::ManualClock clock(platform::toUtc(platform::toFileTime({2006, 3, 4, 5, 6})));
    DATACTRL2::DataCtrlHandle db;
    Window window;
    window.Setup(nullptr, db);
    ASSERT_TRUE(window.Create(0, 0, 400, 260, nullptr));
    const HWND list = GetDlgItem(window.GetHwnd(), Window::kEntryListId),
               button = GetDlgItem(window.GetHwnd(), Window::kClearId);

    for (const auto& [target, message] :
         {std::pair<HWND, uint32_t>(button, BM_CLICK), {window.GetHwnd(), WM_CLOSE}}) {
        platform::setClock(&clock);
        while (db->HasDueEntry())
            db->DropDueHead();
        for (const char16_t* name : {u"1", u"2", u"3", u"4", u"5"})
            db->AddTimedEntry(-1, {name, 0, clock.fileTime()}, false);
        platform::setClock(nullptr);
        window.Refresh();
        window.Show(true);
        EXPECT_THAT(rowsOf(list, 2), ElementsAre("2006/03/04 05 : 06|2", "2006/03/04 05 : 06|3"));
        SendMessage(target, message, 0, 0);
        desk::settle();
        EXPECT_FALSE(IsWindowVisible(window.GetHwnd()));
        EXPECT_EQ(db->GetMissedCount() + rowsOf(list, 2).size(), 0u);
    }

    window.Move(0, 0, 600, 400);
    SIZE client;
    RECT rect;
    window.GetClientSize(&client);
    GetWindowRect(list, &rect);
    EXPECT_GT(client.cx, 500);
    EXPECT_EQ((SIZE{rect.width(), rect.height()}), (SIZE{client.cx - 10, client.cy - 80}));
}

} // namespace
