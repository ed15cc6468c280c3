#include "schedule/progressdialog.h"

#include "platform/window/dialogs.h"
#include "platform/window/window.h"
#include "schedule/resources.h"

#include <chrono>
#include <thread>

namespace {

constexpr char16_t kTemplate[] = u"203";
constexpr int kBar = 208, kCount = 209;
constexpr int kBarSteps = 128;
constexpr std::chrono::milliseconds kIdle{10};

/// It would press the only button, and so cancel.
bool isEnter(const MSG& message) {
    return message.message == WM_KEYDOWN && message.wParam == VK_RETURN;
}

} // namespace

CQZProgressDialog::CQZProgressDialog(HWND window, const std::u16string& title)
    : owner_(GetTopLevelWindow(window)) {
    const HINSTANCE module = const_cast<platform::ResourceModule*>(schedule::resourceModule());
    dialog_ = CreateDialogParam(module, kTemplate, owner_, dialogProc, 0);
    SetWindowLongPtr(dialog_, GWLP_USERDATA, reinterpret_cast<intptr_t>(this));
    SetWindowText(dialog_, title.c_str());
    SendDlgItemMessage(dialog_, kBar, PBM_SETRANGE32, 0, kBarSteps);
    ShowWindow(dialog_, SW_SHOW);
    wasOwnerEnabled_ = !EnableWindow(owner_, false);
}

CQZProgressDialog::~CQZProgressDialog() {
    if (wasOwnerEnabled_)
        EnableWindow(owner_, true);
    if (GetActiveWindow() == dialog_)
        SetActiveWindow(owner_);
    DestroyWindow(dialog_);
}

void CQZProgressDialog::showProgress(int done, int total) {
    SendDlgItemMessage(dialog_, kBar, PBM_SETPOS,
                       WPARAM(MulDiv(done, kBarSteps, std::max(total, 1))), 0);
    SetWindowText(GetDlgItem(dialog_, kCount),
                  schedule::fillPattern(u"%d / %d", {done, total}).c_str());
}

void CQZProgressDialog::pump() {
    for (MSG message; !isCancelled() && PeekMessage(&message);) {
        if (message.message == WM_QUIT) {
            PostQuitMessage(int(message.wParam)); // for the loop around
            isCancelled_ = true;
        } else if (!isEnter(message) && !IsDialogMessage(dialog_, message)) {
            TranslateMessage(message);
            DispatchMessage(message);
        }
    }
    std::this_thread::sleep_for(kIdle);
}

intptr_t CQZProgressDialog::dialogProc(HWND dialog, uint32_t message, WPARAM wParam, LPARAM) {
    auto* self = reinterpret_cast<CQZProgressDialog*>(GetWindowLongPtr(dialog, GWLP_USERDATA));
    const bool isCancel =
        message == WM_CLOSE || (message == WM_COMMAND && LOWORD(wParam) == IDCANCEL);
    if (self && (isCancel || message == WM_DESTROY))
        self->isCancelled_ = true;
    return isCancel;
}
