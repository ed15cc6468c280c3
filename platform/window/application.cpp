#include "platform/window/application.h"

#include "platform/window/backend.h"
#include "platform/window/dialogs.h"
#include "platform/window/drawing/font.h"
#include "platform/window/drawing/theme.h"
#include "platform/window/session_events.h"

#include <QApplication>
#include <QLibraryInfo>
#include <QThread>
#include <QToolTip>
#include <QTranslator>

#include <mutex>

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

QLocale language = QLocale::system();

void translate() {
    static auto* translator = new QTranslator; // as long as the application
    QCoreApplication::removeTranslator(translator);
    if (translator->load(language, QStringLiteral("qtbase"), QStringLiteral("_"),
                         QLibraryInfo::path(QLibraryInfo::TranslationsPath)))
        QCoreApplication::installTranslator(translator);
}

void start() {
    choosePlatform();
    // Qt's own dispatcher: the one of GLib is slower, and nothing here needs it.
    const bool isDispatcherChosen = qEnvironmentVariableIsSet("QT_NO_GLIB");
    if (!isDispatcherChosen)
        qputenv("QT_NO_GLIB", "1");
    static int argc = 1;
    static char name[] = "quillon";
    static char* argv[] = {name, nullptr};
    // Never deleted: windows of static objects may outlive main().
    auto* application = new QApplication(argc, argv);
    if (!isDispatcherChosen)
        qunsetenv("QT_NO_GLIB");
    application->setQuitOnLastWindowClosed(false);
    applyTheme(*application);
    translate();
    if (windowBackend())
        Backend::get().attach(application);
    watchSession(*application);
}

} // namespace

QApplication& ensureApplication() {
    static std::recursive_mutex mutex; // the first font asks while Qt starts
    const std::scoped_lock lock(mutex);
    if (!QCoreApplication::instance()) {
        start();
        const QFont font = Font::get({}).qfont();
        QApplication::setFont(font);
        QToolTip::setFont(font);
    }
    return *static_cast<QApplication*>(QCoreApplication::instance());
}

bool applicationRuns() {
    const QCoreApplication* application = QCoreApplication::instance();
    return application && application->thread() == QThread::currentThread();
}

} // namespace platform

void SetDialogLanguage(const char* wanted) {
    platform::language = QLocale(QString::fromUtf8(wanted));
    if (platform::applicationRuns())
        platform::translate();
}
