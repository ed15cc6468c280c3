#include "platform/window/application.h"

#include "platform/core/display.h"
#include "platform/window/accessible_widget.h"
#include "platform/window/backend.h"
#include "platform/window/dialogs.h"
#include "platform/window/drawing/font.h"
#include "platform/window/drawing/theme.h"
#include "platform/window/keys.h"
#include "platform/window/session_watch.h"

#include <QApplication>
#include <QLibraryInfo>
#include <QThread>
#include <QToolTip>
#include <QTranslator>

#include <mutex>

namespace platform {
namespace {

/// Qt ends the program when the plug-in that it is given finds no display.
std::string plugInName() {
    const DisplayKind display = findDisplay();
    if (display != DisplayKind::None)
        return display == DisplayKind::X11 ? "xcb" : "wayland";
    const std::string asked = qgetenv("QT_QPA_PLATFORM").toStdString();
    return asked.starts_with("offscreen") ? asked : "offscreen"; // with its options
}

QLocale language = QLocale::system();

void translate() {
    QLocale::setDefault(language);             // names of months and days
    static auto* translator = new QTranslator; // as long as the application
    QCoreApplication::removeTranslator(translator);
    if (translator->load(language, QStringLiteral("qtbase"), QStringLiteral("_"),
                         QLibraryInfo::path(QLibraryInfo::TranslationsPath)))
        QCoreApplication::installTranslator(translator);
}

void start() {
    // Qt's own dispatcher: the one of GLib is slower, and nothing here needs it.
    const bool isDispatcherChosen = qEnvironmentVariableIsSet("QT_NO_GLIB");
    if (!isDispatcherChosen)
        qputenv("QT_NO_GLIB", "1");
    static int argc = 3;
    static std::string words[] = {"quillon", "-platform", plugInName()};
    static char* argv[] = {words[0].data(), words[1].data(), words[2].data(), nullptr};
    // Never deleted: windows of static objects may outlive main().
    auto* application = new QApplication(argc, argv);
    if (!isDispatcherChosen)
        qunsetenv("QT_NO_GLIB");
    application->setQuitOnLastWindowClosed(false);
    askForTrueKeyReleases();
    describeHostWidgets();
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
