#pragma once
// Drawing: the one way on which windows, off-screen surfaces and owner-drawn rows are painted.
// No header of the drawing library comes along, so everybody may include this one.

#include "platform/core/types.h"
#include "platform/window/drawing/color.h"
#include "platform/window/drawing/font.h"
#include "platform/window/drawing/raster.h"
#include "platform/window/drawing/region.h"

#include <memory>
#include <string_view>

class QImage;
class QPainter;

namespace platform {

enum class PenStyle { Solid, Dotted };

struct Pen {
    COLORREF color = 0;
    int width = 1;
    PenStyle style = PenStyle::Solid;
};

/// How `drawText` sets a text into a rectangle; bits may be combined.
enum TextFormat : unsigned {
    kDrawLeft = 0,
    kDrawCenter = 0x1,
    kDrawRight = 0x2,
    kDrawVCenter = 0x4,
    kDrawBottom = 0x8,
    kDrawWrap = 0x10,       ///< long lines break, at blanks where there are any
    kDrawSingleLine = 0x20, ///< line breaks count as blanks
    kDrawEllipsis = 0x8000, ///< a line that is too long ends in "…"
};

struct PointF {
    double x = 0;
    double y = 0;
};

/// Coordinates are logical pixels; what is shown on a display with a scale is scaled there.
class DeviceContext {
public:
    /// Draws on a picture that outlives it.
    explicit DeviceContext(QImage& target);
    /// Draws through a painter that is at work already, for example inside a paint event. The
    /// painter's own state is the same afterwards.
    explicit DeviceContext(QPainter& painter);
    ~DeviceContext();
    DeviceContext(const DeviceContext&) = delete;
    DeviceContext& operator=(const DeviceContext&) = delete;

    QPainter& painter();

    /// Null lifts the clip. The region is in coordinates of this context.
    void setClip(const Region* region);
    /// Lets go of the picture until the next stroke, which has no clip.
    void rest();

    void fillRect(const RECT& rect, COLORREF color);
    void fillRegion(const Region& region, COLORREF color);
    void drawLine(int x1, int y1, int x2, int y2, const Pen& pen);
    void drawFrame(const RECT& rect, const Pen& pen); ///< inside the rectangle
    void drawFocusRect(const RECT& rect);
    /// Null leaves out the outline or the filling.
    void drawEllipse(const RECT& rect, const Pen* pen, const COLORREF* fill);
    void drawRoundRect(const RECT& rect, int radius, const Pen* pen, const COLORREF* fill);
    /// The arc from angle `start` over `sweep`, in radians, counter-clockwise from the right.
    void drawPie(double cx, double cy, double radius, double start, double sweep, const Pen* pen,
                 const COLORREF* fill);

    /// One line; (x, y) is the top left corner of its cells. With `background` they are filled.
    void drawText(int x, int y, std::u16string_view text, const Font& font, COLORREF color,
                  const COLORREF* background = nullptr);
    void drawText(const RECT& rect, std::u16string_view text, const Font& font, COLORREF color,
                  unsigned format);
    /// Size of a text set by the second form; `width` limits the lines when they wrap.
    static SIZE measureText(std::u16string_view text, const Font& font, int width, unsigned format);

    void drawRaster(int x, int y, const Raster& source, int alpha = 255);
    /// The part `from` scaled into `to`, smoothly.
    void drawRaster(const RECT& to, const Raster& source, const RECT& from, int alpha = 255);

private:
    struct Data;
    std::unique_ptr<Data> data_;
};

} // namespace platform

/// A device context as messages carry it.
using HDC = platform::DeviceContext*;
/// A font as WM_SETFONT carries it.
using HFONT = const platform::Font*;
