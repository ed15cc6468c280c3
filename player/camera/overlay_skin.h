#pragma once

#include "ui/graphics/graphtext1.h"

#include <array>

/// The overlay has a set of pictures and letters for each size that it is drawn at.
enum OverlayStyle { STYLE_WINDOW, STYLE_SMALL, STYLE_MEDIUM, STYLE_LARGE, STYLE_COUNT };

/// Bold letters with an outline, which can be read on any picture.
struct OUTLINED_FORM {
    OUTLINED_FORM() = default;
    OUTLINED_FORM(const char16_t* face, int height, COLORREF outlineColor, COLORREF fillColor);

    int GetHeight() const { return fill.font.GetHeight(); }
    void Draw(XS_VIDEO_video3& surface, POINT at, const char16_t* text, TextAlign alignment) const {
        surface.DrawOutlinedText(at, text, outline, fill, alignment);
    }

    TEXTCOLOR_graphobj1 outline, fill;
};

struct OVERLAY_SKIN {
    /// In the order in which they are loaded.
    enum Picture {
        BLOCK,
        BONE,
        PINK,
        BALL,
        OBJ_V,
        OBJ_H,
        VPR,
        FACE,
        APPETITE, // these five stand for the robot's instincts, which nothing shows
        EXERCISE,
        AFFECTION,
        CURIOSITY,
        AWAKENING,
        VOICE,
        CLIFF,
        COLLISION,
        HOLDBONE,
        RELEASEBONE,
        PICTURE_COUNT
    };

    /// Of the language module, decoded once a process and never changed: for any thread.
    static const OVERLAY_SKIN& Get(OverlayStyle style);

    std::array<ui::Image, PICTURE_COUNT> pictures;
    OUTLINED_FORM label, caption;
};
