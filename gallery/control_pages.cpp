// Pages of the standard controls and their wrappers.
#include "gallery/pages.h"

#include "platform/window/dialogs.h"
#include "ui/controls/basiccontrols.h"
#include "ui/controls/listviewwndex1.h"
#include "ui/controls/treeviewwnd3.h"

namespace gallery {
namespace {

class Controls : public Page {
public:
    Controls() : Page(Ground::Light) {}

private:
    HWND control(const char16_t* className, const char16_t* text, uint32_t style, int x, int y,
                 int width, int height, int id, uint32_t exStyle = 0) {
        const HWND window = CreateWindowEx(exStyle, className, text, kControl | style, x, y, width,
                                           height, GetHwnd(), id, nullptr, nullptr);
        SendMessage(window, WM_SETFONT, reinterpret_cast<WPARAM>(FONTOBJ_fontsys1().GetHandle()),
                    1);
        return window;
    }

    void build() override {
        control(WC_BUTTON, words(u"Choice", u"選択"), BS_GROUPBOX, 20, 18, 200, 124, 400);
        for (int i = 0; i < 2; ++i) {
            control(WC_BUTTON, i ? words(u"Off", u"オフ") : words(u"On", u"オン"),
                    BS_AUTORADIOBUTTON | (i ? 0u : uint32_t(WS_GROUP)), 34, 42 + i * 24, 90, 20,
                    401 + i);
            control(WC_BUTTON, i ? words(u"Ears", u"耳") : words(u"Tail", u"しっぽ"),
                    BS_AUTOCHECKBOX, 130, 42 + i * 24, 80, 20, 403 + i);
        }
        SendMessage(GetDlgItem(GetHwnd(), 401), BM_SETCHECK, BST_CHECKED, 0);
        SendMessage(GetDlgItem(GetHwnd(), 404), BM_SETCHECK, BST_CHECKED, 0);
        auto& button = add<XS_BUTTONWND_buttonwnd1>();
        button.RegisterClass(nullptr);
        button.Create(0, kControl, words(u"Search", u"検索"), 34, 100, 84, 26, this, 405);
        control(WC_BUTTON, words(u"Not now", u"使用不可"), WS_DISABLED, 126, 100, 84, 26, 406);

        control(WC_STATIC, words(u"Name", u"名前"), 0, 244, 18, 60, 18, 407);
        auto& edit = add<XS_EDITWND_editwnd1>();
        edit.Register(nullptr);
        edit.Create(WS_EX_CLIENTEDGE, kControl | ES_AUTOHSCROLL, 244, 36, 190, 24, this, 408);
        edit.SetText(words(u"A friendly robot", u"やさしいロボット"));
        auto& lines = add<XS_EDITWND_editwnd1>();
        lines.Register(nullptr);
        lines.Create(WS_EX_CLIENTEDGE,
                     kControl | ES_MULTILINE | ES_WANTRETURN | ES_AUTOVSCROLL | WS_VSCROLL, 244, 70,
                     190, 72, this, 409);
        lines.SetText(words(u"Several lines.\nEnter begins a new one.",
                            u"複数行の文章。\nEnterで改行します。"));

        control(WC_STATIC, words(u"List and combo boxes", u"リストとコンボボックス"), 0, 458, 18,
                200, 18, 410);
        auto& list = add<XS_LISTWND_listwnd1>();
        list.Register(nullptr);
        list.Create(WS_EX_CLIENTEDGE, kControl | LBS_NOTIFY | WS_VSCROLL, 458, 36, 110, 106, this,
                    411);
        auto& combo = add<XS_COMBOWND_combownd1>();
        combo.RegisterClass(nullptr);
        combo.Create(0, kControl | CBS_DROPDOWNLIST, 580, 36, 106, 200, this, 412);
        auto& icons = add<COMBOWND2::XS_COMBOWND>();
        icons.Register(nullptr);
        const int image = icons.AddIcon(resources(), u"PAD_KNOB0_GALLERY1");
        icons.Create(0, kControl | CBS_DROPDOWNLIST, 580, 72, 106, 200, this, 413);
        for (const char16_t* text : {words(u"Walk", u"歩く"), words(u"Sit", u"おすわり"),
                                     words(u"Dance", u"ダンス"), words(u"Sleep", u"おやすみ")}) {
            list.AddString(text);
            combo.AddString(text);
            icons.AddItem(text, image, image);
        }
        combo.SetCurSel(2);
        icons.SetCurSel(0);

        control(WC_STATIC, words(u"Progress, track bar", u"進行状況とトラックバー"), 0, 20, 162,
                200, 18, 414);
        const HWND progress = control(PROGRESS_CLASS, u"", 0, 20, 182, 200, 16, 415);
        SendMessage(progress, PBM_SETPOS, 65, 0);
        const HWND track = control(TRACKBAR_CLASS, u"", 0, 20, 206, 200, 30, 416);
        SendMessage(track, TBM_SETPOS, 1, 40);

        control(WC_STATIC, words(u"Number, date, address", u"数値・日付・アドレス"), 0, 244, 162,
                200, 18, 417);
        control(WC_EDIT, u"5", ES_NUMBER, 244, 182, 70, 24, 418, WS_EX_CLIENTEDGE);
        const HWND spin = control(UPDOWN_CLASS, u"",
                                  UDS_AUTOBUDDY | UDS_SETBUDDYINT | UDS_ALIGNRIGHT | UDS_ARROWKEYS,
                                  0, 0, 0, 0, 419);
        SendMessage(spin, UDM_SETRANGE32, 1, 20);
        SendMessage(spin, UDM_SETPOS32, 0, 5);
        control(DATETIMEPICK_CLASS, u"", 0, 326, 182, 108, 24, 420);
        const HWND address =
            control(WC_IPADDRESS, u"", 0, 244, 214, 190, 24, 421, WS_EX_CLIENTEDGE);
        SendMessage(address, IPM_SETADDRESS, 0, 192u << 24 | 168 << 16 | 0 << 8 | 20);

        const HWND tab = control(WC_TABCONTROL, u"", 0, 20, 252, 666, 148, 422);
        for (const char16_t* text : {words(u"Robot", u"ロボット"), words(u"Speech", u"音声"),
                                     words(u"Owner", u"オーナー")}) {
            const TCITEM item{.mask = TCIF_TEXT, .pszText = text};
            SendMessage(tab, TCM_INSERTITEM, 10, reinterpret_cast<LPARAM>(&item));
        }
    }
};

class Lists : public Page {
public:
    Lists() : Page(Ground::Light) { AddCallback(WM_DRAWITEM, &Lists::onDrawItem); }

private:
    void build() override {
        const char16_t* titles[] = {
            words(u"Morning song", u"朝のうた"), words(u"Walk in the park", u"公園でおさんぽ"),
            words(u"News at noon", u"お昼のニュース"), words(u"Rain on the roof", u"屋根の雨音"),
            words(u"Good night", u"おやすみなさい")};
        tree_.RegisterClass(nullptr);
        tree_.CreateImageList(16, 16);
        const int folder = tree_.AddIcon(resources(), u"FOLDER_GALLERY1");
        const int song = tree_.AddIcon(resources(), u"SONG_GALLERY1");
        tree_.Create(WS_EX_CLIENTEDGE,
                     kControl | TVS_HASBUTTONS | TVS_LINESATROOT | TVS_SHOWSELALWAYS, 20, 20, 200,
                     380, this, 500);
        const HTREEITEM music =
            tree_.InsertItem(0, 1, words(u"Music", u"音楽"), folder, folder, true);
        for (const char16_t* title : titles)
            tree_.InsertItem(music, 2, title, song, song, false);
        tree_.InsertItem(0, 3, words(u"Radio", u"ラジオ"), folder, folder, true);
        tree_.InsertItem(0, 4, words(u"Motions", u"モーション"), folder, folder, true);
        tree_.Expand(music);
        tree_.Select(tree_.GetChild(music, 1));

        list_.RegisterClass(nullptr, true);
        const int icon = list_.AddIcon(resources(), u"SONG_GALLERY1");
        list_.Create(WS_EX_CLIENTEDGE, kControl | LVS_SHOWSELALWAYS | LVS_EDITLABELS, 236, 20, 450,
                     180, this, 501);
        play_.RegisterClass(nullptr, true);
        play_.AddIcon(resources(), u"SONG_GALLERY1");
        play_.CreateWnd(WS_EX_CLIENTEDGE, kControl | LVS_SINGLESEL, 236, 220, 450, 180, this, 502);
        for (XS_LISTVIEWWND_listviewwnd1* list :
             {&list_, static_cast<XS_LISTVIEWWND_listviewwnd1*>(&play_)}) {
            list->InsertColumn(words(u"Title", u"タイトル"), 0, 220);
            list->InsertColumn(words(u"Length", u"長さ"), 1, 80);
            list->InsertColumn(words(u"Kind", u"種類"), 2, 120);
            for (int row = 0; row < 5; ++row) {
                list->AppendItemWithImage(titles[row], icon);
                list->SetItemText(
                    platform::toWide(std::to_string(row + 2) + ":0" + std::to_string(row)).c_str(),
                    1, row);
                list->SetItemText(words(u"Song", u"曲"), 2, row);
            }
        }
        list_.Select(2);
        play_.SetPlayingIndex(1);
        play_.SetInsertMark(4);
    }

    void onDrawItem() {
        play_.DrawItem(GetWParam(), reinterpret_cast<const DRAWITEMSTRUCT*>(GetLParam()));
    }

    XS_TREEVIEWWND_treeviewwnd3 tree_;
    XS_LISTVIEWWND_listviewwnd1 list_;
    LISTVIEWWNDEX1::XS_PLAY_LISTVIEWWND play_;
};

} // namespace

std::unique_ptr<Page> makeControlsPage() {
    return std::make_unique<Controls>();
}
std::unique_ptr<Page> makeListsPage() {
    return std::make_unique<Lists>();
}

} // namespace gallery
