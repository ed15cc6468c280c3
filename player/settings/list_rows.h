#pragma once

#include "base/program.h"
#include "ui/controls/listviewwnd1.h"

/// Brings a list up to date, row by row. Rows that are there are written over, so that the
/// selection and the scroll position stay; those that are left at the end go.
class ListRows {
public:
    explicit ListRows(XS_LISTVIEWWND_listviewwnd1& list)
        : list_(list), oldCount_(list.GetItemCount()) {}
    ~ListRows() {
        for (int row = oldCount_ - 1; row >= count_; --row)
            list_.DeleteItem(row);
    }

    void add(std::initializer_list<const char16_t*> cells, int image = -1) {
        int column = 0;
        for (const char16_t* text : cells) {
            if (column == 0 && count_ >= oldCount_)
                list_.InsertItemWithImage(text, count_, image, 0);
            else
                list_.SetItemText(text, column, count_);
            ++column;
        }
        ++count_;
    }

private:
    XS_LISTVIEWWND_listviewwnd1& list_;
    const int oldCount_;
    int count_ = 0;
};

/// One row can be chosen, and stays marked when the focus leaves.
constexpr uint32_t kReportListStyle =
    WS_CHILD | WS_VISIBLE | WS_TABSTOP | LVS_REPORT | LVS_SINGLESEL | LVS_SHOWSELALWAYS;
/// In a cell whose text cannot be had.
constexpr const char16_t* kNoText = u"---";

/// In the face that a text of the language module names, where that is installed.
inline FONTOBJ_fontsys1 listFont(int faceTextId) {
    FONTOBJ_fontsys1 font(12);
    font.SetFaceName(GetMessageText(faceTextId));
    return font;
}
