#include "tests/platform/window/desk.h"

#include "platform/window/dialogs.h"
#include "platform/window/transfer.h"

#include <QAccessible>
#include <QAction>
#include <QHeaderView>
#include <QInputMethodEvent>
#include <QMimeData>
#include <QScrollBar>
#include <QTextDocumentFragment>
#include <QToolTip>
#include <gmock/gmock.h>
#include <gtest/gtest.h>

using namespace desk;
using testing::ElementsAre;

namespace {

struct Told {
    int32_t code;
    uint32_t changed = 0, before = 0, now = 0;
    int item = -1;
    bool operator==(const Told&) const = default;
};
void PrintTo(const Told& t, std::ostream* out) {
    *out << t.code << " changed " << t.changed << " from " << t.before << " to " << t.now
         << " item " << t.item;
}

/// A window that writes down what its controls tell it.
class Controls : public testing::Test {
protected:
    void SetUp() override {
        handler = [this](const Heard& h) -> std::optional<LRESULT> {
            if (h.message == WM_COMMAND)
                told.push_back({int32_t(HIWORD(h.wParam))});
            if (h.message != WM_NOTIFY)
                return std::nullopt;
            const auto* header = reinterpret_cast<const NMHDR*>(h.lParam);
            if (header->code == NM_CUSTOMDRAW)
                return 0;
            Told now = {header->code};
            if (header->code == LVN_ITEMCHANGED) {
                const auto* row = reinterpret_cast<const NMLISTVIEW*>(h.lParam);
                now = {header->code, row->uChanged, row->uOldState, row->uNewState, row->iItem};
            }
            told.push_back(now);
            return answer;
        };
        top = open();
    }
    void TearDown() override {
        handler = nullptr;
        for (const HWND each : platform::threadWindows())
            DestroyWindow(each);
        settle();
    }

    LRESULT send(uint32_t message, WPARAM wParam = 0, LPARAM lParam = 0) {
        return SendMessage(window, message, wParam, lParam);
    }
    std::vector<int32_t> codes() {
        std::vector<int32_t> result;
        for (const Told& each : std::exchange(told, {}))
            result.push_back(each.code);
        return result;
    }
    int addRow(const char16_t* text, int at = 1000) {
        const LVITEM item = {.mask = LVIF_TEXT, .iItem = at, .pszText = text};
        return int(send(LVM_INSERTITEM, 0, LPARAM(&item)));
    }
    void selectRow(int row) {
        const LVITEM item = {.state = LVIS_SELECTED | LVIS_FOCUSED,
                             .stateMask = LVIS_SELECTED | LVIS_FOCUSED};
        send(LVM_SETITEMSTATE, WPARAM(row), LPARAM(&item));
    }
    HTREEITEM addNode(const char16_t* text, HTREEITEM parent = TVI_ROOT, bool hasButton = false) {
        const TVINSERTSTRUCT node = {
            .hParent = parent,
            .item = {.mask = TVIF_TEXT | TVIF_CHILDREN, .pszText = text, .cChildren = hasButton}};
        return HTREEITEM(send(TVM_INSERTITEM, 0, LPARAM(&node)));
    }

