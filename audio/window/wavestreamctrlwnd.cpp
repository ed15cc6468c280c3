#include "audio/window/wavestreamctrlwnd.h"

#include <algorithm>
#include <cmath>
#include <cstdio>
#include <limits>

namespace {

constexpr double kScrollSpeed = 5;  ///< pixels of the view for one of the mouse
constexpr double kZoomSpeed = 1.01; ///< factor for one pixel of the mouse
constexpr double kLeastScale = 0.0001, kMostScale = 100;
constexpr int kLeastGridSpacing = 10;

const PENOBJ kCentrePen(RGB(255, 100, 100)), kAmplitudePen(RGB(100, 255, 255)),
    kTimePen(RGB(255, 100, 255));
constexpr platform::Pen kCursorPen{RGB(0, 100, 255)};
const BRUSHOBJ kBackground(RGB(0, 0, 0)), kProgressBrush(RGB(100, 200, 100));

} // namespace

using Self = XS_WAVESTREAMCTRLWND_wavestreamctrlwnd1;

Self::XS_WAVESTREAMCTRLWND_wavestreamctrlwnd1() {
    AddCallback(WM_SIZE, &Self::onSize);
    AddCallback(slotMove(Left), &Self::onScroll);
    AddCallback(slotMove(Right), &Self::onZoom);
}

void Self::Register(HINSTANCE instance, size_t memoryLimit,
                    INTERFACE_wavestreamctrlwnd1* listener) {
    memoryLimit_ = memoryLimit;
    listener_ = listener;
    RegisterClass(instance, u"WaveStreamCtrlWnd1", 0, 0, IDC_ARROW, nullptr, 0, true);
}

bool Self::OpenFile(const char16_t* path, COLORREF color, bool redraw) {
    tracks_.clear();
    return AddFile(path, color, redraw);
}

bool Self::AddFile(const char16_t* path, COLORREF color, bool redraw) {
    isBusy_ = false;
    isDirty_ = true;
    auto track = std::make_unique<WAVETRACK>();
    if (!track->file.Open(path, memoryLimit_))
        return false;
    track->file.GetInfo(&track->rate, &track->channels, &track->frames, &track->ratio,
                        &track->levels);
    track->pen.SetColor(color);
    lanes_ = std::max(lanes_, track->channels);
    tracks_.push_back(std::move(track));
    if (redraw)
        Refresh();
    return true;
}

void Self::SetBusy(bool isBusy, double progress, bool redraw) {
    isBusy_ = isBusy;
    progress_ = progress;
    isDirty_ = true;
    if (redraw)
        Refresh();
}

bool Self::SetOrigin(double frame) {
    const bool hasChanged = map_.SetOrigin({frame, 0});
    isDirty_ = isDirty_ || hasChanged;
    return hasChanged;
}

bool Self::SetScale(double pixelsPerFrame) {
    const bool hasChanged = map_.SetScale({pixelsPerFrame, 1});
    isDirty_ = isDirty_ || hasChanged;
    return hasChanged;
}

void Self::SetGridPerMinute(double lines) {
    isDirty_ = isDirty_ || linesPerMinute_ != lines;
    linesPerMinute_ = lines;
}

void Self::SetAmplitudeGrid(int divisions) {
    isDirty_ = isDirty_ || divisions_ != divisions;
    divisions_ = divisions;
}

void Self::Refresh() {
    if (!IsCreated())
        return;
    if (isDirty_)
        showAll();
    else
        showCursor();
}

void Self::onSize() {
    GetClientSize(&size_);
    map_.SetViewSize(size_);
    showAll();
}

void Self::showAll() {
    isDirty_ = false;
    paint();
    cursorX_ = -1;
    Redraw();
    showCursor();
}

/// Only the columns of the cursor's old and new place are touched.
void Self::showCursor() {
    const auto column = [this](int x) { return REGIONOBJ(RECT{x, 0, x + 1, size_.cy}); };
    const int64_t place = map_.ValueToPixelX(cursor_);
    const int before = cursorX_;
    cursorX_ = place >= 0 && place < size_.cx ? int(place) : -1;
    if (before >= 0 && before != cursorX_)
        RedrawClipped(column(before));
    if (cursorX_ >= 0)
        RedrawClipped(column(cursorX_));
}

void Self::RedrawClipped(const REGIONOBJ& region) {
    XS_DRAGSCROLLWND_wndtype1base2::RedrawClipped(region);
    if (cursorX_ < 0 || !IsCreated() || region.bounds().left > cursorX_ ||
        region.bounds().right <= cursorX_)
        return;
    const HDC context = GetDC(GetHwnd());
    if (context)
        context->drawLine(cursorX_, 0, cursorX_, size_.cy, kCursorPen);
    ReleaseDC(GetHwnd(), context);
}

void Self::Redraw() {
    if (IsCreated() && IsWindowVisible(GetHwnd()))
        RedrawClipped(REGIONOBJ(RECT{0, 0, size_.cx, size_.cy}));
}

void Self::onScroll() {
    int dx = 0, dy = 0;
    GetDragOffset(&dx, &dy);
    if (listener_)
        listener_->OnScroll(map_.GetOrigin()[0] - kScrollSpeed * dx / map_.GetScale()[0]);
}

