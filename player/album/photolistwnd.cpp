#include "player/album/photolistwnd.h"

#include "base/program.h"
#include "platform/window/controls.h"
#include "platform/window/dialogs.h"

#include <algorithm>
#include <cstdio>

namespace PHOTOLISTWND1 {

namespace {

constexpr int kTextWaiting = 300100, kTextFailed = 300101;
constexpr int kTimer = 1, kTickMs = 100;
constexpr int kSide = 50, kGap = 5, kStep = kSide + kGap;
const PENOBJ kActivePen(RGB(100, 100, 255), 4), kInactivePen(RGB(200, 200, 200), 4);

} // namespace

XS_PHOTOLISTWND::XS_PHOTOLISTWND() {
    using Self = XS_PHOTOLISTWND;
    AddCallback(WM_CREATE, &Self::onCreate);
    AddCallback(WM_SIZE, &Self::onSize);
    AddCallback(WM_TIMER, &Self::onTimer);
    AddCallback(WM_HSCROLL, &Self::onScroll);
    AddCallback(WM_LBUTTONDOWN, &Self::onClick);
    AddCallback(WM_KEYDOWN, &Self::onKey);
    AddCallback(WM_SETFOCUS, &Self::onFocus);
    AddCallback(WM_KILLFOCUS, &Self::onFocusLost);
    AddCallback(WM_GETDLGCODE, &Self::onAskedForKeys);
}

void XS_PHOTOLISTWND::Init(HINSTANCE instance, const TEXTCOLOR_graphobj1& form, COLORREF background,
                           INTERFACECTRL* owner) {
    owner_ = owner;
    form_ = form;
    background_ = background;
    RegisterClass(instance, u"PhotoListWnd1");
}

void XS_PHOTOLISTWND::SetPhotos(PhotoList photos, bool selectLast) {
    if (photos == photos_) {
        if (selectLast)
            select(count() - 1);
        return;
    }
    const WSTRING selected = selection_ >= 0 ? photos_[size_t(selection_)].name : WSTRING();
    photos_ = std::move(photos);
    thumbnails_.assign(photos_.size(), std::nullopt);
    reader_->Clear();
    for (int i = 0; i < count(); ++i)
        reader_->Add(GetPhotoPath(photos_[size_t(i)]), i);

    if (photos_.empty()) {
        selection_ = -1;
        scrollTo(0);
        return owner_->OnPhotoSelectionChanged();
    }
    const auto kept = std::ranges::find(photos_, selected, &PHOTO_ENTRY::name);
    select(selectLast ? count() - 1 : kept == photos_.end() ? 0 : int(kept - photos_.begin()));
}

WSTRING XS_PHOTOLISTWND::GetSelectedPath() const {
    return selection_ >= 0 ? GetPhotoPath(photos_[size_t(selection_)]) : WSTRING();
}

void XS_PHOTOLISTWND::SetActive(bool isActive) {
    isActive_ = isActive;
    refresh();
}

int XS_PHOTOLISTWND::clientWidth() const {
    SIZE size;
    GetClientSize(&size);
    return size.cx;
}

/// And brings it into view.
void XS_PHOTOLISTWND::select(int index) {
    if (index < 0 || index >= count())
        return;
    selection_ = index;
    const int left = index * kStep;
    scrollTo(std::min(std::max(scroll_, left + kStep + kGap - clientWidth()), left));
    owner_->OnPhotoSelectionChanged();
}

void XS_PHOTOLISTWND::scrollTo(int position) {
    const int length = count() * kStep + kGap, page = clientWidth();
    scroll_ = std::clamp(position, 0, std::max(length - page, 0));
    SetScrollInfo(GetHwnd(), SB_HORZ, {.nMax = length - 1, .nPage = page, .nPos = scroll_});
    refresh();
}

// --- drawing -----------------------------------------------------------------------------------

void XS_PHOTOLISTWND::refresh() {
    if (!IsCreated())
        return;
    GetSurface().Clear(background_);
    const int end = std::min(count(), (scroll_ + clientWidth()) / kStep + 1);
    for (int i = std::max(scroll_ / kStep - 1, 0); i < end; ++i)
        drawPhoto(i);
    Redraw();
}

void XS_PHOTOLISTWND::drawPhoto(int index) {
    XS_VIDEO_video3& surface = GetSurface();
    const int x = kGap + index * kStep - scroll_, middle = x + kSide / 2;
    const auto& thumbnail = thumbnails_[size_t(index)];
    if (thumbnail && !thumbnail->empty())
        surface.DrawImageFit(thumbnail->ref(), x, kGap, kSide, kSide);
    else
        surface.DrawText(middle, kGap + (kSide - form_.font.GetHeight()) / 2,
                         GetMessageText(thumbnail ? kTextFailed : kTextWaiting), form_,
                         TextAlign::Center);

    const int time = photos_[size_t(index)].time;
    char text[24];
    std::snprintf(text, sizeof text, "%02d:%02d", time / 100, time % 100);
    surface.DrawText(middle, kSide + 9, WSTRING::ConstructFromAnsi(text), form_, TextAlign::Center);

    if (index != selection_)
        return;
    surface.DrawFrame({x, kGap, x + kSide, kGap + kSide}, isActive_ ? kActivePen : kInactivePen);
    if (HasFocus())
        surface.DrawFocusRect({x - 4, 1, x + kSide + 3, kSide + 8});
}

// --- messages ----------------------------------------------------------------------------------

void XS_PHOTOLISTWND::onCreate() {
    reader_.emplace(SIZE{kSide, kSide}, GetWindowScale(GetHwnd()));
    SetTimer(GetHwnd(), kTimer, kTickMs);
}

void XS_PHOTOLISTWND::onTimer() {
    auto job = reader_->Poll();
    if (!job)
        return;
    thumbnails_[size_t(job->key)] = std::move(job->result);
    refresh();
}

void XS_PHOTOLISTWND::onScroll() {
    switch (LOWORD(GetWParam())) {
    case SB_LINEUP:
        return scrollTo(scroll_ - kStep);
    case SB_LINEDOWN:
        return scrollTo(scroll_ + kStep);
    case SB_PAGEUP:
        return scrollTo(scroll_ - clientWidth());
    case SB_PAGEDOWN:
        return scrollTo(scroll_ + clientWidth());
    case SB_THUMBPOSITION:
    case SB_THUMBTRACK: // the message has only 16 bits for it, too few for a busy day
        if (SCROLLINFO bar; GetScrollInfo(GetHwnd(), SB_HORZ, &bar))
            scrollTo(bar.nTrackPos);
    }
}

void XS_PHOTOLISTWND::onClick() {
    const int x = GET_X_LPARAM(GetLParam());
    SetFocus();
    select((scroll_ + x) / kStep);
}

void XS_PHOTOLISTWND::onKey() {
    if (GetWParam() == VK_LEFT)
        SelectPrev();
    else if (GetWParam() == VK_RIGHT)
        SelectNext();
}

void XS_PHOTOLISTWND::onFocus() {
    SetActive(true);
    owner_->OnStripFocus(true);
}

void XS_PHOTOLISTWND::onFocusLost() {
    refresh();
    owner_->OnStripFocus(false);
}

void XS_PHOTOLISTWND::onAskedForKeys() {
    SetResult(DLGC_WANTARROWS);
}

} // namespace PHOTOLISTWND1
