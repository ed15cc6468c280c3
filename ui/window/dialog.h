#pragma once

#include "base/wstring.h"
#include "platform/window/dialogs.h"
#include "ui/core/wndbase2.h"

namespace ui {

/// What dialogs and the pages of settings have in common: one dialog procedure, and their controls
/// by number. Numbers without a control are ignored.
class Dialog : public XS_WNDBASE_wndbase2 {
public:
    void EnableItem(int id, bool enable);
    bool IsItemEnabled(int id) const;
    void SetItemText(int id, const char16_t* text);
    WSTRING GetItemText(int id) const;
    void SetCheck(int id, bool check);
    bool IsItemChecked(int id) const;

    void ResetComboContent(int id);
    void AddComboString(int id, const char16_t* text);
    /// The first entry with exactly this text, -1 for none.
    int FindComboString(int id, const char16_t* text) const;
    void SetComboSel(int id, int index);
    int GetComboSel(int id) const; ///< -1 for none
    /// Empty for an invalid index.
    WSTRING GetComboString(int id, int index) const;

    void SetSpinRange(int id, int low, int high);

protected:
    Dialog() { lastPrivate_ = 0xFFFFFFFF; }

    static intptr_t dialogProc(HWND window, uint32_t message, WPARAM wParam, LPARAM lParam);
    LPARAM self() { return reinterpret_cast<LPARAM>(this); }
    /// Before the handlers; true keeps the message from them.
    virtual bool filter(uint32_t message, WPARAM wParam, LPARAM lParam) { return false; }

private:
    HWND item(int id) const { return IsCreated() ? GetDlgItem(GetHwnd(), id) : 0; }
};

} // namespace ui

/// Pixels of dialog units; the same for every dialog.
int DialogUnitsToPixelsX(const WndParent& dialog, int units);
int DialogUnitsToPixelsY(const WndParent& dialog, int units);
