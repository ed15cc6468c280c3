// Everything that opens: dialogs, settings, menus, the splash.
#include "gallery/pages.h"

#include "base/program.h"
#include "ui/controls/basiccontrols.h"
#include "ui/core/timerwnd1.h"
#include "ui/skin/initwnd5.h"
#include "ui/window/filelistdlg1.h"
#include "ui/window/popupmenu.h"
#include "ui/window/propertysheet.h"
#include "ui/window/versionimagedlg2.h"

#ifdef WITH_PLAYER
#include "player/connect/kovarestoredlg1.h"
#endif

namespace gallery {
namespace {

/// Fills the controls that the dialog and a page of the settings have in common.
void fillRobotItems(ui::Dialog& dialog) {
    dialog.SetItemText(200, words(u"Name", u"名前"));
    dialog.SetItemText(201, words(u"Found by", u"検索方法"));
    dialog.SetItemText(103, words(u"Connect when the program starts", u"起動時に接続する"));
    dialog.SetItemText(101, words(u"kova.local", u"ロボット"));
    for (const char16_t* text :
         {words(u"Wireless network", u"無線ネットワーク"), words(u"Address", u"アドレス")})
        dialog.AddComboString(102, text);
    dialog.SetComboSel(102, 0);
    dialog.SetCheck(103, true);
}

class RobotPage : public XS_WNDPROPERTYPAGE_wndpropertypage1 {
public:
    RobotPage() : XS_WNDPROPERTYPAGE_wndpropertypage1(u"ROBOT_PAGE") {
        AddCallback(WM_INITDIALOG, &RobotPage::onInit);
    }

private:
    void onInit() { fillRobotItems(*this); }
};

class Search : public XS_WNDDIALOG_wnddlg1 {
public:
    Search() {
        AddCallback(WM_INITDIALOG, &Search::onInit);
        AddCommandCallback(IDOK, 0, &Search::onOk);
        AddCommandCallback(IDCANCEL, 0, &Search::onCancel);
    }

private:
    void onInit() {
        fillRobotItems(*this);
        SetItemText(IDCANCEL, words(u"Cancel", u"キャンセル"));
    }
    void onOk() { End(IDOK); }
    void onCancel() { End(IDCANCEL); }
};

class Greeting : public VERSIONIMAGEDLG2::XS_VERSIONIMAGEDLG {
public:
    Greeting() {
        AddCallback(WM_INITDIALOG, &Greeting::onInit);
        SetBackImage(picture(u"DIALOG").ref());
        SetCloseButtonPicture(picture(u"DIALOG_CLOSE").ref());
        SetCloseButtonPosition({250, 146});
        SetFadeSteps(6);
    }

private:
    void onInit() {
        TEXTCOLOR_graphobj1 title(18), text(13);
        title.font.SetBold(true);
        const struct {
            XS_COLORSTATICWND_staticwnd1& label;
            const TEXTCOLOR_graphobj1& form;
            const char16_t* words;
            RECT at;
        } labels[] = {
            {title_,
             title,
             words(u"Your robot is ready", u"ロボットの準備ができました"),
             {76, 32, 340, 60}},
            {text_,
             text,
             words(
                 u"It is awake and listens to you. Call it by its name, or choose a dance.",
                 u"目を覚まして、あなたの声を聞いています。名前を呼ぶか、ダンスを選んでください。"),
             {76, 68, 336, 134}},
        };
        for (const auto& each : labels) {
            each.label.RegisterClass(nullptr);
            each.label.SetTextForm(each.form);
            each.label.Create(0, WS_CHILD | WS_VISIBLE, each.words, each.at.left, each.at.top,
                              each.at.width(), each.at.height(), this, 100);
        }
    }

    XS_COLORSTATICWND_staticwnd1 title_, text_;
};

class Dialogs : public Page {
    static constexpr int kFirstButton = 600;

    struct Opener {
        std::string name;
        const char16_t* text;
        void (Dialogs::*open)();
    };

