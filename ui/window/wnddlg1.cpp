#include "ui/window/wnddlg1.h"

#include "platform/modules/resource_module.h"

int XS_WNDDIALOG_wnddlg1::DoModal(const platform::ResourceModule* module,
                                  const char16_t* templateName, const WndParent& parent) {
    if (IsCreated())
        return -1;
    const HINSTANCE instance = const_cast<platform::ResourceModule*>(module);
    setCreation(instance, 0);
    const auto result = DialogBoxParam(instance, templateName, parent.handle(), dialogProc, self());
    unbind();
    return static_cast<int>(result);
}

void XS_WNDDIALOG_wnddlg1::End(int result) {
    if (IsCreated())
        EndDialog(GetHwnd(), result);
}

bool XS_WNDDIALOG_wnddlg1::filter(uint32_t message, WPARAM wParam, LPARAM) {
    const bool isCancel = message == WM_COMMAND && wParam == IDCANCEL;
    if (!isCancel && message != WM_CLOSE)
        return false;
    const HWND button = GetDlgItem(GetHwnd(), IDCANCEL);
    if (button && !IsWindowEnabled(button))
        return true;
    if (message == WM_CLOSE)
        SendMessage(GetHwnd(), WM_COMMAND, IDCANCEL, button);
    return message == WM_CLOSE;
}
