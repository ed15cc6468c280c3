#include "platform/window/compositor.h"

#include <QDeadlineTimer>
#include <QGuiApplication>

#include <string>

// Last: its macros break Qt's headers.
#include <X11/Xlib.h>

namespace platform {

bool desktopBlendsWindows() {
    constexpr int kAskAgainMs = 2000; // the answer is waited for, and seldom changes
    static QDeadlineTimer known;
    static bool blends = true;
    const auto* x11 = qGuiApp->nativeInterface<QNativeInterface::QX11Application>();
    if (Display* display = x11 ? x11->display() : nullptr; display && known.hasExpired()) {
        const std::string name = "_NET_WM_CM_S" + std::to_string(DefaultScreen(display));
        blends = XGetSelectionOwner(display, XInternAtom(display, name.c_str(), False)) != None;
        known.setRemainingTime(kAskAgainMs);
    }
    return blends;
}

} // namespace platform
