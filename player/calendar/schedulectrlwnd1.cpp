#include "player/calendar/schedulectrlwnd1.h"

#include "base/days.h"
#include "base/program.h"
#include "platform/window/dialogs.h"
#include "player/media/actionselectdlg.h"
#include "player/paths/paths.h"
#include "player/weblog/bloguploaddlg.h"

namespace SCHEDULECTRLWND1 {
namespace {

constexpr uint32_t kScheduleWindowId = 100;

enum Text {
    kTextPageUnreadable = 301200,
    kTextNotPostedCaption = 301201,
    kTextPostedCaption = 301202,
    kTextFirstResult = 301203, ///< one for each BlogUploadResult
    kTextOtherResult = 301210,
    kTextDeletePhotoQuestion = 301211,
    kTextDeletePhotoCaption = 301212,
    kTextDatePicture = 301213,
    kTextUploadQuestion = 301214,
    kTextUploadCaption = 301215,
    kTextPostedNote = 301216,
    kTextPostedButNotNoted = 301217,
    kTextPhotoNotDeleted = 301218,
};

WSTRING dateText(int day) {
    return platform::formatTime(GetMessageText(kTextDatePicture).view(), days::toCalendar(day));
}

bool notePostInComment(int day, WSTRING comment) {
    if (!comment.IsEmpty())
        comment.Append(u"\r\n");
    comment.Append(GetMessageText(kTextPostedNote).Replace(u"[DATE]", dateText(days::today())));
    return writeDiaryText(PathDiaryDayFile_comment_dat(day), comment);
}

} // namespace

XS_SCHEDULECTRLWND::XS_SCHEDULECTRLWND() {
    AddCallback(WM_CREATE, &XS_SCHEDULECTRLWND::onCreate);
    AddCallback(WM_SHOWWINDOW, &XS_SCHEDULECTRLWND::onShow);
    data_.Register(
        [](int kind, void* site, int, int) {
            if (kind == kChangeLoaded || kind == kChangeSettings)
                static_cast<QZSCHEDCTRL1::QZSCHEDCTRL*>(site)->UpdateScheduleWindow();
        },
        &site_);
}

XS_SCHEDULECTRLWND::~XS_SCHEDULECTRLWND() {
    DestroyWindow(); // before the site: the plug-in's window saves through it as it goes
    listenTo({});
}

void XS_SCHEDULECTRLWND::Register(HINSTANCE instance, DATACTRL2::DataCtrlHandle& data,
                                  const DiaryHandle& diary) {
    site_.Init(this, data);
    data_.Attach(data);
    listenTo(diary);
    RegisterClass(instance, u"ScheduleCtrlWnd1");
}

bool XS_SCHEDULECTRLWND::Create(uint32_t exStyle, uint32_t style, int x, int y,
                                const WndParent& parent, int controlId) {
    return XS_WNDCTRL_wndctrl1::Create(exStyle, style, x, y, kSize.cx, kSize.cy, parent, controlId);
}

void XS_SCHEDULECTRLWND::EndSession() {
    SendMessage(GetDlgItem(GetHwnd(), kScheduleWindowId), WM_ENDSESSION, true, 0);
}

void XS_SCHEDULECTRLWND::onCreate() {
    RECT client;
    GetClientRect(&client);
    site_.CreateScheduleWindow(GetHwnd(), client, kScheduleWindowId);
}

void XS_SCHEDULECTRLWND::listenTo(const DiaryHandle& diary) {
    if (diary_)
        diary_->callbacks.Remove(diaryListener_);
    diary_ = diary;
    if (!diary_)
        return;
    diaryListener_ = diary_->callbacks.Add(
        [](int notice, void* site, int result, int daysWritten) {
            if (notice == kDiaryNoticeResult && result == kDiaryEnded && daysWritten != 0)
                static_cast<QZSCHEDCTRL1::QZSCHEDCTRL*>(site)->UpdateScheduleWindow();
        },
        &site_);
}

int XS_SCHEDULECTRLWND::message(int text, const char16_t* caption, uint32_t type) const {
    return MessageBox(GetHwnd(), GetMessageText(text), caption, type);
}

std::optional<int> XS_SCHEDULECTRLWND::BrowseAction(HWND owner) {
    ACTIONSELECTDLG1::XS_ACTIONSELECTDLG dialog;
    dialog.SetMediaDatabase(data_);
    if (!dialog.DoModal(owner))
        return {};
    return dialog.GetSelection();
}

bool XS_SCHEDULECTRLWND::UploadDiary(int day) {
    if (message(kTextUploadQuestion, GetMessageText(kTextUploadCaption),
                MB_YESNO | MB_ICONQUESTION) != IDYES)
        return false;
    std::optional<DiaryPage> page = readDiaryPage(day);
    if (!page) {
        message(kTextPageUnreadable, u"Error", MB_ICONINFORMATION);
        return false;
    }
    page->title = dateText(day).Concat(u" ").Concat(page->title);

    BLOGUPLOADDLG1::XS_BLOGUPLOADDLG dialog;
    BlogUploadResult result = dialog.Setup(data_->GetPlayerSettings().blog, day, *page);
    if (result == kBlogUploadOk)
        result = dialog.DoModal(this);

    if (result != kBlogUploadOk) {
        const bool isKnown = result > kBlogUploadOk && result <= kBlogUploadPostFailed;
        message(isKnown ? kTextFirstResult + int(result) : kTextOtherResult,
                GetMessageText(kTextNotPostedCaption), MB_ICONHAND);
        return false;
    }
    const bool isNoted = notePostInComment(day, page->comment);
    message(isNoted ? kTextFirstResult : kTextPostedButNotNoted, GetMessageText(kTextPostedCaption),
            isNoted ? MB_ICONINFORMATION : MB_ICONWARNING);
    return true;
}

bool XS_SCHEDULECTRLWND::DeleteDiaryPhoto(int day) {
    const WSTRING caption = GetMessageText(kTextDeletePhotoCaption);
    if (message(kTextDeletePhotoQuestion, caption, MB_OKCANCEL | MB_ICONQUESTION) != IDOK)
        return false;
    const std::optional<DiaryPage> page = readDiaryPage(day);
    if ((page && page->isIllustration) || illustrateDiaryDay(day, draw_))
        return true;
    message(kTextPhotoNotDeleted, caption, MB_ICONHAND);
    return false;
}

} // namespace SCHEDULECTRLWND1
