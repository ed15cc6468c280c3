#include "schedule/kit/multilinelist.h"

#include "platform/window/dialogs.h"

namespace {

constexpr uint32_t kStyle =
    LVS_REPORT | LVS_SINGLESEL | LVS_OWNERDRAWFIXED | LVS_NOCOLUMNHEADER |
    LVS_SHOWSELALWAYS;        // "Edit" and "Delete" act on it, wherever the focus is
constexpr int kRowMargin = 3; ///< frame, a gap, the rectangle of the focus
constexpr int kCellGap = 2;
constexpr int kRim = 2; ///< of the list

} // namespace

LRESULT CQZMultiLineList::handle(uint32_t message, WPARAM wParam, LPARAM lParam) {
    switch (message) {
    case WM_CREATE:
        prepare(*recordOf<CREATESTRUCT>(lParam));
        break;
    case WM_SIZE:
    case QZMLM_RELAYOUT:
        layOut();
        return message == QZMLM_RELAYOUT;
    case WM_GETDLGCODE:
        return byDefault(message, wParam, lParam) | (wParam == VK_RETURN ? DLGC_WANTALLKEYS : 0);
    case WM_MOUSEMOVE:
        trackPointer(pointOf(lParam));
        break;
    case WM_MOUSELEAVE:
        setHotRow(-1);
        break;
    case LVM_INSERTITEM:
    case LVM_DELETEITEM:
    case LVM_DELETEALLITEMS: {
        setHotRow(-1);
        const LRESULT result = byDefault(message, wParam, lParam);
        layOut();
        return result;
    }
    case WM_MEASUREITEM:
        recordOf<MEASUREITEMSTRUCT>(lParam)->itemHeight = uint32_t(rowHeight());
        return 1;
    case WM_DRAWITEM:
        drawRow(*recordOf<DRAWITEMSTRUCT>(lParam));
        return 1;
    case QZMLM_GETCOLOR:
        return color(int(wParam)) ? *color(int(wParam)) : 0;
    case QZMLM_SETCOLOR:
        if (!color(LOWORD(wParam)))
            return 0;
        *color(LOWORD(wParam)) = COLORREF(lParam);
        byDefault(LVM_SETBKCOLOR, 0, backColor_); // below the last row
        redraw(HIWORD(wParam));
        return 1;
    }
    return CQZControlBase::handle(message, wParam, lParam);
}

void CQZMultiLineList::prepare(CREATESTRUCT& creation) {
    creation.style |= kStyle;
    SetWindowLongPtr(window(), GWL_STYLE, GetWindowLongPtr(window(), GWL_STYLE) | kStyle);
    byDefault(LVM_SETEXTENDEDLISTVIEWSTYLE, 0, LVS_EX_FULLROWSELECT);
    backColor_ = RGB(0xF2, 0xF2, 0xF2);
    textColor_ = RGB(0, 0, 0);
}

COLORREF* CQZMultiLineList::color(int index) {
    COLORREF* const colors[] = {&backColor_, &textColor_, &selectionColor_, &hotColor_};
    return index >= 0 && index < int(std::size(colors)) ? colors[index] : nullptr;
}

int CQZMultiLineList::rowHeight() const {
    return 2 * font().lineStep() + 2 * kRowMargin;
}

/// The last column takes what the others and the scroll bar leave.
void CQZMultiLineList::layOut() {
    const int last = columnCount() - 1;
    const RECT inside = inset(clientRect(), kRim);
    const bool scrolls = byDefault(LVM_GETITEMCOUNT, 0, 0) * rowHeight() > inside.height();
    int rest = inside.width() - (scrolls ? kScrollBarSize : 0);
    for (int column = 0; column < last; ++column)
        rest -= columnWidth(column);
    if (last >= 0)
        byDefault(LVM_SETCOLUMNWIDTH, WPARAM(last), std::max(rest, 0));
}

void CQZMultiLineList::trackPointer(POINT point) {
    LVHITTESTINFO hit{.pt = point};
    sendRecord(window(), LVM_HITTEST, 0, &hit);
    setHotRow(hit.flags & (LVHT_ONITEMICON | LVHT_ONITEMLABEL) ? hit.iItem : -1);
    TrackMouseLeave(window());
}

void CQZMultiLineList::setHotRow(int row) {
    redraw(std::exchange(hotRow_, row) != row);
}

void CQZMultiLineList::drawRow(const DRAWITEMSTRUCT& row) {
    platform::DeviceContext& context = *row.hDC;
    const int index = int(row.itemID);
    context.fillRect(row.rcItem, backColor_);
    if (index >= 0 && row.itemState & ODS_SELECTED)
        context.drawFrame(row.rcItem, {selectionColor_});

    const RECT inner = inset(row.rcItem, kRowMargin - 1);
    if (index >= 0 && index == hotRow_)
        context.fillRect(inner, blend(backColor_, hotColor_, 9, 1));
    if (row.itemState & ODS_FOCUS)
        context.drawFocusRect(inner);
    if (index >= 0)
        drawCells(context, index, inset(row.rcItem, kRowMargin));
}

void CQZMultiLineList::drawCells(platform::DeviceContext& context, int row, RECT rest) {
    const int columns = columnCount();
    for (int column = 0; column < columns && rest.left < rest.right; ++column) {
        LVITEM cell{.mask = LVIF_TEXT | LVIF_IMAGE, .iItem = row, .iSubItem = column};
        sendRecord(window(), LVM_GETITEM, 0, &cell);
        if (column == 0 && images_) {
            ImageList_Draw(images_, cell.iImage, &context, rest.left, rest.top);
            rest.left += ImageList_GetIconSize(images_).cx + kCellGap;
        }
        RECT place = rest;
        if (column < columns - 1)
            place.right = rest.left + columnWidth(column);
        context.drawText(place, cell.pszText ? cell.pszText : u"", font(), textColor_,
                         platform::kDrawEllipsis);
        rest.left = place.right + kCellGap;
    }
}
