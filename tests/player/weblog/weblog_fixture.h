#pragma once

#include "base/folders.h"
#include "platform/files/paths.h"
#include "platform/files/safe_file.h"
#include "platform/text/unicode.h"
#include "platform/window/controls.h"
#include "player/library/player_settings.h"
#include "player/weblog/blogsetpage.h"
#include "player/weblog/bloguploaddlg.h"
#include "tests/player/visit_page.h"

#include <gmock/gmock.h>

inline WSTRING wide(const std::string& utf8) {
    return platform::toWide(utf8);
}

/// A file in the test's home.
inline WSTRING fileWith(const char16_t* name, const std::string& bytes) {
    const WSTRING path = JoinPath(GetProgramFolder(), name);
    CreateFolderTree(wide(platform::parentFolder(platform::nativePath(path.view()))));
    platform::saveFile(platform::nativePath(path.view()), bytes);
    return path;
}

/// The weblog page, as its owner works it.
class BlogPage : public BLOGSETPAGE1::XS_BLOGSETPAGE {
public:
    enum { kBlogs = 1085, kTools, kAddress, kUser, kPassword, kLogin, kFetch, kUtc };

    /// Opens it on the settings, and closes it with OK. Returns the messages that it has shown.
    static int visit(PLAYER_SETTINGS& settings, const std::function<void(BlogPage&)>& act) {
        int messages = 0;
        platform::dialogHooks().message = [&](auto&&...) { return ++messages, IDOK; };
        BlogPage page;
        page.SetData(settings);
        visitPage(page, [&] { act(page); });
        page.GetData(settings);
        platform::dialogHooks().message = nullptr;
        return messages;
    }

    void chooseTool(const char16_t* name) {
        SetComboSel(kTools, FindComboString(kTools, name));
        command(kTools, CBN_SELCHANGE);
    }
    void fetchBlogs(const WSTRING& address, const WSTRING& user, const WSTRING& password) {
        SetItemText(kAddress, address);
        SetItemText(kUser, user);
        SetItemText(kPassword, password);
        command(kFetch, BN_CLICKED);
    }

private:
    void command(int id, int code) {
        SendMessage(GetHwnd(), WM_COMMAND, WPARAM(MAKELPARAM(id, code)), GetDlgItem(GetHwnd(), id));
    }
};

constexpr int kDay = 20050401;

inline DiaryPage aPage(const WSTRING& picturePath = {}) {
    return {
        .text = u"ボールをけった。\nにげられた。",
        .title = u"4月1日 Ball & bone",
        .comment = u"<i>Well</i>\r\ndone",
        .robotName = u"Pochi",
        .picturePath = picturePath,
        .figures = {.time = 83000, .days = 0, .minutes = 135, .metres = 100, .face = 4, .bone = 1}};
}

inline BlogUploadResult upload(const BLOG_ACCOUNT_LIST& accounts, const DiaryPage& page) {
    BLOGUPLOADDLG1::XS_BLOGUPLOADDLG dialog;
    const BlogUploadResult ready = dialog.Setup(accounts, kDay, page);
    return ready == kBlogUploadOk ? dialog.DoModal(nullptr) : ready;
}
