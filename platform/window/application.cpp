#include "platform/window/application.h"

#include <QApplication>
#include <QFontDatabase>
#include <QStyleFactory>

namespace platform {
namespace {

// Qt ends the program when its platform plug-in finds no display, and Wayland lets no program
// place its windows: so X11 first, which Wayland desktops serve as well.
void choosePlatform() {
    if (qEnvironmentVariableIsSet("QT_QPA_PLATFORM"))
        return;
    const bool x11 = !qEnvironmentVariableIsEmpty("DISPLAY");
    const bool wayland = !qEnvironmentVariableIsEmpty("WAYLAND_DISPLAY");
    qputenv("QT_QPA_PLATFORM", x11 && wayland ? "xcb;wayland"
                               : x11          ? "xcb"
                               : wayland      ? "wayland"
                                              : "offscreen");
}

} // namespace

QApplication& ensureApplication() {
    if (auto* running = qobject_cast<QApplication*>(QCoreApplication::instance()))
        return *running;
    choosePlatform();
    static int argc = 1;
    static char name[] = "quillon";
    static char* argv[] = {name, nullptr};
    // Never deleted: windows of static objects may outlive main().
    auto* application = new QApplication(argc, argv);
    application->setQuitOnLastWindowClosed(false);
    application->setStyle(QStyleFactory::create("Fusion"));
    return *application;
}

bool applicationRuns() {
    return qobject_cast<QApplication*>(QCoreApplication::instance()) != nullptr;
}

} // namespace platform
