// Where windows are, in which order, and whether they show.
#include "platform/window/accessible_widget.h"
#include "platform/window/application.h"
#include "platform/window/backend.h"
#include "platform/window/control.h"
#include "platform/window/controls/scroll_bar.h"
#include "platform/window/host_widget.h"
#include "platform/window/image_list.h"

#include <QApplication>
#include <QCursor>
#include <QScreen>
#include <QWindow>

#include <algorithm>

namespace platform {
namespace {

Qt::WindowFlags flagsOf(const Window& window) {
    Qt::WindowFlags flags = window.exStyle & WS_EX_TOOLWINDOW || window.exStyle & WS_EX_NOACTIVATE
                                ? Qt::Tool
                            : window.owner && !(window.exStyle & WS_EX_APPWINDOW) ? Qt::Dialog
                                                                                  : Qt::Window;
    if ((window.style & WS_CAPTION) == WS_CAPTION) {
        flags |= Qt::CustomizeWindowHint | Qt::WindowTitleHint;
        if (window.style & WS_SYSMENU)
            flags |= Qt::WindowSystemMenuHint | Qt::WindowCloseButtonHint;
        if (window.style & WS_MINIMIZEBOX)
            flags |= Qt::WindowMinimizeButtonHint;
        if (window.style & WS_MAXIMIZEBOX)
            flags |= Qt::WindowMaximizeButtonHint;
    } else {
        flags |= Qt::FramelessWindowHint;
    }
    if (window.exStyle & WS_EX_NOACTIVATE)
        flags |= Qt::WindowDoesNotAcceptFocus; // else the desktop activates it on a click
    if (window.exStyle & WS_EX_TOPMOST)
        flags |= Qt::WindowStaysOnTopHint;
    return flags;
}

/// The corner of a top-level window is that of its frame, so that the title bar is on the screen.
void placeWidget(Window& window, QWidget* widget) {
    const HostWidget::Placing placing;
    RECT& place = window.rect;
    if (window.parent) {
        widget->setGeometry(toQt(place));
        return;
    }
    widget->resize(place.width(), place.height());
    widget->move(place.left, place.top);
    // It may take only certain sizes.
    place.right = place.left + widget->width();
    place.bottom = place.top + widget->height();
}

/// The desktop has to know which sizes the window takes.
void limitSize(const Window& window, QWidget* widget) {
    if (window.parent || !widget)
        return;
    const QSize size(window.rect.width(), window.rect.height());
    if (!(window.style & WS_THICKFRAME)) {
        const HostWidget::Placing placing;
        widget->setFixedSize(size);
        return;
    }
    const QSize largest(QWIDGETSIZE_MAX, QWIDGETSIZE_MAX);
    MINMAXINFO info;
    info.ptMaxTrackSize = {largest.width(), largest.height()};
    SendMessage(window.handle, WM_GETMINMAXINFO, 0, LPARAM(&info));
    const HostWidget::Placing placing;
    widget->setMinimumSize(info.ptMinTrackSize.x, info.ptMinTrackSize.y);
    widget->setMaximumSize(info.ptMaxTrackSize.x, info.ptMaxTrackSize.y);
}

void applyCursor(const Window& window, const Body& body) {
    struct Shape {
        uint32_t cursor;
        Qt::CursorShape shape;
    };
    constexpr Shape kShapes[] = {
        {IDC_ARROW, Qt::ArrowCursor},        {IDC_IBEAM, Qt::IBeamCursor},
        {IDC_WAIT, Qt::WaitCursor},          {IDC_CROSS, Qt::CrossCursor},
        {IDC_SIZENWSE, Qt::SizeFDiagCursor}, {IDC_SIZENESW, Qt::SizeBDiagCursor},
        {IDC_SIZEWE, Qt::SizeHorCursor},     {IDC_SIZENS, Qt::SizeVerCursor},
        {IDC_SIZEALL, Qt::SizeAllCursor},    {IDC_NO, Qt::ForbiddenCursor},
        {IDC_HAND, Qt::PointingHandCursor},  {IDC_BLANK, Qt::BlankCursor},
    };
    const uint32_t wanted = body.cursor ? body.cursor : window.windowClass->cursor;
    const auto found = std::find_if(std::begin(kShapes), std::end(kShapes),
                                    [&](const Shape& each) { return each.cursor == wanted; });
    if (found != std::end(kShapes))
        body.widget->setCursor(found->shape);
    else if (!body.control)
        body.widget->unsetCursor();
}

/// Top left corner of the client area on the screen.
QPoint clientOrigin(const Window& window) {
    const Body* body = bodyOf(&window);
    if (body && body->widget && body->widget->isVisible())
        return contentOf(window.handle)->mapToGlobal(QPoint(0, 0));
    const QPoint corner(window.rect.left, window.rect.top);
    const Window* parent = findWindow(window.parent);
    return parent ? clientOrigin(*parent) + corner : corner;
}

/// Later children lie above earlier ones, so the order on the screen is kept apart from the order
/// of the Tab key and changes only where the program asks for it.
void reorder(const Window& window, HWND insertAfter) {
    const Body* body = bodyOf(&window);
    if (Body* parent = bodyOf(window.parent)) {
        std::vector<HWND>& order = parent->children;
        std::erase(order, window.handle);
        auto place = order.begin();
        if (insertAfter == HWND_BOTTOM)
            place = order.end();
        else if (const auto after = std::find(order.begin(), order.end(), insertAfter);
                 after != order.end())
            place = after + 1;
        order.insert(place, window.handle);
        nameWidget(window.handle); // another label may stand before it now
    }
    if (!body->widget)
        return;
    const Body* after = bodyOf(insertAfter);
    if (insertAfter == HWND_BOTTOM)
        body->widget->lower();
    else if (after && after->widget && window.parent)
        body->widget->stackUnder(after->widget);
    else
        body->widget->raise();
}

void setStaysOnTop(Window& window, bool onTop) {
    if (bool(window.exStyle & WS_EX_TOPMOST) == onTop)
        return;
    window.exStyle ^= WS_EX_TOPMOST;
    if (QWidget* widget = bodyOf(&window)->widget) {
        const bool isVisible = widget->isVisible();
        widget->setWindowFlags(flagsOf(window)); // hides it
        widget->setVisible(isVisible);
    }
}

} // namespace

QScreen* screenAt(const QPoint& point) {
    QScreen* screen = QGuiApplication::screenAt(point);
    return screen ? screen : QGuiApplication::primaryScreen();
}

void invalidateAll(HWND window) {
    InvalidateRect(window, nullptr);
    for (const HWND child : GetChildWindows(window))
        invalidateAll(child);
}

QWidget* contentOf(HWND window) {
    QWidget* widget = ensureWidget(window);
    const Body* body = bodyOf(window);
    return body && body->control ? body->control->area() : widget;
}

QWidget* ensureWidget(HWND handle) {
    Window* window = findWindow(handle);
    Body* body = bodyOf(window);
    if (!body || window->destroying || body->widget)
        return body ? body->widget.data() : nullptr;
    ensureApplication();
    QWidget* parent = window->parent  ? contentOf(window->parent)
                      : window->owner ? ensureWidget(window->owner)
                                      : nullptr;
    auto* widget = new HostWidget(handle, parent, window->parent ? Qt::Widget : flagsOf(*window));
    body->widget = widget;
    Backend::get().bind(widget, handle);
    nameWidget(handle);
    widget->hide(); // said aloud, else it appears together with its parent
    if (!window->parent) {
        if (window->exStyle & WS_EX_LAYERED)
            widget->setAttribute(Qt::WA_TranslucentBackground);
        if (window->exStyle & WS_EX_NOACTIVATE)
            widget->setAttribute(Qt::WA_ShowWithoutActivating);
        widget->setWindowTitle(toQt(window->text));
        widget->setWindowIcon(body->icon);
        widget->setWindowOpacity(body->alpha / 255.0);
        limitSize(*window, widget);
    }
    placeWidget(*window, widget);
    if (body->shape)
        widget->setMask(*body->shape);
    if (window->exStyle & WS_EX_ACCEPTFILES || body->dropTarget)
        widget->setAcceptDrops(true);
    applyCursor(*window, *body);
    return widget;
}

} // namespace platform

