#pragma once

#include "base/thread.h"
#include "player/weblog/blogctrl.h"
#include "ui/window/wnddlg1.h"

/// A dialog that shows a moving bar while `Run` talks to a weblog on a thread of its own. It closes
/// when that has ended; Cancel makes it end soon.
class BlogWorkDialog : public XS_WNDDIALOG_wnddlg1, private THREAD_thread1 {
protected:
    BlogWorkDialog();

    /// Makes the client for the account of the tool that was chosen last, and returns that account.
    /// Null when there is none, or the tool is not known any more.
    const BLOG_ACCOUNT* takeCurrentAccount(const BLOG_ACCOUNT_LIST& accounts);
    /// Does nothing without a client. The worker has ended when it returns.
    void runModal(const char16_t* templateName, const WndParent& parent);

    std::optional<QZBLOGCTRL1::BLOGCTRL> client_;

private:
    void startWork();
    void OnTimer();
    void OnCancel() { client_->Abort(); }
};
