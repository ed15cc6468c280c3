#include "player/diary/diarystatuswnd.h"

#include "base/program.h"
#include "platform/window/accessible.h"
#include "ui/graphics/imageframes.h"

namespace DIARYSTATUSWND1 {
namespace {

constexpr int kWindowId = 100, kCloseId = 100;
constexpr POINT kClosePlace = {257, 6};
constexpr int kAboveMiddle = 50;
constexpr int kMargin = 5, kTextRight = 252;
constexpr int kUsualTextHeight = 12;
constexpr int kOwnerTimer = 1, kOwnerTickMs = 250;

ui::Image loadSkin(const char16_t* name) {
    IMAGEFRAMES frames;
    frames.LoadResource(GetLanguageModule(), u"PSD", name);
    return ui::Image(frames.GetImage());
}

TEXTCOLOR_graphobj1 textForm(COLORREF color) {
    int height = kUsualTextHeight;
    GetMessageText(kTextStatusHeight).ToInt(&height);
    TEXTCOLOR_graphobj1 form(height);
    form.font.SetFaceName(GetMessageText(kTextStatusFace));
    form.SetTextColor(color);
    return form;
}

} // namespace

XS_DIARYSTATUSWND::XS_DIARYSTATUSWND()
    : progressForm_(textForm(RGB(0, 0, 0))), messageForm_(textForm(RGB(255, 0, 0))) {
    AddCallback(WM_CREATE, &XS_DIARYSTATUSWND::OnCreate);
    AddCallback(WM_SIZE, &XS_DIARYSTATUSWND::draw);
    AddCallback(WM_TIMER, &XS_DIARYSTATUSWND::followOwner);
    AddCommandCallback<XS_DIARYSTATUSWND>(kCloseId, kButtonChecked,
                                          &XS_DIARYSTATUSWND::DestroyWindow);
}

XS_DIARYSTATUSWND::~XS_DIARYSTATUSWND() {
    if (diary_)
        diary_->callbacks.Remove(listenerSlot_);
}

void XS_DIARYSTATUSWND::Init(HINSTANCE instance, const DiaryHandle& diary) {
    progressSkin_ = loadSkin(u"BASE_DIARYSTATUSWND1");
    messageSkin_ = loadSkin(u"BASE2_DIARYSTATUSWND1");
    closeButton_->RegisterClass(instance, ImageButtonKind::Push);
    closeButton_->SetImageSheet(loadSkin(u"CLOSE_DIARYSTATUSWND1").ref(), false);
    closeButton_->SetToolTipText(GetMessageText(kTextStatusClose));
    RegisterClass(instance, u"DiaryStatusWnd1");

    diary_ = diary;
    listenerSlot_ = diary_->callbacks.Add(
        [](int notice, void* self, int a, int b) {
            static_cast<XS_DIARYSTATUSWND*>(self)->OnDiaryNotice(notice, a, b);
        },
        this);
}

void XS_DIARYSTATUSWND::SetOwnerRect(const RECT& rect) {
    ownerRect_ = rect;
    if (!IsCreated())
        return;
    SIZE size;
    GetWindowSize(&size);
    const POINT place = placeFor(size);
    Move(place.x, place.y, size.cx, size.cy);
}

void XS_DIARYSTATUSWND::OnDiaryNotice(int notice, int a, int b) {
    switch (notice) {
    case kDiaryNoticeStarted: // a message of the last run may still stand
        showProgress(-1, -1);
        break;
    case kDiaryNoticeProgress:
        if (b >= 1) {
            showProgress(std::min(a + 1, b), b);
            CreateIfNeeded();
        }
        break;
    case kDiaryNoticeResult:
        if (a == kDiaryLoginRefused)
            showMessage(kTextStatusLoginRefusedTitle,
                        diary_->hadLogin() ? kTextStatusLoginRefused : kTextStatusLoginOff);
        else if (a == kDiaryNotImplemented)
            showMessage(kTextStatusNotImplementedTitle, kTextStatusNotImplemented);
        else
            DestroyWindow();
        break;
    }
}

void XS_DIARYSTATUSWND::showProgress(int count, int total) {
    title_ = {};
    text_ = replaceMarks(GetMessageText(total >= 0 ? kTextStatusFetchingDay : kTextStatusFetching),
                         {{u"[COUNT]", decimalText(count)}, {u"[NUM]", decimalText(total)}});
    takeSkin();
}

void XS_DIARYSTATUSWND::showMessage(DiaryText title, DiaryText text) {
    title_ = GetMessageText(title);
    text_ = GetMessageText(text);
    takeSkin();
    CreateIfNeeded();
}

void XS_DIARYSTATUSWND::takeSkin() {
    const bool isMessage = !title_.IsEmpty();
    const IMAGEREF skin = (isMessage ? messageSkin_ : progressSkin_).ref();
    if (skin != GetImage()) {
        SetImageWithRegion(skin, true);
        SetOwnerRect(ownerRect_);
    }
    closeButton_.Show(isMessage);
    draw();
}

void XS_DIARYSTATUSWND::CreateIfNeeded() {
    if (IsCreated())
        return;
    const POINT place = placeFor(ui::Image(GetImage()).size());
    // It comes unasked, so the keys stay where they are.
    Create(WS_EX_NOACTIVATE, WS_POPUP | WS_CLIPCHILDREN, place.x, place.y, parent_, kWindowId);
    SetTimer(GetHwnd(), kOwnerTimer, kOwnerTickMs);
    followOwner();
}

void XS_DIARYSTATUSWND::followOwner() {
    const HWND owner = parent_.handle();
    const bool isFree =
        !owner || (::IsWindowEnabled(owner) && ::IsWindowVisible(owner) && !::IsIconic(owner));
    if (isFree != ::IsWindowVisible(GetHwnd()))
        ::ShowWindow(GetHwnd(), isFree ? SW_SHOWNA : SW_HIDE);
}

POINT XS_DIARYSTATUSWND::placeFor(SIZE size) const {
    return {ownerRect_.left + (ownerRect_.right - ownerRect_.left - size.cx) / 2,
            ownerRect_.top + (ownerRect_.bottom - ownerRect_.top - size.cy) / 2 - kAboveMiddle};
}

void XS_DIARYSTATUSWND::OnCreate() {
    closeButton_->Create(0, WS_CHILD, kClosePlace.x, kClosePlace.y, this, kCloseId);
    takeSkin();
}

void XS_DIARYSTATUSWND::draw() {
    if (!IsCreated())
        return;
    XS_VIDEO_video3& surface = GetSurface();
    SIZE client;
    GetClientSize(&client);
    surface.Erase();
    DrawBackground();
    if (title_.IsEmpty()) {
        surface.DrawText(client.cx / 2, (client.cy - progressForm_.font.GetHeight()) / 2, text_,
                         progressForm_, TextAlign::Center);
    } else {
        const RECT box = {kMargin, messageForm_.font.GetHeight() + kMargin, kTextRight,
                          client.cy - kMargin};
        surface.DrawText(kMargin, kMargin, title_, messageForm_);
        surface.DrawTextLines(box, box.left, box.top, text_, messageForm_);
    }
    const WSTRING said = title_.IsEmpty() ? text_ : title_.Concat(u"\n").Concat(text_);
    SetAccessible(GetHwnd(), {platform::Accessible::Role::Pane, said.GetText()});
    Redraw();
}

} // namespace DIARYSTATUSWND1
