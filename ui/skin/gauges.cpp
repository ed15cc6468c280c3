#include "ui/skin/gauges.h"

#include "platform/core/clock.h"

#include <algorithm>
#include <cmath>

namespace {
constexpr int kTimer = 1;
constexpr int kBlinkMs = 500;
constexpr int kMoveMs = 40;
} // namespace

namespace IMAGEINDICATEWND2 {

void XS_IMAGEINDICATEWND::Register(HINSTANCE instance, int cellCount) {
    cellCount_ = std::max(cellCount, 0);
    RegisterClass(instance, u"ImageIndicateWnd2");
}

void XS_IMAGEINDICATEWND::SetImage(IMAGEREF image) {
    off_ = ui::cutCell(image, 0, 2, 0, 1);
    on_ = ui::cutCell(image, 1, 2, 0, 1);
    refresh();
}

bool XS_IMAGEINDICATEWND::Create(uint32_t exStyle, uint32_t style, int x, int y,
                                 const WndParent& parent, int controlId) {
    const SIZE cell = off_.size();
    return Create(exStyle, u"", style, x, y, cell.cx, cell.cy * cellCount_, parent, 0, controlId);
}

void XS_IMAGEINDICATEWND::SetLevel(double level) {
    const int lit = static_cast<int>(std::lround(std::clamp(level, 0.0, 1.0) * cellCount_));
    if (lit == litCount_)
        return;
    litCount_ = lit;
    refresh();
}

void XS_IMAGEINDICATEWND::paint(XS_VIDEO_video3& surface) {
    const int height = off_.size().cy;
    for (int i = 0; i < cellCount_; ++i)
        surface.DrawImage((cellCount_ - i <= litCount_ ? on_ : off_).ref(), 0, i * height);
}

} // namespace IMAGEINDICATEWND2

namespace BATTERYLEVELWND1 {

XS_BATTERYLEVELWND::XS_BATTERYLEVELWND() {
    AddCallback(WM_TIMER, &XS_BATTERYLEVELWND::onTimer);
    AddCallback(WM_PAINT, &XS_BATTERYLEVELWND::updateTimer);
}

void XS_BATTERYLEVELWND::Register(HINSTANCE instance) {
    RegisterClass(instance, u"BatteryLevelWnd1");
}

void XS_BATTERYLEVELWND::SetImage(IMAGEREF sheet) {
    for (int i = 0; i < 3; ++i)
        images_[i] = ui::cutCell(sheet, i, 3, 0, 1);
    refresh();
}

bool XS_BATTERYLEVELWND::Create(uint32_t exStyle, uint32_t style, int x, int y,
                                const WndParent& parent, int controlId) {
    if (!createSized(images_[0].size(), exStyle, style, x, y, parent, controlId))
        return false;
    hasTimer_ = false; // it went with an earlier window
    updateTimer();
    return true;
}

void XS_BATTERYLEVELWND::SetState(int state) {
    if (state == state_ || state < NoReport || state > Low)
        return;
    state_ = state;
    refresh();
}

void XS_BATTERYLEVELWND::SetBlink(bool blink) {
    if (blink == isBlinking_)
        return;
    isBlinking_ = blink;
    isDark_ = false;
    updateTimer();
    refresh();
}

void XS_BATTERYLEVELWND::SetValue(double value) {
    value = std::clamp(value, 0.0, 1.0);
    if (value == value_)
        return;
    value_ = value;
    refresh();
}

void XS_BATTERYLEVELWND::updateTimer() {
    const bool isWanted = isBlinking_ && CanWindowBeSeen(GetHwnd());
    if (std::exchange(hasTimer_, isWanted) != isWanted)
        isWanted ? SetTimer(GetHwnd(), kTimer, kBlinkMs) : KillTimer(GetHwnd(), kTimer);
}

void XS_BATTERYLEVELWND::onTimer() {
    if (GetWParam() != kTimer)
        return;
    updateTimer();
    isDark_ = hasTimer_ && !isDark_;
    refresh();
}

void XS_BATTERYLEVELWND::paint(XS_VIDEO_video3& surface) {
    if (isDark_)
        return;
    const SIZE size = images_[state_].size();
    const REGIONOBJ part({0, 0, static_cast<int>(std::lround(value_ * size.cx)), size.cy});
    surface.GetDC()->setClip(&part);
    surface.DrawImage(images_[state_].ref(), 0, 0);
    surface.GetDC()->setClip(nullptr);
}

} // namespace BATTERYLEVELWND1

