#include "ui/controls/listviewwndex1.h"

#include <utility>

namespace LISTVIEWWNDEX1 {
namespace {
constexpr int kInsertBand = 2;    // height of the mark in each of the two rows
constexpr int kScrollMargin = 30; // pixels
constexpr int kTextInset = 3, kIconSize = 16, kIconGap = 5; // as in other lists
} // namespace

bool XS_PLAY_LISTVIEWWND::CreateWnd(uint32_t exStyle, uint32_t style, int x, int y, int width,
                                    int height, const WndParent& parent, int controlId) {
    return XS_LISTVIEWWND_listviewwnd1::Create(exStyle, style | LVS_OWNERDRAWFIXED, x, y, width,
                                               height, parent, controlId);
}

void XS_PLAY_LISTVIEWWND::SetPlayingColors(COLORREF background, COLORREF text) {
    playingBackground_ = background;
    playingText_ = text;
}

void XS_PLAY_LISTVIEWWND::redrawAround(int row) {
    for (int i = row - 1; row >= 0 && i <= row; ++i)
        if (i >= 0 && i < GetItemCount())
            RedrawItem(i);
}

void XS_PLAY_LISTVIEWWND::SetPlayingIndex(int row) {
    if (const int old = std::exchange(playing_, row); old != row) {
        redrawAround(old);
        redrawAround(row);
    }
}

void XS_PLAY_LISTVIEWWND::SetInsertMark(int row) {
    if (const int old = std::exchange(insertMark_, row); old != row) {
        redrawAround(old);
        redrawAround(row);
    }
}

bool XS_PLAY_LISTVIEWWND::DrawItem(WPARAM, const DRAWITEMSTRUCT* item) {
    if (!IsCreated() || item->hwndItem != GetHwnd())
        return false;
    const int row = static_cast<int>(item->itemID);
    const bool isSelected = item->itemState & ODS_SELECTED, isPlaying = row == playing_;
    const COLORREF background = isSelected  ? GetSysColor(COLOR_HIGHLIGHT)
                                : isPlaying ? playingBackground_
                                            : GetSysColor(COLOR_WINDOW);
    const COLORREF color = isSelected  ? GetSysColor(COLOR_HIGHLIGHTTEXT)
                           : isPlaying ? playingText_
                                       : GetSysColor(COLOR_WINDOWTEXT);
    platform::DeviceContext& target = *item->hDC;
    const RECT& all = item->rcItem;
    target.fillRect(all, background);

    const auto font = reinterpret_cast<HFONT>(send(WM_GETFONT));
    int left = all.left;
    const int columns = static_cast<int>(send(LVM_GETCOLUMNCOUNT));
    for (int column = 0; column < columns; ++column) {
        const int width = static_cast<int>(send(LVM_GETCOLUMNWIDTH, column));
        RECT cell{left + kTextInset, all.top, left + width - kTextInset, all.bottom};
        left += width;
        if (column == 0) {
            LVITEM record{.mask = LVIF_IMAGE, .iItem = row};
            const auto icons = static_cast<HIMAGELIST>(send(LVM_GETIMAGELIST, LVSIL_SMALL));
            send(LVM_GETITEM, 0, &record);
            if (icons && record.iImage >= 0)
                ImageList_Draw(icons, record.iImage, item->hDC, cell.left,
                               (all.top + all.bottom - kIconSize) / 2);
            if (icons)
                cell.left += kIconSize + kIconGap;
        }
        if (cell.right > cell.left)
            target.drawText(cell, GetItemText(column, row).view(),
                            font ? *font : platform::Font::get({}), color,
                            platform::kDrawSingleLine | platform::kDrawVCenter |
                                platform::kDrawEllipsis);
    }
    if (row == insertMark_)
        target.fillRect({all.left, all.top, all.right, all.top + kInsertBand}, insertColor_);
    if (row == insertMark_ - 1)
        target.fillRect({all.left, all.bottom - kInsertBand, all.right, all.bottom}, insertColor_);
    return true;
}

void XS_PLAY_LISTVIEWWND::AutoScroll() {
    if (!IsCreated() || GetItemCount() == 0)
        return;
    POINT pointer;
    ScreenToClient(&pointer, GetCursorPos());
    RECT client, first;
    GetClientRect(&client);
    const int top = static_cast<int>(send(LVM_GETTOPINDEX));
    const int visible = static_cast<int>(send(LVM_GETCOUNTPERPAGE));
    if (!GetItemRect(top, &first))
        return;
    if (pointer.y < first.top + kScrollMargin && top > 0)
        EnsureVisible(top - 1);
    else if (pointer.y >= client.bottom - kScrollMargin && top + visible < GetItemCount())
        EnsureVisible(top + visible);
    Update();
}

platform::Raster XS_PLAY_LISTVIEWWND::CreateRowBitmap(int row) {
    RECT rect;
    if (row < 0 || row >= GetItemCount() || !GetItemRect(row, &rect))
        return {};
    platform::Raster picture(rect.width(), rect.height(), platform::Raster::Kind::Opaque,
                             GetWindowScale(GetHwnd()));
    const DRAWITEMSTRUCT item{.CtlType = ODT_LISTVIEW,
                              .CtlID = static_cast<uint32_t>(GetControlId()),
                              .itemID = static_cast<uint32_t>(row),
                              .hwndItem = GetHwnd(),
                              .hDC = &picture.context(),
                              .rcItem = {0, 0, rect.width(), rect.height()}};
    DrawItem(0, &item);
    return picture;
}

} // namespace LISTVIEWWNDEX1
