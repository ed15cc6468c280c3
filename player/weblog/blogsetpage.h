#pragma once

#include "player/weblog/blog_tools.h"
#include "ui/window/propertysheet.h"

struct PLAYER_SETTINGS;

namespace BLOGSETPAGE1 {

/// The settings page on which the owner chooses a service, enters the account, and picks the weblog
/// that receives the diary. It works on a copy of the accounts.
class XS_BLOGSETPAGE : public XS_WNDPROPERTYPAGE_wndpropertypage1 {
public:
    XS_BLOGSETPAGE();

    /// Drops the accounts of services that the program no longer knows.
    void SetData(const PLAYER_SETTINGS& settings);
    /// The accounts alone.
    void GetData(PLAYER_SETTINGS& settings) const;

private:
    void OnInitDialog();
    void onNotify();
    void OnToolChange();
    void OnGetBlogs();
    BLOG_ACCOUNT currentAccount() const;
    void ShowAccount();
    void StoreAccount();

    ARRAY<BLOG_TOOL> tools_;
    BLOG_ACCOUNT_LIST accounts_;
    /// What the page suggests to an owner without any account. Left like that, it makes none.
    BLOG_ACCOUNT_LIST untouched_;
};

} // namespace BLOGSETPAGE1
