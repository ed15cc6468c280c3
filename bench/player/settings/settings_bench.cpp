// Opening the settings, and refilling their two long lists.
#include "bench/ratio.h"
#include "platform/text/unicode.h"
#include "player/motions/motion_table.h"
#include "player/settings/dictionaryeditdlg.h"
#include "player/settings/keywordlistwnd.h"
#include "player/settings/list_rows.h"
#include "player/settings/projectsetdlg1.h"
#include "tests/support/own_folders.h"
#include "ui/core/postmessagewnd1.h"

#include <QApplication>
#include <QCheckBox>
#include <QComboBox>
#include <QDialog>
#include <QLabel>
#include <QLineEdit>
#include <QTabWidget>

namespace {

void showUntilActive() {
    platform::pumpUntil([] { return QApplication::activeWindow() != nullptr; }, 5000);
    platform::pumpWaiting();
}

/// Lets `user` act on the dialog that `open` shows as soon as it would take a click, and closes it.
void useDialog(const std::function<void()>& open, const std::function<void(HWND)>& user) {
    std::function<void()> act = [&] {
        showUntilActive();
        const HWND dialog = GetActiveWindow();
        user(dialog);
        SendMessage(dialog, WM_CLOSE, 0, 0);
    };
    XS_POSTMESSAGEWND_postmessagewnd1 later;
    later.Register(
        nullptr, [](void* function) { (*static_cast<std::function<void()>*>(function))(); }, &act);
    later.Create();
    later.Post();
    open();
}

/// Eight tabs of 16 controls, as the sheet has them on average.
void openPlainTabs() {
    QDialog dialog;
    auto* tabs = new QTabWidget(&dialog);
    tabs->resize(530, 440);
    for (int tab = 0; tab < 8; ++tab) {
        auto* page = new QWidget;
        for (int row = 0; row < 4; ++row) {
            QWidget* const controls[] = {new QLabel("A label", page),
                                         new QCheckBox("A switch", page), new QComboBox(page),
                                         new QLineEdit(page)};
            for (int column = 0; column < 4; ++column)
                controls[column]->setGeometry(130 * column, 32 * row, 120, 24);
        }
        tabs->addTab(page, "A page");
    }
    dialog.show();
    showUntilActive();
}

void measureSheet(int rounds) {
    KOVACTRLMANAGER1::SilentKova robot;
    StreamHandle sound;
    sound.EnsureCreated();
    bench::compare(
        "opening the sheet / plain tabs", rounds,
        [&] {
            XS_PROJECTSETDLG1_projectsetdlg1 sheet;
            sheet.SetData(robot, sound, {}, {}, false, false);
            useDialog([&] { sheet.DoModal(nullptr, u"Settings", kSettingsRobot, nullptr); },
                      [](HWND) {});
        },
        openPlainTabs);
}

void measureDictionary(int words, int rounds) {
    using Dialog = DICTIONARYEDITDLG1::XS_DICTIONARYEDITDLG;
    constexpr int kNative = kTtsLexiconNative;
    SPEECH_ENGINE engine;
    for (int i = 0; i < words; ++i)
        engine.AddWord(kNative, (u"名" + platform::toWide(std::to_string(i))).c_str(), u"なまえ",
                       kTtsPartFirstNative);

    platform::dialogHooks().message = [](auto...) { return IDOK; };
    Dialog dialog(kTtsLexiconNative);
    useDialog([&] { dialog.DoModal(nullptr); },
              [&](HWND window) {
                  bench::compare(
                      "refilling the dictionary / reading its words", rounds,
                      [&] {
                          SendMessage(window, WM_COMMAND, Dialog::kAddWordId,
                                      0); // an empty word: nothing but the refill
                          platform::pumpWaiting();
                      },
                      [&] {
                          WSTRING text;
                          for (int i = 0, count = engine.GetWordCount(kNative); i < count; ++i) {
                              engine.GetWord(kNative, i, &text);
                              engine.GetReading(kNative, i, &text);
                              engine.GetPart(kNative, i, &text);
                          }
                      });
              });
}

void measureKeywords(int rounds) {
    LoadAllMotionTables();
    KEYWORD_TABLE keywords;
    for (int i = 0; i < 1000; ++i)
        keywords.AddKeyword(platform::toWide("word " + std::to_string(i)), kMotionTableTts, i % 30,
                            true);
    KEYWORDLISTWND1::XS_KEYWORDLISTWND ours;
    ours.Init(nullptr, keywords, nullptr);
    ours.Create(0, WS_POPUP | WS_VISIBLE, 0, 0, 400, 276, nullptr, 0);
    XS_LISTVIEWWND_listviewwnd1 bare;
    bare.RegisterClass(nullptr);
    bare.Create(0, (kReportListStyle & ~WS_CHILD) | WS_POPUP, 0, 0, 400, 276, nullptr, 0);
    bare.InsertColumn(u"Keyword", 0, 170);
    bare.InsertColumn(u"Motion", 1, 170);

    bench::compare(
        "1,000 keywords after an add / filling a bare list", rounds,
        [&] {
            // The first one moves to the end, past all others.
            ours.AddKeyword(WSTRING(ours.GetKeywords().GetAt(0)->keyword), kMotionTableTts, 0,
                            true);
            platform::pumpWaiting();
        },
        [&] {
            bare.DeleteAllItems();
            for (int row = 0; const KEYWORD_ENTRY* entry = keywords.GetAt(row); ++row)
                bare.SetItemText(entry->motionTitle, 1, bare.AppendItem(entry->keyword));
            platform::pumpWaiting();
        });
}

} // namespace

int main(int argc, char** argv) {
    const std::string folder = moveToOwnFolders(argv);
    const bool brief = bench::isBrief(argc, argv);
    const int rounds = brief ? 1 : 11;
    measureSheet(rounds);
    measureDictionary(brief ? 3 : 300, rounds);
    measureKeywords(rounds);
    std::filesystem::remove_all(folder);
}
