#pragma once

#include "player/camera/camera_frame.h"
#include "player/camera/face_animation.h"
#include "player/camera/infocaption.h"

#include <mutex>

namespace INFORENDER1 {

/// The latest camera picture with marks on what the robot recognises, icons for what happens to it,
/// and its caption. It has no window: its host feeds it, steps it, and gives it a surface to draw
/// on. Every operation may come from any thread.
class INFORENDER {
public:
    void SetStyle(OverlayStyle style);
    /// For a single picture: what is found now shows in full, without animation.
    void SetCaptureMode();
    /// Of the surface that `Draw` will be given.
    void SetSize(int width, int height);
    /// Off, only the plain picture is drawn.
    void SetOption(bool on);
    bool GetOption() const;

    void SetFrame(const CameraFrame& frame);
    /// Moves the animations on; about 15 times a second.
    void Step();
    /// False while there is no picture; the surface is grey then.
    bool Draw(XS_VIDEO_video3& surface) const;
    /// Forgets all that came from the robot.
    void Reset();

    /// One of the operations below.
    void Show(const FRAME_NOTICE& notice);
    // Icons; none starts while there is no picture.
    void ShowVoice(int degrees); ///< 180 is straight ahead, less is to the robot's right
    void ShowCliff();
    void ShowCollision();
    void ShowHoldBone();
    void ShowReleaseBone();
    void ResetCaption();
    void SetCaptionValue(int value);
    void SetCaptionKind(int kind);
    void SetCaptionParam(int param);

private:
    struct Box {
        int x, y, width, height;
    };
    /// An icon on its way across the picture.
    struct INFO_SPRITE {
        IMAGEREF image; ///< of the skin, which lives longer
        Box from, to;
        int frames;
        int fading; ///< alpha lost with each frame
        int frame = 0;
    };

    const OverlaySkin& skin() const { return OverlaySkin::Get(style_); }
    IMAGEREF picture(OverlaySkin::Picture which) const { return skin().pictures[which].ref(); }
    SIZE sizeOf(OverlaySkin::Picture which) const { return skin().pictures[which].size(); }
    bool hasFrame() const;
    int partOf(int length);
    void launch(OverlaySkin::Picture which, Box from, Box to, int frames, int fading);

    void takeObject(const DetectedTarget& object);
    void stepObject();
    void drawBitmap(XS_VIDEO_video3& surface, SIZE size) const;
    void drawCrosshair(XS_VIDEO_video3& surface, SIZE size) const;
    void drawObject(XS_VIDEO_video3& surface, SIZE size) const;
    void drawSprites(XS_VIDEO_video3& surface) const;

    mutable std::mutex lock_;
    OverlayStyle style_ = kStyleWindow;
    bool option_ = true, isCapturing_ = false;
    SIZE view_;
    RandomDraw random_;

    XS_VIDEO_video3 frame_;
    std::optional<MarkEntry> block_; ///< only the last one is marked
    SIZE bitmapSize_;
    std::vector<char> bitmap_;
    DetectedTarget object_;
    int objectAlpha_ = 0, objectStep_ = 0;
    std::optional<FaceAnimation> face_{std::in_place, frame_, view_};
    INFOCAPTION caption_;
    std::vector<INFO_SPRITE> sprites_;
};

} // namespace INFORENDER1