using namespace platform;

// --- showing -----------------------------------------------------------------------------------

bool ShowWindow(HWND handle, int command) {
    Window* window = findWindow(handle);
    Body* body = bodyOf(window);
    if (!body)
        return false;
    const bool wasShown = window->style & WS_VISIBLE;
    const bool show = command != SW_HIDE;
    if (!show) {
        if (!wasShown)
            return false;
        SendMessage(handle, WM_SHOWWINDOW, 0, 0);
        if (!(window = findWindow(handle)))
            return true;
        window->style &= ~WS_VISIBLE;
        if (body->widget)
            body->widget->hide();
        Backend& backend = Backend::get();
        if (backend.focus == handle || IsChild(handle, backend.focus))
            backend.moveFocus(window->parent);
        if (backend.active == handle)
            backend.moveActivation(window->owner && IsWindowVisible(window->owner) ? window->owner
                                                                                   : 0);
        return true;
    }

    QWidget* widget = ensureWidget(handle);
    if (!widget)
        return false;
    if (!wasShown) {
        SendMessage(handle, WM_SHOWWINDOW, 1, 0);
        if (!(window = findWindow(handle)))
            return false;
        window->style |= WS_VISIBLE;
        invalidateAll(handle);
    }
    const bool activates = !window->parent && command != SW_SHOWNOACTIVATE &&
                           command != SW_SHOWNA && command != SW_SHOWMINIMIZED &&
                           command != SW_MINIMIZE && !(window->exStyle & WS_EX_NOACTIVATE);
    if (!window->parent) {
        limitSize(*window, widget);
        widget->setAttribute(Qt::WA_ShowWithoutActivating, !activates);
    }
    constexpr int kDesktopMs = 500;
    if (body->isMinimized)
        body->restoring.setRemainingTime(kDesktopMs);
    switch (window->parent ? SW_SHOW : command) {
    case SW_SHOWMINIMIZED:
    case SW_MINIMIZE: {
        body->restoring = {};
        const HostWidget::Placing placing; // told below: the window may want to hide then
        widget->showMinimized();
        break;
    }
    case SW_SHOWMAXIMIZED:
        widget->showMaximized();
        break;
    case SW_SHOWNORMAL:
    case SW_RESTORE:
        widget->showNormal();
        break;
    default:
        // One that hid when it was minimised comes back whole.
        if (!wasShown && widget->isMinimized())
            widget->showNormal();
        else
            widget->show();
    }
    if (activates)
        SetActiveWindow(handle);
    if (body = bodyOf(handle); body && body->widget && !findWindow(handle)->parent &&
                               body->isMinimized != body->widget->isMinimized())
        reportPlace(handle);
    return wasShown;
}

