#pragma once

#include "ui/graphics/graphobj1.h"
#include "ui/graphics/videoram1.h"

/// Lines and shapes on a surface.
class XS_GRAPH2D_graph2d1 : public XS_VIDEORAM_videoram1 {
public:
    void Clear(COLORREF color); ///< the whole surface
    void Clear(const BRUSHOBJ& brush) { Clear(brush.GetColor()); }
    void FillRect(const RECT& rect, const BRUSHOBJ& brush);
    void DrawLine(int x1, int y1, int x2, int y2, const PENOBJ& pen);
    void DrawFrame(const RECT& rect, const PENOBJ& pen);
    void DrawFocusRect(const RECT& rect);
    /// In radians: 0 lies to the left of the centre, and angles grow clockwise.
    void DrawPie(int centerX, int centerY, int radius, double start, double sweep,
                 const PENOBJ& pen, const BRUSHOBJ& brush);
    /// The line, and from its end two strokes back, with an angle of `headDegrees` between them.
    void DrawArrow(int x1, int y1, int x2, int y2, int headLength, double headDegrees,
                   const PENOBJ& pen);
};