    HWND top = 0, window = 0;
    std::vector<Told> told;
    LRESULT answer = 0;
};

TEST_F(Controls, WhichChangeByTheProgramNotifies) {
    struct Case {
        const char* what;
        const char16_t* windowClass;
        uint32_t style;
        std::function<void()> prepare, change;
        bool notifies;
    };
    const auto text = [&] { SetWindowText(window, u"new"); };
    const auto entries = [&](uint32_t add) {
        return [this, add] {
            for (const char16_t* each : {u"one", u"two"})
                send(add, 0, LPARAM(each));
        };
    };
    const auto rows = [&] { addRow(u"one"), addRow(u"two"), selectRow(0); };
    HTREEITEM node = 0;
    const auto nodes = [&] {
        node = addNode(u"one", TVI_ROOT, true);
        addNode(u"below", node);
        addNode(u"two");
    };
    const Case cases[] = {
        {"single-line edit, text", WC_EDIT, 0, {}, text, true},
        {"multi-line edit, text", WC_EDIT, ES_MULTILINE, {}, text, false},
        {"check box", WC_BUTTON, BS_AUTOCHECKBOX, {}, [&] { send(BM_SETCHECK, 1); }, false},
        {"combo box", WC_COMBOBOX, CBS_DROPDOWNLIST, entries(CB_ADDSTRING),
         [&] { send(CB_SETCURSEL, 1); }, false},
        {"list box", WC_LISTBOX, LBS_NOTIFY, entries(LB_ADDSTRING), [&] { send(LB_SETCURSEL, 1); },
         false},
        {"track bar", TRACKBAR_CLASS, 0, {}, [&] { send(TBM_SETPOS, 1, 30); }, false},
        {"tab", WC_TABCONTROL, 0,
         [&] {
             const TCITEM tab = {.mask = TCIF_TEXT, .pszText = u"tab"};
             send(TCM_INSERTITEM, 0, LPARAM(&tab));
             send(TCM_INSERTITEM, 1, LPARAM(&tab));
         },
         [&] { send(TCM_SETCURSEL, 1); }, false},
        {"list view, insert", WC_LISTVIEW, LVS_REPORT, rows, [&] { addRow(u"three"); }, true},
        {"list view, select", WC_LISTVIEW, LVS_REPORT, rows, [&] { selectRow(1); }, true},
        {"list view, delete", WC_LISTVIEW, LVS_REPORT, rows, [&] { send(LVM_DELETEITEM, 0); },
         true},
        {"list view, text of a row", WC_LISTVIEW, LVS_REPORT, rows,
         [&] {
             const LVITEM item = {.mask = LVIF_TEXT | LVIF_IMAGE, .pszText = u"new", .iImage = 3};
             send(LVM_SETITEM, 0, LPARAM(&item));
         },
         false},
        {"tree, select", WC_TREEVIEW, 0, nodes,
         [&] { send(TVM_SELECTITEM, TVGN_CARET, LPARAM(node)); }, true},
        {"tree, delete the selected node", WC_TREEVIEW, 0,
         [&] {
             nodes();
             send(TVM_SELECTITEM, TVGN_CARET, LPARAM(node));
         },
         [&] { send(TVM_DELETEITEM, 0, LPARAM(node)); }, true},
        {"tree, expand for the first time", WC_TREEVIEW, 0, nodes,
         [&] { send(TVM_EXPAND, TVE_EXPAND, LPARAM(node)); }, true},
        {"tree, expand again", WC_TREEVIEW, 0,
         [&] {
             nodes();
             send(TVM_EXPAND, TVE_EXPAND, LPARAM(node));
             send(TVM_EXPAND, TVE_COLLAPSE, LPARAM(node));
         },
         [&] { EXPECT_EQ(1, send(TVM_EXPAND, TVE_EXPAND, LPARAM(node))); }, false},
    };
    for (const Case& each : cases) {
        SCOPED_TRACE(each.what);
        window = control(each.windowClass, top, each.style);
        ASSERT_NE(0u, window);
        if (each.prepare)
            each.prepare();
        told.clear();
        each.change();
        EXPECT_EQ(each.notifies, !told.empty());
        DestroyWindow(window);
    }
}

TEST_F(Controls, ButtonsTellOfClicks) {
    const HWND first = control(WC_BUTTON, top, BS_AUTORADIOBUTTON | WS_GROUP, u"A", {0, 0, 90, 20});
    const HWND second = control(WC_BUTTON, top, BS_AUTORADIOBUTTON, u"B", {0, 30, 90, 50});
    const HWND other =
        control(WC_BUTTON, top, BS_AUTORADIOBUTTON | WS_GROUP, u"C", {0, 60, 90, 80});
    SendMessage(first, BM_SETCHECK, 1, 0);
    SendMessage(other, BM_SETCHECK, 1, 0);
    settle();
    told.clear();
    click(second, {8, 10});
    EXPECT_EQ(second, GetFocus());
    EXPECT_THAT(codes(), ElementsAre(BN_CLICKED));
    EXPECT_EQ(0, SendMessage(first, BM_GETCHECK, 0, 0));
    EXPECT_EQ(1, SendMessage(second, BM_GETCHECK, 0, 0));
    EXPECT_EQ(1, SendMessage(other, BM_GETCHECK, 0, 0)); // a group of its own
    click(second, {8, 10});
    EXPECT_EQ(1, SendMessage(second, BM_GETCHECK, 0, 0));

    window = control(WC_BUTTON, top, BS_AUTOCHECKBOX, u"D", {0, 90, 90, 110});
    settle();
    click(window, {8, 10});
    EXPECT_EQ(1, send(BM_GETCHECK));
    press(Qt::Key_Space);
    EXPECT_EQ(0, send(BM_GETCHECK));
}

TEST_F(Controls, ADialogMayEndInsideAClick) {
    window = control(WC_BUTTON, top, BS_PUSHBUTTON, u"Close");
    handler = [this](const Heard& h) -> std::optional<LRESULT> {
        if (h.message == WM_COMMAND)
            DestroyWindow(top);
        return std::nullopt;
    };
    settle();
    click(window, {5, 5});
    EXPECT_FALSE(IsWindow(top));
}

TEST_F(Controls, TextIsTypedByCharacterMessages) {
    window = control(WC_EDIT, top, ES_MULTILINE, u"a\r\nb");
    SetFocus(window);
    EXPECT_THAT(codes(), ElementsAre(EN_SETFOCUS));
    send(EM_SETSEL, 3, 4); // behind the break
    press(Qt::Key_X, Qt::ShiftModifier);
    press(Qt::Key_Return);
    EXPECT_THAT(codes(), ElementsAre(EN_CHANGE, EN_CHANGE));
    EXPECT_EQ(u"a\r\nx\r\n", GetWindowText(window));
    send(WM_IME_CHAR, u'あ');
    EXPECT_EQ(u"a\r\nx\r\nあ", GetWindowText(window));
    EXPECT_EQ(7, send(WM_GETTEXTLENGTH));
    press(Qt::Key_Backspace);
    EXPECT_EQ(u"a\r\nx\r\n", GetWindowText(window));
}

TEST_F(Controls, AnInputMethodComposesInPlaceAndTypesWhatIsDone) {
    window = control(WC_EDIT, top, 0, u"");
    SetFocus(window);
    settle();
    QWidget* line = widgetOf(window);
    QInputMethodEvent composing(QStringLiteral("にほn"), {});
    QApplication::sendEvent(line, &composing);
    settle();
    EXPECT_EQ(u"", GetWindowText(window));
    EXPECT_GT(line->inputMethodQuery(Qt::ImCursorRectangle).toRect().x(), 20); // but it shows
    QInputMethodEvent done;
    done.setCommitString(QStringLiteral("日本𠮟"));
    QApplication::sendEvent(line, &done);
    settle();
    EXPECT_EQ(u"日本𠮟", GetWindowText(window));
}

TEST_F(Controls, WhatIsBeingComposedComesBeforeAClick) {
    window = control(WC_EDIT, top, 0, u"", {0, 0, 100, 30});
    const HWND ok = control(WC_BUTTON, top, 0, u"OK", {0, 40, 100, 70}, IDOK);
    SetFocus(window);
    QInputMethodEvent composing(QStringLiteral("ぽち"), {});
    QApplication::sendEvent(widgetOf(window), &composing);
    std::u16string taken;
    handler = [&](const Heard& h) -> std::optional<LRESULT> {
        if (h.message == WM_COMMAND && h.wParam == IDOK)
            taken = GetWindowText(window);
        return std::nullopt;
    };
    click(ok, {5, 5});
    EXPECT_EQ(u"ぽち", taken);
}

TEST_F(Controls, AToolTipShowsItsTextAsItIs) {
    window = control(WC_BUTTON, top, 0, u"Play");
    SetToolTip(window, u"<b>再生</b> & <img src=x>");
    QTest::mouseMove(widgetOf(top), {250, 150}); // it may lie on the button already
    settle();
    QTest::mouseMove(widgetOf(window), {5, 5});
    ASSERT_TRUE(waitFor([] { return QToolTip::isVisible(); }));
    EXPECT_EQ(QStringLiteral("<b>再生</b> & <img src=x>"),
              QTextDocumentFragment::fromHtml(QToolTip::text()).toPlainText());
    QToolTip::hideText();
    EXPECT_TRUE(waitFor([] { return !QToolTip::isVisible(); }));
}

TEST_F(Controls, ALimitInBytesHoldsHoweverTheTextComes) {
    int beeps = 0;
    platform::dialogHooks().beep = [&] { ++beeps; };
    platform::setClipboardText(u"aあい𠮟う");
    const std::function<void()> ways[] = {
        [] { press(Qt::Key_V, Qt::ControlModifier); },
        [] { press(Qt::Key_Insert, Qt::ShiftModifier); },
        [&] {
            send(WM_CONTEXTMENU, window, -1);
            QWidget* menu = QApplication::activePopupWidget();
            for (QAction* action : menu->actions())
                if (action->text().startsWith(u"&Paste"))
                    action->trigger();
            menu->close();
        },
        [&] {
            QMimeData mime;
            mime.setText(QStringLiteral("aあいえ"));
            QDragEnterEvent enter({5, 5}, Qt::CopyAction, &mime, Qt::LeftButton, {});
            QDropEvent drop({5, 5}, Qt::CopyAction, &mime, Qt::LeftButton, {});
            for (QEvent* event : {static_cast<QEvent*>(&enter), static_cast<QEvent*>(&drop)})
                QApplication::sendEvent(platform::contentOf(window), event);
        },
    };
    static WNDPROC edit;
    static int pastes;
    const WNDPROC counting = [](HWND each, uint32_t message, WPARAM wParam, LPARAM lParam) {
        pastes += message == WM_PASTE;
        return CallWindowProc(edit, each, message, wParam, lParam);
    };
    for (const uint32_t style : {0u, ES_MULTILINE}) {
        window = control(WC_EDIT, top, style);
        edit = WNDPROC(SetWindowLongPtr(window, GWLP_WNDPROC, intptr_t(counting)));
        send(EM_LIMITBYTES, 6);
        SetFocus(window);
        for (const auto& paste : ways) {
            SCOPED_TRACE(&paste - ways);
            SetForegroundWindow(top);
            SetWindowText(window, u"");
            pastes = beeps = 0;
            paste();
            settle();
            EXPECT_EQ(std::pair(1, 0), std::pair(pastes, beeps));
            EXPECT_EQ(u"aあい", GetWindowText(window));
        }
        send(EM_SETSEL, 3, 3);
        for (const char16_t letter : {u'う', u'b', u'c'})
            send(WM_CHAR, letter);
        EXPECT_EQ(u"aあいb", GetWindowText(window));
        EXPECT_EQ(2, beeps);
        DestroyWindow(window);
    }

    window = control(WC_EDIT, top, ES_NUMBER);
    for (const char16_t* text : {u"12a", u" 34\n"}) {
        platform::setClipboardText(text);
        send(WM_PASTE);
    }
    EXPECT_EQ(u"34", GetWindowText(window));
    platform::dialogHooks() = {};
}

TEST_F(Controls, AScreenReaderKnowsWindowsByTheirToolTips) {
    const auto reader = [](HWND each) {
        return QAccessible::queryAccessibleInterface(widgetOf(each));
    };
    const HWND own = make(WS_CHILD | WS_VISIBLE, top, {0, 0, 30, 30});
    SetToolTipSource(
        own, [](void*, POINT) { return std::u16string(u"Sound"); }, nullptr);
    SetAccessible(own, {.role = platform::Accessible::Role::ToggleButton, .isChecked = true});
    EnableWindow(own, false);
    EXPECT_EQ(u"Sound", reader(own)->text(QAccessible::Name));
    EXPECT_EQ(QAccessible::CheckBox, reader(own)->role());
    EXPECT_TRUE(reader(own)->state().checked && reader(own)->state().disabled);

    EXPECT_EQ(QAccessible::RadioButton,
              reader(control(WC_BUTTON, top, BS_AUTORADIOBUTTON))->role());
    control(WC_STATIC, top, 0, u"&Name");
    EXPECT_EQ(u"Name", reader(control(WC_EDIT, top))->text(QAccessible::Name));
    control(WC_STATIC, top, 0, u"Voice");
    const auto labels = reader(control(WC_COMBOBOX, top))->relations(QAccessible::Label);
    ASSERT_EQ(1, labels.size());
    EXPECT_EQ(u"Voice", labels[0].first->text(QAccessible::Name));
    const HWND list = control(WC_LISTVIEW, top);
    SetAccessible(list, {.text = u"Contents"});
    EXPECT_EQ(u"Contents", reader(list)->text(QAccessible::Name));
}

TEST_F(Controls, ALimitHoldsForTheUserNotForTheProgram) {
    for (const uint32_t style : {0u, ES_MULTILINE}) {
        window = control(WC_EDIT, top, style);
        send(EM_LIMITTEXT, 3);
        SetFocus(window);
        for (int i = 0; i < 5; ++i)
            send(WM_CHAR, 'a');
        EXPECT_EQ(u"aaa", GetWindowText(window));
        SetWindowText(window, u"longer");
        EXPECT_EQ(u"longer", GetWindowText(window));
        send(WM_CHAR, 'b');
        EXPECT_EQ(u"longer", GetWindowText(window));
        send(EM_SETSEL, 0, -1);
        send(WM_CHAR, 'b');
        EXPECT_EQ(u"b", GetWindowText(window));
    }
}

TEST_F(Controls, ListViewTellsOfEachRowThatChanges) {
    window = control(WC_LISTVIEW, top, LVS_REPORT | LVS_SINGLESEL, u"", {0, 0, 200, 150});
    const LVCOLUMN column = {.mask = LVCF_TEXT | LVCF_WIDTH, .cx = 120, .pszText = u"Name"};
    send(LVM_INSERTCOLUMN, 0, LPARAM(&column));
    for (const char16_t* text : {u"one", u"two", u"three"})
        addRow(text);
    settle();
    constexpr uint32_t kBoth = LVIS_SELECTED | LVIS_FOCUSED;
    RECT row = {.left = LVIR_BOUNDS};
    ASSERT_EQ(1, send(LVM_GETITEMRECT, 1, LPARAM(&row)));
    SetFocus(window);
    selectRow(0);
    told.clear();
    click(window, {10, (row.top + row.bottom) / 2});
    EXPECT_THAT(told, ElementsAre(Told{LVN_ITEMCHANGED, LVIF_STATE, kBoth, 0, 0},
                                  Told{LVN_ITEMCHANGED, LVIF_STATE, 0, kBoth, 1}, Told{NM_CLICK}));
    told.clear();
    press(Qt::Key_Down);
    EXPECT_THAT(told, ElementsAre(Told{LVN_KEYDOWN}, Told{LVN_ITEMCHANGED, LVIF_STATE, kBoth, 0, 1},
                                  Told{LVN_ITEMCHANGED, LVIF_STATE, 0, kBoth, 2}));

    // A deleted row leaves no selection behind, as the program may be about to fill the list anew.
    send(LVM_DELETEITEM, 2);
    EXPECT_EQ(-1, send(LVM_GETNEXTITEM, WPARAM(-1), LVNI_SELECTED));
    EXPECT_EQ(2, send(LVM_GETITEMCOUNT));

    told.clear();
    QHeaderView* header = widgetOf(window)->findChild<QHeaderView*>();
    QTest::mouseClick(header->viewport(), Qt::LeftButton, {}, {20, 5});
    settle();
    EXPECT_THAT(codes(), ElementsAre(LVN_COLUMNCLICK));
}

TEST_F(Controls, AnEmptyListOrTreeHasNothingToCopy) {
    platform::setClipboardText(u"kept");
    for (const char16_t* kind : {WC_LISTVIEW, WC_TREEVIEW}) {
        window = control(kind, top, 0, u"", {0, 0, 200, 150});
        SetFocus(window);
        settle();
        press(Qt::Key_C, Qt::ControlModifier);
        EXPECT_EQ(platform::clipboardText(), u"kept");
    }
}

TEST_F(Controls, ListViewEditsInPlace) {
    window = control(WC_LISTVIEW, top, LVS_REPORT | LVS_EDITLABELS, u"", {0, 0, 200, 150});
    addRow(u"old");
    settle();
    for (const bool accepts : {false, true}) {
        answer = 0;
        const auto edit = HWND(send(LVM_EDITLABEL, 0));
        ASSERT_NE(0u, edit);
        EXPECT_EQ(edit, HWND(send(LVM_GETEDITCONTROL)));
        EXPECT_EQ(edit, GetFocus());
        SetWindowText(edit, u"new");
        answer = 1;
        press(accepts ? Qt::Key_Return : Qt::Key_Escape);
        EXPECT_FALSE(IsWindow(edit));
        EXPECT_EQ(window, GetFocus());
        LVITEM item = {.mask = LVIF_TEXT};
        send(LVM_GETITEM, 0, LPARAM(&item));
        EXPECT_EQ(accepts ? std::u16string(u"new") : u"old", item.pszText);
    }
    answer = 1; // forbids it
    EXPECT_EQ(0, send(LVM_EDITLABEL, 0));
}

TEST_F(Controls, RowsAreDrawnByTheParent) {
    window = control(WC_LISTVIEW, top, LVS_REPORT | LVS_OWNERDRAWFIXED | LVS_NOCOLUMNHEADER, u"",
                     {0, 0, 200, 150});
    RECT drawn;
    handler = [&](const Heard& h) -> std::optional<LRESULT> {
        if (h.message == WM_MEASUREITEM)
            reinterpret_cast<MEASUREITEMSTRUCT*>(h.lParam)->itemHeight = 30;
        if (h.message == WM_DRAWITEM) {
            const auto& item = *reinterpret_cast<const DRAWITEMSTRUCT*>(h.lParam);
            item.hDC->fillRect(drawn = item.rcItem,
                               item.itemID == 1 ? RGB(255, 0, 0) : RGB(0, 255, 0));
        }
        return std::nullopt;
    };
    addRow(u""), addRow(u"");
    settle();
    const platform::Raster picture = GrabWindow(top);
    EXPECT_EQ(0xFF00FF00, picture.row(20)[20]);
    EXPECT_EQ(0xFFFF0000, picture.row(40)[20]);

    const LVCOLUMN wide = {.mask = LVCF_WIDTH, .cx = 500};
    send(LVM_INSERTCOLUMN, 0, LPARAM(&wide));
    QScrollBar* sideways =
        static_cast<QAbstractScrollArea*>(widgetOf(window))->horizontalScrollBar();
    ASSERT_TRUE(waitFor([&] { return sideways->maximum() > 70; }));
    sideways->setValue(70);
    GrabWindow(top);
    EXPECT_EQ(std::pair(-70, 430), std::pair(drawn.left, drawn.right));
}

TEST_F(Controls, ATreeFillsItsNodesWhenTheyOpen) {
    window = control(WC_TREEVIEW, top, TVS_HASBUTTONS | TVS_LINESATROOT, u"", {0, 0, 200, 150});
    const HTREEITEM empty = addNode(u"empty", TVI_ROOT, true),
                    full = addNode(u"full", TVI_ROOT, true);
    handler = [&](const Heard& h) -> std::optional<LRESULT> {
        const auto* node = reinterpret_cast<const NMTREEVIEW*>(h.lParam);
        if (h.message == WM_NOTIFY && node->hdr.code == TVN_ITEMEXPANDING &&
            node->itemNew.hItem == full)
            addNode(u"child", full);
        return std::nullopt;
    };
    EXPECT_EQ(0, send(TVM_EXPAND, TVE_EXPAND, LPARAM(empty)));
    EXPECT_EQ(1, send(TVM_EXPAND, TVE_EXPAND, LPARAM(full)));
    const auto child = HTREEITEM(send(TVM_GETNEXTITEM, TVGN_CHILD, LPARAM(full)));
    ASSERT_NE(0u, child);
    // By the user: the button before the node closes it, and the child's place is gone.
    settle();
    TVITEMRECT place = {.hItem = full};
    ASSERT_EQ(1, send(TVM_GETITEMRECT, 1, LPARAM(&place)));
    click(window, {place.rect.left - 8, (place.rect.top + place.rect.bottom) / 2});
    place.hItem = child;
    EXPECT_EQ(0, send(TVM_GETITEMRECT, 1, LPARAM(&place)));
    EXPECT_EQ(0, send(TVM_GETNEXTITEM, TVGN_CARET)); // and selects nothing
}

TEST_F(Controls, ANodeWithoutButtonStaysClosedOverItsChildren) {
    window = control(WC_TREEVIEW, top, TVS_HASBUTTONS | TVS_LINESATROOT, u"", {0, 0, 200, 150});
    TVITEMRECT folder = {.hItem = addNode(u"folder")};
    settle();
    TVITEMRECT child = {.hItem = addNode(u"hidden", folder.hItem)};
    send(TVM_SELECTITEM, TVGN_CARET, LPARAM(folder.hItem));
    SetFocus(window);
    for (const int key : {Qt::Key_Right, Qt::Key_Plus, Qt::Key_Asterisk})
        press(key);
    ASSERT_EQ(1, send(TVM_GETITEMRECT, 1, LPARAM(&folder)));
    send(WM_LBUTTONDBLCLK, MK_LBUTTON, MAKELPARAM(folder.rect.left + 9, folder.rect.top + 5));
    EXPECT_EQ(0, send(TVM_GETITEMRECT, 1, LPARAM(&child)));

    const TVITEM button = {.mask = TVIF_CHILDREN, .hItem = folder.hItem, .cChildren = 1};
    send(TVM_SETITEM, 0, LPARAM(&button));
    press(Qt::Key_Right);
    EXPECT_EQ(1, send(TVM_GETITEMRECT, 1, LPARAM(&child)));
}

TEST_F(Controls, UpDownChangesTheTextBesideIt) {
    const HWND text = control(WC_EDIT, top, ES_NUMBER, u"5", {0, 0, 80, 24});
    window = control(UPDOWN_CLASS, top,
                     UDS_SETBUDDYINT | UDS_AUTOBUDDY | UDS_ALIGNRIGHT | UDS_ARROWKEYS);
    send(UDM_SETRANGE32, 1, 6);
    settle();
    for (const char16_t* expected : {u"6", u"6"}) {
        click(window, {8, 5});
        EXPECT_EQ(expected, GetWindowText(text));
    }
    click(window, {8, 20});
    EXPECT_EQ(u"5", GetWindowText(text));
    SetFocus(text);
    press(Qt::Key_Down);
    EXPECT_EQ(u"4", GetWindowText(text));
    SetWindowText(text, u"100");
    EXPECT_EQ(6, send(UDM_GETPOS32));
}

TEST_F(Controls, FieldsKeepTheirValues) {
    window = control(WC_IPADDRESS, top);
    send(IPM_SETADDRESS, 0, LPARAM(0xC0A80107));
    uint32_t address = 0;
    EXPECT_EQ(4, send(IPM_GETADDRESS, 0, LPARAM(&address)));
    EXPECT_EQ(0xC0A80107, address);
    click(window, {20, 20}); // marks it, so that typing replaces it
    press(Qt::Key_9);
    EXPECT_EQ(u"9", GetWindowText(window));
    send(IPM_CLEARADDRESS);
    EXPECT_EQ(0, send(IPM_GETADDRESS, 0, LPARAM(&address)));

    window = control(DATETIMEPICK_CLASS, top);
    send(DTM_SETFORMAT, 0, LPARAM(u"yyyy'/'MM'/'dd HH':'mm"));
    SYSTEMTIME time = {2004, 2, 0, 29, 23, 5, 0, 0};
    EXPECT_EQ(1, send(DTM_SETSYSTEMTIME, 0, LPARAM(&time)));
    time = {};
    send(DTM_GETSYSTEMTIME, 0, LPARAM(&time));
    EXPECT_EQ(2004, time.wYear);
    EXPECT_EQ(0, time.wDayOfWeek); // Sunday
    EXPECT_EQ(29, time.wDay);
    EXPECT_EQ(23, time.wHour);
    time.wMonth = 13;
    EXPECT_EQ(0, send(DTM_SETSYSTEMTIME, 0, LPARAM(&time)));

    setenv("TZ", "America/New_York", 1); // where the clocks skip 2:00 to 3:00 on 2027-3-14
    tzset();
    for (const auto& [picture, typed, meant] :
         {std::tuple(u"yyyy'/'MM'/'dd H':'mm", "2027/03/28 9:05", "2027-3-28 9:5"),
          {u"M'/'d'/'yyyy h':'mm tt", "3/14/2027 2:00 PM", "2027-3-14 14:0"},
          {u"M'/'d'/'yyyy h':'mm tt", "3/14/2027 2:30 AM", "2027-3-14 2:30"},
          {u"M'/'d'/'yyyy h':'mm tt", "1/31/2027 12:00 AM", "2027-1-31 0:0"},
          {u"M'/'d'/'yyyy h':'mm tt", "2/29/2028 3:45 P", "2028-2-29 15:45"}}) {
        send(DTM_SETFORMAT, 0, LPARAM(picture));
        SetFocus(window);
        press(Qt::Key_Home);
        for (const char key : std::string_view(typed))
            press(key);
        send(DTM_GETSYSTEMTIME, 0, LPARAM(&time));
        EXPECT_EQ(QString::asprintf("%d-%d-%d %d:%d", time.wYear, time.wMonth, time.wDay,
                                    time.wHour, time.wMinute)
                      .toStdString(),
                  meant);
    }

    window = control(PROGRESS_CLASS, top);
    for (int i = 0; i < 11; ++i)
        send(PBM_STEPIT);
    EXPECT_EQ(10, send(PBM_GETPOS)); // started over
}

} // namespace