bool IsWindowVisible(HWND handle) {
    const Window* window = findWindow(handle);
    for (; window && window->style & WS_VISIBLE; window = findWindow(window->parent))
        if (!window->parent)
            return true;
    return false;
}

bool CanWindowBeSeen(HWND window) {
    return IsWindowVisible(window) && !IsIconic(GetTopLevelWindow(window));
}

bool IsIconic(HWND window) {
    const Body* body = bodyOf(window);
    return body && body->widget && body->widget->isMinimized();
}

bool IsZoomed(HWND window) {
    const Body* body = bodyOf(window);
    return body && body->widget && body->widget->isMaximized();
}

// --- place and order ---------------------------------------------------------------------------

bool SetWindowPos(HWND handle, HWND insertAfter, int x, int y, int width, int height,
                  uint32_t flags) {
    Window* window = findWindow(handle);
    Body* body = bodyOf(window);
    if (!body)
        return false;
    if (flags & SWP_HIDEWINDOW)
        ShowWindow(handle, SW_HIDE);
    if (!(flags & SWP_NOZORDER)) {
        if (!window->parent && (insertAfter == HWND_TOPMOST || insertAfter == HWND_NOTOPMOST))
            setStaysOnTop(*window, insertAfter == HWND_TOPMOST);
        else
            reorder(*window, insertAfter);
    }

    const RECT before = window->rect;
    RECT now = before;
    if (!(flags & SWP_NOMOVE))
        now = {x, y, x + before.width(), y + before.height()};
    if (!(flags & SWP_NOSIZE)) {
        QSize size(std::max(width, 0), std::max(height, 0));
        if (body->control && body->widget)
            size = body->control->fit(size);
        now.right = now.left + size.width();
        now.bottom = now.top + size.height();
    }
    const bool isMoved = now.left != before.left || now.top != before.top;
    const bool isSized = now.width() != before.width() || now.height() != before.height();
    window->rect = now;
    if (body->widget && (isMoved || isSized)) {
        if (isSized)
            limitSize(*window, body->widget);
        placeWidget(*window, body->widget);
        now = window->rect;
    }
    if (isSized) {
        InvalidateRect(handle, nullptr);
        placeScrollBar(handle);
        SendMessage(handle, WM_SIZE, 0, MAKELPARAM(now.width(), now.height()));
    }
    if (isMoved)
        SendMessage(handle, WM_MOVE, 0, MAKELPARAM(now.left, now.top));
    if (flags & SWP_SHOWWINDOW)
        ShowWindow(handle, flags & SWP_NOACTIVATE ? SW_SHOWNA : SW_SHOW);
    return IsWindow(handle);
}

