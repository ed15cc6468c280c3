#pragma once

#include "model3d/drawing.h"
#include "platform/window/drawing/device_context.h"

namespace model3d {

/// A text on a plate with a white frame.
struct TextPanel {
    struct Area {
        double x = 0, y = 0, width = 0, height = 0;
    };

    /// False for a size that no texture can have.
    bool setSize(int width, int height);
    /// A width or height that is not above 0 stays as it was.
    void setArea(Area wanted);
    /// In the picture's logical pixels, with the whole texture on it.
    void addFlat(Drawing& drawing, double scale) const;
    /// In the scene around its origin, with the written part of the texture on it.
    void addUpright(Drawing& drawing, double scale, const Matrix& world) const;

    bool isShown = false;
    std::u16string text;
    HFONT font = nullptr; ///< null: the default face
    COLORREF colour = RGB(255, 0, 0), backColour = 0;
    bool isBackTransparent = false;
    SIZE size;        ///< that is written on
    SIZE textureSize; ///< the next powers of two
    Area area;

private:
    void add(Drawing& drawing, double scale, Batch::Kind kind, const Matrix& world, Area plate,
             Vector used) const;
};

} // namespace model3d
