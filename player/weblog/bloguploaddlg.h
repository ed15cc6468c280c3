#pragma once

#include "player/diary/diary_day.h"
#include "player/weblog/blog_work_dialog.h"

enum BLOG_UPLOAD_RESULT : int {
    BLOG_UPLOAD_OK = 0,         ///< `Setup`: ready; `DoModal`: posted
    BLOG_UPLOAD_CANCELLED = 1,  ///< an entry that was on its way may have arrived all the same
    BLOG_UPLOAD_NO_ACCOUNT = 2, ///< from `Setup`
    BLOG_UPLOAD_NO_BLOG = 3,    ///< from `Setup`: none is chosen
    BLOG_UPLOAD_NO_LIST = 4,    ///< no answer, or a wrong address or login
    BLOG_UPLOAD_BLOG_GONE = 5,
    BLOG_UPLOAD_POST_FAILED = 6, ///< the picture or the entry
};

namespace BLOGUPLOADDLG1 {

/// Posts one page of the diary to the weblog that is chosen in the settings. One object, one post.
class XS_BLOGUPLOADDLG : public BlogWorkDialog, private QZBLOGCTRL1::INTERFACECTRL {
public:
    XS_BLOGUPLOADDLG();

    /// The post has the page's title as it is given, and is dated `date` (yyyymmdd) at the time of
    /// the page's figures.
    BLOG_UPLOAD_RESULT Setup(const BLOG_ACCOUNT_LIST& accounts, int date, DiaryPage page,
                             bool publish = true);
    /// Only after `Setup` has answered BLOG_UPLOAD_OK.
    BLOG_UPLOAD_RESULT DoModal(const WNDPARENT& parent);

private:
    void OnInitDialog();
    void Run() override { result_ = upload(); }
    BLOG_UPLOAD_RESULT upload();
    WSTRING MakeBody(const WSTRING& imageAddress) const override;

    WSTRING toolName_;
    BLOG_REF blog_;
    DiaryPage page_;
    BlogPost post_;
    BLOG_UPLOAD_RESULT result_ = BLOG_UPLOAD_NO_LIST; ///< the worker's alone while it runs
};

} // namespace BLOGUPLOADDLG1
