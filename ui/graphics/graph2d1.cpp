#include "ui/graphics/graph2d1.h"

#include <cmath>
#include <numbers>

void XS_GRAPH2D_graph2d1::Clear(COLORREF color) {
    // The real size is never less than the logical one.
    context().fillRect({0, 0, pixels_.width(), pixels_.height()}, color);
}

void XS_GRAPH2D_graph2d1::FillRect(const RECT& rect, const BRUSHOBJ& brush) {
    context().fillRect(rect, brush.GetColor());
}

void XS_GRAPH2D_graph2d1::DrawLine(int x1, int y1, int x2, int y2, const PENOBJ& pen) {
    context().drawLine(x1, y1, x2, y2, pen.pen());
}

void XS_GRAPH2D_graph2d1::DrawFrame(const RECT& rect, const PENOBJ& pen) {
    context().drawFrame(rect, pen.pen());
}

void XS_GRAPH2D_graph2d1::DrawFocusRect(const RECT& rect) {
    context().drawFocusRect(rect);
}

void XS_GRAPH2D_graph2d1::DrawPie(int centerX, int centerY, int radius, double start, double sweep,
                                  const PENOBJ& pen, const BRUSHOBJ& brush) {
    const COLORREF fill = brush.GetColor();
    context().drawPie(centerX, centerY, radius, std::numbers::pi - start - sweep, sweep, &pen.pen(),
                      &fill);
}

void XS_GRAPH2D_graph2d1::DrawArrow(int x1, int y1, int x2, int y2, int headLength,
                                    double headDegrees, const PENOBJ& pen) {
    if (x1 == x2 && y1 == y2)
        return;
    DrawLine(x1, y1, x2, y2, pen);
    const double back = std::atan2(y1 - y2, x1 - x2);
    const double half = headDegrees / 2 * std::numbers::pi / 180;
    for (const double angle : {back - half, back + half})
        DrawLine(x2, y2, static_cast<int>(std::lround(x2 + headLength * std::cos(angle))),
                 static_cast<int>(std::lround(y2 + headLength * std::sin(angle))), pen);
}
