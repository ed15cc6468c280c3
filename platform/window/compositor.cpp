#include "platform/window/compositor.h"

#include "platform/window/drawing/raster.h"
#include "platform/window/drawing/region.h"

#include <QDeadlineTimer>
#include <QGuiApplication>
#include <QWidget>

#include <string>
#include <vector>

// Last: its macros break Qt's headers.
#include <X11/Xlib.h>
#include <X11/extensions/shape.h>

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

void cutOutFinely(QWidget& window, const QImage& picture) {
    const auto shape = Region::fromAlpha({picture.constBits(), picture.width(), picture.height()});
    std::vector<XRectangle> parts;
    for (const QRect& each : shape.qregion())
        parts.push_back(
            {short(each.x()), short(each.y()), ushort(each.width()), ushort(each.height())});
    if (parts.empty()) // nothing is drawn yet
        return;
    Display* display = qGuiApp->nativeInterface<QNativeInterface::QX11Application>()->display();
    XShapeCombineRectangles(display, window.winId(), ShapeBounding, 0, 0, parts.data(),
                            int(parts.size()), ShapeSet, YXBanded);
    XFlush(display);
}

} // namespace platform
