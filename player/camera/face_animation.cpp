#include "player/camera/face_animation.h"

#include "platform/core/clock.h"

namespace {

enum State { NO_FACE, SHOWN, LOST, ZOOMING, LINGERING, FADING, STATE_COUNT };
enum Event { EV_PRESENT, EV_FRAME, EV_ABSENT, EV_DONE, EV_TICK, EV_STEADY };

constexpr int kOpaque = 255, kFaint = 50;
constexpr int kFastStep = 50, kSlowStep = 20;
constexpr int kFramesToSnapshot = 2, kFramesToZoom = 5;
constexpr int kZoomSteps = 10, kFadeSteps = 10;
constexpr int kZoomMargin = 10; ///< of both sides together
constexpr uint32_t kZoomPauseMs = 10'000;

void stretch(XS_VIDEO_video3& surface, IMAGEREF image, const RECT& rect, int alpha) {
    if (alpha != 0 && rect.width() > 0 && rect.height() > 0)
        surface.BlendStretchImage(image, rect.left, rect.top, rect.width(), rect.height(), alpha);
}

} // namespace

FaceAnimation::FaceAnimation(const XS_VIDEO_video3& frame, const SIZE& view)
    : frame_(frame), view_(view) {
    using Self = FaceAnimation;
    machine_.SetStateCount(STATE_COUNT);
    machine_.AddRows(NO_FACE, {{EV_PRESENT, SHOWN, &Self::appear}});
    machine_.AddRows(SHOWN, {{EV_ABSENT, LOST, &Self::vanish},
                             {EV_TICK, SHOWN, &Self::pulse},
                             {EV_FRAME, SHOWN, &Self::checkSteady},
                             {EV_STEADY, ZOOMING, &Self::beginZoom}});
    machine_.AddRows(
        LOST,
        {{EV_PRESENT, SHOWN, &Self::appear}, {EV_TICK, LOST, &Self::fadeOut}, {EV_DONE, NO_FACE}});
    machine_.AddRows(ZOOMING,
                     {{EV_TICK, ZOOMING, &Self::zoom}, {EV_DONE, LINGERING, &Self::beginLinger}});
    machine_.AddRows(LINGERING,
                     {{EV_TICK, LINGERING, &Self::linger}, {EV_DONE, FADING, &Self::beginFade}});
    machine_.AddRows(FADING, {{EV_TICK, FADING, &Self::fade}, {EV_DONE, SHOWN, &Self::endFade}});
}

void FaceAnimation::SetRegion(const DetectedMark& region) {
    region_ = region;
    machine_.PostEvent(region.valid ? EV_PRESENT : EV_ABSENT);
    machine_.PostEvent(EV_FRAME);
}

void FaceAnimation::Step() {
    machine_.PostEvent(EV_TICK);
}

void FaceAnimation::Draw(XS_VIDEO_video3& surface, IMAGEREF framePicture) const {
    stretch(surface, snapshot_.ref(), current_, snapshotAlpha_);
    stretch(surface, framePicture, current_, alpha_);
}

void FaceAnimation::DrawStill(XS_VIDEO_video3& surface, IMAGEREF framePicture) const {
    if (region_.valid)
        stretch(surface, framePicture, regionIn(view_), kOpaque);
}

RECT FaceAnimation::regionIn(SIZE size) const {
    return {int(PartToPixels(region_.x[0], size.cx)), int(PartToPixels(region_.y[0], size.cy)),
            int(PartToPixels(region_.x[1], size.cx)), int(PartToPixels(region_.y[1], size.cy))};
}

void FaceAnimation::appear() {
    steadyFrames_ = 0;
    alphaStep_ = kFastStep;
}

void FaceAnimation::vanish() {
    steadyFrames_ = 0;
    alphaStep_ = -kSlowStep;
}

void FaceAnimation::pulse() {
    current_ = regionIn(view_);
    alpha_ = std::clamp(alpha_ + alphaStep_, 0, kOpaque);
    if (alpha_ == kOpaque)
        alphaStep_ = -kFastStep;
    else if (alpha_ == 0)
        alphaStep_ = kFastStep;
}

void FaceAnimation::fadeOut() {
    current_ = regionIn(view_);
    alpha_ += alphaStep_;
    if (alpha_ >= 0)
        return;
    alpha_ = alphaStep_ = 0;
    machine_.PostEvent(EV_DONE);
}

void FaceAnimation::checkSteady() {
    if (zoomTime_ && GetTickCount() - *zoomTime_ < kZoomPauseMs)
        return;
    steadyFrames_ = region_.flag != 0 ? 0 : steadyFrames_ + 1;
    if (steadyFrames_ == kFramesToSnapshot && !prepareZoom())
        steadyFrames_ = 0;
    if (steadyFrames_ == kFramesToZoom) {
        steadyFrames_ = 0;
        machine_.PostEvent(EV_STEADY);
    }
}

/// False for a region without an area.
bool FaceAnimation::prepareZoom() {
    start_ = regionIn(view_);
    if (start_.width() <= 0 || start_.height() <= 0)
        return false;
    SIZE size = {view_.cx - kZoomMargin, view_.cy - kZoomMargin};
    const double across = double(size.cx) / start_.width();
    const double down = double(size.cy) / start_.height();
    if (across < down)
        size.cy = int(start_.height() * across);
    else
        size.cx = int(start_.width() * down);
    target_ = {(view_.cx - size.cx) / 2, (view_.cy - size.cy) / 2, (view_.cx + size.cx) / 2,
               (view_.cy + size.cy) / 2};

    SIZE held;
    frame_.GetBufferSize(&held);
    const RECT cut = regionIn(held);
    snapshot_ =
        ui::Image::adopt(frame_.CaptureRect(nullptr, cut.left, cut.top, cut.width(), cut.height()));
    return true;
}

void FaceAnimation::beginZoom() {
    steps_ = 0;
    zoomTime_ = GetTickCount();
    snapshotAlpha_ = kOpaque;
    alpha_ = kFaint;
}

void FaceAnimation::zoom() {
    if (++steps_ >= kZoomSteps) {
        machine_.PostEvent(EV_DONE);
        return;
    }
    for (const auto side : {&RECT::left, &RECT::top, &RECT::right, &RECT::bottom})
        current_.*side = start_.*side + (target_.*side - start_.*side) * steps_ / kZoomSteps;
}

void FaceAnimation::beginLinger() {
    alphaStep_ = kSlowStep;
    current_ = target_;
}

void FaceAnimation::linger() {
    alpha_ += alphaStep_;
    if (alpha_ >= kOpaque) {
        alpha_ = kOpaque;
        alphaStep_ = -kSlowStep;
    } else if (alpha_ < kFaint) {
        alpha_ = kFaint;
        alphaStep_ = 0;
        machine_.PostEvent(EV_DONE);
    }
}

void FaceAnimation::fade() {
    if (++steps_ >= kFadeSteps) {
        machine_.PostEvent(EV_DONE);
        return;
    }
    alpha_ = kFaint * (kFadeSteps - steps_) / kFadeSteps;
    snapshotAlpha_ = kOpaque * (kFadeSteps - steps_) / kFadeSteps;
}
