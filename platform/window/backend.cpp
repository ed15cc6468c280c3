#include "platform/window/backend.h"

#include "platform/core/clock.h"
#include "platform/core/thread_queue.h"
#include "platform/window/application.h"
#include "platform/window/control.h"
#include "platform/window/host_widget.h"
#include "platform/window/lost_display.h"

#include <QAbstractEventDispatcher>
#include <QApplication>
#include <QDeadlineTimer>

#include <algorithm>
#include <poll.h>

namespace platform {
namespace {

// The thread that loads this library is the user-interface thread.
const bool isRegistered = [] {
    setWindowBackend(&Backend::get());
    return true;
}();

} // namespace

Backend& Backend::get() {
    static auto* everlasting = new Backend; // windows may end after static objects
    return *everlasting;
}

Backend::Backend() = default;

Body::Body(const Window& window) : handle(window.handle) {}

Body::~Body() {
    Backend& backend = Backend::get();
    if (control)
        backend.retire(control.release());
    if (widget) {
        // A message or a menu that is open over this window lives on somebody's stack: it closes,
        // and may not be deleted as a child.
        for (QWidget* open : widget->findChildren<QWidget*>(Qt::FindDirectChildrenOnly)) {
            const bool isOurs = backend.windowOf(open) != 0;
            if (isOurs || !open->isVisible() ||
                !(open->inherits("QDialog") || open->inherits("QMenu")))
                continue;
            open->close();
            open->setParent(nullptr);
        }
        backend.unbind(widget);
        widget->hide();
        backend.retire(widget);
    }
}

Body* bodyOf(const Window* window) {
    return window ? static_cast<Body*>(window->body.get()) : nullptr;
}

// --- life of windows ---

void Backend::creating(Window& window) {
    window.body = std::make_unique<Body>(window);
    if (Body* parent = bodyOf(window.parent))
        parent->children.push_back(window.handle);
}

void Backend::created(Window& window) {
    if (!(window.style & WS_VISIBLE))
        return;
    window.style &= ~WS_VISIBLE;
    const bool isMaximized = window.style & WS_MAXIMIZE, isMinimized = window.style & WS_MINIMIZE;
    ShowWindow(window.handle, window.parent                       ? SW_SHOW
                              : isMaximized                       ? SW_SHOWMAXIMIZED
                              : isMinimized                       ? SW_SHOWMINIMIZED
                              : window.exStyle & WS_EX_NOACTIVATE ? SW_SHOWNA
                                                                  : SW_SHOW);
}

void Backend::destroying(Window& window) {
    const HWND handle = window.handle;
    forgetTrayIcons(handle);
    if (capture == handle)
        ReleaseCapture();
    if (focus == handle) {
        // The next window that stays takes it, so that keys still arrive somewhere.
        const Window* heir = findWindow(window.parent);
        moveFocus(heir && !heir->destroying ? heir->handle : 0);
    }
    if (active == handle) {
        active = 0;
        const Window* owner = findWindow(window.owner);
        if (owner && !owner->destroying && owner->style & WS_VISIBLE)
            SetActiveWindow(owner->handle);
    }
    Body* body = bodyOf(&window);
    if (!body)
        return;
    if (body->widget)
        body->widget->hide();
    if (Body* parent = bodyOf(window.parent))
        std::erase(parent->children, handle);
}

void Backend::changed(Window& window, int index) {
    Body* body = bodyOf(&window);
    if (!body || !body->widget)
        return;
    if (body->control)
        body->control->styleChanged();
    else if (index == GWL_STYLE || index == GWL_EXSTYLE)
        body->widget->update();
}

void Backend::retire(QObject* object) {
    retired_.push_back(object);
    if (scope_ == 0)
        deleteRetired();
}

void Backend::deleteRetired() {
    // A widget takes its children with it, hence the guarded pointers.
    while (!retired_.empty()) {
        const QPointer<QObject> object = std::move(retired_.back());
        retired_.pop_back();
        delete object;
    }
}

// --- waiting ---

void Backend::attach(QObject* application) {
    application->installEventFilter(this);
    timer_ = std::make_unique<QTimer>();
    timer_->setSingleShot(true);
    timer_->setTimerType(Qt::PreciseTimer);
}

void Backend::wait(int descriptor, int milliseconds) {
    if (!applicationRuns() || isDisplayLost()) {
        pollfd one = {descriptor, POLLIN, 0};
        poll(&one, 1, milliseconds);
        return;
    }
    if (!notifier_) {
        notifier_ = std::make_unique<QSocketNotifier>(descriptor, QSocketNotifier::Read);
        connect(notifier_.get(), &QSocketNotifier::activated, this, [this] {
            isReadable_ = true;
            notifier_->setEnabled(false);
        });
    }
    const QDeadlineTimer end = milliseconds < 0 ? QDeadlineTimer(QDeadlineTimer::Forever)
                                                : QDeadlineTimer(milliseconds, Qt::PreciseTimer);
    isReadable_ = false;
    const auto isDone = [&] {
        return isReadable_ || isWoken_ || !inputs_.empty() || !dirty_.empty() || end.hasExpired() ||
               !ThreadQueue::current()->isWaiting();
    };
    auto* dispatcher = QAbstractEventDispatcher::instance();
    do {
        ++turns_;
        // Set anew each time: a notice may have waited as well.
        notifier_->setEnabled(true);
        if (milliseconds > 0)
            timer_->start(int(end.remainingTime()));
        const bool isIdle = milliseconds != 0 && !isWoken_ && notices_.empty();
        {
            const QtLoop loop;
            dispatcher->processEvents(isIdle ? QEventLoop::WaitForMoreEvents
                                             : QEventLoop::AllEvents);
        }
        if (scope_ == 0)
            QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
        followQtActivation();
        runNotices();
    } while (!isDone());
    timer_->stop();
    notifier_->setEnabled(false);
    isWoken_ = false;
}

void Backend::notice(std::function<void()> action) {
    if (inQt_ == 0)
        action();
    else
        notices_.push_back(std::move(action));
}

void Backend::runNotices() {
    while (!notices_.empty()) {
        // One at a time: a notice may open a dialog, whose loop hears the rest.
        const std::function<void()> next = std::move(notices_.front());
        notices_.erase(notices_.begin());
        const int inQt = std::exchange(inQt_, 0);
        next();
        inQt_ = inQt;
    }
}

Backend::Pump::Pump() {
    QObject::connect(&timer_, &QTimer::timeout, [this] {
        Backend& backend = get();
        // As long as our own loop turns, there is nothing to do.
        if (std::exchange(turns_, backend.turns_) != backend.turns_)
            return;
        const int inQt = std::exchange(backend.inQt_, 0);
        backend.runNotices();
        pumpWaiting();
        backend.inQt_ = inQt;
        turns_ = backend.turns_;
    });
    timer_.start(10);
}

void Backend::wakeLoop() {
    isWoken_ = true;
    if (applicationRuns())
        QAbstractEventDispatcher::instance()->wakeUp();
}

// --- painting order ---

void Backend::markDirty(HWND window) {
    if (std::find(dirty_.begin(), dirty_.end(), window) == dirty_.end())
        dirty_.push_back(window);
}

bool Backend::nextPaint(MSG* message) {
    while (!dirty_.empty()) {
        const HWND window = dirty_.front();
        const Body* body = bodyOf(window);
        if (body && !body->invalid.isEmpty() && IsWindowVisible(window)) {
            // A handler that validates nothing is asked again, but not before the others.
            std::rotate(dirty_.begin(), dirty_.begin() + 1, dirty_.end());
            *message = {.hwnd = window, .message = WM_PAINT, .time = GetTickCount()};
            return true;
        }
        dirty_.erase(dirty_.begin());
    }
    return false;
}

} // namespace platform
