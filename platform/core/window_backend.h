#pragma once
// How the display layer joins the message layer. The core keeps the table of windows and the
// queues; the backend gives windows a body, brings input and paint messages, and lets a waiting
// thread wait in its own event loop.

#include "platform/core/messages.h"

#include <map>
#include <memory>
#include <string>
#include <vector>

namespace platform {

/// The visible side of a window; made and owned through `Window::body`.
class WindowBody {
public:
    virtual ~WindowBody() = default;
};

/// One window, as its own thread sees it.
struct Window {
    HWND handle = 0;
    HWND parent = 0; ///< of a child; 0 for top-level windows
    HWND owner = 0;  ///< of a top-level window
    WNDPROC proc = nullptr;
    const WNDCLASS* windowClass = nullptr;
    HINSTANCE instance = nullptr;
    intptr_t id = 0;
    intptr_t userData = 0;
    std::map<int, intptr_t> extra; ///< words of its class, by index from 0
    uint32_t style = 0, exStyle = 0;
    RECT rect; ///< in the parent's client area, or on the screen
    std::u16string text;
    bool messageOnly = false;
    bool destroying = false;
    std::unique_ptr<WindowBody> body;
};

/// Null for windows of other threads. Valid until the window is destroyed.
Window* findWindow(HWND window);
/// This thread's windows, in the order of their making.
std::vector<HWND> threadWindows();

class WindowBackend {
public:
    virtual ~WindowBackend() = default;

    /// Before WM_NCCREATE. A body may as well be made later, when the window is first shown.
    virtual void creating(Window& window) = 0;
    /// After WM_CREATE, WM_SIZE and WM_MOVE: show it when its style says so.
    virtual void created(Window& window) = 0;
    /// Before WM_DESTROY: hide it, give up capture and focus.
    virtual void destroying(Window& window) = 0;
    /// A style, the parent or the id was set through SetWindowLongPtr.
    virtual void changed(Window& window, int index) = 0;

    /// Default handling of a message; empty when the core's own rule shall hold.
    virtual std::optional<LRESULT> defaultProc(Window& window, uint32_t message, WPARAM wParam,
                                               LPARAM lParam) = 0;

    /// The next input message, then the next paint message. With Remove::No it stays.
    virtual bool nextInput(MSG* message, Remove remove) = 0;
    virtual bool nextPaint(MSG* message) = 0;
    virtual void translate(const MSG& message) = 0;
    /// Around the call of the window procedure for a message that came from the queue.
    virtual void beforeDispatch(const MSG& message) = 0;
    virtual void afterDispatch(const MSG& message) = 0;

    /// Waits until `descriptor` is readable, input has come, or the time is over (-1: no limit).
    virtual void wait(int descriptor, int milliseconds) = 0;
};

/// For the calling thread, which becomes the user-interface thread; null takes it off again.
void setWindowBackend(WindowBackend* backend);
WindowBackend* windowBackend();

} // namespace platform
