// Which window is active, has the focus, has the mouse. The program's view changes at once, in the
// call that asks for it; the desktop follows, and what it decides by itself comes back here.
#include "platform/core/display.h"
#include "platform/window/accessible_widget.h"
#include "platform/window/application.h"
#include "platform/window/backend.h"
#include "platform/window/control.h"

#include <QApplication>
#include <QCursor>
#include <QWindow>

#include <cstdlib>

namespace platform {
namespace {

bool canHaveFocus(HWND handle) {
    const Window* window = findWindow(handle);
    return window && !window->destroying && !(window->style & WS_DISABLED) &&
           IsWindowVisible(handle);
}

/// Offsets of a drag that leaves the pointer where it is. Where the desktop lets nobody place the
/// pointer, the offsets between its positions still count.
struct RelativeMouse {
    HWND window = 0;
    QPoint anchor, last;
    bool isPlacing = false;
    POINT sum;

    void follow(const QPoint& now) {
        // Back at the anchor: that was us. What the mouse did meanwhile is the rest.
        const bool isBack =
            isPlacing && (now - anchor).manhattanLength() < (now - last).manhattanLength();
        const QPoint moved = now - (isBack ? anchor : last);
        isPlacing = isPlacing && !isBack;
        sum = {sum.x + moved.x(), sum.y + moved.y()};
        last = now;
        if (!isPlacing && (now - anchor).manhattanLength() > 100) {
            isPlacing = true;
            QCursor::setPos(anchor);
        }
    }
};
RelativeMouse relative;

} // namespace

void showDialogOf(HWND window) {
    const Body* body = bodyOf(window);
    if (!body || !body->widget)
        return;
    // Dialogs are children of their owners' widgets, the innermost last.
    QWidget* front = nullptr;
    for (QWidget* each : body->widget->findChildren<QWidget*>()) {
        const HWND own = Backend::get().windowOf(each);
        if (each->isWindow() && each->isVisible() &&
            (own ? IsWindowEnabled(own) : each->inherits("QDialog")))
            front = each;
    }
    if (const HWND own = Backend::get().windowOf(front)) {
        SetForegroundWindow(own);
    } else if (front) {
        front->raise();
        front->activateWindow();
    }
}

void Backend::moveFocus(HWND window) {
    if (focus == window)
        return;
    const HWND before = std::exchange(focus, window);
    SendMessage(before, WM_KILLFOCUS, window, 0);
    if (focus != window || !window)
        return; // a handler has moved it on
    if (Body* top = bodyOf(GetTopLevelWindow(window)))
        top->lastFocus = window;
    if (QWidget* widget = ensureWidget(window))
        widget->setFocus();
    SendMessage(window, WM_SETFOCUS, before, 0);
}

void Backend::moveActivation(HWND window) {
    if (active == window)
        return;
    const HWND before = std::exchange(active, window);
    SendMessage(before, WM_ACTIVATE, 0, window);
    if (active != window)
        return;
    if (!window) {
        moveFocus(0);
        return;
    }
    SendMessage(window, WM_ACTIVATE, 1, before);
    if (active != window || GetTopLevelWindow(focus) == window)
        return;
    const Body* body = bodyOf(window);
    if (body)
        moveFocus(canHaveFocus(body->lastFocus) ? body->lastFocus : window);
}

void Backend::requestActivation(HWND window) {
    QWidget* widget = bodyOf(window)->widget;
    widget->activateWindow();
    if (QApplication::activeWindow() != widget) {
        awaited_ = window;
        awaitedUntil_.setRemainingTime(1000);
    }
}

/// After Qt has handled what came from the desktop.
void Backend::followQtActivation() {
    QWidget* now = QApplication::activeWindow();
    const bool isActive = QGuiApplication::applicationState() == Qt::ApplicationActive;
    const HWND window = windowOf(now);
    // On the way to the window that the program wants, others are reported, or none.
    const bool isOnItsWay =
        IsWindow(awaited_) && window != awaited_ && (window || !now) && !awaitedUntil_.hasExpired();
    if (!isOnItsWay)
        awaited_ = 0;
    if (now != qtFocusWindow_ && !isOnItsWay) {
        qtFocusWindow_ = now;
        const Window* found = findWindow(window);
        if (!window)
            heldKeys_.reset(); // their release goes elsewhere
        if (found && found->style & WS_DISABLED)
            showDialogOf(window);
        else
            moveActivation(window);
    }
    if (isActive != isApplicationActive) {
        isApplicationActive = isActive;
        wasApplicationActive = true;
        if (!isActive)
            keys_.reset();
        for (const HWND each : threadWindows())
            if (const Window* window = findWindow(each);
                window && !window->parent && !window->messageOnly)
                SendMessage(each, WM_ACTIVATEAPP, isActive, 0);
    }
}

} // namespace platform

