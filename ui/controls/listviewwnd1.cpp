#include "ui/controls/listviewwnd1.h"

namespace {
// The private messages of drags between the program's lists.
constexpr uint32_t kDragOver = 0x7000, kDrop = 0x7001, kDragLeave = 0x7002;
} // namespace

using Self = XS_LISTVIEWWND_listviewwnd1;

Self::XS_LISTVIEWWND_listviewwnd1() {
    AddCallback(WM_CREATE, &Self::onCreate);
    AddCallback(WM_LBUTTONDBLCLK, &Self::onDoubleClick);
    AddCallback(WM_SETFOCUS, &Self::onFocus);
    AddCallback(WM_KILLFOCUS, &Self::onFocusLost);
}

void Self::RegisterClass(HINSTANCE instance, bool imageLists, int) {
    if (imageLists) {
        smallIcons_.create(16, 16);
        largeIcons_.create(32, 32);
    }
    RegisterOnControl(instance, u"ListViewWnd1", WC_LISTVIEW);
}

bool Self::Create(uint32_t exStyle, uint32_t style, int x, int y, int width, int height,
                  const WndParent& parent, int controlId) {
    if (!CreatePlain(exStyle, style, x, y, width, height, parent, controlId))
        return false;
    send(LVM_SETEXTENDEDLISTVIEWSTYLE, LVS_EX_FULLROWSELECT, LVS_EX_FULLROWSELECT);
    return true;
}

bool Self::CreatePlain(uint32_t exStyle, uint32_t style, int x, int y, int width, int height,
                       const WndParent& parent, int controlId) {
    return Create(exStyle, u"", style | LVS_REPORT, x, y, width, height, parent, 0, controlId);
}

void Self::onCreate() {
    if (smallIcons_.handle())
        send(LVM_SETIMAGELIST, LVSIL_SMALL, smallIcons_.handle());
    if (largeIcons_.handle())
        send(LVM_SETIMAGELIST, LVSIL_NORMAL, largeIcons_.handle());
}

void Self::InsertColumn(const char16_t* title, int column, int width) {
    const LVCOLUMN record{.mask = LVCF_FMT | LVCF_WIDTH | LVCF_TEXT,
                          .fmt = LVCFMT_LEFT,
                          .cx = width,
                          .pszText = title};
    send(LVM_INSERTCOLUMN, column, &record);
}

int Self::AppendItemWithImage(const char16_t* text, int image) {
    return InsertItemWithImage(text, GetItemCount(), image, 0);
}

int Self::InsertItemWithImage(const char16_t* text, int row, int image, LPARAM data) {
    if (!IsCreated())
        return -1;
    const LVITEM item{.mask = LVIF_TEXT | LVIF_IMAGE | LVIF_PARAM,
                      .iItem = row,
                      .pszText = text,
                      .iImage = image,
                      .lParam = data};
    return static_cast<int>(send(LVM_INSERTITEM, 0, &item));
}

void Self::SetItemWithImage(const char16_t* text, int row, int image, LPARAM data) {
    const LVITEM item{.mask = LVIF_TEXT | LVIF_IMAGE | LVIF_PARAM,
                      .iItem = row,
                      .pszText = text,
                      .iImage = image,
                      .lParam = data};
    send(LVM_SETITEM, 0, &item);
}

void Self::SetItemText(const char16_t* text, int column, int row) {
    const LVITEM item{.mask = LVIF_TEXT, .iItem = row, .iSubItem = column, .pszText = text};
    send(LVM_SETITEM, 0, &item);
}

WSTRING Self::GetItemText(int column, int row) const {
    LVITEM item{.mask = LVIF_TEXT, .iItem = row, .iSubItem = column};
    return send(LVM_GETITEM, 0, &item) ? WSTRING(item.pszText) : WSTRING();
}

void Self::SetItemImage(int row, int image) {
    const LVITEM item{.mask = LVIF_IMAGE, .iItem = row, .iImage = image};
    send(LVM_SETITEM, 0, &item);
}

int Self::GetSelectedIndex() const {
    return IsCreated() ? static_cast<int>(send(LVM_GETNEXTITEM, WPARAM(-1), LVNI_SELECTED)) : -1;
}

INT_LIST Self::GetSelectedItems() const {
    INT_LIST rows;
    if (!IsCreated())
        return rows;
    for (LRESULT row = GetSelectedIndex(); row >= 0;
         row = send(LVM_GETNEXTITEM, row, LVNI_SELECTED))
        rows.push_back(static_cast<int32_t>(row));
    return rows;
}

void Self::Select(int row) {
    LVITEM none{.stateMask = LVIS_SELECTED};
    LVITEM chosen{.state = LVIS_SELECTED | LVIS_FOCUSED, .stateMask = LVIS_SELECTED | LVIS_FOCUSED};
    if (row >= 0)
        send(LVM_SETITEMSTATE, row, &chosen);
    else
        send(LVM_SETITEMSTATE, WPARAM(-1), &none);
}

void Self::RedrawItem(int row) {
    send(LVM_REDRAWITEMS, row, row);
}

bool Self::GetItemRect(int row, RECT* out) const {
    *out = {.left = LVIR_BOUNDS};
    return send(LVM_GETITEMRECT, row, out) != 0;
}

bool Self::GetSubItemRect(int row, int column, RECT* out) const {
    *out = {.left = LVIR_BOUNDS, .top = column};
    return send(LVM_GETSUBITEMRECT, row, out) != 0;
}

int Self::GetInsertIndexAt(const POINT& client, int part) const {
    const int count = GetItemCount();
    const int first = static_cast<int>(send(LVM_GETTOPINDEX));
    for (int row = first; row < count; ++row) {
        RECT rect{.left = part};
        if (!send(LVM_GETITEMRECT, row, &rect) || rect.top > client.y)
            return -1;
        if (client.y < rect.bottom)
            return client.x < rect.left || client.x >= rect.right ? -1
                   : client.y < (rect.top + rect.bottom) / 2      ? row
                                                                  : row + 1;
    }
    return -1;
}

void Self::reportFocus(bool focused) {
    if (owner_)
        owner_->OnListFocus(GetControlId(), focused);
    NotifyParent(focused ? kListFocus : kListFocusLost);
}

void Self::SetDropInterface(DROP_INTERFACECTRL_listviewwnd1* drop) {
    if (!drop_ && drop) {
        AddCallback(kDragOver, &Self::onDragOver);
        AddCallback(kDragLeave, &Self::onDragLeave);
        AddCallback(kDrop, &Self::onDrop);
    }
    drop_ = drop;
}

void Self::onDragOver() {
    SetResult(drop_ && drop_->OnDragOver(GetControlId(), GetLParam()));
}

void Self::onDragLeave() {
    if (drop_)
        drop_->OnDragLeave(GetControlId(), GetLParam());
}

void Self::onDrop() {
    if (drop_)
        drop_->OnDrop(GetControlId(), GetLParam());
}
