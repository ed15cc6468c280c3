#include "player/album/photownd.h"

#include "base/folders.h"
#include "base/program.h"
#include "player/album/album_text.h"

#include <algorithm>

namespace PHOTOWND1 {

namespace {

enum Text {
    kTextDelete = 191903,
    kTextSave = 191904,
    kTextFace = 191905,
    kTextNoPhoto = 191906,
    kTextPhotoNotDeleted = 191907,
    kTextNotSaved = 191908,
    kTextAskPhoto = 191909,
    kTextAskCaption = 191910,
    kTextAskDay = 191911,
    kTextDayNotDeleted = 191912,
    kTextDaysTitle = 300000,
    kTextDaysFace = 300001,
};

constexpr int kCopyTimer = 1, kCopyCheckMs = 50;

} // namespace

XS_PHOTOWND::XS_PHOTOWND() {
    AddCallback(WM_CREATE, &XS_PHOTOWND::onCreate);
    AddCallback(WM_SIZE, &XS_PHOTOWND::onSize);
    AddCallback(WM_NOTIFY, &XS_PHOTOWND::onNotify);
    AddCallback(WM_TIMER, &XS_PHOTOWND::onTimer);
    AddCommandCallback(kDaysId, kListFocus, &XS_PHOTOWND::onDaysFocus);
    AddCommandCallback(kDaysId, kListFocusLost, &XS_PHOTOWND::onDaysFocusLost);
    AddCommandCallback(kDeleteId, BN_CLICKED, &XS_PHOTOWND::onDelete);
    AddCommandCallback(kSaveId, BN_CLICKED, &XS_PHOTOWND::onSave);
}

void XS_PHOTOWND::Init(HINSTANCE instance, std::function<void(bool)> focusChanged) {
    focusChanged_ = std::move(focusChanged);
    const TEXTCOLOR_graphobj1 form = MakeAlbumForm(kTextFace, RGB(100, 100, 100));
    strip_.Init(instance, form, RGB(255, 255, 255), this);
    viewer_.Init(instance, form, RGB(238, 242, 251), this);
    viewer_.SetEmptyText(GetMessageText(kTextNoPhoto));
    RegisterClass(instance, u"PhotoWnd1");
}

void XS_PHOTOWND::Refresh(bool selectNewest) {
    if (!IsCreated())
        return;
    album_ = ScanAlbumPhotos();
    std::vector<int> days(album_.size());
    std::ranges::transform(album_, days.begin(), &PHOTO_ENTRY::day);
    days_.SetDays(std::move(days));
    if (selectNewest || days_.GetSelectedDay() == DayListWnd::kNoDay)
        days_.SelectNewest();
    showDay(selectNewest);
}

int XS_PHOTOWND::CountPhotos(int day) {
    return int(std::ranges::count(ScanAlbumPhotos(), day, &PHOTO_ENTRY::day));
}

void XS_PHOTOWND::showDay(bool selectLast) {
    strip_.SetPhotos(PhotosOfDay(album_, days_.GetSelectedDay()), selectLast);
    uint64_t bytes = 0;
    for (const PHOTO_ENTRY& photo : strip_.GetPhotos())
        bytes += photo.size;
    total_.SetText(FormatTotalText(bytes, strip_.GetPhotos().size()));
    updateButtons();
}

void XS_PHOTOWND::OnPhotoSelectionChanged() {
    if (const WSTRING path = strip_.GetSelectedPath(); path.IsEmpty())
        viewer_.Clear();
    else
        viewer_.Show(path);
    updateButtons();
}

void XS_PHOTOWND::OnStripFocus(bool hasFocus) {
    updateButtons();
    focusChanged_(hasFocus);
}

void XS_PHOTOWND::updateButtons() {
    const bool isShowing = !viewer_.GetPath().IsEmpty();
    delete_.Enable(strip_.IsActive() ? isShowing : days_.GetSelectedDay() != DayListWnd::kNoDay);
    save_.Enable(isShowing && !copy_.IsRunning());
    viewer_.EnablePrev(strip_.CanSelectPrev());
    viewer_.EnableNext(strip_.CanSelectNext());
}

// --- messages ----------------------------------------------------------------------------------

void XS_PHOTOWND::onCreate() {
    constexpr uint32_t kShown = WS_CHILD | WS_VISIBLE;
    const TEXTCOLOR_graphobj1 form = MakeAlbumForm(kTextFace);
    days_.Create(*this, kDaysId, kTextDaysTitle, MakeAlbumForm(kTextDaysFace).font);
    strip_.Create(0, kShown | WS_TABSTOP | WS_HSCROLL, 0, 0, 0, 0, this, kStripId);
    CreateAlbumButton(delete_, *this, kDeleteId, kTextDelete, form);
    CreateAlbumButton(save_, *this, kSaveId, kTextSave, form);
    viewer_.Create(0, kShown | WS_CLIPCHILDREN, 0, 0, 0, 0, this, kViewerId);
    CreateTotalText(total_, *this, kTotalId, form);
}

void XS_PHOTOWND::onSize() {
    SIZE size;
    GetClientSize(&size);
    const auto [width, height] = size;
    // The days beside the photo and its strip; below them a row of buttons.
    constexpr int kGap = 10, kStripHeight = 90, kButtonHeight = 25, kTotalWidth = 150;
    const int row = height - kGap - kButtonHeight, strip = row - kGap - kStripHeight;
    const int left = kGap + kAlbumDaysWidth + kGap, right = width - kGap;
    days_.Move(kGap, kGap, kAlbumDaysWidth, row - 2 * kGap);
    strip_.Move(left, strip, right - left, kStripHeight);
    viewer_.Move(left, kGap, right - left, strip - kGap);
    delete_.Move(kGap, row, kAlbumButtonWidth, kButtonHeight);
    save_.Move(kGap + kAlbumButtonWidth + kGap, row, kAlbumButtonWidth, kButtonHeight);
    total_.Move(right - kTotalWidth, row, kTotalWidth, kButtonHeight);
}

void XS_PHOTOWND::onNotify() {
    const auto& notice = *reinterpret_cast<const NMHDR*>(GetLParam());
    if (notice.idFrom == kDaysId && days_.OnNotify(notice))
        showDay(false);
}

void XS_PHOTOWND::onDaysFocus() {
    strip_.SetActive(false);
    updateButtons();
    focusChanged_(true);
}

void XS_PHOTOWND::onDelete() {
    strip_.IsActive() ? deletePhoto() : deleteDay();
}

void XS_PHOTOWND::deletePhoto() {
    const WSTRING path = viewer_.GetPath();
    if (path.IsEmpty() || !ConfirmDeletion(GetHwnd(), kTextAskPhoto, kTextAskCaption))
        return;
    if (!RemoveFile(path))
        ShowAlbumFailure(GetHwnd(), kTextPhotoNotDeleted);
    Refresh(false); // also after a failure: another program may have removed it
}

void XS_PHOTOWND::deleteDay() {
    const PhotoList photos = strip_.GetPhotos(); // a new photo may change the strip meanwhile
    if (photos.empty() || !ConfirmDeletion(GetHwnd(), kTextAskDay, kTextAskCaption))
        return;
    bool areAllGone = true;
    for (const PHOTO_ENTRY& photo : photos)
        areAllGone &= RemoveFile(GetPhotoPath(photo));
    if (!areAllGone)
        ShowAlbumFailure(GetHwnd(), kTextDayNotDeleted);
    Refresh(false);
}

void XS_PHOTOWND::onSave() {
    const WSTRING path = viewer_.GetPath(), extension = path.GetExtension().ToUpper();
    if (path.IsEmpty())
        return;
    const char16_t* filter =
        extension == u"BMP" ? u"Image file(*.bmp)\0*.bmp\0" : u"Image file(*.jpg)\0*.jpg\0";
    if (!copy_.Start(GetHwnd(), path, u"AlbumDlg1", filter, extension))
        return;
    updateButtons();
    SetTimer(GetHwnd(), kCopyTimer, kCopyCheckMs);
}

void XS_PHOTOWND::onTimer() {
    const auto isCopied = copy_.Take();
    if (!isCopied)
        return;
    KillTimer(GetHwnd(), kCopyTimer);
    Refresh(false); // it may lie in the album
    if (!*isCopied)
        ShowAlbumFailure(GetHwnd(), kTextNotSaved);
}

void XS_PHOTOWND::FinishCopy(bool tellsFailure) {
    if (!copy_.Finish() && tellsFailure)
        ShowAlbumFailure(GetHwnd(), kTextNotSaved);
}

} // namespace PHOTOWND1