bool MoveWindow(HWND window, int x, int y, int width, int height, bool repaint) {
    return SetWindowPos(window, 0, x, y, width, height,
                        SWP_NOZORDER | SWP_NOACTIVATE | (repaint ? 0u : SWP_NOREDRAW));
}

bool GetWindowRect(HWND handle, RECT* out) {
    const Window* window = findWindow(handle);
    if (!window)
        return false;
    *out = window->rect;
    if (const Window* parent = findWindow(window->parent)) {
        const QPoint origin = clientOrigin(*parent);
        *out = fromQt(toQt(window->rect).translated(origin));
    }
    return true;
}

bool GetClientRect(HWND handle, RECT* out) {
    const Window* window = findWindow(handle);
    if (!window)
        return false;
    *out = {0, 0, window->rect.width(), window->rect.height()};
    if (const Body* body = bodyOf(window); body && body->control && body->widget)
        *out = {0, 0, body->control->area()->width(), body->control->area()->height()};
    return true;
}

bool ClientToScreen(HWND handle, POINT* point) {
    const Window* window = findWindow(handle);
    if (!window)
        return false;
    *point = fromQt(toQt(*point) + clientOrigin(*window));
    return true;
}

bool ScreenToClient(HWND handle, POINT* point) {
    const Window* window = findWindow(handle);
    if (!window)
        return false;
    *point = fromQt(toQt(*point) - clientOrigin(*window));
    return true;
}

HWND SetParent(HWND handle, HWND parent) {
    Window* window = findWindow(handle);
    Body* body = bodyOf(window);
    if (!body || !bodyOf(parent) || !window->parent)
        return 0;
    const HWND before = std::exchange(window->parent, parent);
    if (Body* old = bodyOf(before))
        std::erase(old->children, handle);
    bodyOf(parent)->children.push_back(handle);
    if (body->widget) {
        body->widget->setParent(contentOf(parent));
        body->widget->setGeometry(toQt(window->rect));
        body->widget->setVisible(window->style & WS_VISIBLE);
    }
    return before;
}

bool IsChild(HWND ancestor, HWND handle) {
    if (!ancestor)
        return false;
    for (const Window* window = findWindow(handle); window; window = findWindow(window->parent))
        if (window->parent == ancestor)
            return true;
    return false;
}

