#pragma once

#include "player/diary/diary_day.h"
#include "player/weblog/blog_work_dialog.h"

enum BlogUploadResult : int {
    kBlogUploadOk = 0,        ///< `Setup`: ready; `DoModal`: posted
    kBlogUploadCancelled = 1, ///< an entry that was on its way may have arrived all the same
    kBlogUploadNoAccount = 2, ///< from `Setup`
    kBlogUploadNoBlog = 3,    ///< from `Setup`: none is chosen
    kBlogUploadNoList = 4,    ///< no answer, or a wrong address or login
    kBlogUploadBlogGone = 5,
    kBlogUploadPostFailed = 6, ///< the picture or the entry
};

namespace BLOGUPLOADDLG1 {

/// Posts one page of the diary to the weblog that is chosen in the settings. One object, one post.
class XS_BLOGUPLOADDLG : public BlogWorkDialog, private QZBLOGCTRL1::INTERFACECTRL {
public:
    XS_BLOGUPLOADDLG();

    /// The post has the page's title as it is given, and is dated `date` (yyyymmdd) at the time of
    /// the page's figures.
    BlogUploadResult Setup(const BLOG_ACCOUNT_LIST& accounts, int date, DiaryPage page,
                           bool publish = true);
    /// Only after `Setup` has answered kBlogUploadOk.
    BlogUploadResult DoModal(const WndParent& parent);

private:
    void OnInitDialog();
    void Run() override { result_ = upload(); }
    BlogUploadResult upload();
    WSTRING MakeBody(const WSTRING& imageAddress) const override;

    WSTRING toolName_;
    BLOG_REF blog_;
    DiaryPage page_;
    BlogPost post_;
    BlogUploadResult result_ = kBlogUploadNoList; ///< the worker's alone while it runs
};

} // namespace BLOGUPLOADDLG1
