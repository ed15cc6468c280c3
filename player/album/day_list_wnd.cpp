#include "player/album/day_list_wnd.h"

#include "base/program.h"
#include "platform/window/accessible.h"
#include "player/album/album_text.h"

#include <algorithm>

void DayListWnd::Create(XS_WNDBASE_wndbase2& page, int id, int titleText,
                        const FONTOBJ_fontsys1& font) {
    constexpr int kColumnWidth = 95;
    RegisterClass(page.GetInstance());
    SetFont(font);
    XS_LISTVIEWWND_listviewwnd1::Create(WS_EX_CLIENTEDGE,
                                        WS_CHILD | WS_VISIBLE | WS_TABSTOP | LVS_REPORT |
                                            LVS_SINGLESEL | LVS_SHOWSELALWAYS,
                                        0, 0, 0, 0, &page, id);
    SetAccessible(GetHwnd(), {.text = GetMessageText(titleText).GetText()});
    InsertColumn(GetMessageText(titleText), 0, kColumnWidth);
}

void DayListWnd::SetDays(std::vector<int> days) {
    std::ranges::sort(days);
    days.erase(std::unique(days.begin(), days.end()), days.end());
    if (isDescending_)
        std::ranges::reverse(days);
    if (days == days_)
        return;
    const int selected = GetSelectedDay();
    days_ = std::move(days);
    fill();
    select(selected);
}

int DayListWnd::GetSelectedDay() const {
    const auto row = size_t(GetSelectedIndex());
    return row < days_.size() ? days_[row] : kNoDay;
}

void DayListWnd::SelectNewest() {
    if (!days_.empty())
        select(std::ranges::max(days_));
}

bool DayListWnd::OnNotify(const NMHDR& notice) {
    if (notice.code == LVN_COLUMNCLICK) {
        isDescending_ = !isDescending_;
        SetDays(days_);
    }
    return notice.code == LVN_ITEMCHANGED && !isChanging_;
}

void DayListWnd::select(int day) {
    const auto found = std::ranges::find(days_, day);
    const int row = found == days_.end() ? kNoRow : int(found - days_.begin());
    isChanging_ = true;
    Select(row);
    isChanging_ = false;
    if (row >= 0)
        EnsureVisible(row);
}

void DayListWnd::fill() {
    isChanging_ = true;
    for (int row = GetItemCount(); row > int(days_.size());)
        DeleteItem(--row);
    for (int row = 0; row < int(days_.size()); ++row) {
        const WSTRING text = FormatDayText(days_[size_t(row)]);
        if (row < GetItemCount())
            SetItemText(text, 0, row);
        else
            AppendItem(text);
    }
    isChanging_ = false;
}
