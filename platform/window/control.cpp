#include "platform/window/control.h"

#include "platform/window/accessible_widget.h"
#include "platform/window/application.h"
#include "platform/window/keys.h"

#include <QAbstractSlider>
#include <QApplication>
#include <QFrame>
#include <QMouseEvent>
#include <QPainter>

#include <algorithm>

namespace platform {

void installControl(HWND window, std::unique_ptr<Control> control, const CREATESTRUCT& create) {
    ensureApplication();
    Window* found = findWindow(window);
    Body* body = bodyOf(found);
    if (!body || body->control)
        return;
    QWidget* parent = found->parent ? contentOf(found->parent) : nullptr;
    body->control = std::move(control);
    QWidget* widget = body->control->makeWidget(parent, create);
    body->widget = widget;
    Backend::get().bind(widget, window);
    nameWidget(window);
    widget->hide(); // said aloud, else it appears together with its parent
    if (!parent)
        widget->setWindowFlags(Qt::Tool | Qt::FramelessWindowHint);
    // The focus moves by messages alone.
    for (QWidget* each : widget->findChildren<QWidget*>())
        each->setFocusPolicy(Qt::NoFocus);
    widget->setFocusPolicy(Qt::NoFocus);
    const QSize size = body->control->fit({found->rect.width(), found->rect.height()});
    found->rect.right = found->rect.left + size.width();
    found->rect.bottom = found->rect.top + size.height();
    widget->setGeometry(toQt(found->rect));
    widget->setEnabled(!(found->style & WS_DISABLED));
    widget->setMouseTracking(true);
    body->control->area()->setMouseTracking(true);
}

LRESULT passToControl(HWND window, uint32_t message, WPARAM wParam, LPARAM lParam) {
    const Body* body = bodyOf(window);
    if (body && body->control && body->widget && message != WM_NCDESTROY) {
        const Backend::Scope scope; // a handler may destroy the control
        if (const auto answer = body->control->handle(message, wParam, lParam))
            return *answer;
    }
    return DefWindowProc(window, message, wParam, lParam);
}

QString withoutMarks(const QString& text) {
    QString plain;
    for (qsizetype i = 0; i < text.size(); ++i) {
        if (text[i] == u'&' && ++i == text.size())
            break;
        plain += text[i];
    }
    return plain;
}

LRESULT copyText(const QString& text, WPARAM size, LPARAM out) {
    if (size == 0 || !out)
        return 0;
    const auto length = std::min<qsizetype>(text.size(), qsizetype(size) - 1);
    auto* units = reinterpret_cast<char16_t*>(out);
    std::copy_n(reinterpret_cast<const char16_t*>(text.utf16()), length, units);
    units[length] = 0;
    return length;
}

int scrollCodeOf(int action) {
    switch (action) {
    case QAbstractSlider::SliderSingleStepAdd:
        return SB_LINEDOWN;
    case QAbstractSlider::SliderSingleStepSub:
        return SB_LINEUP;
    case QAbstractSlider::SliderPageStepAdd:
        return SB_PAGEDOWN;
    case QAbstractSlider::SliderPageStepSub:
        return SB_PAGEUP;
    default:
        return SB_THUMBTRACK;
    }
}

QWidget* Control::widget() const {
    const Body* body = bodyOf(handle_);
    return body ? body->widget.data() : nullptr;
}

uint32_t Control::style() const {
    const Window* window = findWindow(handle_);
    return window ? window->style : 0;
}

QString Control::text() const {
    const Window* window = findWindow(handle_);
    return window ? toQt(window->text) : QString();
}

void Control::setText(const QString& text) {
    if (Window* window = findWindow(handle_))
        window->text = fromQt(text);
}

void Control::setFrame(QFrame& frame, const CREATESTRUCT& create) {
    const bool hasEdge = create.exStyle & (WS_EX_CLIENTEDGE | WS_EX_STATICEDGE);
    frame.setFrameShape(hasEdge || create.style & WS_BORDER ? QFrame::StyledPanel
                                                            : QFrame::NoFrame);
}

std::optional<LRESULT> Control::handle(uint32_t message, WPARAM wParam, LPARAM lParam) {
    switch (message) {
    case WM_SETTEXT:
        setText(toQt(reinterpret_cast<const char16_t*>(lParam)));
        return 1;
    case WM_GETTEXT:
        return copyText(text(), wParam, lParam);
    case WM_GETTEXTLENGTH:
        return text().size();
    case WM_SETFONT:
        font_ = reinterpret_cast<HFONT>(wParam);
        widget()->setFont(font_ ? font_->qfont() : QApplication::font());
        return 0;
    case WM_GETFONT:
        return LRESULT(font_);
    case WM_GETDLGCODE:
        return dialogCode(int(wParam));
    case WM_ENABLE:
        widget()->setEnabled(wParam != 0);
        return 0;
    case WM_PAINT:
        if (painting_)
            QCoreApplication::sendEvent(area(), painting_);
        return 0;
    case WM_ERASEBKGND:
        return 1;
    case WM_SETFOCUS:
        widget()->setFocus();
        focusChanged(true);
        return 0;
    case WM_KILLFOCUS:
        if (!wParam)
            widget()->clearFocus();
        focusChanged(false);
        return 0;
    case WM_LBUTTONDOWN:
    case WM_LBUTTONDBLCLK:
    case WM_RBUTTONDOWN:
        if (takesFocus())
            SetFocus(handle_);
        [[fallthrough]];
    case WM_RBUTTONDBLCLK:
    case WM_MBUTTONDOWN:
    case WM_MBUTTONUP:
    case WM_MOUSEMOVE:
    case WM_LBUTTONUP:
        if (widget())
            replay(message, wParam, lParam);
        return 0;
    case WM_RBUTTONUP:
        replay(message, wParam, lParam);
        return std::nullopt; // the context menu follows
    case WM_MOUSEWHEEL:
        // Who scrolls a page must not change the values that pass below the pointer.
        if (area() == widget() && GetFocus() != handle_)
            return std::nullopt;
        if (replay(message, wParam, lParam))
            return 0;
        return std::nullopt;
    case WM_KEYDOWN:
    case WM_KEYUP:
    case WM_SYSKEYDOWN:
    case WM_SYSKEYUP:
        if (wParam == VK_APPS)
            return std::nullopt;
        replay(message, wParam, lParam);
        return 0;
    case WM_CHAR:
    case WM_IME_CHAR:
        return 0;
    }
    return std::nullopt;
}

void Control::paint(QEvent* event) {
    // Whoever stands on the control may paint something else, or something more.
    QEvent* outer = std::exchange(painting_, event);
    const QPointer<Control> self = this;
    SendMessage(handle_, WM_PAINT, 0, 0);
    if (self)
        painting_ = outer;
}

// --- notifications ---

void Control::command(int code) {
    const Window* window = findWindow(handle_);
    if (window && window->parent)
        SendMessage(window->parent, WM_COMMAND,
                    WPARAM(uint16_t(window->id)) | WPARAM(uint32_t(code) & 0xFFFF) << 16,
                    LPARAM(handle_));
}

LRESULT Control::notify(NMHDR& header, int32_t code) {
    const Window* window = findWindow(handle_);
    if (!window || !window->parent)
        return 0;
    header = {handle_, uint32_t(window->id), code};
    return SendMessage(window->parent, WM_NOTIFY, WPARAM(window->id), LPARAM(&header));
}

void Control::drawItem(DRAWITEMSTRUCT& item, QPainter& painter, const QRect& rect) {
    const Window* window = findWindow(handle_);
    if (!window || !window->parent)
        return;
    DeviceContext context(painter);
    item.CtlID = uint32_t(window->id);
    item.hwndItem = handle_;
    item.hDC = &context;
    item.rcItem = fromQt(rect);
    SendMessage(window->parent, WM_DRAWITEM, item.CtlID, LPARAM(&item));
}

// --- what the user does ---

bool Control::replay(uint32_t message, WPARAM wParam, LPARAM lParam) {
    const Input* input = Backend::get().inputOf(handle_, message);
    if (!input || !widget())
        return message >= WM_MOUSEMOVE ? replayPointer(message, wParam, lParam)
                                       : replayKey(message, wParam, lParam);
    // Keys go to the part that has the focus, the pointer to where it was.
    QWidget* receiver = input->receiver;
    if (input->kind == Input::Kind::Key)
        receiver = QApplication::focusWidget();
    if (!receiver || (receiver != widget() && !widget()->isAncestorOf(receiver)))
        return input->kind == Input::Kind::Key ? replayKey(message, wParam, lParam)
                                               : replayPointer(message, wParam, lParam);
    const std::unique_ptr<QEvent> event(input->event->clone());
    event->setAccepted(true);
    QCoreApplication::sendEvent(receiver, event.get());
    return event->isAccepted();
}

bool Control::isOnArea(uint32_t message) const {
    const Input* input = Backend::get().inputOf(handle_, message);
    return !input || input->receiver == area();
}

/// For keys that the program sends by itself, and those that another window has passed on.
bool Control::replayKey(uint32_t message, WPARAM wParam, LPARAM) {
    if (!widget())
        return false;
    const auto isHeld = [](int key) { return GetKeyState(key) < 0; };
    Qt::KeyboardModifiers modifiers;
    modifiers.setFlag(Qt::ShiftModifier, isHeld(VK_SHIFT));
    modifiers.setFlag(Qt::ControlModifier, isHeld(VK_CONTROL));
    modifiers.setFlag(Qt::AltModifier, isHeld(VK_MENU));
    const bool isUp = message == WM_KEYUP || message == WM_SYSKEYUP;
    const bool isText = message == WM_CHAR || message == WM_IME_CHAR;
    const QString text = isText ? QString(QChar(char16_t(wParam))) : QString();
    const Qt::Key key = !isText           ? qtKeyOf(int(wParam))
                        : wParam == u'\r' ? Qt::Key_Return
                                          : Qt::Key_unknown;
    QKeyEvent event(isUp ? QEvent::KeyRelease : QEvent::KeyPress, key,
                    isText ? Qt::NoModifier : modifiers, text);
    QCoreApplication::sendEvent(widget(), &event);
    return event.isAccepted();
}

bool Control::replayPointer(uint32_t message, WPARAM wParam, LPARAM lParam) {
    if (!widget() || message == WM_MOUSEWHEEL)
        return false;
    Qt::MouseButtons held;
    held.setFlag(Qt::LeftButton, wParam & MK_LBUTTON);
    held.setFlag(Qt::RightButton, wParam & MK_RBUTTON);
    held.setFlag(Qt::MiddleButton, wParam & MK_MBUTTON);
    Qt::MouseButton button = Qt::NoButton;
    QEvent::Type type = QEvent::MouseMove;
    if (message != WM_MOUSEMOVE) {
        constexpr Qt::MouseButton kButtons[] = {Qt::LeftButton, Qt::RightButton, Qt::MiddleButton};
        constexpr QEvent::Type kTypes[] = {QEvent::MouseButtonPress, QEvent::MouseButtonRelease,
                                           QEvent::MouseButtonDblClick};
        button = kButtons[(message - WM_LBUTTONDOWN) / 3];
        type = kTypes[(message - WM_LBUTTONDOWN) % 3];
    }
    const QPointF at(GET_X_LPARAM(lParam), GET_Y_LPARAM(lParam));
    QMouseEvent event(type, at, area()->mapToGlobal(at), button, held, Qt::NoModifier);
    QCoreApplication::sendEvent(area(), &event);
    return event.isAccepted();
}

} // namespace platform

void SetControlColors(HWND control, COLORREF text, COLORREF background) {
    const platform::Body* body = platform::bodyOf(control);
    if (!body || !body->control)
        return;
    QWidget* widget = body->control->widget();
    QPalette palette = widget->palette();
    for (const auto role : {QPalette::WindowText, QPalette::Text, QPalette::ButtonText})
        palette.setColor(role, platform::toQColor(text));
    for (const auto role : {QPalette::Window, QPalette::Base})
        palette.setColor(role, platform::toQColor(background));
    widget->setPalette(palette);
    widget->setAutoFillBackground(true);
}
