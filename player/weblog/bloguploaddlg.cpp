#include "player/weblog/bloguploaddlg.h"

#include "base/days.h"
#include "base/filereader.h"
#include "base/program.h"
#include "player/diary/diary_texts.h"

#include <cmath>

namespace BLOGUPLOADDLG1 {
namespace {

constexpr int kDestinationLabel = 1068;
enum : int {
    kTextDestination = 301300,
    kTextDiaryHeading = 301301,
    kTextCommentHeading = 301302,
    kTextDistance = 301303,
    kTextTimeAwake = 301304,
};
constexpr double kFeetInMetre = 3.281;

/// Empty when it is missing.
WSTRING loadTemplate(const char16_t* name) {
    FILEREADER resource;
    WSTRING text;
    if (resource.OpenResource(GetLanguageModule(), u"TXT", name))
        text.ReadText(resource);
    return text;
}

/// Nothing is escaped, so that the owner can write HTML.
WSTRING paragraph(int heading, const WSTRING& text) {
    return GetMessageText(heading)
        .Concat(u"<BR>")
        .Concat(replaceMarks(text, {{u"\n", u"<BR>"}, {u"\r", u""}}))
        .Concat(u"<BR>");
}

WSTRING levelBar(int level) {
    return std::u16string(size_t(std::max(level, 0)), u'#');
}

platform::CalendarTime timeOfPost(int date, int time, bool inUtc) {
    platform::CalendarTime local = days::toCalendar(date);
    platform::CalendarTime exact = local;
    exact.hour = time / 10000;
    exact.minute = time / 100 % 100;
    exact.second = time % 100;
    if (time >= 0 && exact.hour < 24 && exact.minute < 60 && exact.second < 60) // it is the robot's
        local = exact;
    return inUtc ? platform::toCalendar(platform::toUtc(platform::toFileTime(local))) : local;
}

} // namespace

XS_BLOGUPLOADDLG::XS_BLOGUPLOADDLG() {
    AddCallback(WM_INITDIALOG, &XS_BLOGUPLOADDLG::OnInitDialog);
}

BlogUploadResult XS_BLOGUPLOADDLG::Setup(const BLOG_ACCOUNT_LIST& accounts, int date,
                                         DiaryPage page, bool publish) {
    const BLOG_ACCOUNT* account = takeCurrentAccount(accounts);
    if (!account)
        return kBlogUploadNoAccount;
    if (!account->selectedBlog())
        return kBlogUploadNoBlog;
    toolName_ = account->name;
    blog_ = *account->selectedBlog();
    page_ = std::move(page);
    post_ = {.title = page_.title,
             .date = timeOfPost(date, page_.figures.time, account->utc),
             .publish = publish};
    return kBlogUploadOk;
}

BlogUploadResult XS_BLOGUPLOADDLG::DoModal(const WndParent& parent) {
    runModal(u"IDD_BLOGUPLOADDLG1", parent);
    const bool isCancelled = result_ != kBlogUploadOk && client_ && client_->isAborted();
    return isCancelled ? kBlogUploadCancelled : result_;
}

void XS_BLOGUPLOADDLG::OnInitDialog() {
    SetItemText(kDestinationLabel,
                replaceMarks(GetMessageText(kTextDestination),
                             {{u"[BlogTitle]", blog_.name}, {u"[API]", toolName_}}));
}

/// An account keeps only name and id of a weblog, so its addresses are asked for each time.
BlogUploadResult XS_BLOGUPLOADDLG::upload() {
    const auto blogs = client_->GetBlogs();
    if (!blogs)
        return kBlogUploadNoList;
    const auto blog = std::ranges::find(*blogs, blog_, [](const BLOG_ENTRY& entry) {
        return BLOG_REF{entry.Name, entry.Id};
    });
    if (blog == blogs->end())
        return kBlogUploadBlogGone;
    return client_->Post(*blog, post_, page_.picturePath, *this) ? kBlogUploadOk
                                                                 : kBlogUploadPostFailed;
}

WSTRING XS_BLOGUPLOADDLG::MakeBody(const WSTRING& imageAddress) const {
    WSTRING diary = paragraph(kTextDiaryHeading, page_.text).Concat(u"<BR>");
    if (!page_.comment.Replace(u"\r", u"").IsEmpty())
        diary.Append(paragraph(kTextCommentHeading, page_.comment));

    const DIARY_FIGURES& figures = page_.figures;
    const WSTRING awake = replaceMarks(GetMessageText(kTextTimeAwake),
                                       {{u"[HOUR]", decimalText(figures.minutes / 60)},
                                        {u"[MINUTE]", decimalText(figures.minutes % 60)}});
    const auto feet = int64_t(std::floor(figures.metres * kFeetInMetre + 0.5));
    const WSTRING walked =
        replaceMarks(GetMessageText(kTextDistance),
                     {{u"[METER]", decimalText(figures.metres)}, {u"[FEET]", decimalText(feet)}});

    return replaceMarks(loadTemplate(imageAddress.IsEmpty() ? u"NO_IMAGE_BODY_FORMAT_BLOGUPLOADDLG1"
                                                            : u"BODY_FORMAT_BLOGUPLOADDLG1"),
                        {{u"<!-- PHOTO_PATH -->", imageAddress},
                         {u"<!-- START_DAYS -->", decimalText(figures.days + 1)},
                         {u"<!-- OPERATION_TIME -->", awake},
                         {u"<!-- WALK_DISTANCE -->", walked},
                         {u"<!-- FACE_PARAM -->", levelBar(figures.face)},
                         {u"<!-- BALL_PARAM -->", levelBar(figures.ball)},
                         {u"<!-- BONE_PARAM -->", levelBar(figures.bone)},
                         {u"<!-- KOVA DIARY -->", diary},
                         {u"<!-- KOVA_NAME -->", page_.robotName}});
}

} // namespace BLOGUPLOADDLG1
