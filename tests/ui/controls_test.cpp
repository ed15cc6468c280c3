// Wrappers of the standard controls, and drags that leave the pointer where it is.
#include "tests/platform/window/desk.h"
#include "ui/controls/basiccontrols.h"
#include "ui/controls/listviewwndex1.h"
#include "ui/controls/treeviewwnd3.h"
#include "ui/skin/dragscrollwnd.h"

#include <gmock/gmock.h>

namespace {

using testing::ElementsAre;
using testing::IsEmpty;

constexpr uint32_t kChild = WS_CHILD | WS_VISIBLE;

class Parent : public XS_WNDCTRL_wndctrl1, public INTERFACECTRL_listviewwnd1 {
public:
    Parent() {
        for (const int code : {0, int(kListDoubleClick), int(kListFocus), int(kListFocusLost)})
            AddCommandCallback(kAnyControl, code, &Parent::note);
        RegisterClass(nullptr, u"ControlsParent");
        Create(0, u"", WS_POPUP | WS_VISIBLE, 100, 100, 400, 300, {}, 0, 0);
    }
    void OnListFocus(int, uint8_t focused) override { heard_.push_back(focused ? -1 : -2); }
    std::vector<int> take() { return std::exchange(heard_, {}); }

private:
    void note() { heard_.push_back(HIWORD(GetWParam())); }
    std::vector<int> heard_;
};

class Wrappers : public testing::Test {
protected:
    Parent parent_;
};

TEST_F(Wrappers, ListViewKeepsRowsAndTellsOfItsFocus) {
    XS_LISTVIEWWND_listviewwnd1 list;
    list.RegisterClass(nullptr, true);
    list.SetOwnerInterface(&parent_);
    ASSERT_TRUE(list.Create(0, kChild, 0, 0, 300, 200, &parent_, 7));
    list.InsertColumn(u"Title", 0, 150);
    list.InsertColumn(u"Length", 1, 80);
    EXPECT_EQ(list.AppendItem(u"b"), 0);
    EXPECT_EQ(list.AppendItemWithImage(u"c", 0), 1);
    EXPECT_EQ(list.InsertItem(u"a", 0), 0);
    list.SetItemText(u"1:00", 1, 2);
    list.SetItemTextImage(u"犬", 1, -1);
    EXPECT_EQ(list.GetItemCount(), 3);
    EXPECT_EQ(list.GetItemText(0, 1), u"犬");
    EXPECT_EQ(list.GetItemText(1, 2), u"1:00");
    EXPECT_EQ(list.GetItemText(0, 9), u"");

    EXPECT_EQ(list.GetSelectedIndex(), -1);
    list.Select(2);
    list.Select(0);
    EXPECT_THAT(list.GetSelectedItems(), ElementsAre(0, 2));
    list.Select(-1);
    EXPECT_THAT(list.GetSelectedItems(), IsEmpty());

    RECT row, cell;
    ASSERT_TRUE(list.GetItemRect(1, &row) && list.GetSubItemRect(1, 1, &cell));
    EXPECT_FALSE(list.GetItemRect(9, &row));
    ASSERT_TRUE(list.GetItemRect(1, &row));
    EXPECT_EQ(cell.left, 150);
    EXPECT_EQ(list.GetInsertIndexAt({10, row.top + 1}), 1);
    EXPECT_EQ(list.GetInsertIndexAt({10, row.bottom - 1}), 2);
    EXPECT_EQ(list.GetInsertIndexAt({10, 190}), -1);

    parent_.take();
    list.SetFocus();
    desk::settle();
    parent_.SetFocus();
    desk::settle();
    EXPECT_THAT(parent_.take(), ElementsAre(-1, kListFocus, -2, kListFocusLost));
}

TEST_F(Wrappers, PlayListMarksWhatPlaysAndWhereADropGoes) {
    LISTVIEWWNDEX1::XS_PLAY_LISTVIEWWND list;
    list.RegisterClass(nullptr);
    list.CreateWnd(0, kChild, 0, 0, 300, 200, &parent_, 7);
    list.InsertColumn(u"Title", 0, 150);
    for (const char16_t* text : {u"a", u"b", u"c"})
        list.AppendItem(text);
    list.SetPlayingColors(RGB(10, 20, 30), RGB(250, 250, 250));
    list.SetInsertMarkColor(RGB(200, 0, 0));
    list.SetPlayingIndex(1);
    list.SetInsertMark(2);
    const auto row = list.CreateRowBitmap(1);
    ASSERT_FALSE(row.empty());
    EXPECT_EQ(row.row(1)[140] & 0xFFFFFF, 0x0A141Eu);
    EXPECT_EQ(row.row(row.height() - 2)[140] & 0xFFFFFF, 0xC80000u);
    EXPECT_EQ(list.CreateRowBitmap(2).row(1)[140] & 0xFFFFFF, 0xC80000u);
    EXPECT_TRUE(list.CreateRowBitmap(3).empty());
}

TEST_F(Wrappers, TreeFindsItsItems) {
    XS_TREEVIEWWND_treeviewwnd3 tree;
    tree.RegisterClass(nullptr);
    tree.Create(0, kChild | TVS_HASBUTTONS, 0, 0, 200, 60, &parent_, 8);
    const HTREEITEM root = tree.InsertItem(0, 11, u"Music", -1, -1, true);
    const HTREEITEM song = tree.InsertItem(root, 12, u"song", -1, -1, false);
    tree.InsertItem(root, 13, u"Song", -1, -1, false);
    EXPECT_EQ(tree.GetChildCount(0), 1);
    EXPECT_EQ(tree.GetChildCount(root), 2);
    EXPECT_EQ(tree.GetParam(tree.FindChildByText(root, u"Song")), 13);
    EXPECT_EQ(tree.FindChildByText(root, u"son"), 0u);
    EXPECT_EQ(tree.GetChild(root, 2), 0u);
    EXPECT_EQ(tree.GetParent(song), root);
    EXPECT_FALSE(tree.IsExpanded(root));
    EXPECT_TRUE(tree.Expand(root));
    EXPECT_TRUE(tree.IsExpanded(root));
    tree.UpdateItem(song, 14, u"歌", -1, -1, false);
    tree.Select(song);
    EXPECT_EQ(tree.GetSelected(), song);
    EXPECT_EQ(tree.GetText(song), u"歌");
    tree.DeleteItem(0);
    EXPECT_EQ(tree.GetChildCount(root), 2) << "no item is not every item";

    for (int i = 0; i < 20; ++i)
        tree.InsertItem(0, i, u"more", -1, -1, false);
    desk::settle();
    EXPECT_FALSE(tree.ScrollLine(true));
    EXPECT_TRUE(tree.ScrollLine(false));
    tree.DeleteAllItems();
    EXPECT_EQ(tree.GetChildCount(0), 0);
}

TEST_F(Wrappers, SimpleControlsKeepTheirContent) {
    XS_COMBOWND_combownd1 combo;
    COMBOWND2::XS_COMBOWND icons;
    XS_LISTWND_listwnd1 list;
    XS_BUTTONWND_buttonwnd1 button;
    EXPECT_EQ(combo.GetCurSel(), -1) << "no window yet";
    combo.RegisterClass(nullptr);
    combo.Create(0, kChild | CBS_DROPDOWNLIST, 0, 0, 100, 100, &parent_, 1);
    icons.Register(nullptr, 1);
    icons.Create(0, kChild | CBS_DROPDOWNLIST, 0, 30, 100, 100, &parent_, 2);
    list.Register(nullptr);
    list.Create(0, kChild | LBS_NOTIFY, 0, 60, 100, 60, &parent_, 3);
    for (const char16_t* text : {u"b", u"a"}) {
        combo.AddString(text);
        icons.AddItem(text, 0, 0);
        list.AddString(text);
    }
    combo.SetCurSel(1);
    icons.SetCurSel(1);
    EXPECT_EQ(combo.GetCurSel(), 1);
    EXPECT_EQ(icons.GetCurSel(), 1);
    EXPECT_EQ(icons.GetCount(), 2);
    EXPECT_EQ(list.GetCurSel(), -1);

    button.RegisterClass(nullptr);
    button.SetFont(FONTOBJ_fontsys1(15));
    button.Create(0, kChild, u"Play", 0, 130, 80, 24, &parent_, 4);
    EXPECT_EQ(reinterpret_cast<HFONT>(SendMessage(button.GetHwnd(), WM_GETFONT, 0, 0))->height(),
              15);
    parent_.take();
    desk::click(button.GetHwnd(), {10, 10});
    EXPECT_THAT(parent_.take(), ElementsAre(0));
}

struct Wave : XS_DRAGSCROLLWND_wndtype1base2 {
    Wave() {
        AddCallback(slotBegin(Left), &Wave::say<'b'>);
        AddCallback(slotMove(Left), &Wave::say<'m'>);
        AddCallback(slotEnd(Left), &Wave::say<'e'>);
        AddCallback(slotMove(Right), &Wave::say<'r'>);
        RegisterClass(nullptr, u"WaveTest");
    }
    template <char What>
    void say() {
        heard += What;
    }
    std::string heard;
};

TEST_F(Wrappers, DragBeginsBeyondTheThreshold) {
    Wave wave;
    wave.Create(0, u"", kChild, 0, 0, 200, 100, &parent_, 0, 5);
    const auto mouse = [&](uint32_t message, int x, int y) {
        SendMessage(wave.GetHwnd(), message, 0, MAKELPARAM(x, y));
    };
    int x = 0, y = 0;
    mouse(WM_LBUTTONDOWN, 50, 50);
    mouse(WM_MOUSEMOVE, 53, 52);
    mouse(WM_LBUTTONUP, 53, 52);
    EXPECT_EQ(wave.heard, "") << "a click";
    mouse(WM_LBUTTONDOWN, 50, 50);
    mouse(WM_MOUSEMOVE, 57, 48);
    wave.GetDragOffset(&x, &y);
    EXPECT_EQ((POINT{x, y}), (POINT{7, -2}));
    wave.GetDragAnchor(&x, &y);
    EXPECT_EQ((POINT{x, y}), (POINT{50, 50}));
    mouse(WM_LBUTTONUP, 57, 48);
    mouse(WM_RBUTTONDOWN, 50, 50);
    mouse(WM_MOUSEMOVE, 50, 60);
    mouse(WM_RBUTTONUP, 50, 60);
    EXPECT_EQ(wave.heard, "bmer");
    EXPECT_NE(GetCapture(), wave.GetHwnd());
}

} // namespace
