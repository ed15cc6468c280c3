// Dialogs, settings and the main loop, answered by messages as a user's keys and clicks would be.
#include "base/inifile.h"
#include "base/program.h"
#include "platform/core/clock.h"
#include "platform/files/files.h"
#include "platform/modules/resource_module.h"
#include "tests/platform/window/desk.h"
#include "ui/controls/basiccontrols.h"
#include "ui/core/postmessagewnd1.h"
#include "ui/core/timerwnd1.h"
#include "ui/skin/dragscrollwnd.h"
#include "ui/skin/initwnd5.h"
#include "ui/window/filelistdlg1.h"
#include "ui/window/mainloop1.h"
#include "ui/window/propertysheet.h"
#include "ui/window/versionimagedlg2.h"

#include <gmock/gmock.h>

#include <filesystem>
#include <fstream>

namespace {

using testing::ElementsAre;

std::vector<std::string> heard;

/// A module with one dialog: a combo box (10), a check box (11), a text (12), OK and Cancel.
const platform::ResourceModule* module() {
    static const std::string form = [] {
        const auto widget = [](const char* type, int id, int y) {
            return "<widget class=\"" + std::string(type) + "\" name=\"w" + std::to_string(id) +
                   "\"><property name=\"geometry\"><rect><x>8</x><y>" + std::to_string(y) +
                   "</y><width>120</width><height>24</height></rect></property><property "
                   "name=\"controlId\" stdset=\"0\"><number>" +
                   std::to_string(id) + "</number></property></widget>";
        };
        return "<ui version=\"4.0\"><class>D</class><widget class=\"QDialog\" name=\"D\"><property "
               "name=\"geometry\"><rect><x>0</x><y>0</y><width>200</width><height>160</height>"
               "</rect></property>" +
               widget("QComboBox", 10, 8) + widget("QCheckBox", 11, 36) +
               widget("QLineEdit", 12, 64) + widget("QPushButton", 1, 92) +
               widget("QPushButton", 2, 120) + "</widget></ui>";
    }();
    static const std::string file = [] {
        std::string out = "QRES";
        const auto number = [&](uint32_t value, int size) {
            for (int i = 0; i < size; ++i)
                out += char(value >> 8 * i & 0xFF);
        };
        number(1, 4), number(1, 4);
        number(6, 2), out += "dialog";
        number(3, 2), out += "ask";
        number(12 + 12 + 9, 4), number(uint32_t(form.size()), 4);
        return out + form;
    }();
    static const auto loaded = platform::ResourceModule::fromMemory(
        {reinterpret_cast<const uint8_t*>(file.data()), file.size()});
    return loaded.get();
}

class Ask : public XS_WNDDIALOG_wnddlg1 {
public:
    explicit Ask(std::string name) : name_(std::move(name)) {
        AddCallback(WM_INITDIALOG, &Ask::onInit);
        AddCallback(WM_USER, &Ask::onUser);
        AddCallback(WM_DESTROY, &Ask::onDestroy);
        AddCommandCallback(IDOK, 0, &Ask::onOk);
    }
    std::function<void(Ask&)> opened;

private:
    void onInit() {
        heard.push_back(name_ + " opens");
        PostMessage(GetHwnd(), WM_USER + 1, 0, 0);
    }
    void onUser() {
        if (opened)
            opened(*this);
    }
    void onOk() {
        End(7);
        heard.push_back(name_ + (IsCreated() ? " still open" : " closed at once"));
    }
    void onDestroy() { heard.push_back(name_ + " closes"); }
    std::string name_;
};

class Dialogs : public testing::Test {
protected:
    void SetUp() override { heard.clear(); }
};

TEST_F(Dialogs, NestedDialogsLetTimersAndPostedCallsThrough) {
    int ticks = 0, posted = 0;
    XS_TIMERWND_timerwnd1 timer;
    timer.Register(
        nullptr, 5, [](void* n) { ++*static_cast<int*>(n); }, &ticks, true);
    timer.Create();
    XS_POSTMESSAGEWND_postmessagewnd1 post;
    post.Register(
        nullptr, [](void* n) { ++*static_cast<int*>(n); }, &posted);
    post.Create();

    Ask outer("outer"), inner("inner");
    outer.opened = [&](Ask& dialog) {
        EXPECT_EQ(inner.DoModal(module(), u"ASK", &dialog), 7);
        EXPECT_TRUE(dialog.IsEnabled());
        SendMessage(dialog.GetHwnd(), WM_COMMAND, IDOK, 0);
    };
    inner.opened = [&](Ask& dialog) {
        EXPECT_FALSE(outer.IsEnabled()) << "the owner waits";
        ticks = 0;
        post.Post();
        EXPECT_TRUE(platform::pumpUntil([&] { return ticks >= 2 && posted == 1; }, 5000));
        SendMessage(dialog.GetHwnd(), WM_COMMAND, IDOK, 0);
    };
    EXPECT_EQ(outer.DoModal(module(), u"ASK", {}), 7);
    EXPECT_THAT(heard, ElementsAre("outer opens", "inner opens", "inner still open", "inner closes",
                                   "outer still open", "outer closes"));
    EXPECT_EQ(outer.DoModal(module(), u"MISSING", {}), -1);
}

TEST_F(Dialogs, ItemsKeepWhatTheyAreGiven) {
    Ask dialog("d");
    dialog.opened = [](Ask& d) {
        d.AddComboString(10, u"one");
        d.AddComboString(10, u"One more");
        d.AddComboString(10, u"ONE");
        EXPECT_EQ(d.FindComboString(10, u"ONE"), 2);
        EXPECT_EQ(d.FindComboString(10, u"on"), -1);
        d.SetComboSel(10, 1);
        EXPECT_EQ(d.GetComboSel(10), 1);
        EXPECT_EQ(d.GetComboString(10, 1), u"One more");
        EXPECT_EQ(d.GetComboString(10, 9), u"");
        d.SetCheck(11, true);
        EXPECT_TRUE(d.IsItemChecked(11));
        d.SetItemText(12, u"名前");
        EXPECT_EQ(d.GetItemText(12), u"名前");
        d.EnableItem(12, false);
        EXPECT_FALSE(d.IsItemEnabled(12));
        EXPECT_FALSE(d.IsItemEnabled(99));
        d.End(1);
    };
    EXPECT_EQ(dialog.DoModal(module(), u"ASK", {}), 1);
}

TEST_F(Dialogs, CloseBoxIsACancelThatADisabledButtonForbids) {
    int cancelled = 0;
    struct Cancelling : XS_WNDDIALOG_wnddlg1 {
        explicit Cancelling(int* count) : count(count) {
            AddCallback(WM_INITDIALOG, &Cancelling::onInit);
            AddCallback(WM_USER, &Cancelling::onUser);
            AddCommandCallback(IDCANCEL, 0, &Cancelling::onCancel);
        }
        void onInit() { PostMessage(GetHwnd(), WM_USER, 0, 0); }
        void onUser() {
            EnableItem(IDCANCEL, false);
            SendMessage(GetHwnd(), WM_CLOSE, 0, 0);
            EXPECT_EQ(*count, 0);
            EnableItem(IDCANCEL, true);
            SendMessage(GetHwnd(), WM_CLOSE, 0, 0);
        }
        void onCancel() {
            ++*count;
            End(2);
        }
        int* count;
    } dialog(&cancelled);
    EXPECT_EQ(dialog.DoModal(module(), u"ASK", {}), 2);
    EXPECT_EQ(cancelled, 1);
}

TEST_F(Dialogs, PagesTellTheirOwnerAndMayRefuse) {
    struct Owner : INTERFACECTRL_wndpropertypage1 {
        void OnPageActive(int page, int active) override {
            heard.push_back("page " + std::to_string(page) + (active ? " comes" : " goes"));
        }
    } owner;
    struct Page : XS_WNDPROPERTYPAGE_wndpropertypage1 {
        Page() : XS_WNDPROPERTYPAGE_wndpropertypage1(u"ASK") {
            AddCallback(WM_INITDIALOG, &Page::onInit);
            AddCallback(WM_NOTIFY, &Page::onNotify);
            AddCallback(WM_USER, &Page::onUser);
        }
        void onInit() { PostMessage(GetHwnd(), WM_USER, 0, 0); }
        void onUser() {
            for (int i = 0; i < 2; ++i)
                SendMessage(GetParent(GetHwnd()), PSM_PRESSBUTTON, PSBTN_OK, 0);
        }
        void onNotify() {
            if (reinterpret_cast<const NMHDR*>(GetLParam())->code != PSN_APPLY)
                return;
            heard.push_back("apply");
            SetResult(++applied == 1); // refuses once
        }
        int applied = 0;
    } first, second;
    first.SetOwnerInterface(4, &owner);
    XS_PROPERTYDLG_propertyseetdlg1 sheet;
    EXPECT_FALSE(sheet.DoModal(nullptr, {}, u"Settings", 0)) << "no pages";
    sheet.AddPage(first.CreatePage(nullptr, module()));
    sheet.AddPage(second.CreatePage(nullptr, module()));
    EXPECT_TRUE(sheet.DoModal(nullptr, {}, u"Settings", 0));
    EXPECT_FALSE(first.IsCreated());
    EXPECT_EQ(heard.front(), "page 4 comes");
    EXPECT_EQ(std::count(heard.begin(), heard.end(), "apply"), 2) << "the second was never shown";
}

ui::Image picture(int width, int height) {
    const std::vector<uint8_t> rgba(size_t(width) * height * 4, 255);
    const SIZE size{width, height};
    return ui::Image::adopt(CreateImageFromPixels(&size, rgba.data()));
}

TEST_F(Dialogs, PictureDialogFadesInAndAsksBeforeItCloses) {
    struct Version : VERSIONIMAGEDLG2::XS_VERSIONIMAGEDLG {
        void OnOpened() override {
            heard.push_back("opened");
            const HWND button = GetChildWindows(GetHwnd()).at(0);
            for (int i = 0; i < 3; ++i) {
                SetCloseOnClick(i > 0);
                SendMessage(button, WM_LBUTTONDOWN, 0, 0);
                SendMessage(button, WM_LBUTTONUP, 0, 0);
            }
        }
        bool CanClose() override {
            heard.push_back("asked");
            return heard.size() != 3;
        }
    } dialog;
    SIZE size;
    dialog.SetBackImage(picture(120, 80).ref());
    dialog.SetCloseButtonPicture(picture(20, 80).ref());
    dialog.SetFadeSteps(2);
    EXPECT_FALSE(dialog.DoModal(nullptr, {}));
    dialog.GetClientSize(&size);
    EXPECT_EQ(size, (SIZE{120, 80}));
    EXPECT_THAT(heard, ElementsAre("opened", "asked", "asked", "asked"));
}

TEST_F(Dialogs, AQuietPictureDialogShowsOnlyWithItsOwnerAndEnterClosesIt) {
    struct Waiting : VERSIONIMAGEDLG2::XS_VERSIONIMAGEDLG {
        void OnOpened() override {
            EXPECT_FALSE(IsWindowVisible(GetHwnd()));
            ShowWindow(GetParent(GetHwnd()), SW_SHOW);
            PostMessage(GetHwnd(), WM_KEYDOWN, VK_RETURN, 0);
        }
        bool CanClose() override { return wasSeen = IsWindowVisible(GetHwnd()), true; }
        bool wasSeen = false;
    } dialog;
    const HWND owner = desk::make(WS_POPUP);
    dialog.SetFadeSteps(1);
    dialog.SetQuiet(true);
    dialog.DoModal(nullptr, owner);
    EXPECT_TRUE(dialog.wasSeen);
    DestroyWindow(owner);
}

TEST_F(Dialogs, FolderListHasTheFilesThatWereAskedFor) {
    namespace fs = std::filesystem;
    const fs::path root = fs::path(std::getenv("QUILLON_HOME")) / "music";
    for (const char* name : {"b/x.mp3", "b/deep/y.WAV", "a/z.txt", "top.wma", "mp3"}) {
        fs::create_directories((root / name).parent_path());
        std::ofstream(root / name) << "x";
    }
    fs::create_directory_symlink(root, root / "b" / "back");
    FILELISTDLG1::XS_FILELISTDLG list;
    for (const char16_t* type : {u"wav", u"mp3", u"wma"})
        list.AddFilter(type);
    const auto found = [&](int depth) {
        list.Init(root.u16string().c_str(), depth);
        EXPECT_TRUE(list.DoModal(GetLanguageModule(), {}));
        std::string all;
        WSTRING name, path;
        for (int i = 0; list.GetFolder(i, &name, &path); ++i) {
            all += " " + fs::path(std::u16string(name.view())).string() + ":";
            for (int f = 0; list.GetFile(i, f, &name, &path); ++f)
                all += fs::path(std::u16string(name.view())).string();
        }
        return all;
    };
    EXPECT_EQ(found(-1), " music:top.wma a: b:x.mp3 deep:y.WAV");
    EXPECT_EQ(found(1), " music:top.wma a: b:x.mp3");
    EXPECT_EQ(found(0), " music:top.wma");
}

class Window : public XS_WNDCTRL_wndctrl1 {
public:
    Window() {
        AddCommandCallback(kAnyControl, kAnyCode, &Window::onCommand);
        AddCallback(WM_DESTROY, &Window::onDestroy);
        RegisterClass(nullptr, u"DialogsTestWnd");
        Create(0, u"", WS_POPUP | WS_VISIBLE | WS_THICKFRAME, 50, 60, 300, 200, {}, 0, 0);
    }
    void onCommand() {
        if (HIWORD(GetWParam()) == 1) // from a key
            heard.push_back("command " + std::to_string(LOWORD(GetWParam())));
    }
    void onDestroy() { PostQuitMessage(3); }
};

TEST_F(Dialogs, MainLoopOffersKeysToHooksThenToTables) {
    Window window;
    XS_EDITWND_editwnd1 edit;
    edit.Register(nullptr);
    edit.Create(0, WS_CHILD | WS_VISIBLE, 0, 0, 100, 20, &window, 5);
    edit.SetFocus();
    heard.clear();
    const int table = NewAccelTable(window.GetHwnd());
    AddAccelKey(table, 0x03, VK_DELETE, 40);
    AddAccelKey(table, 0x03, 'Q', 41);
    const int keys = AddKeyHook(
        [](void*, const MSG& message) {
            return message.message == WM_KEYDOWN && message.wParam == 'Q';
        },
        nullptr);
    const int all = AddMessageHook(
        [](void*, const MSG& message) {
            if (message.message == WM_KEYDOWN)
                heard.push_back("after " + std::to_string(message.wParam));
        },
        nullptr);
    for (const int key : {int('Q'), int(VK_DELETE), int(VK_F1)})
        PostMessage(edit.GetHwnd(), WM_KEYDOWN, key, 1);
    PostMessage(window.GetHwnd(), WM_CLOSE, 0, 0);
    EXPECT_EQ(RunMessageLoop(), 3);
    EXPECT_THAT(heard, ElementsAre("command 40", "after 46", "after 112"));
    RemoveKeyHook(keys);
    RemoveMessageHook(all);
    ReleaseAccelTable(table);
}

TEST_F(Dialogs, AMessageClosesWithItsOwner) {
    struct Owner : XS_WNDCTRL_wndctrl1 {
        Owner() {
            RegisterClass(nullptr, u"MessageOwner");
            Create(0, WS_POPUP | WS_VISIBLE, 0, 0, 200, 100, {}, 0);
        }
    } owner;
    XS_TIMERWND_timerwnd1 timer;
    timer.Register(
        nullptr, 20, [](void* window) { static_cast<Owner*>(window)->DestroyWindow(); }, &owner,
        true);
    timer.Create();
    EXPECT_EQ(MessageBox(owner.GetHwnd(), u"Go on?", u"", MB_YESNO), IDNO);
}

TEST_F(Dialogs, WindowComesBackWhereItWas) {
    RECT rect;
    {
        Window window;
        window.SetWindowPos(0, 70, 80, 320, 210, SWP_NOZORDER);
        window.SavePlacement(u"Place");
    }
    Window again;
    again.RestorePlacement(u"Place", 0, SW_SHOWNORMAL, 0, 0, 10, 10);
    again.GetWindowRect(&rect);
    EXPECT_EQ(rect, (RECT{70, 80, 390, 290}));

    SetIniInt(u"Place", u"NormalPos.left", 90000);
    SetIniInt(u"Place", u"NormalPos.right", 90320);
    again.RestorePlacement(u"Place", 0, SW_SHOWNORMAL, 0, 0, 10, 10);
    again.GetWindowRect(&rect);
    EXPECT_TRUE(IsOnScreen(rect)) << "its screen is gone";
    again.RestorePlacement(u"Place", 1, SW_SHOWNORMAL, 0, 0, 10, 10);
    EXPECT_FALSE(IsWindowVisible(again.GetHwnd()));
}

TEST_F(Dialogs, SplashWithoutPictureDoesNothing) {
    SPLASH_HOLDER splash;
    EXPECT_FALSE(splash.Show(kNoImage, {}, {}));
    splash.SetText(u"text");
    EXPECT_TRUE(splash.Show(picture(60, 30).ref(), {}, {}));
    splash.SetText(u"text");
    splash.Close();
}

TEST_F(Dialogs, EnterIsReportedBeforeItsLineBreakIsTyped) {
    struct Chat : Window {
        Chat() { AddCommandCallback(8, kEditEnter, &Chat::onEnter); }
        void onEnter() {
            sent = edit.GetText();
            edit.SetText(u"");
        }
        XS_EDITWND_editwnd1 edit;
        WSTRING sent;
    } chat;
    chat.edit.Register(nullptr);
    chat.edit.Create(0, WS_CHILD | WS_VISIBLE | ES_MULTILINE | ES_WANTRETURN, 0, 0, 100, 60, &chat,
                     8);
    chat.edit.SetText(u"こんにちは\nrobot");
    EXPECT_EQ(chat.edit.GetText(), u"こんにちは\nrobot");
    chat.edit.SetFocus();
    desk::press(Qt::Key_Return);
    EXPECT_EQ(chat.sent, u"こんにちは\nrobot");
    EXPECT_EQ(chat.edit.GetText(), u"\n");
}

} // namespace