HWND GetTopLevelWindow(HWND handle) {
    const Window* window = findWindow(handle);
    while (window && window->parent)
        window = findWindow(window->parent);
    return window ? window->handle : 0;
}

std::vector<HWND> GetChildWindows(HWND window) {
    const Body* body = bodyOf(window);
    return body ? body->children : std::vector<HWND>();
}

HWND WindowFromPoint(POINT screen) {
    if (!applicationRuns())
        return 0;
    QWidget* widget = QApplication::topLevelAt(toQt(screen));
    if (!widget)
        return 0;
    if (QWidget* child = widget->childAt(widget->mapFromGlobal(toQt(screen))))
        widget = child;
    return Backend::get().windowOf(widget);
}

bool GetWindowPlacement(HWND handle, WINDOWPLACEMENT* out) {
    const Window* window = findWindow(handle);
    const Body* body = bodyOf(window);
    if (!body)
        return false;
    *out = {};
    out->rcNormalPosition = window->rect;
    if (IsIconic(handle) || IsZoomed(handle)) {
        out->showCmd = IsIconic(handle) ? SW_SHOWMINIMIZED : SW_SHOWMAXIMIZED;
        out->rcNormalPosition = fromQt(body->widget->normalGeometry());
    }
    return true;
}

bool SetWindowPlacement(HWND window, const WINDOWPLACEMENT& placement) {
    const RECT& r = placement.rcNormalPosition;
    if (!SetWindowPos(window, 0, r.left, r.top, r.width(), r.height(),
                      SWP_NOZORDER | SWP_NOACTIVATE))
        return false;
    ShowWindow(window, int(placement.showCmd));
    return true;
}

RECT GetWorkArea(POINT near) {
    ensureApplication();
    const QScreen* screen = screenAt(toQt(near));
    return screen ? fromQt(screen->availableGeometry()) : RECT{};
}

bool IsOnScreen(const RECT& rect) {
    ensureApplication();
    const QList<QScreen*> screens = QGuiApplication::screens();
    return std::any_of(screens.begin(), screens.end(), [&](const QScreen* screen) {
        return screen->geometry().intersects(toQt(rect));
    });
}

// --- looks -------------------------------------------------------------------------------------

bool SetWindowText(HWND window, const char16_t* text) {
    return SendMessage(window, WM_SETTEXT, 0, LPARAM(text ? text : u"")) != 0;
}

std::u16string GetWindowText(HWND window) {
    std::u16string text(size_t(SendMessage(window, WM_GETTEXTLENGTH, 0, 0)) + 1, 0);
    text.resize(size_t(SendMessage(window, WM_GETTEXT, text.size(), LPARAM(text.data()))));
    return text;
}

bool SetWindowRgn(HWND window, const Region* shape) {
    Body* body = bodyOf(window);
    if (!body)
        return false;
    if (shape)
        body->shape = shape->qregion();
    else
        body->shape.reset();
    if (body->widget && shape)
        body->widget->setMask(*body->shape);
    else if (body->widget)
        body->widget->clearMask();
    return true;
}

bool SetLayeredAlpha(HWND window, uint8_t alpha) {
    Body* body = bodyOf(window);
    if (!body)
        return false;
    body->alpha = alpha;
    if (body->widget)
        body->widget->setWindowOpacity(alpha / 255.0);
    return true;
}

bool SetWindowIcon(HWND window, const Raster& picture) {
    Body* body = bodyOf(window);
    if (!body)
        return false;
    ensureApplication();
    body->icon = iconOf(picture);
    if (body->widget)
        body->widget->setWindowIcon(body->icon);
    return true;
}

void SetWindowCursor(HWND handle, uint32_t cursor) {
    const Window* window = findWindow(handle);
    Body* body = bodyOf(window);
    if (!body || body->cursor == cursor)
        return;
    body->cursor = cursor;
    if (body->widget)
        applyCursor(*window, *body);
}
