#include "platform/window/drawing/device_context.h"

#include "platform/window/drawing/qt_color.h"

#include <QImage>
#include <QPainter>

#include <algorithm>
#include <cmath>
#include <numbers>

namespace platform {
namespace {

QRect toQRect(const RECT& r) {
    return QRect(r.left, r.top, r.width(), r.height());
}

QPen toQPen(const Pen* pen) {
    if (!pen)
        return QPen(Qt::NoPen);
    QPen result(toQColor(pen->color), std::max(pen->width, 1), Qt::SolidLine, Qt::FlatCap,
                Qt::MiterJoin);
    if (pen->style == PenStyle::Dotted)
        result.setDashPattern({2, 2});
    return result;
}

double scaleOf(const QPainter& painter) {
    return painter.device()->devicePixelRatioF();
}

QBrush toQBrush(const COLORREF* fill) {
    return fill ? QBrush(toQColor(*fill)) : QBrush();
}

/// A shape whose outline lies inside the rectangle.
template <class Draw>
void drawSmoothly(QPainter& p, const RECT& rect, const Pen* pen, const COLORREF* fill, Draw draw) {
    if (!p.isActive())
        return;
    const double inset = pen ? std::max(pen->width, 1) / 2.0 : 0;
    p.setRenderHint(QPainter::Antialiasing);
    p.setPen(toQPen(pen));
    p.setBrush(toQBrush(fill));
    draw(p, QRectF(toQRect(rect)).adjusted(inset, inset, -inset, -inset));
    p.setRenderHint(QPainter::Antialiasing, false);
}

} // namespace

struct DeviceContext::Data {
    QImage* target = nullptr;
    std::unique_ptr<QPainter> own; // begins with the first stroke
    QPainter* borrowed = nullptr;
    QRegion baseClip;
    bool clipped = false;
};

DeviceContext::DeviceContext(QImage& target) : data_(std::make_unique<Data>()) {
    data_->target = &target;
}

DeviceContext::DeviceContext(QPainter& painter) : data_(std::make_unique<Data>()) {
    painter.save();
    data_->borrowed = &painter;
    data_->clipped = painter.hasClipping();
    if (data_->clipped)
        data_->baseClip = painter.clipRegion();
}

DeviceContext::~DeviceContext() {
    if (data_->borrowed)
        data_->borrowed->restore();
}

QPainter& DeviceContext::painter() {
    if (data_->borrowed)
        return *data_->borrowed;
    if (!data_->own) {
        data_->own = std::make_unique<QPainter>();
        if (!data_->target->isNull()) // an empty surface takes strokes and shows none
            data_->own->begin(data_->target);
    }
    return *data_->own;
}

void DeviceContext::setClip(const Region* region) {
    QPainter& p = painter();
    if (!p.isActive())
        return;
    if (data_->clipped)
        p.setClipRegion(data_->baseClip);
    else
        p.setClipping(false);
    if (region)
        p.setClipRegion(region->qregion(), data_->clipped ? Qt::IntersectClip : Qt::ReplaceClip);
}

void DeviceContext::rest() {
    data_->own.reset();
}

void DeviceContext::fillRect(const RECT& rect, COLORREF color) {
    if (painter().isActive())
        painter().fillRect(toQRect(rect), toQColor(color));
}

void DeviceContext::fillRegion(const Region& region, COLORREF color) {
    if (!painter().isActive())
        return;
    for (const QRect& rect : region.qregion())
        painter().fillRect(rect, toQColor(color));
}

void DeviceContext::drawLine(int x1, int y1, int x2, int y2, const Pen& pen) {
    QPainter& p = painter();
    if (!p.isActive() || (x1 == x2 && y1 == y2))
        return;
    QPen stroke = toQPen(&pen);
    if (x1 != x2 && y1 != y2) {
        p.setPen(stroke);
        p.setRenderHint(QPainter::Antialiasing);
        p.drawLine(QPointF(x1 + 0.5, y1 + 0.5), QPointF(x2 + 0.5, y2 + 0.5));
        p.setRenderHint(QPainter::Antialiasing, false);
        return;
    }
    // A line does not take its end point, so that connected lines touch no pixel twice.
    const int step = x2 + y2 > x1 + y1 ? 1 : -1;
    stroke.setCapStyle(Qt::SquareCap); // else the last pixel is missing
    p.setPen(stroke);
    const QLine line(x1, y1, x1 == x2 ? x2 : x2 - step, x1 == x2 ? y2 - step : y2);
    if (scaleOf(p) == 1)
        p.drawLine(line);
    else // through the middle of its logical pixels
        p.drawLine(QLineF(line).translated(0.5, 0.5));
}

void DeviceContext::drawFrame(const RECT& r, const Pen& pen) {
    if (!painter().isActive() || r.width() <= 0 || r.height() <= 0)
        return;
    const int width = std::max(pen.width, 1);
    if (pen.style == PenStyle::Solid) {
        const RECT sides[] = {{r.left, r.top, r.right, r.top + width},
                              {r.left, r.bottom - width, r.right, r.bottom},
                              {r.left, r.top + width, r.left + width, r.bottom - width},
                              {r.right - width, r.top + width, r.right, r.bottom - width}};
        for (const RECT& side : sides)
            if (side.width() > 0 && side.height() > 0)
                fillRect(side, pen.color);
        return;
    }
    const double inset = width / 2.0;
    painter().setPen(toQPen(&pen));
    painter().setBrush(Qt::NoBrush);
    painter().drawRect(QRectF(toQRect(r)).adjusted(inset, inset, -inset, -inset));
}

void DeviceContext::drawFocusRect(const RECT& r) {
    // Light and dark in turns: seen on any ground.
    drawFrame(r, {.color = RGB(255, 255, 255)});
    drawFrame(r, {.color = RGB(32, 38, 46), .style = PenStyle::Dotted});
}

void DeviceContext::drawEllipse(const RECT& rect, const Pen* pen, const COLORREF* fill) {
    drawSmoothly(painter(), rect, pen, fill,
                 [](QPainter& p, const QRectF& shape) { p.drawEllipse(shape); });
}

void DeviceContext::drawRoundRect(const RECT& rect, int radius, const Pen* pen,
                                  const COLORREF* fill) {
    drawSmoothly(painter(), rect, pen, fill, [radius](QPainter& p, const QRectF& shape) {
        p.drawRoundedRect(shape, radius, radius);
    });
}

void DeviceContext::drawPie(double cx, double cy, double radius, double start, double sweep,
                            const Pen* pen, const COLORREF* fill) {
    QPainter& p = painter();
    if (!p.isActive() || radius <= 0)
        return;
    constexpr double kStep = 16 * 180 / std::numbers::pi; // of the painter's angles
    p.setRenderHint(QPainter::Antialiasing);
    p.setPen(toQPen(pen));
    p.setBrush(toQBrush(fill));
    p.drawPie(QRectF(cx - radius, cy - radius, 2 * radius, 2 * radius),
              static_cast<int>(std::lround(start * kStep)),
              static_cast<int>(std::lround(sweep * kStep)));
    p.setRenderHint(QPainter::Antialiasing, false);
}

void DeviceContext::drawRaster(int x, int y, const Raster& source, int alpha) {
    if (source.empty() || alpha <= 0 || !painter().isActive())
        return;
    QPainter& p = painter();
    const double scale = scaleOf(p);
    const Raster& best = source.bestFor(scale);
    p.setRenderHint(QPainter::SmoothPixmapTransform);
    p.setOpacity(std::min(alpha, 255) / 255.0);
    // On a whole pixel of the target, else a scale of 1.5 would blur every second picture.
    p.drawImage(QPointF(std::round(x * scale), std::round(y * scale)) / scale, best.image());
    p.setOpacity(1);
}

void DeviceContext::drawRaster(const RECT& to, const Raster& source, const RECT& from, int alpha) {
    if (from.width() <= 0 || from.height() <= 0 || to.width() <= 0 || to.height() <= 0 ||
        alpha <= 0 || !painter().isActive())
        return;
    QPainter& p = painter();
    const QRect target = toQRect(to);
    const QSize pixels = target.size() * scaleOf(p);
    const Raster& best = source.bestFor(double(pixels.width()) / from.width());
    const QRect part(QPoint(from.left, from.top) * best.scale(),
                     toQRect(from).size() * best.scale());
    const QImage& image = best.image();
    if (!part.intersects(image.rect()))
        return;
    p.setRenderHint(QPainter::SmoothPixmapTransform);
    p.setOpacity(std::min(alpha, 255) / 255.0);
    // The painter looks at four pixels for each one it sets: far too few for a thumbnail.
    if (image.rect().contains(part) &&
        (part.width() > 2 * pixels.width() || part.height() > 2 * pixels.height()))
        p.drawImage(target, image.copy(part).scaled(pixels, Qt::IgnoreAspectRatio,
                                                    Qt::SmoothTransformation));
    else
        p.drawImage(target, image, part);
    p.setOpacity(1);
}

} // namespace platform
