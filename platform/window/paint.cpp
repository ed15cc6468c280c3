// What is invalid, and drawing on windows.
#include "platform/window/application.h"
#include "platform/window/backend.h"
#include "platform/window/control.h"

#include <QApplication>
#include <QDeadlineTimer>
#include <QPainter>
#include <QScreen>
#include <QWindow>

#include <cmath>
#include <cstring>

namespace platform {
namespace {

/// A context that somebody draws with now. It keeps the pixels, so that a window which changes its
/// size meanwhile does no harm.
struct OpenContext {
    OpenContext(std::shared_ptr<QImage> pixels)
        : picture(std::move(pixels)),
          image(picture->bits(), picture->width(), picture->height(), picture->bytesPerLine(),
                picture->format()) {
        image.setDevicePixelRatio(picture->devicePixelRatio());
        context.emplace(image);
    }

    std::shared_ptr<QImage> picture;
    QImage image; ///< the same pixels: several contexts may be open for one window
    std::optional<DeviceContext> context;
};

std::vector<std::unique_ptr<OpenContext>>& openContexts() {
    static std::vector<std::unique_ptr<OpenContext>> open;
    return open;
}

/// The window's picture in its present size; what was drawn before stays.
const std::shared_ptr<QImage>& pictureOf(const Window& window, Body& body) {
    const double scale = GetWindowScale(window.handle);
    const QSize size =
        (QSize(window.rect.width(), window.rect.height()) * scale).expandedTo({1, 1});
    if (body.picture && body.picture->size() == size)
        return body.picture;
    // Only a whole window without transparent parts can do without them.
    const bool isOpaque = !window.parent && !(window.exStyle & WS_EX_LAYERED);
    auto fresh = std::make_shared<QImage>(size, isOpaque ? QImage::Format_RGB32
                                                         : QImage::Format_ARGB32_Premultiplied);
    fresh->setDevicePixelRatio(scale);
    if (isOpaque) {
        fresh->fill(systemColor(COLOR_BTNFACE));
    } else {
        fresh->fill(Qt::transparent);
    }
    if (body.picture) {
        QPainter painter(fresh.get());
        painter.setCompositionMode(QPainter::CompositionMode_Source);
        painter.drawImage(QPointF(0, 0), *body.picture);
    }
    body.picture = std::move(fresh);
    return body.picture;
}

HDC openContext(const Window& window, Body& body) {
    ensureApplication();
    auto& open = openContexts();
    open.push_back(std::make_unique<OpenContext>(pictureOf(window, body)));
    return &*open.back()->context;
}

void closeContext(HDC context) {
    std::erase_if(openContexts(), [&](const auto& each) { return &*each->context == context; });
}

/// All pictures of windows have the same bytes for a pixel. Painting them would take a longer way.
void copyPixels(const Raster& from, QImage& to, const QRegion& region) {
    const QImage& source = from.image();
    const uchar* const in = source.constBits();
    uchar* const out = to.bits();
    const qsizetype inStep = source.bytesPerLine(), outStep = to.bytesPerLine();
    for (const QRect& logical : region) {
        const QRectF scaled(QPointF(logical.topLeft()) * from.scale(),
                            QSizeF(logical.size()) * from.scale());
        const QRect each = scaled.toAlignedRect() & source.rect() & to.rect();
        for (int y = each.top(); y <= each.bottom(); ++y)
            std::memcpy(out + y * outStep + each.left() * 4, in + y * inStep + each.left() * 4,
                        size_t(each.width()) * 4);
    }
}

/// Through the top-level widget: a parent and a child that both ask for themselves are painted
/// twice.
void bringToScreen(const Body* body, const QRect& part) {
    if (!body || !body->widget || !body->widget->isVisible())
        return;
    QWidget* top = body->widget->window();
    top->update((part & body->widget->rect()).translated(body->widget->mapTo(top, QPoint())));
}

QRect clientArea(const Window& window) {
    return {0, 0, window.rect.width(), window.rect.height()};
}

} // namespace

/// The parts of WM_PAINT that belong to a window without a handler for them.
void eraseBackground(const Window& window, DeviceContext& context) {
    const Region everything(RECT{0, 0, window.rect.width(), window.rect.height()});
    if (const uint32_t brush = window.windowClass->background) {
        context.fillRegion(everything, brushColor(brush));
        return;
    }
    if (!window.parent && !(window.exStyle & WS_EX_LAYERED)) {
        context.fillRegion(everything, GetSysColor(COLOR_BTNFACE));
        return;
    }
    QPainter& painter = context.painter();
    painter.save();
    painter.setCompositionMode(QPainter::CompositionMode_Clear);
    painter.fillRect(clientArea(window), Qt::transparent);
    painter.restore();
}

} // namespace platform

using namespace platform;

void InvalidateRect(HWND handle, const RECT* rect, bool erase) {
    const Window* window = findWindow(handle);
    Body* body = bodyOf(window);
    if (!body || window->destroying)
        return;
    if (body->control) {
        if (QWidget* area = body->widget ? body->control->area() : nullptr)
            rect ? area->update(toQt(*rect)) : area->update();
        return;
    }
    const QRect all = clientArea(*window);
    const QRect part = rect ? toQt(*rect) & all : all;
    if (part.isEmpty())
        return;
    body->invalid += part;
    body->isEraseDue |= erase;
    if (window->style & WS_VISIBLE)
        Backend::get().markDirty(handle);
}

