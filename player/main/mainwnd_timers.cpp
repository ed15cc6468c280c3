// What nobody reports: the battery, a link to try again, an idle owner, a calendar entry that is
// due, changes to save.

#include "platform/core/clock.h"
#include "platform/media/sound_device.h"
#include "platform/window/dialogs.h"
#include "player/main/mainwnd.h"
#include "player/main/texts.h"
#include "player/paths/limits.h"
#include "player/robot/posture.h"

namespace {

// In percent.
constexpr int kGaugeEmpty = 20, kGaugeSpan = 75;
constexpr int kBlinksUpTo = 30, kLowUpTo = 35;

/// An attempt to connect disables the window, so it waits until the owner has paused for so long.
constexpr uint32_t kOwnersPauseMs = 15'000;

} // namespace

void MAINWND::startTimers() {
    lastConnectAttempt_ = lastActivity_ = GetTickCount();
    SetTimer(GetHwnd(), kTimerBattery, 500);
    SetTimer(GetHwnd(), kTimerFlush, 200);
    SetTimer(GetHwnd(), kTimerSchedule, 500);
    SetTimer(GetHwnd(), kTimerReconnect, 10'000);
    SetTimer(GetHwnd(), kTimerIdle, 1000);
    SetTimer(GetHwnd(), kTimerSave, 2000);
    OnBatteryTimer();
}

void MAINWND::stopTimers() {
    for (const Timer timer : {kTimerBattery, kTimerFlush, kTimerSchedule, kTimerReconnect,
                              kTimerIdle, kTimerSave, kTimerDisk})
        KillTimer(GetHwnd(), timer);
}

void MAINWND::OnTimer() {
    switch (GetWParam()) {
    case kTimerFlush:
        return services_.database->ApplyFillResults();
    case kTimerBattery:
        watchSoundDevice();
        return OnBatteryTimer();
    case kTimerReconnect:
        return OnReconnectTimer();
    case kTimerIdle:
        return OnIdleTimer();
    case kTimerSchedule:
        return OnScheduleTimer();
    case kTimerSave:
        return saveChanges();
    case kTimerDisk:
        return followUpDisk();
    case kTimerClose:
        CancelOpenDialogs(); // the end of one may have opened the next
        return;
    }
}

/// After each message of the main loop, and never from a nested one.
void MAINWND::OnMessageHook(const MSG& message) {
    const uint32_t id = message.message;
    if (id == WM_LBUTTONDOWN || id == WM_RBUTTONDOWN || id == WM_KEYDOWN || id == WM_KEYUP ||
        id == WM_IME_CHAR)
        lastActivity_ = GetTickCount();
    if (closing_ == Closing::Asked)
        closeNow();
}

void MAINWND::OnBatteryTimer() {
    using Gauge = BATTERYLEVELWND1::XS_BATTERYLEVELWND;
    double level = 0;
    const bool isKnown = GetBatteryLevel(&level);
    const int percent = int(level * 100);
    const bool isLow = isKnown && percent <= kLowUpTo;
    battery_.SetState(!isKnown ? Gauge::NoReport : isLow ? Gauge::Low : Gauge::Good);
    battery_.SetBlink(isKnown && percent <= kBlinksUpTo);
    battery_.SetValue(isKnown ? double(percent - kGaugeEmpty) / kGaugeSpan : 1);
    const bool hasWarned = std::exchange(hasWarnedOfBattery_, isLow);
    if (isLow && !hasWarned && GetPosture(*this) != kPostureNoWarning)
        failure(kTextBatteryLow);
    if (isKnown)
        chargeWhenLow(level);
}

void MAINWND::chargeWhenLow(double level) {
    if (level > GetBatteryThresholds().arm)
        isChargeArmed_ = true;
    if (level >= GetBatteryThresholds().start || !isChargeArmed_ || !settings().lowBatteryAction ||
        !isRemote_ || GetPosture(*this) == kPostureOnStation)
        return;
    isChargeArmed_ = false;
    if (isGoingHome()) // anew, it would begin its way once more
        return;
    station_.SetCheck(true);
    GoToStation();
}

void MAINWND::watchSoundDevice() {
    if (isSoundLost_ == platform::isSoundDeviceLost())
        return;
    isSoundLost_ = !isSoundLost_;
    if (isSoundLost_)
        failure(kTextSoundLost);
    else
        note(kTextSoundBack);
}

void MAINWND::OnReconnectTimer() {
    if (!lastConnectAttempt_ || !IsEnabled() || !wantsLink_ || !settings().reconnect ||
        GetTickCount() - *lastConnectAttempt_ < uint32_t(GetReconnectIntervalMs()) ||
        !hasRobotAddress() || !IsDisconnected())
        return;
    if (hasLoginFailed_ || GetTickCount() - lastActivity_ < kOwnersPauseMs || GetCapture())
        return;
    lastConnectAttempt_ = GetTickCount();
    Connect(CONNECTSETUPDLG1::Mode::LinkOnly);
}

void MAINWND::OnIdleTimer() {
    const uint32_t limit = settings().remoteLimitMs;
    if (!isRemote_ || openSheets_ > 0 || limit == 0 || GetTickCount() - lastActivity_ < limit)
        return;
    lastActivity_ = GetTickCount();
    RemoteEnd();
}

void MAINWND::OnScheduleTimer() {
    bool hasMissed = false;
    if (services_.database->CheckDueEntries(&hasMissed) > 0)
        player().PlaySchedule();
    if (!hasMissed)
        return;
    missedEntries_.Refresh();
    if (IsWindowVisible(missedEntries_.GetHwnd()))
        return;
    RECT main;
    SIZE size;
    GetWindowRect(&main);
    missedEntries_.GetWindowSize(&size);
    missedEntries_.Move((main.left + main.right - size.cx) / 2,
                        (main.top + main.bottom - size.cy) / 2, size.cx, size.cy);
    missedEntries_.Show(true);
}