    static std::vector<Opener> openers() {
        return {{"dialog", words(u"Dialog", u"ダイアログ"), &Dialogs::openDialog},
                {"settings", words(u"Settings", u"設定"), &Dialogs::openSettings},
                {"picture", words(u"Picture dialog", u"画像ダイアログ"), &Dialogs::openPicture},
#ifdef WITH_PLAYER
                {"restore", words(u"Restore the robot", u"ロボットの復帰"), &Dialogs::openRestore},
#endif
                {"message", words(u"Message", u"メッセージ"), &Dialogs::openMessage},
                {"folders", words(u"Folder listing", u"フォルダーの一覧"), &Dialogs::openFolders},
                {"menu", words(u"Menu", u"メニュー"), &Dialogs::openMenu},
                {"splash", words(u"Splash", u"起動画面"), &Dialogs::openSplash}};
    }

public:
    Dialogs() : Page(Ground::Light) {
        for (int i = 0; i < int(openers().size()); ++i)
            AddCommandCallback(kFirstButton + i, 0, &Dialogs::onButton);
    }

    std::vector<std::pair<std::string, std::function<void()>>> popups() override {
        std::vector<std::pair<std::string, std::function<void()>>> all;
        for (const Opener& opener : openers())
            all.emplace_back(opener.name, [this, open = opener.open] { (this->*open)(); });
        return all;
    }

private:
    void build() override {
        caption(24, 20, words(u"Each button opens something", u"ボタンを押すと開きます"));
        int i = 0;
        for (const Opener& opener : openers()) {
            auto& button = add<XS_BUTTONWND_buttonwnd1>();
            button.RegisterClass(nullptr);
            button.Create(0, kControl, opener.text, 24 + i / 4 * 180, 44 + i % 4 * 38, 164, 28,
                          this, kFirstButton + i);
            ++i;
        }
    }

    void onButton() {
        (this->*openers()[LOWORD(GetWParam()) - kFirstButton].open)();
    }

    void openDialog() {
        Search dialog;
        say(platform::toWide("ended with " +
                             std::to_string(dialog.DoModal(resources(), u"SEARCH", this))));
    }
    void openSettings() {
        RobotPage first;
        XS_WNDPROPERTYPAGE_wndpropertypage1 second(u"SOUND_PAGE");
        XS_PROPERTYDLG_propertyseetdlg1 sheet;
        sheet.AddPage(first.CreatePage(nullptr, resources()));
        sheet.AddPage(second.CreatePage(nullptr, resources()));
        say(sheet.DoModal(nullptr, this, words(u"Settings", u"設定"), 0) ? u"OK" : u"cancelled");
    }
    void openPicture() {
        Greeting dialog;
        dialog.DoModal(nullptr, this);
    }
#ifdef WITH_PLAYER
    void openRestore() {
        KOVARESTOREDLG1::XS_KOVARESTOREDLG().Run(nullptr, this);
    }
#endif
    void openMessage() {
        const int answer = MessageBox(GetHwnd(),
                                      words(u"The robot does not answer. Try again?",
                                            u"ロボットが応答しません。もう一度試しますか？"),
                                      u"Quillon", MB_YESNO | MB_ICONQUESTION);
        say(platform::toWide("answer " + std::to_string(answer)));
    }
    void openFolders() {
        FILELISTDLG1::XS_FILELISTDLG dialog;
        dialog.Init(u"/usr", 9);
        if (dialog.DoModal(GetLanguageModule(), this))
            say(platform::toWide(std::to_string(dialog.GetFolderCount()) + " folders"));
    }
    void openMenu() {
        POPUPMENU menu;
        menu.AddItem(-1, words(u"Play", u"再生"), 700);
        menu.AddItem(-1, words(u"Edit", u"編集"), 701, false);
        menu.AddSeparator();
        const int more = menu.AddItem(-1, words(u"Send to", u"送る"), 0);
        menu.AddItem(more, words(u"Robot", u"ロボット"), 702);
        menu.Track(this, 260, 200, false);
    }
    void openSplash() {
        SplashLine fixed, progress;
        progress.text = words(u"Building the panels…", u"パネルを準備しています…");
        progress.form = TEXTCOLOR_graphobj1(14);
        progress.form.font.SetBold(true);
        progress.form.SetTextColor(RGB(110, 110, 110));
        progress.position = {26, 175};
        splash_.Show(picture(u"SPLASH").ref(), fixed, progress);
        closer_.Register(
            nullptr, 2500, [](void* page) { static_cast<Dialogs*>(page)->closeSplash(); }, this,
            true);
        closer_.Create();
    }
    void closeSplash() {
        splash_.Close();
        closer_.DestroyWindow();
    }

    SPLASH_HOLDER splash_;
    XS_TIMERWND_timerwnd1 closer_;
};

} // namespace

std::unique_ptr<Page> makeDialogsPage() {
    return std::make_unique<Dialogs>();
}

} // namespace gallery