namespace PULSEIMAGEWND1 {

namespace {

/// All its columns are alike, so it looks the same however far it has slid.
bool isFlat(const platform::Raster& picture) {
    for (int y = 0; y < picture.height(); ++y) {
        const uint32_t* row = picture.row(y);
        if (!std::equal(row + 1, row + picture.width(), row))
            return false;
    }
    return true;
}

} // namespace

XS_PULSEIMAGEWND::XS_PULSEIMAGEWND() {
    AddCallback(WM_TIMER, &XS_PULSEIMAGEWND::onTimer);
    AddCallback(WM_PAINT, &XS_PULSEIMAGEWND::updateTimer);
}

void XS_PULSEIMAGEWND::Register(HINSTANCE instance) {
    RegisterClass(instance, u"PulseImageWnd1");
}

void XS_PULSEIMAGEWND::SetImage(IMAGEREF image) {
    images_[0] = ui::Image(image);
    refresh();
}

void XS_PULSEIMAGEWND::AddImage(IMAGEREF image) {
    images_.emplace_back(image);
}

bool XS_PULSEIMAGEWND::Create(uint32_t exStyle, uint32_t style, int x, int y,
                              const WndParent& parent, int controlId) {
    if (!createSized(images_[0].size(), exStyle, style, x, y, parent, controlId))
        return false;
    lastTick_ = 0; // the timer went with an earlier window
    updateTimer();
    return true;
}

void XS_PULSEIMAGEWND::SetImageIndex(int index) {
    if (index == index_ || index < 0 || size_t(index) >= images_.size())
        return;
    index_ = index;
    refresh();
    updateTimer();
}

void XS_PULSEIMAGEWND::SetLoop(int mode) {
    loopMode_ = mode;
    updateTimer();
}

void XS_PULSEIMAGEWND::SetSpeed(double speed) {
    speed_ = speed;
    updateTimer();
}

void XS_PULSEIMAGEWND::GetState(int* index, double* speed, int* loopMode) const {
    *index = index_;
    *speed = speed_;
    *loopMode = loopMode_;
}

void XS_PULSEIMAGEWND::updateTimer() {
    if (!IsCreated())
        return;
    if (loopMode_ == 0 || speed_ == 0 || !CanWindowBeSeen(GetHwnd()) ||
        isFlat(images_[index_].raster())) {
        KillTimer(GetHwnd(), kTimer);
        lastTick_ = 0;
    } else if (lastTick_ == 0) {
        lastTick_ = GetTickCount() | 1; // never 0
        SetTimer(GetHwnd(), kTimer, kMoveMs);
    }
}

void XS_PULSEIMAGEWND::onTimer() {
    if (GetWParam() != kTimer)
        return;
    const uint32_t now = GetTickCount() | 1;
    offset_ += speed_ * 10 * (now - lastTick_) / 1000;
    lastTick_ = now;
    refresh();
    updateTimer();
}

void XS_PULSEIMAGEWND::paint(XS_VIDEO_video3& surface) {
    const ui::Image& image = images_[index_];
    const int width = image.size().cx;
    if (width == 0)
        return;
    offset_ = std::fmod(offset_, width);
    const int x = -static_cast<int>(offset_);
    for (int at = x > 0 ? x - width : x; at < width; at += width)
        surface.DrawImage(image.ref(), at, 0);
}

} // namespace PULSEIMAGEWND1
