#pragma once

#include <QObject>

class QGuiApplication;

namespace platform {

/// Passes on to the windows that the session ends or the machine sleeps.
void watchSession(QGuiApplication& application);

class SleepWatch : public QObject {
    Q_OBJECT
public:
    using QObject::QObject;
public slots:
    void prepareForSleep(bool isBeginning);
};

} // namespace platform
