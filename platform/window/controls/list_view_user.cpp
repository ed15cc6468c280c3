// What the user does in a list view, what its parent hears of it, and what the parent paints.
#include "platform/window/controls/list_view_widget.h"

#include <QApplication>

#include <algorithm>

namespace platform {

void ListView::focusChanged(bool hasFocus) {
    NMHDR header;
    notify(header, hasFocus ? NM_SETFOCUS : NM_KILLFOCUS);
    if (widget())
        view_->viewport()->update();
}

LRESULT ListView::notifyRow(int32_t code, int row, uint32_t changed, uint32_t before,
                            uint32_t now) {
    const ListModel::Row* found = model_->row(row);
    NMLISTVIEW header = {.iItem = row,
                         .uNewState = now,
                         .uOldState = before,
                         .uChanged = changed,
                         .lParam = found ? found->data : 0};
    return notify(header.hdr, code);
}

void ListView::reportStates() {
    // A handler may select again: what it does is reported inside, and here only the rest.
    while (!touched_.empty() && widget()) {
        std::vector<int> rows = std::exchange(touched_, {});
        std::vector<std::pair<int, uint32_t>> lost, won; // rows and their states before
        for (const int row : rows) {
            if (row < 0 || size_t(row) >= known_.size())
                continue;
            const uint32_t now = stateOf(row), before = std::exchange(known_[size_t(row)], now);
            if (before != now)
                (now & ~before ? won : lost).push_back({row, before});
        }
        for (const auto* part : {&lost, &won})
            for (const auto& [row, before] : *part)
                if (widget())
                    notifyRow(LVN_ITEMCHANGED, row, LVIF_STATE, before, stateOf(row));
    }
}

void ListView::pressed(uint32_t message, LPARAM lParam) {
    editTimer_.stop();
    const QPoint at(GET_X_LPARAM(lParam), GET_Y_LPARAM(lParam));
    LVHITTESTINFO hit = {.pt = fromQt(at)};
    hitTest(hit);
    const bool isDouble = message == WM_LBUTTONDBLCLK;
    wasFocusedBefore_ = stateOf(hit.iItem) & LVIS_SELECTED && GetFocus() == handle_;
    Control::handle(message, message == WM_RBUTTONDOWN ? MK_RBUTTON : MK_LBUTTON, lParam);
    reportStates();
    if (!widget())
        return;
    if (message == WM_LBUTTONDOWN && hit.iItem >= 0)
        held_.press(hit.pt);
    NMLISTVIEW header = {.iItem = hit.iItem, .iSubItem = hit.iSubItem, .ptAction = hit.pt};
    notify(header.hdr, isDouble ? NM_DBLCLK : message == WM_RBUTTONDOWN ? NM_RCLICK : NM_CLICK);
    if (isDouble && hit.iItem >= 0 && widget())
        notifyRow(LVN_ITEMACTIVATE, hit.iItem);
    // A second, slow click on the label edits it.
    if (widget() && message == WM_LBUTTONDOWN && wasFocusedBefore_ && style() & LVS_EDITLABELS &&
        hit.flags == LVHT_ONITEMLABEL && hit.iSubItem == 0)
        editTimer_.start(QApplication::doubleClickInterval());
}

bool ListView::dragged(WPARAM wParam, LPARAM lParam) {
    const HeldItem::Move move = held_.move(wParam, lParam);
    if (move == HeldItem::Move::BeginsDrag) {
        editTimer_.stop();
        LVHITTESTINFO hit = {.pt = held_.from()};
        hitTest(hit);
        NMLISTVIEW header = {.iItem = hit.iItem, .ptAction = hit.pt};
        notify(header.hdr, LVN_BEGINDRAG);
    }
    return move != HeldItem::Move::Free;
}

// --- editing in place --------------------------------------------------------------------------

bool ListView::beginEdit(int row) {
    endEdit(true);
    if (!widget() || !model_->row(row) || !(style() & LVS_EDITLABELS))
        return false;
    view_->scrollTo(model_->index(row, 0));
    SetFocus(handle_);
    NMLVDISPINFO info = {.item = {.iItem = row}};
    if (notify(info.hdr, LVN_BEGINLABELEDIT) != 0 || !widget() || !model_->row(row))
        return false;
    const QRect place = rowRect(row, LVIR_LABEL);
    const std::u16string text = fromQt(model_->text(row, 0));
    editedRow_ = row;
    edit_ =
        CreateWindowEx(0, WC_EDIT, text.c_str(), WS_CHILD | WS_VISIBLE | WS_BORDER, place.left(),
                       place.top(), place.width(), place.height(), handle_, 1, nullptr, nullptr);
    SendMessage(edit_, WM_SETFONT, WPARAM(SendMessage(handle_, WM_GETFONT, 0, 0)), 0);
    SetWindowLongPtr(edit_, GWLP_USERDATA,
                     SetWindowLongPtr(edit_, GWLP_WNDPROC, intptr_t(editProc)));
    SetFocus(edit_);
    SendMessage(edit_, EM_SETSEL, 0, -1);
    return true;
}

void ListView::endEdit(bool accept) {
    if (!edit_)
        return;
    const int row = std::exchange(editedRow_, -1);
    if (row < 0)
        return; // it is ending already
    const std::u16string text = GetWindowText(edit_);
    NMLVDISPINFO info = {.item = {.mask = accept ? LVIF_TEXT : 0u, .iItem = row}};
    if (accept)
        info.item.pszText = text.c_str();
    const bool isTaken = notify(info.hdr, LVN_ENDLABELEDIT) != 0;
    if (!widget())
        return;
    if (accept && isTaken && model_->row(row))
        model_->setText(row, 0, toQt(text));
    DestroyWindow(std::exchange(edit_, 0));
}

LRESULT ListView::editProc(HWND edit, uint32_t message, WPARAM wParam, LPARAM lParam) {
    const auto before = WNDPROC(GetWindowLongPtr(edit, GWLP_USERDATA));
    const Body* body = bodyOf(GetParent(edit));
    auto* list = body ? static_cast<ListView*>(body->control.get()) : nullptr;
    const bool ends = message == WM_KEYDOWN && (wParam == VK_RETURN || wParam == VK_ESCAPE);
    if (message == WM_GETDLGCODE)
        return DLGC_WANTALLKEYS | DLGC_HASSETSEL;
    if (list && ends) {
        const HWND window = list->handle_;
        list->endEdit(wParam == VK_RETURN);
        SetFocus(window);
        return 0;
    }
    const LRESULT answer = CallWindowProc(before, edit, message, wParam, lParam);
    if (list && message == WM_KILLFOCUS)
        list->endEdit(true);
    return answer;
}

// --- painting ----------------------------------------------------------------------------------

void ListView::paintRow(QPainter& painter, const QStyleOptionViewItem& option, int row) {
    const uint32_t state = stateOf(row);
    const bool hasFocus = GetFocus() == handle_;
    DRAWITEMSTRUCT item = {
        .CtlType = ODT_LISTVIEW, .itemID = uint32_t(row), .itemData = model_->row(row)->data};
    // Without LVS_SHOWSELALWAYS the selection shows only while the list has the focus.
    if (state & LVIS_SELECTED && (hasFocus || style() & LVS_SHOWSELALWAYS))
        item.itemState |= ODS_SELECTED;
    if (state & LVIS_FOCUSED && hasFocus)
        item.itemState |= ODS_FOCUS;
    QRect place = option.rect;
    place.setLeft(-view_->header()->offset());
    place.setWidth(std::max(place.width(), view_->header()->length()));
    drawItem(item, painter, place);
}

void ListView::beginPaint() {
    NMLVCUSTOMDRAW draw = {.dwDrawStage = CDDS_PREPAINT};
    asksForRows_ = notify(draw.hdr, NM_CUSTOMDRAW) & CDRF_NOTIFYITEMDRAW;
}

bool ListView::customColors(int row, const QRect& rect, QStyleOptionViewItem& option) {
    if (!asksForRows_)
        return false;
    NMLVCUSTOMDRAW draw = {.dwDrawStage = CDDS_ITEMPREPAINT,
                           .rc = fromQt(rect),
                           .dwItemSpec = uintptr_t(row),
                           .uItemState = stateOf(row) & LVIS_SELECTED ? ODS_SELECTED : 0u,
                           .lItemlParam = model_->row(row)->data,
                           .clrText = fromQColor(option.palette.color(QPalette::Text)),
                           .clrTextBk = fromQColor(option.palette.color(QPalette::Base))};
    if (!(notify(draw.hdr, NM_CUSTOMDRAW) & CDRF_NEWFONT))
        return false;
    option.palette.setColor(QPalette::Text, toQColor(draw.clrText));
    option.backgroundBrush = toQColor(draw.clrTextBk);
    return true;
}

} // namespace platform
