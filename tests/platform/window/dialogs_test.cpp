#include "tests/platform/window/desk.h"

#include "platform/modules/resource_module.h"
#include "platform/window/backend.h"
#include "platform/window/dialogs.h"
#include "platform/window/menus.h"

#include <QEventLoop>
#include <QMenu>
#include <QMessageBox>
#include <QTimer>
#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <sys/eventfd.h>
#include <thread>
#include <unistd.h>

using namespace desk;
using testing::ElementsAre;

namespace {

std::string form(const std::string& title, const std::string& widgets) {
    return "<ui version=\"4.0\"><widget class=\"QDialog\" name=\"Dialog\"><property "
           "name=\"geometry\">"
           "<rect><x>0</x><y>0</y><width>300</width><height>200</height></rect></property>"
           "<property name=\"windowTitle\"><string>" +
           title + "</string></property>" + widgets + "</widget></ui>";
}

std::string widget(const std::string& type, int id, int y, const std::string& text,
                   const std::string& more = "") {
    return "<widget class=\"" + type + "\" name=\"w" + std::to_string(id) +
           "\"><property name=\"geometry\"><rect><x>10</x><y>" + std::to_string(y) +
           "</y><width>120</width><height>24</height></rect></property><property "
           "name=\"text\"><string>" +
           text + "</string></property><property name=\"controlId\" stdset=\"0\"><number>" +
           std::to_string(id) + "</number></property>" + more + "</widget>";
}

/// A language module with a few dialogs, as the packing tool writes it.
HINSTANCE module() {
    static const std::string bytes = [] {
        const std::string buttons =
            widget("QPushButton", IDOK, 140, "OK",
                   "<property name=\"default\"><bool>true</bool></property>") +
            widget("QPushButton", IDCANCEL, 170, "Cancel");
        const std::pair<std::string, std::string> forms[] = {
            {"idd_main",
             form("メイン",
                  widget("QLineEdit", 10, 10, "text") +
                      widget("QRadioButton", 20, 40, "&amp;Left",
                             "<property name=\"group\" stdset=\"0\"><bool>true</bool></property>") +
                      widget("QRadioButton", 21, 70, "&amp;Right") +
                      widget("QCheckBox", 30, 100, "C&amp;heck",
                             "<property name=\"group\" stdset=\"0\"><bool>true</bool></property>") +
                      buttons)},
            {"idd_page1", form("One", widget("QLineEdit", 10, 10, "1"))},
            {"idd_page2", form("Two", widget("QLineEdit", 10, 10, "2"))},
            {"idd_cut", form("Cut", buttons).substr(0, 500)},
            {"idd_layout", form("Layout", "<layout class=\"QVBoxLayout\"/>")},
        };
        std::string head = "QRES", body;
        const auto put = [&](uint32_t value, int size) {
            head.append(reinterpret_cast<const char*>(&value), size_t(size));
        };
        put(1, 4), put(std::size(forms), 4);
        size_t start = 12;
        for (const auto& [name, text] : forms)
            start += 2 + 6 + 2 + name.size() + 8;
        for (const auto& [name, text] : forms) {
            put(6, 2), head += "dialog";
            put(uint32_t(name.size()), 2), head += name;
            put(uint32_t(start + body.size()), 4), put(uint32_t(text.size()), 4);
            body += text;
        }
        return head + body;
    }();
    static const auto made = platform::ResourceModule::fromMemory(
        {reinterpret_cast<const uint8_t*>(bytes.data()), bytes.size()});
    return made.get();
}

/// What the dialog's procedure hears, and what the test does when it has opened.
std::function<intptr_t(HWND, uint32_t, WPARAM, LPARAM)> script;
intptr_t dialogProc(HWND dialog, uint32_t message, WPARAM wParam, LPARAM lParam) {
    return script ? script(dialog, message, wParam, lParam) : 0;
}

class Dialogs : public testing::Test {
protected:
    void SetUp() override {
        owner = open(WS_POPUP, {100, 100, 700, 500});
        heard.clear();
    }
    void TearDown() override {
        script = nullptr;
        handler = nullptr;
        platform::dialogHooks() = {};
        for (const HWND each : platform::threadWindows())
            DestroyWindow(each);
        settle();
    }
    intptr_t run(const char16_t* name = u"IDD_MAIN") {
        return DialogBoxParam(module(), name, owner, dialogProc, 0);
    }
    HWND owner = 0;
};

TEST_F(Dialogs, TheOwnerWaitsWhileMessagesGoOn) {
    SetTimer(owner, 1, 5);
    const QDeadlineTimer patience(10'000);
    script = [&](HWND dialog, uint32_t message, WPARAM wParam, LPARAM) -> intptr_t {
        if (message == WM_INITDIALOG) {
            EXPECT_FALSE(IsWindowVisible(dialog));
            EXPECT_EQ(u"メイン", GetWindowText(dialog));
            SetTimer(dialog, 1, 30);
        }
        if (message != WM_TIMER)
            return message == WM_INITDIALOG;
        if (count(owner, WM_TIMER) <= 2 && !patience.hasExpired())
            return 1;
        KillTimer(dialog, 1);
        EXPECT_FALSE(IsWindowEnabled(owner));
        EXPECT_EQ(GetDlgItem(dialog, 10), GetFocus()); // the first that takes part
        PostMessage(owner, WM_APP, 0, 0);
        if (GetParent(dialog) == owner) {
            // Another one on top of it, closed from within its own handler.
            EXPECT_EQ(5, DialogBoxParam(
                             module(), u"idd_main", dialog,
                             [](HWND inner, uint32_t m, WPARAM, LPARAM) -> intptr_t {
                                 if (m == WM_INITDIALOG)
                                     SetTimer(inner, 1, 20);
                                 if (m == WM_TIMER) {
                                     EXPECT_TRUE(EndDialog(inner, 5));
                                     EXPECT_TRUE(IsWindow(inner)); // until the handler returns
                                 }
                                 return m == WM_INITDIALOG;
                             },
                             0));
            EXPECT_TRUE(IsWindowEnabled(dialog));
        }
        EndDialog(dialog, 7);
        return 1;
    };
    EXPECT_EQ(7, run());
    EXPECT_TRUE(IsWindowEnabled(owner));
    EXPECT_EQ(owner, GetActiveWindow());
    EXPECT_EQ(2, count(owner, WM_ENABLE));
    EXPECT_EQ(1, count(owner, WM_APP));
    EXPECT_GT(count(owner, WM_TIMER), 2);
}

TEST_F(Dialogs, KeysMoveThroughTheControls) {
    struct Step {
        Qt::Key key;
        Qt::KeyboardModifiers modifiers;
        int focused; ///< afterwards
    };
    const std::vector<Step> steps = {
        {Qt::Key_Tab, {}, 21}, // of the radio buttons the chosen one
        {Qt::Key_Tab, {}, 30},
        {Qt::Key_Tab, {}, IDOK},
        {Qt::Key_Tab, {}, IDCANCEL},
        {Qt::Key_Backtab, Qt::ShiftModifier, IDOK},
        {Qt::Key_L, Qt::AltModifier, 20},
        {Qt::Key_Down, {}, 21},
        {Qt::Key_Up, {}, 20},
        {Qt::Key_Escape, {}, 20}, // nobody has closed the dialog for it
        {Qt::Key_Return, {}, 0},
    };
    std::vector<int> commands;
    size_t step = 0;
    script = [&](HWND dialog, uint32_t message, WPARAM wParam, LPARAM) -> intptr_t {
        if (message == WM_INITDIALOG) {
            SendDlgItemMessage(dialog, 21, BM_SETCHECK, 1, 0);
            SetTimer(dialog, 1, 10);
        }
        if (message == WM_COMMAND && HIWORD(wParam) == 0) {
            commands.push_back(LOWORD(wParam));
            if (LOWORD(wParam) == IDOK)
                EndDialog(dialog, 1);
        }
        if (message == WM_TIMER && QApplication::activeWindow() == widgetOf(dialog)) {
            if (step > 0) {
                EXPECT_EQ(steps[step - 1].focused, GetWindowLongPtr(GetFocus(), GWLP_ID)) << step;
            }
            QTest::keyClick(QApplication::activeWindow(), steps[step].key, steps[step].modifiers);
            ++step;
        }
        return message == WM_INITDIALOG;
    };
    EXPECT_EQ(1, run());
    EXPECT_EQ(steps.size(), step);
    EXPECT_THAT(commands, ElementsAre(20, 21, 20, IDCANCEL, IDOK));
}

TEST_F(Dialogs, DamagedTemplatesOpenNothing) {
    for (const char16_t* name : {u"IDD_MISSING", u"IDD_CUT", u"IDD_LAYOUT"})
        EXPECT_EQ(-1, run(name));
    EXPECT_EQ(-1, DialogBoxParam(nullptr, u"IDD_MAIN", owner, dialogProc, 0));
    EXPECT_TRUE(IsWindowEnabled(owner));
}

TEST_F(Dialogs, APageExistsOnceItWasShown) {
    struct Page {
        int made = 0;
        std::vector<int32_t> told;
        intptr_t refuses = 0;
    } pages[2];
    static Page* all;
    all = pages;
    static std::function<void(HWND)> user;
    const auto proc = [](HWND page, uint32_t message, WPARAM, LPARAM lParam) -> intptr_t {
        if (message == WM_INITDIALOG) {
            SetWindowLongPtr(page, GWLP_USERDATA, lParam);
            all[lParam].made++;
            SetTimer(page, 1, 20);
        }
        if (message == WM_TIMER) {
            KillTimer(page, 1);
            user(page);
        }
        if (message != WM_NOTIFY)
            return 0;
        Page& own = all[GetWindowLongPtr(page, GWLP_USERDATA)];
        own.told.push_back(reinterpret_cast<const NMHDR*>(lParam)->code);
        SetWindowLongPtr(page, DWLP_MSGRESULT, own.told.back() == PSN_APPLY ? own.refuses : 0);
        return 1;
    };
    PROPSHEETHEADER sheet = {.parent = owner, .caption = u"Settings", .startPage = 1};
    for (const char16_t* name : {u"IDD_PAGE1", u"IDD_PAGE2"})
        sheet.pages.push_back({module(), name, proc, LPARAM(sheet.pages.size())});

    user = [](HWND page) { PostMessage(GetParent(page), WM_COMMAND, IDOK, 0); };
    EXPECT_EQ(1, PropertySheet(sheet));
    EXPECT_EQ(0, pages[0].made);
    EXPECT_THAT(pages[1].told, ElementsAre(PSN_SETACTIVE, PSN_KILLACTIVE, PSN_APPLY));

    // A page that refuses its values comes to the front and keeps the sheet open.
    pages[0] = pages[1] = {};
    pages[0].refuses = 1;
    sheet.startPage = 0;
    user = [&](HWND page) {
        const HWND window = GetParent(page);
        if (pages[1].made == 0) {
            SendMessage(window, PSM_SETCURSEL, 1, 0);
            return;
        }
        SendMessage(window, PSM_PRESSBUTTON, PSBTN_OK, 0);
        EXPECT_FALSE(IsWindowVisible(page));
        SendMessage(window, PSM_PRESSBUTTON, PSBTN_CANCEL, 0);
    };
    EXPECT_EQ(0, PropertySheet(sheet));
    EXPECT_EQ(1, pages[0].made);
    EXPECT_THAT(pages[0].told, ElementsAre(PSN_SETACTIVE, PSN_KILLACTIVE, PSN_APPLY, PSN_SETACTIVE,
                                           PSN_QUERYCANCEL, PSN_RESET));
    sheet.pages.clear();
    EXPECT_EQ(-1, PropertySheet(sheet));
}

TEST_F(Dialogs, KeysTurnThePagesOfASheet) {
    static std::function<void(HWND)> user;
    const auto proc = [](HWND page, uint32_t message, WPARAM, LPARAM) -> intptr_t {
        if (message == WM_INITDIALOG && user)
            PostMessage(page, WM_APP, 0, 0);
        if (message == WM_APP)
            std::exchange(user, nullptr)(GetParent(page));
        return 0;
    };
    std::string pages;
    user = [&](HWND sheet) {
        const HWND tabs = GetChildWindows(sheet).at(0);
        const std::pair<int, Qt::KeyboardModifiers> keys[] = {
            {Qt::Key_Right, {}},
            {Qt::Key_Tab, {}}, // into the page
            {Qt::Key_Tab, Qt::ControlModifier},
            {Qt::Key_PageDown, Qt::ControlModifier},
            {Qt::Key_PageUp, Qt::ControlModifier},
            {Qt::Key_Backtab, Qt::ControlModifier | Qt::ShiftModifier}};
        for (const auto& [key, modifiers] : keys) {
            ASSERT_TRUE(waitFor([&] { return QApplication::activeWindow() == widgetOf(sheet); }));
            QTest::keyClick(widgetOf(sheet), Qt::Key(key), modifiers);
            for (MSG message; PeekMessage(&message);)
                if (!IsDialogMessage(sheet, message))
                    DispatchMessage(message);
            pages += std::to_string(SendMessage(tabs, TCM_GETCURSEL, 0, 0));
        }
        PostMessage(sheet, WM_CLOSE, 0, 0);
    };
    PROPSHEETHEADER sheet = {.parent = owner};
    for (const char16_t* name : {u"IDD_PAGE1", u"IDD_PAGE2", u"IDD_PAGE1"})
        sheet.pages.push_back({module(), name, proc});
    PropertySheet(sheet);
    EXPECT_EQ("112021", pages);
}

TEST_F(Dialogs, AllThatIsOpenCanBeCancelled) {
    std::vector<int> ends;
    script = [&](HWND dialog, uint32_t message, WPARAM wParam, LPARAM) -> intptr_t {
        if (message == WM_INITDIALOG)
            PostMessage(dialog, WM_APP, 0, 0);
        if (message == WM_APP) {
            PostMessage(dialog, WM_APP + 1, 0, 0);
            ends.push_back(MessageBox(dialog, u"Delete?", u"", MB_YESNO));
        }
        if (message == WM_APP + 1) {
            PostMessage(dialog, WM_APP + 2, 0, 0);
            platform::Menu menu;
            menu.addItem(-1, u"Play", 5);
            ends.push_back(menu.track(dialog, {120, 120}));
        }
        if (message == WM_APP + 2)
            ends.push_back(CancelOpenDialogs() ? -1 : -2);
        if (message == WM_COMMAND && wParam == IDCANCEL) // it asks, and does not want to end
            ends.push_back(MessageBox(dialog, u"Give up?", u"", MB_OKCANCEL));
        return 0;
    };
    EXPECT_EQ(0, run());
    EXPECT_THAT(ends, ElementsAre(-1, 0, IDNO, IDCANCEL));
    EXPECT_TRUE(IsWindowEnabled(owner));
    EXPECT_FALSE(CancelOpenDialogs());
}

/// Once one of the toolkit's dialogs is open and the desktop has made it active.
void inMessage(const std::function<void(QWidget*)>& act) {
    QTimer::singleShot(10, [act] {
        auto* box = qobject_cast<QDialog*>(QApplication::activeWindow());
        box ? act(box) : inMessage(act);
    });
}

TEST_F(Dialogs, TheEndDoesNotWaitForTheQuestionWhetherToReplaceAFile) {
    inMessage([](QWidget* files) {
        QTimer::singleShot(0, [] { CancelOpenDialogs(); });
        qobject_cast<QDialog*>(files)->accept(); // asks in a loop of Qt's
    });
    FileDialog wanted = {.save = true, .folder = u"/proc/self", .name = u"status"};
    EXPECT_EQ(AskForFile(owner, wanted), u"");
}

TEST_F(Dialogs, MessagesAreAnsweredByUserOrTest) {
    for (const auto& [type, key, expected] :
         {std::tuple(MB_YESNO, Qt::Key_Escape, IDNO), std::tuple(MB_YESNO, Qt::Key_Return, IDYES),
          std::tuple(MB_YESNO | MB_DEFBUTTON2, Qt::Key_Return, IDNO),
          std::tuple(MB_OK, Qt::Key_Escape, IDOK)}) {
        inMessage([key = key, this](QWidget* box) {
            EXPECT_FALSE(IsWindowEnabled(owner));
            QTest::keyClick(box, key);
        });
        EXPECT_EQ(expected, MessageBox(owner, u"Text", u"message", type | MB_ICONQUESTION));
    }
    EXPECT_TRUE(IsWindowEnabled(owner));
    platform::dialogHooks().message = [](HWND, const std::u16string& text, const std::u16string&,
                                         uint32_t) { return text == u"save?" ? IDYES : IDNO; };
    EXPECT_EQ(IDYES, MessageBox(owner, u"save?", u"", MB_YESNO));
}

TEST_F(Dialogs, AMessageCanStandBesideAllOtherWindows) {
    const auto shown = [] {
        QStringList texts;
        for (const QWidget* each : QApplication::topLevelWidgets())
            if (const auto* box = qobject_cast<const QMessageBox*>(each); box && box->isVisible())
                texts << box->text();
        return texts;
    };
    ShowMessageBox(u"old", u"message", MB_ICONERROR);
    ShowMessageBox(u"new", u"message", MB_ICONERROR);
    EXPECT_EQ(shown(), QStringList("new"));
    EXPECT_TRUE(IsWindowEnabled(owner));
    EXPECT_FALSE(QApplication::activeModalWidget());
    ASSERT_TRUE(waitFor([] { return qobject_cast<QMessageBox*>(QApplication::activeWindow()); }));
    QTest::keyClick(QApplication::activeWindow(), Qt::Key_Return);
    EXPECT_TRUE(shown().isEmpty());
}

TEST_F(Dialogs, TimersGoOnWhileTheToolkitAsksAQuestionOfItsOwn) {
    SetTimer(owner, 1, 5);
    int during = 0;
    inMessage([&](QWidget* box) {
        heard.clear();
        QEventLoop question; // as the one about an existing file
        QTimer::singleShot(150, &question, &QEventLoop::quit);
        question.exec();
        during = count(owner, WM_TIMER);
        QTest::keyClick(box, Qt::Key_Escape);
    });
    AskForFolder(owner, u"", u"");
    EXPECT_GT(during, 3);
}

TEST_F(Dialogs, TheLoopStillWakesAfterAHandlerHasWaitedForSomething) {
    bool hasCome = false;
    handler = [&](const Heard& h) -> std::optional<LRESULT> {
        hasCome |= h.message == WM_APP;
        return std::nullopt;
    };
    std::thread other;
    QTimer::singleShot(20, [&] {
        platform::Backend::get().notice([&] {
            const int ready = eventfd(1, EFD_CLOEXEC);
            platform::waitServingSent(ready);
            close(ready);
            other = std::thread([this] {
                std::this_thread::sleep_for(std::chrono::milliseconds(50));
                PostMessage(owner, WM_APP, 0, 0);
            });
        });
    });
    EXPECT_TRUE(platform::pumpUntil([&] { return hasCome; }, 5000));
    other.join();
}

TEST_F(Dialogs, AMenuGivesTheChosenCommand) {
    platform::Menu menu;
    menu.addItem(-1, u"One", 500);
    EXPECT_EQ(1, menu.addSeparator());
    const int more = menu.addItem(-1, u"More", 0);
    menu.addItem(more, u"Two", 501);
    menu.setEnabled(0, false);
    for (const bool chooses : {true, false}) {
        QTimer::singleShot(50, [=] {
            QWidget* open = QApplication::activePopupWidget();
            ASSERT_NE(nullptr, open);
            for (const auto key : {Qt::Key_Down, Qt::Key_Right, Qt::Key_Return})
                QTest::keyClick(QApplication::activePopupWidget(), chooses ? key : Qt::Key_Escape);
        });
        EXPECT_EQ(chooses ? 501 : 0, menu.track(owner, {200, 200}));
    }
}

TEST_F(Dialogs, KeysOfCommandsActWhicheverChildHasTheFocus) {
    const std::vector<ACCEL> table = {{FVIRTKEY | FCONTROL, 'D', 40},
                                      {FVIRTKEY | FCONTROL, 'A', 41},
                                      {FVIRTKEY, VK_DELETE, 42},
                                      {FVIRTKEY | FALT, 'X', 43}};
    const HWND text = control(WC_EDIT, owner, 0, u"text"),
               button = control(WC_BUTTON, owner, 0, u"button", {0, 120, 50, 140});
    for (const HWND focused : {text, button}) {
        SetFocus(focused);
        settle();
        struct Case {
            Qt::Key key;
            Qt::KeyboardModifiers modifiers;
            int command;
        };
        for (const auto& [key, modifiers, command] :
             {Case{Qt::Key_D, Qt::ControlModifier, 40},
              Case{Qt::Key_A, Qt::ControlModifier, focused == text ? 0 : 41},
              Case{Qt::Key_Delete, {}, 42},
              Case{Qt::Key_D, Qt::ControlModifier | Qt::ShiftModifier, 0},
              Case{Qt::Key_X, Qt::AltModifier, 43}}) {
            heard.clear();
            QTest::keyClick(QApplication::activeWindow(), key, modifiers);
            for (MSG message; PeekMessage(&message);)
                if (!TranslateAccelerator(owner, table, message)) {
                    TranslateMessage(message);
                    DispatchMessage(message);
                }
            int taken = 0;
            for (const Heard& each : heard)
                if (each.message == WM_COMMAND && HIWORD(each.wParam) == 1)
                    taken = LOWORD(each.wParam);
            EXPECT_EQ(command, taken) << key;
        }
        if (focused == text) {
            EXPECT_EQ(u"text", GetWindowText(text)); // Ctrl+D would have deleted
            EXPECT_EQ(4u << 16, SendMessage(text, EM_GETSEL, 0, 0));
        }
    }
    EnableWindow(owner, false);
    EXPECT_FALSE(TranslateAccelerator(owner, table, {.message = WM_KEYDOWN, .wParam = VK_DELETE}));
}

TEST_F(Dialogs, AHeldKeySendsItsCommandOnceUnlessItRepeats) {
    const std::vector<ACCEL> table = {{FVIRTKEY, VK_DELETE, 40}, {FVIRTKEY | FREPEATS, VK_F1, 41}};
    heard.clear();
    for (const WPARAM key : {VK_DELETE, VK_F1})
        for (const LPARAM details : {LPARAM(0), kKeyWasDown, kKeyWasDown})
            EXPECT_TRUE(TranslateAccelerator(
                owner, table, {.message = WM_KEYDOWN, .wParam = key, .lParam = details}));
    const auto count = [this](int command) {
        return std::ranges::count_if(heard, [command](const Heard& each) {
            return each.message == WM_COMMAND && LOWORD(each.wParam) == command;
        });
    };
    EXPECT_EQ(count(40), 1);
    EXPECT_EQ(count(41), 3);
}

} // namespace
