// The end of the desktop's session, and the machine that goes to sleep.
#include "platform/window/session_events.h"

#include "platform/core/end_signals.h"
#include "platform/window/backend.h"
#include "platform/window/session_watch.h"

#include <QDBusConnection>
#include <QGuiApplication>
#include <QSessionManager>

namespace platform {
namespace {

std::vector<HWND> topLevelWindows() {
    std::vector<HWND> result;
    for (const HWND each : threadWindows())
        if (const Window* window = findWindow(each); !window->parent && !window->messageOnly)
            result.push_back(each);
    return result;
}

void tellEnd(bool isEnding) {
    for (const HWND each : topLevelWindows())
        SendMessage(each, WM_ENDSESSION, isEnding, 0);
}

} // namespace

bool endSession() {
    bool isAgreed = true;
    for (const HWND each : topLevelWindows())
        isAgreed = isAgreed && sendForAnswer(each, WM_QUERYENDSESSION, 0, 0).value_or(1) != 0;
    tellEnd(isAgreed);
    return isAgreed;
}

void SleepWatch::prepareForSleep(bool isBeginning) {
    Backend::get().notice([isBeginning] {
        for (const HWND each : topLevelWindows())
            SendMessage(each, WM_POWERBROADCAST,
                        isBeginning ? PBT_APMSUSPEND : PBT_APMRESUMESUSPEND, 0);
    });
}

void watchSession(QGuiApplication& application) {
    QObject::connect(
        &application, &QGuiApplication::commitDataRequest, &application,
        [](QSessionManager& manager) {
            if (!endSession())
                manager.cancel();
        },
        Qt::DirectConnection); // the desktop waits for the answer
    auto* watch = new SleepWatch(&application);
    QDBusConnection::systemBus().connect(
        QStringLiteral("org.freedesktop.login1"), QStringLiteral("/org/freedesktop/login1"),
        QStringLiteral("org.freedesktop.login1.Manager"), QStringLiteral("PrepareForSleep"), watch,
        SLOT(prepareForSleep(bool)));
}

} // namespace platform

void EndSessionOnSignals() {
    using namespace platform;
    watchEndSignals(SecondSignal::Kills, [] { tellEnd(true); });
}
