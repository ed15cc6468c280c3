#include "ui/controls/treeviewwnd3.h"

using Self = XS_TREEVIEWWND_treeviewwnd3;

namespace {

TVITEM record(LPARAM param, const char16_t* text, int image, int selectedImage, bool hasChildren) {
    return {.mask = TVIF_TEXT | TVIF_IMAGE | TVIF_SELECTEDIMAGE | TVIF_PARAM | TVIF_CHILDREN,
            .pszText = text,
            .iImage = image,
            .iSelectedImage = selectedImage,
            .cChildren = hasChildren,
            .lParam = param};
}

} // namespace

void Self::onCreate() {
    if (icons_.handle())
        send(TVM_SETIMAGELIST, 0, icons_.handle());
}

HTREEITEM Self::InsertItem(HTREEITEM parent, LPARAM param, const char16_t* text, int image,
                           int selectedImage, bool hasChildren) {
    const TVINSERTSTRUCT insert{.hParent = parent,
                                .hInsertAfter = TVI_LAST,
                                .item = record(param, text, image, selectedImage, hasChildren)};
    return static_cast<HTREEITEM>(send(TVM_INSERTITEM, 0, &insert));
}

void Self::UpdateItem(HTREEITEM item, LPARAM param, const char16_t* text, int image,
                      int selectedImage, bool hasChildren) {
    TVITEM changed = record(param, text, image, selectedImage, hasChildren);
    changed.hItem = item;
    send(TVM_SETITEM, 0, &changed);
}

void Self::SetHasChildren(HTREEITEM item, bool hasChildren) {
    const TVITEM changed{.mask = TVIF_CHILDREN, .hItem = item, .cChildren = hasChildren};
    send(TVM_SETITEM, 0, &changed);
}

void Self::DeleteItem(HTREEITEM item) {
    if (item) // 0 would mean all of them
        send(TVM_DELETEITEM, 0, LPARAM(item));
}

HTREEITEM Self::GetChild(HTREEITEM item, int index) const {
    HTREEITEM child = next(item ? TVGN_CHILD : TVGN_ROOT, item);
    while (child && index-- > 0)
        child = next(TVGN_NEXT, child);
    return child;
}

int Self::GetChildCount(HTREEITEM item) const {
    int count = 0;
    for (HTREEITEM child = GetChild(item, 0); child; child = next(TVGN_NEXT, child))
        ++count;
    return count;
}

HTREEITEM Self::FindChildByText(HTREEITEM parent, const char16_t* text) const {
    for (HTREEITEM child = GetChild(parent, 0); child; child = next(TVGN_NEXT, child))
        if (GetText(child).Equals(text))
            return child;
    return 0;
}

LPARAM Self::GetParam(HTREEITEM item) const {
    TVITEM found{.mask = TVIF_PARAM, .hItem = item};
    send(TVM_GETITEM, 0, &found);
    return found.lParam;
}

WSTRING Self::GetText(HTREEITEM item) const {
    TVITEM found{.mask = TVIF_TEXT, .hItem = item};
    return send(TVM_GETITEM, 0, &found) ? WSTRING(found.pszText) : WSTRING();
}

bool Self::IsExpanded(HTREEITEM item) const {
    TVITEM found{.mask = TVIF_STATE, .hItem = item, .stateMask = TVIS_EXPANDED};
    return send(TVM_GETITEM, 0, &found) && found.state & TVIS_EXPANDED;
}

HTREEITEM Self::HitTest(TVHITTESTINFO* info) const {
    return static_cast<HTREEITEM>(send(TVM_HITTEST, 0, info));
}

bool Self::SelectAt(const POINT& screen) {
    TVHITTESTINFO info;
    ScreenToClient(&info.pt, screen);
    const HTREEITEM item = HitTest(&info);
    if (item)
        Select(item);
    return item != 0;
}

bool Self::ScrollLine(bool up) {
    const HTREEITEM before = next(TVGN_FIRSTVISIBLE, 0);
    send(WM_VSCROLL, up ? SB_LINEUP : SB_LINEDOWN);
    return next(TVGN_FIRSTVISIBLE, 0) != before;
}
