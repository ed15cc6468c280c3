#pragma once

#include "ui/graphics/graphtext1.h"

#include <array>

/// The overlay has a set of pictures and letters for each size that it is drawn at.
enum OverlayStyle { kStyleWindow, kStyleSmall, kStyleMedium, kStyleLarge, kStyleCount };

/// Bold letters with an outline, which can be read on any picture.
struct OutlinedForm {
    OutlinedForm() = default;
    OutlinedForm(const char16_t* face, int height, COLORREF outlineColor, COLORREF fillColor);

    int GetHeight() const { return fill.font.GetHeight(); }
    void Draw(XS_VIDEO_video3& surface, POINT at, const char16_t* text, TextAlign alignment) const {
        surface.DrawOutlinedText(at, text, outline, fill, alignment);
    }

    TEXTCOLOR_graphobj1 outline, fill;
};

struct OverlaySkin {
    /// In the order in which they are loaded.
    enum Picture {
        kBlock,
        kBone,
        kPink,
        kBall,
        OBJ_V,
        OBJ_H,
        kVpr,
        kFace,
        kAppetite, // these five stand for the robot's instincts, which nothing shows
        kExercise,
        kAffection,
        kCuriosity,
        kAwakening,
        kVoice,
        kCliff,
        kCollision,
        kHoldBone,
        kReleaseBone,
        kPictureCount
    };

    /// Of the language module, decoded once a process and never changed: for any thread.
    static const OverlaySkin& Get(OverlayStyle style);

    std::array<ui::Image, kPictureCount> pictures;
    OutlinedForm label, caption;
};
