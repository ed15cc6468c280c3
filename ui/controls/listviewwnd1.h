#pragma once

#include "base/array.h"
#include "ui/controls/control.h"

constexpr int kNoRow = -1;

class INTERFACECTRL_listviewwnd1 {
public:
    virtual void OnListFocus(int controlId, uint8_t focused) = 0;

protected:
    ~INTERFACECTRL_listviewwnd1() = default;
};

/// For drags that the program's own lists send to the window under the pointer.
class DROP_INTERFACECTRL_listviewwnd1 {
public:
    virtual bool OnDragOver(int controlId, LPARAM item) = 0;
    virtual void OnDragLeave(int controlId, LPARAM item) = 0;
    virtual void OnDrop(int controlId, LPARAM item) = 0;

protected:
    ~DROP_INTERFACECTRL_listviewwnd1() = default;
};

/// Codes to the parent, beside the notifications of the control.
enum : int { kListDoubleClick = 100, kListFocus = 101, kListFocusLost = 102 };

/// A list of rows with columns.
class XS_LISTVIEWWND_listviewwnd1 : public ui::Control {
public:
    XS_LISTVIEWWND_listviewwnd1();

    /// With image lists: pictures of 16 and 32 pixels.
    void RegisterClass(HINSTANCE instance, bool imageLists = false, int imageCount = 0);
    /// Appends to the small pictures; returns the index.
    int AddIcon(const platform::ResourceModule* module, const char16_t* name) {
        return smallIcons_.add(module, name);
    }

    using ui::Control::Create;
    /// The whole row can be selected.
    bool Create(uint32_t exStyle, uint32_t style, int x, int y, int width, int height,
                const WndParent& parent, int controlId);
    bool CreatePlain(uint32_t exStyle, uint32_t style, int x, int y, int width, int height,
                     const WndParent& parent, int controlId);

    void InsertColumn(const char16_t* title, int column, int width);
    int InsertItem(const char16_t* text, int row) { return InsertItemWithImage(text, row, -1, 0); }
    int AppendItem(const char16_t* text) { return AppendItemWithImage(text, -1); }
    int AppendItemWithImage(const char16_t* text, int image);
    int InsertItemWithImage(const char16_t* text, int row, int image, LPARAM data);
    void SetItemWithImage(const char16_t* text, int row, int image, LPARAM data);
    void SetItemTextImage(const char16_t* text, int row, int image) {
        SetItemWithImage(text, row, image, 0);
    }
    void SetItemText(const char16_t* text, int column, int row);
    WSTRING GetItemText(int column, int row) const;
    void SetItemImage(int row, int image);
    void DeleteItem(int row) { send(LVM_DELETEITEM, row); }
    void DeleteAllItems() { send(LVM_DELETEALLITEMS); }
    int GetItemCount() const { return static_cast<int>(send(LVM_GETITEMCOUNT)); }

    int GetSelectedIndex() const; ///< the first selected row, or kNoRow
    INT_LIST GetSelectedItems() const;
    /// Gives the row the focus too; kNoRow clears the selection.
    void Select(int row);
    void EnsureVisible(int row) { send(LVM_ENSUREVISIBLE, row); }
    void RedrawItem(int row);
    bool GetItemRect(int row, RECT* out) const;
    bool GetSubItemRect(int row, int column, RECT* out) const;
    /// Of the text that is being changed in place, 0 for none.
    HWND GetEditControl() const { return static_cast<HWND>(send(LVM_GETEDITCONTROL)); }
    /// Where a row dropped at this point goes: before the row whose upper half holds it, behind the
    /// one whose lower half does, kNoRow when no row is there. `part`: LVIR_BOUNDS and the like.
    int GetInsertIndexAt(const POINT& client, int part = LVIR_BOUNDS) const;

    void SetOwnerInterface(INTERFACECTRL_listviewwnd1* owner) { owner_ = owner; }
    void SetDropInterface(DROP_INTERFACECTRL_listviewwnd1* drop);

private:
    void onCreate();
    void onDoubleClick() { NotifyParent(kListDoubleClick); }
    void onFocus() { reportFocus(true); }
    void onFocusLost() { reportFocus(false); }
    void reportFocus(bool focused);
    void onDragOver();
    void onDragLeave();
    void onDrop();

    ui::IconList smallIcons_, largeIcons_;
    INTERFACECTRL_listviewwnd1* owner_ = nullptr;
    DROP_INTERFACECTRL_listviewwnd1* drop_ = nullptr;
};
