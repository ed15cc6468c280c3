#pragma once

#include <QObject>

class QGuiApplication;

namespace platform {

/// Passes on to the windows that the session ends or the machine sleeps.
void watchSession(QGuiApplication& application);

/// Asks every window; false when one refuses.
bool endSession();

class SleepWatch : public QObject {
    Q_OBJECT
public:
    using QObject::QObject;
public slots:
    void prepareForSleep(bool isBeginning);
};

} // namespace platform
