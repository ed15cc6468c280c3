// Filling lists and trees through window messages, against Qt's own item widgets.
#include "bench/ratio.h"
#include "platform/window/body.h"
#include "platform/window/controls.h"

#include <QApplication>
#include <QHeaderView>
#include <QTreeWidget>

namespace {

LRESULT proc(HWND window, uint32_t message, WPARAM wParam, LPARAM lParam) {
    return DefWindowProc(window, message, wParam, lParam);
}

HWND control(HWND top, const char16_t* name, uint32_t style) {
    const HWND made = CreateWindowEx(0, name, u"", WS_CHILD | WS_VISIBLE | style, 0, 0, 400, 300,
                                     top, 1, nullptr, nullptr);
    UpdateWindow(made);
    return made;
}

void show(QWidget& widget) {
    widget.resize(400, 300);
    widget.show();
    widget.repaint();
}

} // namespace

int main(int argc, char** argv) {
    setenv("QT_QPA_PLATFORM", "offscreen", 0);
    const bool isBrief = bench::isBrief(argc, argv);
    const int count = isBrief ? 500 : 10'000, rounds = isBrief ? 1 : 7;

    RegisterClass({.name = u"Bench", .proc = proc});
    const HWND top = CreateWindowEx(0, u"Bench", u"", WS_POPUP | WS_VISIBLE, 0, 0, 400, 300, 0, 0,
                                    nullptr, nullptr);
    std::vector<std::u16string> texts;
    for (int i = 0; i < count; ++i)
        texts.push_back(QStringLiteral("Entry %1").arg(i).toStdU16String());

    bench::compare(
        "10,000 rows of 3 columns into a list view", rounds,
        [&] {
            const HWND list = control(top, WC_LISTVIEW, LVS_REPORT | LVS_SINGLESEL);
            for (int i = 0; i < 3; ++i) {
                const LVCOLUMN column = {
                    .mask = LVCF_TEXT | LVCF_WIDTH, .cx = 120, .pszText = u"Column"};
                SendMessage(list, LVM_INSERTCOLUMN, WPARAM(i), LPARAM(&column));
            }
            for (int i = 0; i < count; ++i) {
                LVITEM item = {.mask = LVIF_TEXT, .iItem = i, .pszText = texts[size_t(i)].c_str()};
                SendMessage(list, LVM_INSERTITEM, 0, LPARAM(&item));
                for (item.iSubItem = 1; item.iSubItem < 3; ++item.iSubItem)
                    SendMessage(list, LVM_SETITEMTEXT, WPARAM(i), LPARAM(&item));
            }
            UpdateWindow(list);
            DestroyWindow(list);
        },
        [&] {
            QTreeWidget list;
            list.setColumnCount(3);
            list.setRootIsDecorated(false);
            list.setUniformRowHeights(true);
            show(list);
            for (int i = 0; i < count; ++i) {
                const QString text = QString::fromStdU16String(texts[size_t(i)]);
                list.addTopLevelItem(new QTreeWidgetItem({text, text, text}));
            }
            list.repaint();
        });

    bench::compare(
        "10,000 nodes into a tree, 100 below each", rounds,
        [&] {
            const HWND tree = control(top, WC_TREEVIEW, TVS_LINESATROOT);
            HTREEITEM parent = TVI_ROOT;
            for (int i = 0; i < count; ++i) {
                const bool isParent = i % 101 == 0;
                const TVINSERTSTRUCT node = {
                    .hParent = isParent ? TVI_ROOT : parent,
                    .item = {.mask = TVIF_TEXT, .pszText = texts[size_t(i)].c_str()}};
                const auto made = HTREEITEM(SendMessage(tree, TVM_INSERTITEM, 0, LPARAM(&node)));
                if (isParent)
                    parent = made;
            }
            UpdateWindow(tree);
            DestroyWindow(tree);
        },
        [&] {
            QTreeWidget tree;
            tree.setUniformRowHeights(true);
            show(tree);
            QTreeWidgetItem* parent = nullptr;
            for (int i = 0; i < count; ++i) {
                const QString text = QString::fromStdU16String(texts[size_t(i)]);
                if (i % 101 == 0)
                    parent = new QTreeWidgetItem(&tree, {text});
                else
                    new QTreeWidgetItem(parent, {text});
            }
            tree.repaint();
        });
    DestroyWindow(top);
}
