// From Qt's input events to messages. An event is kept when it arrives; which window hears it is
// decided when the loop takes it, because the focus and the capture may have moved by then.
#include "platform/core/clock.h"
#include "platform/window/backend.h"
#include "platform/window/control.h"
#include "platform/window/controls.h"
#include "platform/window/double_click.h"
#include "platform/window/keys.h"

#include <QApplication>
#include <QHelpEvent>
#include <QInputMethodEvent>
#include <QMouseEvent>
#include <QTextDocument>
#include <QToolTip>
#include <QWheelEvent>
#include <QtMath>

#include <algorithm>

namespace platform {
namespace {

/// Enough for what a handler looks at again before it dispatches.
constexpr size_t kTakenInputs = 32;

bool isEnabled(HWND window) {
    const Window* found = findWindow(window);
    return found && !(found->style & WS_DISABLED);
}

/// The window itself, or the next one above it that takes part: a click on a disabled child
/// belongs to its parent. 0 when the top-level window is disabled.
HWND enabledFrom(HWND window) {
    HWND answer = window;
    for (const Window* w = findWindow(window); w; w = findWindow(w->parent))
        if (w->style & WS_DISABLED)
            answer = w->parent;
    return answer;
}

uint32_t heldButtons(Qt::MouseButtons buttons, Qt::KeyboardModifiers modifiers) {
    uint32_t held = 0;
    if (buttons & Qt::LeftButton)
        held |= MK_LBUTTON;
    if (buttons & Qt::RightButton)
        held |= MK_RBUTTON;
    if (buttons & Qt::MiddleButton)
        held |= MK_MBUTTON;
    if (modifiers & Qt::ShiftModifier)
        held |= MK_SHIFT;
    if (modifiers & Qt::ControlModifier)
        held |= MK_CONTROL;
    return held;
}

uint32_t pointerMessage(const QMouseEvent& event, HWND target) {
    if (event.type() == QEvent::MouseMove)
        return WM_MOUSEMOVE;
    uint32_t down;
    switch (event.button()) {
    case Qt::LeftButton:
        down = WM_LBUTTONDOWN;
        break;
    case Qt::RightButton:
        down = WM_RBUTTONDOWN;
        break;
    case Qt::MiddleButton:
        down = WM_MBUTTONDOWN;
        break;
    default:
        return WM_NULL;
    }
    if (event.type() == QEvent::MouseButtonRelease)
        return down + 1;
    const Window* window = findWindow(target);
    const bool hearsDouble =
        window && (window->windowClass->style & CS_DBLCLKS || bodyOf(window)->control);
    return event.type() == QEvent::MouseButtonDblClick && hearsDouble ? down + 2 : down;
}

/// The key itself, whatever Shift makes of it meanwhile. Made-up events know no more than the
/// letter.
size_t keyNumber(const QKeyEvent& event) {
    return event.nativeScanCode() ? event.nativeScanCode() & 0xFF
                                  : size_t(0x100 + virtualKeyOf(event));
}

/// The window that shows at the pointer; 0 outside the receiver's top-level window.
HWND windowUnder(const Input& input) {
    QWidget* top = input.receiver ? input.receiver->window() : nullptr;
    if (!top || !top->rect().contains(input.place))
        return 0;
    QWidget* child = top->childAt(input.place);
    return Backend::get().windowOf(child ? child : top);
}

POINT clientPlace(const Input& input, HWND target) {
    const QWidget* content = contentOf(target);
    if (content && input.receiver && input.receiver->window() == content->window())
        return fromQt(content->mapFrom(content->window(), input.place));
    POINT client = input.message.pt;
    ScreenToClient(target, &client);
    return client;
}

/// Qt shows as HTML whatever looks like it.
QString literally(const QString& text) {
    return Qt::mightBeRichText(text) ? Qt::convertFromPlainText(text, Qt::WhiteSpaceNormal) : text;
}

LPARAM keyDetails(const QKeyEvent& event, bool isRepeat) {
    const bool isUp = event.type() == QEvent::KeyRelease;
    uint32_t details = 1 | (event.nativeScanCode() & 0xFF) << 16;
    if (event.modifiers() & Qt::AltModifier)
        details |= 1u << 29;
    if (isRepeat || isUp)
        details |= 1u << 30;
    if (isUp)
        details |= 1u << 31;
    return LPARAM(details);
}

} // namespace

HWND Backend::windowOf(const QWidget* widget) const {
    for (; widget; widget = widget->parentWidget()) {
        if (const auto found = widgets_.find(widget); found != widgets_.end())
            return found->second;
        if (widget->isWindow())
            return 0; // a list that drops down, a menu: Qt's own business
    }
    return 0;
}

// --- keeping events ---

bool Backend::eventFilter(QObject* object, QEvent* event) {
    // While a screen reader listens, Qt lets it hear each key first and then posts a copy to the
    // desktop's window, which hands it to the widget.
    if (object->isWindowType() &&
        (event->type() == QEvent::KeyPress || event->type() == QEvent::KeyRelease))
        desktopKey_ = event;
    if (!object->isWidgetType())
        return false;
    auto* widget = static_cast<QWidget*>(object);
    switch (event->type()) {
    case QEvent::Show:
        if (widget->windowType() == Qt::Popup)
            letGoOfKeys();
        return false;
    case QEvent::Paint:
        if (const HWND window = windowOf(widget))
            return filterPaint(widget, window, event);
        return false;
    case QEvent::DragEnter:
    case QEvent::DragMove:
    case QEvent::DragLeave:
    case QEvent::Drop:
        if (const HWND window = windowOf(widget))
            return filterDrop(widget, window, event);
        return false;
    case QEvent::MouseButtonPress:
    case QEvent::MouseButtonRelease:
    case QEvent::MouseButtonDblClick:
    case QEvent::MouseMove:
    case QEvent::Wheel:
    case QEvent::KeyPress:
    case QEvent::KeyRelease:
    case QEvent::ShortcutOverride:
    case QEvent::ContextMenu:
    case QEvent::InputMethod:
    case QEvent::Leave:
    case QEvent::ToolTip:
        break;
    default:
        return false;
    }
    // What a control is given back by the loop is not spontaneous, and passes. Some events never
    // are.
    const bool isAlwaysMeant = event->type() == QEvent::ToolTip || event->type() == QEvent::Leave ||
                               event->type() == QEvent::InputMethod ||
                               event->type() == QEvent::ShortcutOverride;
    const bool isDesktopKey = event == desktopKey_ && std::exchange(desktopKey_, nullptr);
    if (!event->spontaneous() && !isAlwaysMeant && !isDesktopKey)
        return false;
    const HWND window = windowOf(widget);
    return window && filterInput(widget, window, event);
}

bool Backend::filterInput(QWidget* widget, HWND window, QEvent* event) {
    Body* body = bodyOf(window);
    switch (event->type()) {
    case QEvent::Leave:
        if (body && body->wantsLeave && widget == body->widget) {
            body->wantsLeave = false;
            queueInput({.hwnd = window, .message = WM_MOUSELEAVE});
        }
        return false;
    case QEvent::ToolTip: {
        const auto* help = static_cast<QHelpEvent*>(event);
        if (!body || (body->toolTip.isEmpty() && !body->toolTipSource))
            return false;
        const QPoint at = contentOf(window)->mapFromGlobal(help->globalPos());
        QToolTip::showText(help->globalPos(), literally(body->toolTipAt(at)), widget);
        return true;
    }
    case QEvent::ShortcutOverride:
    case QEvent::ContextMenu:
        // Keys reach the accelerator tables first, and WM_CONTEXTMENU comes from the button.
        event->accept();
        return true;
    case QEvent::InputMethod:
        queueInputMethod(window, event, widget);
        return !static_cast<QInputMethodEvent*>(event)->commitString().isEmpty();
    case QEvent::KeyPress:
    case QEvent::KeyRelease: {
        const auto* key = static_cast<QKeyEvent*>(event);
        const bool isDown = key->type() == QEvent::KeyPress;
        // Under Wayland Qt itself repeats a held key, as release and press.
        if (isDown || !key->isAutoRepeat()) {
            push({.kind = Input::Kind::Key,
                  .message = {.hwnd = GetTopLevelWindow(window)},
                  .event = std::shared_ptr<QEvent>(event->clone()),
                  .receiver = widget,
                  .isRepeat = heldKeys_[keyNumber(*key)]});
            heldKeys_[keyNumber(*key)] = isDown;
        }
        event->accept();
        return true;
    }
    case QEvent::MouseButtonPress:
        finishComposing();
        break;
    default:
        break;
    }

    Input input = {.kind = Input::Kind::Pointer,
                   .message = {.hwnd = window},
                   .event = std::shared_ptr<QEvent>(event->clone()),
                   .receiver = widget};
    const auto* pointer = static_cast<QSinglePointEvent*>(event);
    input.message.pt = fromQt(pointer->globalPosition().toPoint());
    const QPointF place = widget->mapTo(widget->window(), pointer->position());
    input.place = {qFloor(place.x()), qFloor(place.y())};
    if (event->type() == QEvent::MouseMove && !inputs_.empty()) {
        // Only the last of several moves counts.
        Input& last = inputs_.back();
        if (last.event && last.event->type() == QEvent::MouseMove && last.receiver == widget &&
            static_cast<QMouseEvent*>(last.event.get())->buttons() == pointer->buttons())
            inputs_.pop_back();
    }
    push(std::move(input));
    event->accept();
    return true;
}

/// The text being composed goes to the control at once, for the input method asks it back; what is
/// finished is typed, character by character, so that the rules of the text box hold for it too.
void Backend::queueInputMethod(HWND window, QEvent* event, QWidget* receiver) {
    const auto* composed = static_cast<QInputMethodEvent*>(event);
    const QString text = composed->commitString();
    composing_ = composed->preeditString();
    if (text.isEmpty())
        return;
    QInputMethodEvent rest(composed->preeditString(), composed->attributes());
    QCoreApplication::sendEvent(receiver, &rest);
    for (const QChar unit : text)
        push({.kind = Input::Kind::Character,
              .message = {.hwnd = window, .message = WM_IME_CHAR, .wParam = unit.unicode()}});
}

/// Before a click, which may be one on "OK".
void Backend::finishComposing() {
    if (composing_.isEmpty())
        return;
    QGuiApplication::inputMethod()->commit();
    QWidget* field = QApplication::focusWidget();
    const QString rest = std::exchange(composing_, {});
    if (rest.isEmpty() || !field)
        return;
    // Not every input method does as it is asked.
    const uint64_t before = lastInput_;
    QGuiApplication::inputMethod()->reset();
    QInputMethodEvent finished;
    finished.setCommitString(rest);
    if (lastInput_ == before)
        QCoreApplication::sendEvent(field, &finished);
}

void Backend::letGoOfKeys() {
    heldKeys_.reset();
    keys_.reset();
    queueInput({.hwnd = active, .message = WM_CANCELMODE});
}

void Backend::queueInput(const MSG& message) {
    push({.message = message});
}

void Backend::push(Input input) {
    input.message.input = ++lastInput_;
    input.message.time = GetTickCount();
    inputs_.push_back(std::move(input));
}

bool Backend::filterPaint(QWidget* widget, HWND window, QEvent* event) {
    const Body* body = bodyOf(window);
    if (!body || !body->control || widget != body->control->area() ||
        body->control->isPainting(event))
        return false;
    body->control->paint(event);
    return true;
}

// --- giving them out ---

bool Backend::nextInput(MSG* message, Remove remove) {
    while (!inputs_.empty()) {
        if (!resolve(inputs_.front(), message)) {
            inputs_.pop_front();
            continue;
        }
        if (remove == Remove::Yes) {
            taken_.push_back(std::move(inputs_.front()));
            inputs_.pop_front();
            taken_.back().message = *message;
            remember(taken_.back());
            if (taken_.size() > kTakenInputs)
                taken_.pop_front();
        }
        return true;
    }
    return false;
}

bool Backend::resolve(Input& input, MSG* message) const {
    switch (input.kind) {
    case Input::Kind::Pointer:
        return resolvePointer(input, message);
    case Input::Kind::Key:
        return resolveKey(input, message);
    default:
        *message = input.message;
        if (message->message == WM_CLOSE && !isEnabled(message->hwnd)) {
            showDialogOf(message->hwnd);
            return false;
        }
        return IsWindow(message->hwnd);
    }
}

bool Backend::resolvePointer(Input& input, MSG* message) const {
    const bool isWheel = input.event->type() == QEvent::Wheel;
    const auto& pointer = static_cast<const QSinglePointEvent&>(*input.event);
    const POINT at = input.message.pt;
    HWND target = capture;
    if (!IsWindow(target)) {
        target = input.message.hwnd;
        // While a button is held, Qt keeps reporting to the widget where it went down. A control
        // relies on that; a window of the program hears what is above it, unless it captures.
        const Body* body = bodyOf(target);
        if (!body)
            return false;
        if (!isWheel && !body->control && pointer.type() != QEvent::MouseButtonPress) {
            target = windowUnder(input);
            if (!target)
                return false;
        }
    }
    const HWND wanted = target;
    target = enabledFrom(target);
    if (!target) {
        // Behind a dialog: the click shows where to go on.
        if (pointer.type() == QEvent::MouseButtonPress)
            showDialogOf(GetTopLevelWindow(wanted));
        return false;
    }
    *message = input.message;
    message->hwnd = target;
    if (isWheel) {
        const auto& wheel = static_cast<const QWheelEvent&>(*input.event);
        message->message = WM_MOUSEWHEEL;
        message->wParam = WPARAM(uint32_t(wheel.angleDelta().y()) << 16 |
                                 heldButtons(wheel.buttons(), wheel.modifiers()));
        message->lParam = MAKELPARAM(at.x, at.y);
        return wheel.angleDelta().y() != 0 || bodyOf(target)->control;
    }
    const auto& mouse = static_cast<const QMouseEvent&>(*input.event);
    message->message = pointerMessage(mouse, target);
    message->wParam = heldButtons(mouse.buttons(), mouse.modifiers());
    const POINT client = clientPlace(input, target);
    message->lParam = MAKELPARAM(client.x, client.y);
    return message->message != WM_NULL;
}

bool Backend::resolveKey(Input& input, MSG* message) const {
    const auto& key = static_cast<const QKeyEvent&>(*input.event);
    // The desktop decides which window gets keys, the program which of its children.
    const HWND top = input.message.hwnd;
    if (!IsWindow(top))
        return false;
    HWND target = IsWindow(focus) && GetTopLevelWindow(focus) == top ? focus : top;
    target = enabledFrom(target);
    if (!target)
        return false;
    *message = input.message;
    message->hwnd = target;
    const bool isSystem =
        key.modifiers() & Qt::AltModifier && !(key.modifiers() & Qt::ControlModifier);
    const bool isUp = key.type() == QEvent::KeyRelease;
    message->message =
        isUp ? (isSystem ? WM_SYSKEYUP : WM_KEYUP) : (isSystem ? WM_SYSKEYDOWN : WM_KEYDOWN);
    message->wParam = WPARAM(virtualKeyOf(key));
    message->lParam = keyDetails(key, input.isRepeat);
    return true;
}

/// What GetKeyState tells belongs to the message that was taken last.
void Backend::remember(const Input& input) {
    if (input.message.message == WM_LBUTTONDOWN || input.message.message == WM_LBUTTONDBLCLK)
        wasDoubleClick = input.event && input.event->type() == QEvent::MouseButtonDblClick;
    if (!input.event)
        return;
    const auto& event = static_cast<const QInputEvent&>(*input.event);
    if (input.kind == Input::Kind::Key)
        keys_[input.message.wParam & 0xFF] = event.type() == QEvent::KeyPress;
    const Qt::KeyboardModifiers held = event.modifiers();
    const auto follow = [&](int key, Qt::KeyboardModifier modifier) {
        if (input.kind != Input::Kind::Key || int(input.message.wParam) != key)
            keys_[size_t(key)] = held.testFlag(modifier);
    };
    follow(VK_SHIFT, Qt::ShiftModifier);
    follow(VK_CONTROL, Qt::ControlModifier);
    follow(VK_MENU, Qt::AltModifier);
    if (input.kind == Input::Kind::Pointer) {
        const Qt::MouseButtons buttons = static_cast<const QSinglePointEvent&>(event).buttons();
        keys_[VK_LBUTTON] = buttons.testFlag(Qt::LeftButton);
        keys_[VK_RBUTTON] = buttons.testFlag(Qt::RightButton);
        keys_[VK_MBUTTON] = buttons.testFlag(Qt::MiddleButton);
    }
}

void Backend::translate(const MSG& message) {
    if (message.message != WM_KEYDOWN || !message.input)
        return;
    const auto input = std::find_if(taken_.begin(), taken_.end(), [&](const Input& each) {
        return each.message.input == message.input && each.kind == Input::Kind::Key;
    });
    if (input == taken_.end())
        return;
    const auto& key = static_cast<const QKeyEvent&>(*input->event);
    QString text = key.text();
    // Ctrl makes control characters of letters, and nothing of the rest.
    const auto modifiers = key.modifiers() & (Qt::ControlModifier | Qt::AltModifier);
    if (modifiers == Qt::ControlModifier && !text.isEmpty() && text[0] >= u' ')
        text = message.wParam >= 'A' && message.wParam <= 'Z'
                   ? QString(QChar(char16_t(message.wParam & 0x1F)))
                   : QString();
    const auto event = input->event;
    const QPointer<QWidget> receiver = input->receiver;
    for (qsizetype i = text.size(); i-- > 0;) {
        Input character = {.kind = Input::Kind::Character,
                           .message = message,
                           .event = event,
                           .receiver = receiver};
        character.message.message = WM_CHAR;
        character.message.wParam = text[i].unicode();
        character.message.input = ++lastInput_;
        inputs_.push_front(std::move(character));
    }
}

void Backend::beforeDispatch(const MSG& message) {
    const auto input = std::find_if(taken_.begin(), taken_.end(), [&](const Input& each) {
        return each.message.input == message.input;
    });
    dispatching_.push_back(input == taken_.end() ? Input{} : *input);
    dispatching_.back().message = message;
}

void Backend::afterDispatch(const MSG&) {
    dispatching_.pop_back();
}

const Input* Backend::inputOf(HWND window, uint32_t message) const {
    if (dispatching_.empty())
        return nullptr;
    const Input& input = dispatching_.back();
    return input.event && input.message.hwnd == window && input.message.message == message
               ? &input
               : nullptr;
}

} // namespace platform

int16_t GetKeyState(int virtualKey) {
    return platform::Backend::get().isKeyDown(virtualKey) ? int16_t(-32768) : int16_t(0);
}

bool WasDoubleClick() {
    return platform::Backend::get().wasDoubleClick;
}
