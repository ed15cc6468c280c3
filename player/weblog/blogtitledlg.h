#pragma once

#include "player/weblog/blog_work_dialog.h"

namespace BLOGTITLE_DOWNLOAD_DLG1 {

/// Asks a service for the weblogs of an account.
class XS_BLOGTITLEDLG : public BlogWorkDialog {
public:
    /// That of the tool that was chosen last; false when there is none.
    bool SetAccount(const BLOG_ACCOUNT_LIST& accounts) { return takeCurrentAccount(accounts); }

    /// None when it failed or was cancelled.
    std::optional<ARRAY<BLOG_ENTRY>> DoModal(const WndParent& parent) {
        runModal(u"IDD_BLOGTITLEDOWNLOADDLG1", parent);
        return blogs_;
    }

private:
    void Run() override { blogs_ = client_->GetBlogs(); }

    std::optional<ARRAY<BLOG_ENTRY>> blogs_;
};

} // namespace BLOGTITLE_DOWNLOAD_DLG1
