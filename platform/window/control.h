#pragma once
// What all standard controls share: a real control of Qt behind a window handle. The control's
// messages come in through `handle`; what the user does is given to Qt's control when the loop
// dispatches it; what Qt's control reports goes to the parent as a notification.

#include "platform/window/backend.h"
#include "platform/window/controls.h"
#include "platform/window/dialogs.h"

#include <QEvent>
#include <QFrame>
#include <QObject>

namespace platform {

class Control : public QObject {
public:
    explicit Control(const Window& window) : handle_(window.handle) {}

    /// Called once. The widget belongs to the window's body.
    virtual QWidget* makeWidget(QWidget* parent, const CREATESTRUCT& create) = 0;
    virtual void styleChanged() {}
    /// The widget that shows the contents; lists and texts have a frame and bars around it.
    virtual QWidget* area() const { return widget(); }

    /// The size that the control takes when it is given this one.
    virtual QSize fit(QSize size) const { return size; }

    /// Lets the window procedure paint, from within Qt's paint event.
    void paint(QEvent* event);
    bool isPainting(const QEvent* event) const { return event == painting_; }

    QWidget* widget() const;

    /// Empty for what the window layer shall do.
    virtual std::optional<LRESULT> handle(uint32_t message, WPARAM wParam, LPARAM lParam);

protected:
    virtual bool takesFocus() const { return true; }
    /// The texts that WM_GETTEXT and WM_SETTEXT mean.
    virtual QString text() const;
    virtual void setText(const QString& text);
    virtual void focusChanged(bool hasFocus) {}
    /// What WM_GETDLGCODE answers, asked with the key that is down.
    virtual intptr_t dialogCode(int key) const { return 0; }

    uint32_t style() const;
    static void setFrame(QFrame& frame, const CREATESTRUCT& create);
    /// WM_COMMAND with this code.
    void command(int code);
    /// WM_NOTIFY; fills in the header.
    LRESULT notify(NMHDR& header, int32_t code);
    /// Gives Qt's control the event behind the message, or one like it. False when it was ignored.
    bool replay(uint32_t message, WPARAM wParam, LPARAM lParam);
    /// Whether a click meant the contents, not a scroll bar or a header.
    bool isOnArea(uint32_t message) const;
    /// Asks the parent to draw an item; `context` draws in client coordinates of `area`.
    void drawItem(DRAWITEMSTRUCT& item, QPainter& painter, const QRect& rect);

    const HWND handle_;

private:
    bool replayKey(uint32_t message, WPARAM wParam, LPARAM lParam);
    bool replayPointer(uint32_t message, WPARAM wParam, LPARAM lParam);

    QEvent* painting_ = nullptr;
    HFONT font_ = nullptr;
};

LRESULT passToControl(HWND window, uint32_t message, WPARAM wParam, LPARAM lParam);
void installControl(HWND window, std::unique_ptr<Control> control, const CREATESTRUCT& create);

/// The window procedure of a standard control. A class that stands on it hands on what it gets.
template <class T>
LRESULT controlProc(HWND window, uint32_t message, WPARAM wParam, LPARAM lParam) {
    if (message == WM_NCCREATE) {
        const LRESULT answer = DefWindowProc(window, message, wParam, lParam);
        if (const Window* found = findWindow(window); answer && found)
            installControl(window, std::make_unique<T>(*found),
                           *reinterpret_cast<const CREATESTRUCT*>(lParam));
        return answer;
    }
    return passToControl(window, message, wParam, lParam);
}

template <class T>
bool registerControl(const char16_t* name) {
    return RegisterClass({.name = name, .proc = controlProc<T>, .style = CS_DBLCLKS});
}

/// A caption without the marks of its access key.
QString withoutMarks(const QString& text);
/// SB_ for an action of a slider or scroll bar.
int scrollCodeOf(int action);
/// Sends WM_PASTE; `clipboardText` gives this text meanwhile.
void pasteInto(HWND window, const QString& text);
/// Answers WM_GETTEXT.
LRESULT copyText(const QString& text, WPARAM size, LPARAM out);

} // namespace platform