double GetWindowScale(HWND handle) {
    const Window* top = findWindow(GetTopLevelWindow(handle));
    const Body* body = bodyOf(top);
    if (!body)
        return 1;
    if (body->widget)
        return body->widget->devicePixelRatioF();
    ensureApplication();
    const QScreen* screen = screenAt(toQt(top->rect).center());
    return screen ? screen->devicePixelRatio() : 1;
}

void ValidateRect(HWND window, const RECT* rect) {
    Body* body = bodyOf(window);
    if (!body)
        return;
    if (rect)
        body->invalid -= toQt(*rect);
    else
        body->invalid = {};
    if (body->invalid.isEmpty())
        body->isEraseDue = false;
}

Region GetUpdateRgn(HWND window) {
    const Body* body = bodyOf(window);
    return body ? Region(body->invalid) : Region();
}

void UpdateWindow(HWND handle) {
    const Window* window = findWindow(handle);
    Body* body = bodyOf(window);
    if (!body || !IsWindowVisible(handle))
        return;
    if (!body->invalid.isEmpty())
        SendMessage(handle, WM_PAINT, 0, 0);
    body = bodyOf(handle);
    if (!body || !body->widget)
        return;
    const Backend::Scope scope;
    // A window that was just shown has to reach the screen before it can be painted there. Nothing
    // else of the program runs meanwhile, and what the user does waits.
    QWindow* top = body->widget->window()->windowHandle();
    for (QDeadlineTimer end(200); top && !top->isExposed() && !end.hasExpired();)
        QCoreApplication::processEvents(
            QEventLoop::ExcludeUserInputEvents | QEventLoop::ExcludeSocketNotifiers, 10);
    body = bodyOf(handle);
    if (body && body->widget)
        body->widget->repaint();
}

HDC BeginPaint(HWND handle, PAINTSTRUCT* paint) {
    const Window* window = findWindow(handle);
    Body* body = bodyOf(window);
    if (!body)
        return nullptr;
    const Region invalid(std::exchange(body->invalid, {}));
    paint->hdc = openContext(*window, *body);
    paint->rcPaint = invalid.bounds();
    paint->fErase = false;
    paint->hdc->setClip(&invalid);
    if (std::exchange(body->isEraseDue, false))
        paint->fErase = SendMessage(handle, WM_ERASEBKGND, WPARAM(paint->hdc), 0) == 0;
    return paint->hdc;
}

void EndPaint(HWND window, const PAINTSTRUCT* paint) {
    closeContext(paint->hdc);
    bringToScreen(bodyOf(window), toQt(paint->rcPaint));
}

HDC GetDC(HWND handle) {
    const Window* window = findWindow(handle);
    Body* body = bodyOf(window);
    return body ? openContext(*window, *body) : nullptr;
}

void ReleaseDC(HWND window, HDC context) {
    closeContext(context);
    const Body* body = bodyOf(window);
    if (body && body->widget)
        bringToScreen(body, body->widget->rect());
}

void ShowRaster(HWND handle, const Raster& given, const Region* part) {
    const Window* window = findWindow(handle);
    Body* body = bodyOf(window);
    if (!body || given.empty())
        return;
    ensureApplication();
    const std::shared_ptr<QImage>& kept = pictureOf(*window, *body);
    QImage& target = *kept;
    const QRegion shown = part ? part->qregion() : QRegion(clientArea(*window));
    const Raster& picture = given.bestFor(target.devicePixelRatio());
    const bool isSameScale = picture.scale() == target.devicePixelRatio();
    const bool isWhole = shown == clientArea(*window) && picture.image().size() == target.size() &&
                         picture.image().format() == target.format();
    const bool isBeingDrawn = kept.use_count() > 1; // through an open context
    if (isSameScale && isWhole && !isBeingDrawn) {
        target = picture.share();
    } else if (isSameScale) {
        copyPixels(picture, target, shown);
    } else {
        QPainter painter(&target);
        painter.setCompositionMode(QPainter::CompositionMode_Source);
        painter.setRenderHint(QPainter::SmoothPixmapTransform);
        painter.setClipRegion(shown);
        painter.drawImage(QPointF(0, 0), picture.image());
    }
    bringToScreen(body, shown.boundingRect());
}

namespace {

void paintAll(HWND window) {
    if (const Body* body = bodyOf(window); body && !body->invalid.isEmpty())
        SendMessage(window, WM_PAINT, 0, 0);
    for (const HWND child : GetChildWindows(window))
        paintAll(child);
}

} // namespace

Raster GrabWindow(HWND window) {
    QWidget* widget = ensureWidget(window);
    if (!widget)
        return {};
    paintAll(window);
    const Backend::Scope scope;
    return Raster(widget->grab().toImage());
}

bool SavePicture(const Raster& picture, const std::string& pngFile) {
    return picture.image().save(QString::fromStdString(pngFile), "PNG");
}
