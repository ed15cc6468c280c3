#include "player/weblog/blog_work_dialog.h"

#include "base/program.h"
#include "platform/window/controls.h"
#include "player/weblog/blog_tools.h"

namespace {
constexpr int kProgressBar = 1067;
constexpr int kTimer = 1, kTickMs = 100;
} // namespace

BlogWorkDialog::BlogWorkDialog() {
    AddCallback(WM_INITDIALOG, &BlogWorkDialog::startWork);
    AddCallback(WM_TIMER, &BlogWorkDialog::OnTimer);
    AddCommandCallback(IDCANCEL, kAnyCode, &BlogWorkDialog::OnCancel);
}

const BLOG_ACCOUNT* BlogWorkDialog::takeCurrentAccount(const BLOG_ACCOUNT_LIST& accounts) {
    const BLOG_ACCOUNT* account = accounts.Get(accounts.GetCurrent());
    const auto tool = FindBlogTool(accounts.GetCurrent());
    if (!account || !tool)
        return nullptr;
    client_.emplace(tool->Type, *account);
    return account;
}

void BlogWorkDialog::runModal(const char16_t* templateName, const WndParent& parent) {
    if (!client_)
        return;
    DoModal(GetLanguageModule(), templateName, parent);
    // The dialog also ends when the program does.
    if (!IsFinished())
        client_->Abort();
    Wait();
}

void BlogWorkDialog::startWork() {
    SetTimer(GetHwnd(), kTimer, kTickMs);
    Start();
}

void BlogWorkDialog::OnTimer() {
    if (IsFinished())
        End(IDOK);
    else
        SendMessage(GetDlgItem(GetHwnd(), kProgressBar), PBM_STEPIT, 0, 0);
}
