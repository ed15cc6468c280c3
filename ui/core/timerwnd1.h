#pragma once

#include "ui/core/wndctrl1.h"

/// A hidden window that calls a function on a timer, on the thread that made it.
class XS_TIMERWND_timerwnd1 : public XS_WNDCTRL_wndctrl1 {
public:
    using Function = void (*)(void* context);

    XS_TIMERWND_timerwnd1();

    void Register(HINSTANCE instance, int intervalMs, Function function, void* context,
                  bool startOnCreate);
    bool Create();
    void Start();
    void Stop();

private:
    void onCreate();
    void onTimer();

    int intervalMs_ = 0;
    Function function_ = nullptr;
    void* context_ = nullptr;
    bool startOnCreate_ = false;
};
