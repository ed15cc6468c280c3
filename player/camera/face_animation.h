#pragma once

#include "base/transmachine.h"
#include "control/kovacontrol.h"
#include "ui/graphics/graphtext1.h"

#include <algorithm>
#include <optional>

/// A part of the picture's width or height in pixels. The robot's points may lie anywhere; they
/// are kept within one picture's size of the picture.
inline double PartToPixels(double part, int side) {
    return std::clamp(part, -1.0, 2.0) * side;
}

/// The frame that pulses round a face. Once the face holds still a snapshot of it zooms to the
/// middle, lingers and fades.
class FaceAnimation {
public:
    /// `frame` is where snapshots are cut from, `view` the size that is drawn at; both outlive it.
    FaceAnimation(const XS_VIDEO_video3& frame, const SIZE& view);

    /// With every new picture.
    void SetRegion(const DetectedMark& region);
    void Step();
    void Draw(XS_VIDEO_video3& surface, IMAGEREF framePicture) const;
    /// For a photo: the frame alone, in full.
    void DrawStill(XS_VIDEO_video3& surface, IMAGEREF framePicture) const;

    bool IsZoomed() const { return snapshotAlpha_ != 0; }

private:
    RECT regionIn(SIZE size) const;
    bool prepareZoom();

    void appear();
    void vanish();
    void pulse();
    void fadeOut();
    void checkSteady();
    void beginZoom();
    void zoom();
    void beginLinger();
    void linger();
    void beginFade() { steps_ = 0; }
    void fade();
    void endFade() { alpha_ = snapshotAlpha_ = 0; }

    const XS_VIDEO_video3& frame_;
    const SIZE& view_;
    TRANS_MACHINE<FaceAnimation> machine_{this};
    DetectedMark region_;
    RECT current_, start_, target_;
    int alpha_ = 0, alphaStep_ = 0;
    ui::Image snapshot_;
    int snapshotAlpha_ = 0;
    int steps_ = 0, steadyFrames_ = 0;
    std::optional<uint32_t> zoomTime_;
};