void Self::onZoom() {
    int dx = 0, dy = 0;
    POINT anchor;
    GetDragOffset(&dx, &dy);
    GetDragAnchor(&anchor.x, &anchor.y);
    const double wanted = map_.GetScale()[0] * std::pow(kZoomSpeed, dy);
    VALUE_MAP::Pair origin, scale;
    map_.ComputeZoomAbout({std::clamp(wanted, kLeastScale, kMostScale), 1}, anchor, &origin,
                          &scale);
    if (listener_)
        listener_->OnZoom(origin[0], scale[0]);
}

int Self::valueToY(uint32_t lane, double value) const {
    return int(int64_t(size_.cy) * lane / lanes_) + int((1 - value) * size_.cy / (2.0 * lanes_));
}

void Self::paint() {
    XS_VIDEO_video3& surface = GetSurface();
    surface.Clear(kBackground);
    if (isBusy_) {
        paintProgress();
        return;
    }
    for (uint32_t lane = 0; lane < lanes_; ++lane)
        surface.DrawLine(0, valueToY(lane, 0), size_.cx, valueToY(lane, 0), kCentrePen);
    if (tracks_.empty())
        return;
    paintTimeGrid(*tracks_.front());
    paintAmplitudeGrid(*tracks_.front());

    const auto first = int64_t(std::floor(map_.PixelToValueX(0)));
    const auto last = int64_t(std::ceil(map_.PixelToValueX(size_.cx + 1)));
    for (const auto& track : tracks_) {
        if (last - first < size_.cx)
            paintSamples(*track, first, last);
        else
            paintPeaks(*track);
    }
}

void Self::paintProgress() {
    const RECT done{0, 0, int(size_.cx * std::clamp(progress_, 0.0, 1.0)), size_.cy};
    GetSurface().FillRect(done, kProgressBrush);
    TEXTCOLOR_graphobj1 form(18);
    form.font.SetBold(true);
    form.SetTextColor(RGB(255, 100, 100));
    char text[64];
    std::snprintf(text, sizeof text, "Processing... %2d%%", int(progress_ * 100));
    GetSurface().DrawText(size_.cx / 2, size_.cy / 2, WSTRING::ConstructFromAnsi(text), form,
                          TextAlign::Center);
}

void Self::paintTimeGrid(const WAVETRACK& track) {
    const double perFrame = linesPerMinute_ / (track.rate * 60.0);
    const double first = std::floor(std::floor(map_.PixelToValueX(0)) * perFrame);
    const double last = std::ceil(std::ceil(map_.PixelToValueX(size_.cx + 1)) * perFrame);
    // Also without a rate, where none of these is a number.
    if (!(perFrame > 0) || !((last - first + 1) * kLeastGridSpacing <= size_.cx))
        return;
    for (double line = first; line <= last; ++line) {
        const int x = int(map_.ValueToPixelX(line / perFrame));
        GetSurface().DrawLine(x, 0, x, size_.cy, kTimePen);
    }
}

void Self::paintAmplitudeGrid(const WAVETRACK& track) {
    for (uint32_t lane = 0; lane < track.channels && divisions_ > 0; ++lane)
        for (int i = 0; i <= 2 * divisions_; ++i) {
            const int y = valueToY(lane, double(i) / divisions_ - 1);
            GetSurface().DrawLine(0, y, size_.cx, y, kAmplitudePen);
        }
}

/// One step a pixel: each column tells the lowest and the highest sample of its frames.
void Self::paintPeaks(WAVETRACK& track) {
    std::vector<Peak> peaks(track.channels);
    std::vector<int> before(track.channels);
    const auto read = [&](int64_t first, int64_t last) {
        if (!track.file.GetPeakForSpan(first, last, peaks.data()))
            std::ranges::fill(peaks, Peak{0, 0});
    };
    auto frame = int64_t(map_.PixelToValueX(0));
    read(frame, frame + 1);
    for (uint32_t c = 0; c < track.channels; ++c) {
        const Peak& peak = peaks[c];
        before[c] = valueToY(c, std::abs(peak.min) > std::abs(peak.max) ? peak.max : peak.min);
    }
    for (int x = 1; x <= size_.cx; ++x) {
        const auto next = int64_t(map_.PixelToValueX(x));
        read(frame, next);
        frame = next;
        for (uint32_t c = 0; c < track.channels; ++c) {
            const int low = valueToY(c, peaks[c].min), high = valueToY(c, peaks[c].max);
            GetSurface().DrawLine(x - 1, before[c], x, low, track.pen);
            GetSurface().DrawLine(x - 1, before[c], x, high, track.pen);
            GetSurface().DrawLine(x, low, x, high, track.pen);
            before[c] = low;
        }
    }
}

/// One step a frame, where there are fewer of them than pixels.
void Self::paintSamples(WAVETRACK& track, int64_t first, int64_t last) {
    std::vector<float> samples(track.channels);
    std::vector<int> before(track.channels);
    int x = 0;
    for (int64_t frame = first; frame <= last; ++frame) {
        if (!track.file.ReadRawFrame(frame, samples.data()))
            std::ranges::fill(samples, 0.0f);
        const int next = int(map_.ValueToPixelX(double(frame)));
        for (uint32_t c = 0; c < track.channels; ++c) {
            const int y = valueToY(c, samples[c]);
            if (frame > first) {
                GetSurface().DrawLine(x, before[c], next, before[c], track.pen);
                GetSurface().DrawLine(next, before[c], next, y, track.pen);
            }
            before[c] = y;
        }
        x = next;
    }
}
