#include "ui/core/timerwnd1.h"

namespace {
constexpr int kTimer = 1;
constexpr int kControlId = 100;
} // namespace

XS_TIMERWND_timerwnd1::XS_TIMERWND_timerwnd1() {
    AddCallback(WM_CREATE, &XS_TIMERWND_timerwnd1::onCreate);
    AddCallback(WM_DESTROY, &XS_TIMERWND_timerwnd1::Stop);
    AddCallback(WM_TIMER, &XS_TIMERWND_timerwnd1::onTimer);
}

void XS_TIMERWND_timerwnd1::Register(HINSTANCE instance, int intervalMs, Function function,
                                     void* context, bool startOnCreate) {
    intervalMs_ = intervalMs;
    function_ = function;
    context_ = context;
    startOnCreate_ = startOnCreate;
    RegisterClass(instance, u"TimerWnd1");
}

bool XS_TIMERWND_timerwnd1::Create() {
    return CreateWithParentHwnd(0, u"", WS_POPUP, 0, 0, 0, 0, 0, 0, kControlId);
}

void XS_TIMERWND_timerwnd1::Start() {
    if (IsCreated())
        SetTimer(GetHwnd(), kTimer, intervalMs_);
}

void XS_TIMERWND_timerwnd1::Stop() {
    if (IsCreated())
        KillTimer(GetHwnd(), kTimer);
}

void XS_TIMERWND_timerwnd1::onCreate() {
    if (startOnCreate_)
        Start();
}

void XS_TIMERWND_timerwnd1::onTimer() {
    if (GetWParam() == kTimer && function_)
        function_(context_);
}
