#pragma once
// Joins Qt and the message layer: Qt's events become messages of the queue, and a waiting thread
// waits in Qt's event dispatcher. Nothing of Qt's runs a handler of the program by itself; what
// Qt reports is handled by the loop, as a message or as a notice.

#include "platform/window/body.h"

#include <QDeadlineTimer>
#include <QEvent>
#include <QSocketNotifier>
#include <QTimer>

#include <bitset>
#include <deque>
#include <unordered_map>

namespace platform {

/// An input event on its way through the queue.
struct Input {
    enum class Kind { Pointer, Key, Character, Plain };
    Kind kind = Kind::Plain;
    MSG message; ///< complete for Plain and Character
    std::shared_ptr<QEvent> event;
    QPointer<QWidget> receiver;
    /// Of the pointer, in the receiver's top-level window: not every desktop tells where that lies.
    QPoint place;
    bool isRepeat = false; ///< the key was down already
};

class Backend : public QObject, public WindowBackend {
public:
    static Backend& get();

    // --- WindowBackend ---
    void creating(Window& window) override;
    void created(Window& window) override;
    void destroying(Window& window) override;
    void changed(Window& window, int index) override;
    std::optional<LRESULT> defaultProc(Window& window, uint32_t message, WPARAM wParam,
                                       LPARAM lParam) override;
    bool nextInput(MSG* message, Remove remove) override;
    bool nextPaint(MSG* message) override;
    void translate(const MSG& message) override;
    void beforeDispatch(const MSG& message) override;
    void afterDispatch(const MSG& message) override;
    void wait(int descriptor, int milliseconds) override;

    // --- for the rest of this folder ---
    /// Once, when Qt has started.
    void attach(QObject* application);
    /// Runs it from the loop, outside of Qt's own code; at once when that is where we are.
    void notice(std::function<void()> action);
    /// While one lives, messages go on even where Qt runs a loop of its own, as it does for drags
    /// and for some questions inside its dialogs.
    class Pump {
    public:
        Pump();

    private:
        QTimer timer_;
        uint64_t turns_ = 0;
    };
    /// Puts a message behind the input that waits.
    void queueInput(const MSG& message);
    /// A menu or a drag takes the keyboard, and with it the release of what is held.
    void letGoOfKeys();
    /// Makes the loop go round once more, so that a condition is looked at again.
    void wakeLoop();
    /// Deletes the object as soon as no code of Qt's that may use it is at work.
    void retire(QObject* object);
    /// Held while Qt's code is at work.
    struct Scope {
        Scope() { ++get().scope_; }
        ~Scope() {
            if (--get().scope_ == 0)
                get().deleteRetired();
        }
    };
    /// Held around Qt's own event processing: what it reports waits for our loop.
    struct QtLoop : Scope {
        QtLoop() { ++get().inQt_; }
        ~QtLoop() { --get().inQt_; }
    };

    /// The window that a widget belongs to, 0 for those of Qt's own windows.
    HWND windowOf(const QWidget* widget) const;
    void bind(QWidget* widget, HWND window) { widgets_[widget] = window; }
    void unbind(const QWidget* widget) { widgets_.erase(widget); }

    /// The event behind the message that is being handled, when it came from the user.
    const Input* inputOf(HWND window, uint32_t message) const;

    void markDirty(HWND window);
    bool isKeyDown(int virtualKey) const { return keys_[size_t(virtualKey) & 0xFF]; }

    HWND focus = 0, active = 0, capture = 0;
    bool isApplicationActive = false, wasApplicationActive = false;
    bool wasDoubleClick = false;

    /// The focus as the program sees it changes here; Qt follows.
    void moveFocus(HWND window);
    void moveActivation(HWND window);
    /// Asks the desktop to agree.
    void requestActivation(HWND window);

    bool eventFilter(QObject* object, QEvent* event) override;

private:
    Backend();

    bool filterInput(QWidget* widget, HWND window, QEvent* event);
    bool filterPaint(QWidget* widget, HWND window, QEvent* event);
    bool filterDrop(QWidget* widget, HWND window, QEvent* event);
    void queueInputMethod(HWND window, QEvent* event, QWidget* receiver);
    void finishComposing();
    void push(Input input);
    bool resolve(Input& input, MSG* message) const;
    bool resolvePointer(Input& input, MSG* message) const;
    bool resolveKey(Input& input, MSG* message) const;
    void remember(const Input& input);
    void runNotices();
    void deleteRetired();
    void followQtActivation();

    std::deque<Input> inputs_;
    std::deque<Input> taken_;        ///< the last ones, for translation and dispatch
    std::vector<Input> dispatching_; ///< innermost last
    uint64_t lastInput_ = 0;
    std::vector<HWND> dirty_;
    std::vector<std::function<void()>> notices_;
    std::unordered_map<const QObject*, HWND> widgets_;
    std::bitset<256> keys_;              ///< virtual keys, as of the message that was taken last
    std::bitset<512> heldKeys_;          ///< keys of the keyboard, as of the event that came last
    QString composing_;                  ///< what the input method has not finished yet
    const QEvent* desktopKey_ = nullptr; ///< on its way from a window to its widget
    HWND dropTaker_ = 0;                 ///< of the drag that is over us
    QPointer<QObject> qtFocusWindow_;
    HWND awaited_ = 0; ///< window whose activation the desktop has still to confirm
    QDeadlineTimer awaitedUntil_;
    std::unique_ptr<QSocketNotifier> notifier_;
    std::unique_ptr<QTimer> timer_;
    bool isReadable_ = false;
    bool isWoken_ = false;
    uint64_t turns_ = 0; ///< of the loop in `wait`
    int scope_ = 0;      ///< depth of Qt's code on the stack
    std::vector<QPointer<QObject>> retired_;
    int inQt_ = 0; ///< depth of Qt's event processing
};

void forgetTrayIcons(HWND window);

} // namespace platform
