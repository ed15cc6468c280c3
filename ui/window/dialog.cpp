#include "ui/window/dialog.h"

#include "platform/window/controls.h"

namespace ui {

intptr_t Dialog::dialogProc(HWND window, uint32_t message, WPARAM wParam, LPARAM lParam) {
    if (message == WM_INITDIALOG && lParam) {
        auto* opened = reinterpret_cast<Dialog*>(lParam);
        opened->bind(window);
        RECT client;
        opened->GetClientRect(&client);
        opened->setClientSize({client.right, client.bottom});
    }
    auto* self = static_cast<Dialog*>(FromHandle(window));
    if (!self)
        return 0;
    if (message == WM_NCDESTROY) {
        self->unbind();
        return 0;
    }
    if (self->filter(message, wParam, lParam))
        return 1;
    bool isHandled = true;
    const LRESULT result = self->handle(message, wParam, lParam, [&] {
        isHandled = false;
        return LRESULT(0);
    });
    if (message == WM_INITDIALOG) // the first control gets the focus, unless a handler gave it away
        return !IsChild(window, GetFocus());
    if (isHandled && IsWindow(window))
        SetWindowLongPtr(window, DWLP_MSGRESULT, result);
    return isHandled;
}

void Dialog::EnableItem(int id, bool enable) {
    if (const HWND control = item(id))
        EnableWindow(control, enable);
}

bool Dialog::IsItemEnabled(int id) const {
    const HWND control = item(id);
    return control && IsWindowEnabled(control);
}

void Dialog::SetItemText(int id, const char16_t* text) {
    if (const HWND control = item(id))
        SetWindowText(control, text);
}

WSTRING Dialog::GetItemText(int id) const {
    const HWND control = item(id);
    return control ? WSTRING(GetWindowText(control)) : WSTRING();
}

void Dialog::SetCheck(int id, bool check) {
    if (const HWND control = item(id))
        SendMessage(control, BM_SETCHECK, check ? BST_CHECKED : BST_UNCHECKED, 0);
}

bool Dialog::IsItemChecked(int id) const {
    const HWND control = item(id);
    return control && SendMessage(control, BM_GETCHECK, 0, 0) == BST_CHECKED;
}

void Dialog::ResetComboContent(int id) {
    if (const HWND control = item(id))
        SendMessage(control, CB_RESETCONTENT, 0, 0);
}

void Dialog::AddComboString(int id, const char16_t* text) {
    if (const HWND control = item(id))
        SendMessage(control, CB_ADDSTRING, 0, reinterpret_cast<LPARAM>(text));
}

int Dialog::FindComboString(int id, const char16_t* text) const {
    const HWND control = item(id);
    const int count = control ? static_cast<int>(SendMessage(control, CB_GETCOUNT, 0, 0)) : 0;
    for (int i = 0; i < count; ++i)
        if (GetComboString(id, i).Equals(text)) // the control itself compares without case
            return i;
    return -1;
}

void Dialog::SetComboSel(int id, int index) {
    if (const HWND control = item(id))
        SendMessage(control, CB_SETCURSEL, index, 0);
}

int Dialog::GetComboSel(int id) const {
    const HWND control = item(id);
    return control ? static_cast<int>(SendMessage(control, CB_GETCURSEL, 0, 0)) : -1;
}

WSTRING Dialog::GetComboString(int id, int index) const {
    std::u16string text;
    const HWND control = item(id);
    if (!control || index < 0 ||
        SendMessage(control, CB_GETLBTEXT, index, reinterpret_cast<LPARAM>(&text)) == CB_ERR)
        return {};
    return text;
}

void Dialog::SetSpinRange(int id, int low, int high) {
    if (const HWND control = item(id))
        SendMessage(control, UDM_SETRANGE32, low, high);
}

} // namespace ui

int DialogUnitsToPixelsX(const WndParent&, int units) {
    return DialogUnitsX(units);
}
int DialogUnitsToPixelsY(const WndParent&, int units) {
    return DialogUnitsY(units);
}
