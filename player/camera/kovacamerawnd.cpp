#include "player/camera/kovacamerawnd.h"

#include "base/program.h"
#include "platform/window/accessible.h"

namespace KOVACAMERAWND1 {

namespace {

constexpr int kTextName = 300410;
constexpr int kTimer = 1, kTickMs = 66;
constexpr int kCornerHeight = 12, kCenterHeight = 16, kMargin = 5;

} // namespace

XS_KOVACAMERAWND::XS_KOVACAMERAWND() {
    AddCallback(WM_CREATE, &XS_KOVACAMERAWND::onCreate);
    AddCallback(WM_SIZE, &XS_KOVACAMERAWND::onSize);
    AddCallback(WM_TIMER, &XS_KOVACAMERAWND::onTimer);
    AddCallback(WM_ENABLE, &XS_KOVACAMERAWND::refresh);
    AddCallback(WM_PAINT, &XS_KOVACAMERAWND::onPaint);
}

void XS_KOVACAMERAWND::Init(HINSTANCE instance, const CK_KOVA& robot, const char16_t* face,
                            bool isInfoMode) {
    Attach(robot);
    isInfoMode_ = isInfoMode;
    corners_[0].form = {face, kCornerHeight, RGB(0, 0, 100), RGB(255, 200, 200)};
    corners_[1].form = {face, kCornerHeight, RGB(100, 0, 0), RGB(200, 200, 255)};
    center_.form = {face, kCenterHeight, RGB(30, 0, 0), RGB(255, 220, 220)};
    RegisterClass(instance, u"KovaCameraWnd1");
}

void XS_KOVACAMERAWND::SetInfoText(int line, const char16_t* text) {
    if (size_t(line) < std::size(corners_))
        setText(corners_[line], text);
}

void XS_KOVACAMERAWND::SetCenterText(int line, const char16_t* text) {
    if (line == 0)
        setText(center_, text);
}

void XS_KOVACAMERAWND::setText(INFO_TEXT& line, const char16_t* text) {
    if (line.text == WSTRING(text))
        return;
    line.text = text;
    refresh();
}

bool XS_KOVACAMERAWND::SetOverlayOption(bool on) {
    overlay_.SetOption(on);
    return !isInfoMode_ || !isRemote_ || SetObjectMode2(on);
}

void XS_KOVACAMERAWND::OnKovaEvent(int event, int, int value, intptr_t data, const int32_t* values,
                                   const int32_t*) {
    switch (event) {
    case kKovaDisconnected:
        isRemote_ = false;
        overlay_.Reset();
        break;
    case kKovaRemoteOn:
        isRemote_ = true;
        restoreRecognition();
        break;
    case kKovaRemoteOff:
        isRemote_ = false;
        break;
    case kKovaFunctionOff:
        restoreRecognition();
        break;
    case kKovaImageFrame:
        center_.text = {};
        if (frame_.ReadFrom(*this))
            overlay_.SetFrame(frame_);
        break;
    }
    if (const auto notice = FRAME_NOTICE::OfEvent(event, value, data, values))
        overlay_.Show(*notice);
}

void XS_KOVACAMERAWND::restoreRecognition() {
    if (isInfoMode_ && overlay_.GetOption())
        SetObjectMode2(true);
}

void XS_KOVACAMERAWND::onCreate() {
    SetAccessible(GetHwnd(),
                  {platform::Accessible::Role::Picture, GetMessageText(kTextName).GetText()});
    if (const int value = GetLastSemanticValue(); value >= 0)
        overlay_.SetCaptionValue(value);
    DrawContent();
    SetTimer(GetHwnd(), kTimer, kTickMs);
}

void XS_KOVACAMERAWND::onSize() {
    SIZE size;
    GetClientSize(&size);
    overlay_.SetSize(size.cx, size.cy);
}

/// Pictures are drawn by this timer, not as they come: a burst of them costs one drawing.
void XS_KOVACAMERAWND::onTimer() {
    if (GetWParam() != kTimer)
        return;
    overlay_.Step();
    refresh();
}

/// Comes when the window can be seen again.
void XS_KOVACAMERAWND::onPaint() {
    if (isStale_)
        refresh();
}

void XS_KOVACAMERAWND::refresh() {
    isStale_ = !CanWindowBeSeen(GetHwnd());
    if (isStale_)
        return;
    DrawContent();
    Redraw();
}

void XS_KOVACAMERAWND::DrawContent() {
    if (!IsEnabled())
        return;
    XS_VIDEO_video3& surface = GetSurface();
    overlay_.Draw(surface);

    SIZE size;
    GetClientSize(&size);
    const auto draw = [&](const INFO_TEXT& line, POINT at, TextAlign alignment) {
        if (!line.text.IsEmpty())
            line.form.Draw(surface, at, line.text, alignment);
    };
    const int bottom = size.cy - kCornerHeight - kMargin;
    draw(corners_[0], {kMargin, bottom}, TextAlign::Left);
    draw(corners_[1], {size.cx - kMargin, bottom}, TextAlign::Right);
    draw(center_, {size.cx / 2, (size.cy - kCenterHeight) / 2}, TextAlign::Center);
}

} // namespace KOVACAMERAWND1