using namespace platform;

HWND SetFocus(HWND window) {
    Backend& backend = Backend::get();
    const HWND before = backend.focus;
    const HWND top = GetTopLevelWindow(window);
    if (window && (!top || !findWindow(window)->body))
        return 0;
    if (top && top != backend.active && IsWindowVisible(top)) {
        bodyOf(top)->lastFocus = window;
        SetActiveWindow(top);
    }
    backend.moveFocus(window);
    return before;
}

HWND GetFocus() {
    return Backend::get().focus;
}

HWND SetActiveWindow(HWND window) {
    Backend& backend = Backend::get();
    const HWND before = backend.active;
    window = GetTopLevelWindow(window);
    const Body* body = bodyOf(window);
    // Whoever has gone on to another program is left in peace.
    if (body && body->widget && (backend.isApplicationActive || !backend.wasApplicationActive))
        backend.requestActivation(window);
    backend.moveActivation(window);
    return before;
}

HWND GetActiveWindow() {
    return Backend::get().active;
}

bool SetForegroundWindow(HWND window) {
    window = GetTopLevelWindow(window);
    const Body* body = bodyOf(window);
    if (!body || !body->widget)
        return false;
    if (body->widget->isMinimized())
        body->widget->showNormal();
    body->widget->raise();
    Backend::get().requestActivation(window);
    Backend::get().moveActivation(window);
    return true;
}

bool EnableWindow(HWND handle, bool enable) {
    Window* window = findWindow(handle);
    if (!window)
        return false;
    const bool wasDisabled = window->style & WS_DISABLED;
    if (wasDisabled != enable)
        return wasDisabled;
    if (!enable)
        SendMessage(handle, WM_CANCELMODE, 0, 0);
    if (!(window = findWindow(handle)))
        return wasDisabled;
    window->style ^= WS_DISABLED;
    SendMessage(handle, WM_ENABLE, enable, 0);
    announceEnabled(handle);
    return wasDisabled;
}

bool IsWindowEnabled(HWND handle) {
    const Window* window = findWindow(handle);
    return window && !(window->style & WS_DISABLED);
}

HWND SetCapture(HWND window) {
    Backend& backend = Backend::get();
    if (window && !bodyOf(window))
        return 0;
    const HWND before = std::exchange(backend.capture, window);
    if (window && window != before) {
        // With a button down, the desktop reports to us anyway. Wayland lets nobody ask for more.
        if (QWidget* widget = ensureWidget(window);
            QGuiApplication::mouseButtons() == Qt::NoButton && widget->isVisible() &&
            findDisplay() != DisplayKind::Wayland)
            widget->grabMouse();
    }
    if (before && before != window)
        SendMessage(before, WM_CAPTURECHANGED, 0, window);
    return before;
}

void ReleaseCapture() {
    Backend& backend = Backend::get();
    const HWND before = std::exchange(backend.capture, 0);
    if (!before)
        return;
    if (applicationRuns())
        if (QWidget* grabber = QWidget::mouseGrabber())
            grabber->releaseMouse();
    SendMessage(before, WM_CAPTURECHANGED, 0, 0);
}

HWND GetCapture() {
    return Backend::get().capture;
}

void TrackMouseLeave(HWND window) {
    if (Body* body = bodyOf(window))
        body->wantsLeave = true;
}

POINT GetCursorPos() {
    ensureApplication();
    return fromQt(QCursor::pos());
}

void SetCursorPos(POINT screen) {
    ensureApplication();
    QCursor::setPos(toQt(screen));
}

bool BeginDesktopMove(HWND window) {
    const Body* body = bodyOf(GetTopLevelWindow(window));
    QWindow* shown = body && body->widget ? body->widget->windowHandle() : nullptr;
    // The message may be older than the release: the desktop would then wait for another one.
    return shown && QGuiApplication::mouseButtons() & Qt::LeftButton && shown->startSystemMove();
}

void BeginRelativeMouse(HWND window) {
    const QPoint at = toQt(GetCursorPos());
    relative = {.window = window, .anchor = at, .last = at};
    SetCapture(window);
    QGuiApplication::setOverrideCursor(Qt::BlankCursor);
}

POINT TakeRelativeMouse() {
    if (relative.window)
        relative.follow(QCursor::pos());
    return std::exchange(relative.sum, {});
}

void EndRelativeMouse() {
    if (!relative.window)
        return;
    QCursor::setPos(relative.anchor);
    QGuiApplication::restoreOverrideCursor();
    if (GetCapture() == relative.window)
        ReleaseCapture();
    relative.window = 0;
}
