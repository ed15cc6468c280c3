#pragma once

#include "base/wstring.h"
#include "ui/controls/control.h"

/// A tree. 0 stands for no item, and as a parent for the root.
class XS_TREEVIEWWND_treeviewwnd3 : public ui::Control {
public:
    XS_TREEVIEWWND_treeviewwnd3() {
        AddCallback(WM_CREATE, &XS_TREEVIEWWND_treeviewwnd3::onCreate);
    }

    void RegisterClass(HINSTANCE instance) {
        RegisterOnControl(instance, u"TreeViewWnd3", WC_TREEVIEW);
    }
    void CreateImageList(int width, int height) { icons_.create(width, height); }
    int AddIcon(const platform::ResourceModule* module, const char16_t* name) {
        return icons_.add(module, name);
    }

    /// As the last child. `hasChildren` alone decides whether it has a button and can be opened.
    HTREEITEM InsertItem(HTREEITEM parent, LPARAM param, const char16_t* text, int image,
                         int selectedImage, bool hasChildren);
    void UpdateItem(HTREEITEM item, LPARAM param, const char16_t* text, int image,
                    int selectedImage, bool hasChildren);
    void SetHasChildren(HTREEITEM item, bool hasChildren);
    void DeleteItem(HTREEITEM item);
    void DeleteAllItems() { send(TVM_DELETEITEM, 0, LPARAM(TVI_ROOT)); }

    int GetChildCount(HTREEITEM item) const;
    HTREEITEM GetChild(HTREEITEM item, int index) const; ///< 0 when there is none
    HTREEITEM GetNextSibling(HTREEITEM item) const { return next(TVGN_NEXT, item); }
    HTREEITEM FindChildByText(HTREEITEM parent, const char16_t* text) const;
    HTREEITEM GetParent(HTREEITEM item) const { return next(TVGN_PARENT, item); }
    LPARAM GetParam(HTREEITEM item) const;
    WSTRING GetText(HTREEITEM item) const;
    bool IsExpanded(HTREEITEM item) const;
    bool Expand(HTREEITEM item) { return send(TVM_EXPAND, TVE_EXPAND, LPARAM(item)) != 0; }

    void Select(HTREEITEM item) { send(TVM_SELECTITEM, TVGN_CARET, LPARAM(item)); }
    void SelectDropTarget(HTREEITEM item) { send(TVM_SELECTITEM, TVGN_DROPHILITE, LPARAM(item)); }
    HTREEITEM GetSelected() const { return next(TVGN_CARET, 0); }
    HTREEITEM HitTest(TVHITTESTINFO* info) const;
    /// The item at a point of the screen; false when there is none.
    bool SelectAt(const POINT& screen);
    /// False when it cannot scroll further.
    bool ScrollLine(bool up);

private:
    void onCreate();
    HTREEITEM next(int relation, HTREEITEM item) const {
        return static_cast<HTREEITEM>(send(TVM_GETNEXTITEM, relation, LPARAM(item)));
    }

    ui::IconList icons_;
};
