#include "player/weblog/blogsetpage.h"

#include "base/program.h"
#include "platform/window/controls.h"
#include "player/library/player_settings.h"
#include "player/radio/address.h"
#include "player/weblog/blogtitledlg.h"

namespace BLOGSETPAGE1 {
namespace {

enum : int {
    kBlogBox = 1085,
    kToolBox = 1086,
    kAddressEdit = 1087,
    kUserEdit = 1088,
    kPasswordEdit = 1089,
    kLoginBox = 1090,
    kGetBlogsButton = 1091,
    kUtcCheck = 1092,
};

enum : int {
    kTextFirstLoginMethod = 300900, ///< by BLOG_AUTH_TYPE
    kTextNoBlogs = 300903,
    kTextNoBlogsCaption = 300904,
};

} // namespace

XS_BLOGSETPAGE::XS_BLOGSETPAGE() : XS_WNDPROPERTYPAGE_wndpropertypage1(u"IDD_BLOGSETPAGE1") {
    AddCallback(WM_INITDIALOG, &XS_BLOGSETPAGE::OnInitDialog);
    AddCallback(WM_NOTIFY, &XS_BLOGSETPAGE::onNotify);
    AddCommandCallback(kToolBox, CBN_SELCHANGE, &XS_BLOGSETPAGE::OnToolChange);
    AddCommandCallback(kGetBlogsButton, BN_CLICKED, &XS_BLOGSETPAGE::OnGetBlogs);
}

void XS_BLOGSETPAGE::SetData(const PLAYER_SETTINGS& settings) {
    accounts_ = settings.blog;
    const auto tools = GetBlogToolList();
    if (!tools) // which is no reason to lose the accounts
        return;
    tools_ = *tools;
    STRINGLIST names;
    for (const BLOG_TOOL& tool : tools_)
        names.push_back(tool.Name);
    accounts_.RemoveUnknownTools(names);
}

void XS_BLOGSETPAGE::GetData(PLAYER_SETTINGS& settings) const {
    settings.blog = accounts_ == untouched_ ? BLOG_ACCOUNT_LIST() : accounts_;
}

void XS_BLOGSETPAGE::OnInitDialog() {
    const bool hasNothingYet = accounts_ == BLOG_ACCOUNT_LIST();
    for (const int method : {kBlogAuthAuto, kBlogAuthBasic, kBlogAuthWsse})
        AddComboString(kLoginBox, GetMessageText(kTextFirstLoginMethod + method));
    size_t chosen = 0;
    for (size_t i = 0; i < tools_.size(); ++i) {
        AddComboString(kToolBox, tools_[i].Name);
        if (tools_[i].Name == accounts_.GetCurrent())
            chosen = i;
    }
    EnableItem(kToolBox, !tools_.empty());
    if (!tools_.empty()) {
        SetComboSel(kToolBox, int(chosen));
        accounts_.SetCurrent(tools_[chosen].Name);
    }
    ShowAccount();
    if (hasNothingYet) {
        StoreAccount();
        untouched_ = accounts_;
    }
}

void XS_BLOGSETPAGE::onNotify() {
    if (reinterpret_cast<const NMHDR*>(GetLParam())->code == PSN_APPLY)
        StoreAccount();
}

void XS_BLOGSETPAGE::OnToolChange() {
    StoreAccount();
    accounts_.SetCurrent(GetComboString(kToolBox, GetComboSel(kToolBox)));
    ShowAccount();
}

void XS_BLOGSETPAGE::OnGetBlogs() {
    StoreAccount();
    BLOGTITLE_DOWNLOAD_DLG1::XS_BLOGTITLEDLG dialog;
    const auto blogs = dialog.SetAccount(accounts_) ? dialog.DoModal(this) : std::nullopt;
    if (!blogs) {
        MessageBox(GetHwnd(), GetMessageText(kTextNoBlogs), GetMessageText(kTextNoBlogsCaption),
                   MB_ICONINFORMATION);
        return;
    }
    BLOG_ACCOUNT account = currentAccount();
    account.blogs.clear();
    for (const BLOG_ENTRY& blog : *blogs)
        account.blogs.push_back({blog.Name, blog.Id});
    account.selected = 0;
    accounts_.Set(std::move(account));
    ShowAccount();
}

/// As it is stored, else as its tool suggests it; an empty one without tools.
BLOG_ACCOUNT XS_BLOGSETPAGE::currentAccount() const {
    const auto tool = std::ranges::find(tools_, accounts_.GetCurrent(), &BLOG_TOOL::Name);
    if (tool == tools_.end())
        return {};
    if (const BLOG_ACCOUNT* stored = accounts_.Get(tool->Name))
        return *stored;
    return {.name = tool->Name, .url = tool->DefaultUrl, .auth = tool->Auth};
}

void XS_BLOGSETPAGE::ShowAccount() {
    const BLOG_ACCOUNT account = currentAccount();
    SetItemText(kAddressEdit, account.url);
    SetItemText(kUserEdit, account.user);
    SetItemText(kPasswordEdit, account.password);
    SetComboSel(kLoginBox, account.auth);
    SetCheck(kUtcCheck, account.utc);

    ResetComboContent(kBlogBox);
    for (const BLOG_REF& blog : account.blogs)
        AddComboString(kBlogBox, blog.name);
    EnableItem(kBlogBox, !account.blogs.empty());
    SetComboSel(kBlogBox, std::max(account.selected, 0));
}

void XS_BLOGSETPAGE::StoreAccount() {
    if (tools_.empty())
        return;
    BLOG_ACCOUNT account = currentAccount();
    account.url = qzasxparse::trimmed(GetItemText(kAddressEdit).view());
    account.user = GetItemText(kUserEdit);
    account.password = GetItemText(kPasswordEdit);
    account.auth = GetComboSel(kLoginBox);
    account.utc = IsItemChecked(kUtcCheck);
    account.selected = GetComboSel(kBlogBox);
    accounts_.Set(std::move(account));
}

} // namespace BLOGSETPAGE1
