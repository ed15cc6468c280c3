#include "platform/window/host_widget.h"

#include "platform/window/backend.h"
#include "platform/window/compositor.h"
#include "platform/window/controls/scroll_bar.h"

#include <QCloseEvent>
#include <QPaintEvent>
#include <QPainter>

namespace platform {

HostWidget::HostWidget(HWND window, QWidget* parent, Qt::WindowFlags flags)
    : QWidget(parent, flags), window_(window) {
    setFocusPolicy(Qt::NoFocus);
    setMouseTracking(true);
    const Window* described = findWindow(window);
    // Its picture covers all of it, so nothing has to be filled below.
    setAttribute(Qt::WA_OpaquePaintEvent,
                 !described->parent && !(described->exStyle & WS_EX_LAYERED));
}

void HostWidget::paintEvent(QPaintEvent* event) {
    const Body* body = bodyOf(window_);
    if (!body)
        return;
    QPainter painter(this);
    // The round corners of a dialog would be mixed with black: rather with the grey of its rim.
    if (testAttribute(Qt::WA_TranslucentBackground) && parentWidget() && !desktopBlendsWindows())
        painter.fillRect(rect(), palette().mid());
    if (body->picture)
        painter.drawImage(QPointF(0, 0), *body->picture);
    else if (testAttribute(Qt::WA_OpaquePaintEvent))
        painter.fillRect(rect(), palette().window());
    const Window* window = findWindow(window_);
    if (!window->parent) {
        if (body->shape && body->picture && devicePixelRatioF() != 1 &&
            event->rect().contains(body->shape->boundingRect()) && !desktopBlendsWindows())
            cutOutFinely(*this, *body->picture);
        return;
    }
    const bool isSunken = window->exStyle & (WS_EX_CLIENTEDGE | WS_EX_STATICEDGE);
    if (isSunken || window->style & WS_BORDER) {
        painter.setPen(palette().color(isSunken ? QPalette::Mid : QPalette::Dark));
        painter.drawRect(rect().adjusted(0, 0, -1, -1));
    }
}

void HostWidget::closeEvent(QCloseEvent* event) {
    event->ignore();
    Backend::get().queueInput({.hwnd = window_, .message = WM_CLOSE});
}

void HostWidget::moveEvent(QMoveEvent*) {
    followDesktop();
}
void HostWidget::resizeEvent(QResizeEvent*) {
    followDesktop();
}

void HostWidget::changeEvent(QEvent* event) {
    if (event->type() == QEvent::WindowStateChange)
        followDesktop();
    QWidget::changeEvent(event);
}

/// The user, or the desktop, has moved or sized the window. What the program does itself is
/// recorded before Qt hears of it, and makes no difference here.
void HostWidget::followDesktop() {
    if (!isWindow() || !isVisible() || Placing::depth > 0)
        return;
    Backend::get().notice([window = window_] { reportPlace(window); });
}

void reportPlace(HWND window) {
    Window* found = findWindow(window);
    Body* body = bodyOf(found);
    if (!body || !body->widget || !body->widget->isVisible())
        return;
    const RECT before = found->rect;
    const bool isMinimized = body->widget->isMinimized();
    if (isMinimized && !body->isMinimized && !body->restoring.hasExpired()) {
        body->widget->showNormal();
        return;
    }
    const bool wasMinimized = std::exchange(body->isMinimized, isMinimized);
    if (isMinimized) {
        if (!wasMinimized)
            SendMessage(window, WM_SIZE, SIZE_MINIMIZED,
                        MAKELPARAM(before.width(), before.height()));
        return;
    }
    const RECT now = fromQt(QRect(body->widget->pos(), body->widget->size()));
    const bool isSized = now.width() != before.width() || now.height() != before.height();
    found->rect = now;
    if (wasMinimized)
        invalidateAll(window);
    if (isSized) {
        InvalidateRect(window, nullptr);
        placeScrollBar(window);
    }
    if (isSized || wasMinimized)
        SendMessage(window, WM_SIZE, body->widget->isMaximized() ? SIZE_MAXIMIZED : SIZE_RESTORED,
                    MAKELPARAM(now.width(), now.height()));
    if (now.left != before.left || now.top != before.top)
        SendMessage(window, WM_MOVE, 0, MAKELPARAM(now.left, now.top));
}

} // namespace platform
