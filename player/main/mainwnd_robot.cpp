// The link, remote control, the robot's speaker and its station; and what its events show.

#include "platform/core/clock.h"
#include "platform/window/dialogs.h"
#include "player/connect/rebootdlg.h"
#include "player/main/mainwnd.h"
#include "player/main/texts.h"
#include "player/robot/posture.h"

namespace {

constexpr int kCodeStation = 101, kCodeWalkAway = 107;
constexpr int kWalkAwayDistance = 35;
constexpr int kLookGoHome = 0, kLookLeaveHome = 2;

struct PulseLook {
    int picture, loop;
    double speed;
};
constexpr PulseLook kPulseOff{1, 1, 2}, kPulseConnected{0, 2, 4}, kPulseRemote{0, 2, 10},
    kPulsePlaying{2, 2, 10};

} // namespace

// --- the link ---

void MAINWND::onConnectButton() {
    if (connect_.GetCheck())
        return connectByOwner();
    setWantsLink(false);
    if (!StopAndDisconnect(*this))
        connect_.SetCheck(!IsDisconnected());
}

void MAINWND::setWantsLink(bool wants) {
    wantsLink_ = wants;
    if (!wants)
        player().ForgetLostControl();
}

void MAINWND::connectByOwner() {
    while (!hasRobotAddress()) {
        if (!RunRobotSetup()) {
            connect_.SetCheck(false);
            return note(kTextConnectingCancelled);
        }
        if (!hasRobotAddress())
            MessageBox(GetHwnd(), GetMessageText(kTextChooseRobot), kMessageCaption,
                       MB_ICONINFORMATION);
    }
    Connect(CONNECTSETUPDLG1::Mode::TakeControl);
    SetForegroundWindow(GetHwnd());
}

void MAINWND::Connect(CONNECTSETUPDLG1::Mode mode, OldLink oldLink) {
    using CONNECTSETUPDLG1::Result;
    if (isClosing())
        return;
    const bool isAutomatic = mode == CONNECTSETUPDLG1::Mode::LinkOnly;
    hasLoginFailed_ = false;
    note(kTextConnecting);
    CONNECTSETUPDLG1::XS_CONNECTSETUPDLG dialog;
    dialog.Init(mode, settings(), services_.stream, *this, oldLink == OldLink::EndFirst);
    const Result result = dialog.Run(GetInstance(), this);
    setWantsLink(!dialog.WasCancelled());

    switch (result) {
    case Result::Connected:
        if (isAutomatic)
            head().ApplyRecordRequest();
        return robotView_.StartImage();
    case Result::NoControl:
    case Result::NoSpeaker:
        robotView_.StartImage();
        return failure(result == Result::NoControl ? kTextNoControl : kTextSpeakerFailed);
    case Result::Refused:
    case Result::Failed:
        connect_.SetCheck(isConnected_);
        if (!isConnected_)
            lastConnectAttempt_ = GetTickCount();
        return dialog.WasCancelled() ? note(kTextConnectingCancelled) : failure(kTextNotConnected);
    case Result::NoLinkServer:
        connect_.SetCheck(isConnected_);
        failure(kTextNoLinkServer);
        if (!isAutomatic && MessageBox(GetHwnd(), GetMessageText(kTextNoLinkServer),
                                       kMessageCaption, MB_YESNO) == IDYES)
            RequestClose();
        return;
    case Result::Ended:
        return RequestClose();
    }
}

void MAINWND::showLink(bool isConnected) {
    isConnected_ = isConnected;
    connect_.SetCheck(isConnected);
    showRemote(false);
    remoteOn_.Enable(isConnected);
    remoteOff_.Enable(isConnected);
    if (isConnected)
        lastConnectAttempt_.reset();
    else
        lastConnectAttempt_ = GetTickCount();
}

// --- remote control ---

void MAINWND::onRemoteButton() {
    if (LOWORD(GetWParam()) == kRemoteOnId)
        StartRemoteControl();
    else
        runRemoteDialog(REMOTESETUPDLG1::Mode::Off);
}

bool MAINWND::StartRemoteControl() {
    const bool isGranted = runRemoteDialog(REMOTESETUPDLG1::Mode::On);
    if (!isGranted && isConnected_)
        failure(kTextNoControl);
    return isGranted;
}

bool MAINWND::runRemoteDialog(REMOTESETUPDLG1::Mode mode) {
    if (isClosing())
        return false;
    pulse_.SetImageIndex(kPulseConnected.picture);
    pulse_.SetLoop(0);
    REMOTESETUPDLG1::XS_REMOTESETUPDLG dialog;
    dialog.Init(mode, settings(), services_.stream, *this);
    const bool hasChanged = dialog.Run(GetInstance(), this);
    remoteOn_.SetCheck(isRemote_);
    remoteOff_.SetCheck(isConnected_ && !isRemote_);
    updatePulse();
    return hasChanged;
}

void MAINWND::showRemote(bool isOn) {
    isRemote_ = isOn;
    remoteOn_.SetCheck(isOn);
    remoteOff_.SetCheck(isConnected_ && !isOn);
    if (!isOn) {
        robotSound_.SetCheck(false);
        station_.SetCheck(false);
    }
    robotSound_.Enable(isOn);
    station_.Enable(isOn);
    refreshStationButton();
    head().EnableDanceButton(isOn);
    mediaView_.panel().EnableDance(isOn);
    updatePulse();
    UpdateKeyboardDrive();
}

/// While a robot function runs, only the way to the station can be ended, by its own button.
void MAINWND::showRobotBusy(bool isBusy) {
    robotSound_.Enable(!isBusy && isRemote_);
    remoteOn_.Enable(!isBusy && isConnected_);
    remoteOff_.Enable(!isBusy && isConnected_);
    station_.Enable(isRemote_ && (!isBusy || isGoingHome()));
}

bool MAINWND::isGoingHome() {
    return IsRobotFunctionPending(kCodeStation);
}

void MAINWND::onRobotSoundButton() {
    if (!robotSound_.GetCheck()) {
        if (!AudioOutStop())
            robotSound_.SetCheck(IsAudioOutPlaying());
    } else if (!AudioOutStart(settings().soundOutMode, services_.stream->GetSampleRate(),
                              settings().soundOutFlag)) {
        robotSound_.SetCheck(false);
        failure(kTextSpeakerFailed);
    }
}

// --- the station ---

void MAINWND::onStationButton() {
    if (station_.GetCheck())
        GoToStation();
    else if (!StopRobotFunction())
        station_.SetCheck(true);
}

/// Or off it, when the robot is there.
void MAINWND::GoToStation() {
    if (GetPosture(*this) != kPostureOnStation) {
        if (SetControlExternal(kCodeStation)) {
            station_.Enable(true); // it may take the place of a function during which it could not
            return note(kTextGoingHome);
        }
        station_.SetCheck(false);
        return failure(kTextCannotGoHome);
    }
    SetAudioOutFlag(true); // silent until it has walked away
    if (RequestRelease()) {
        station_.Enable(false);
        return note(kTextLeaving);
    }
    SetAudioOutFlag(false);
    station_.SetCheck(false);
    failure(kTextCannotLeave);
}

void MAINWND::onStationLeft(bool isLying) {
    station_.Enable(isRemote_);
    station_.SetCheck(false);
    refreshStationButton();
    note(kTextLeftStation);
    if (!isLying || !DoWalking(kCodeWalkAway, gait::kForward, 0, kWalkAwayDistance))
        SetAudioOutFlag(false);
}

void MAINWND::refreshStationButton() {
    if (station_.IsEnabled())
        station_.SetState(GetPosture(*this) == kPostureOnStation ? kLookLeaveHome : kLookGoHome);
}

// --- the robot's restart ---

void MAINWND::rememberForReboot() {
    if (rebootMemo_)
        return;
    rebootMemo_ = {isRemote_, IsImageRunning(), IsAudioOutPlaying(), head().GetSwitchState()};
    PostMessage(GetHwnd(), kMessageReboot, 0, 0);
}

void MAINWND::waitForReboot() {
    if (!rebootMemo_)
        return;
    REBOOTDLG1::XS_REBOOTDLG dialog;
    dialog.Setup(rebootMemo_->isRemote, services_.database, *this);
    const bool isBack = dialog.DoModal(GetInstance(), this);
    const RebootMemo memo = *std::exchange(rebootMemo_, std::nullopt);
    if (!isBack || !isConnected_)
        return;
    head().SetSwitchState(memo.switches);
    if (memo.hasImage)
        robotView_.StartImage();
    if (memo.hasSpeaker) {
        robotSound_.SetCheck(true);
        onRobotSoundButton();
    }
}

// --- events ---

void MAINWND::OnKovaEvent(int event, int code, int value, intptr_t, const int32_t*,
                          const int32_t*) {
    switch (event) {
    case kKovaConnectFailed:
        hasLoginFailed_ |= value != 0;
        return;
    case kKovaConnectionSetUp:
        hasLoginFailed_ = false;
        showLink(true);
        SetSensorSkipRate(settings().sensorSkipRate);
        return;
    case kKovaDisconnected:
        showLink(false);
        return note(kTextDisconnected);
    case kKovaRemoteOn:
    case kKovaRemoteOff:
        showRemote(event == kKovaRemoteOn);
        return note(isRemote_ ? kTextRemoteOn : kTextRemoteOff);
    case kKovaFunctionOn:
    case kKovaFunctionOff:
        return showRobotBusy(event == kKovaFunctionOn);
    case kKovaFunctionDone:
        if (code != kCodeStation || isGoingHome()) // again
            return;
        station_.SetCheck(false);
        refreshStationButton();
        return note(value == 1 ? kTextOnStation : kTextWayHomeEnded);
    case kKovaSoundOutFailed:
        robotSound_.SetCheck(false);
        return failure(kTextSpeakerFailed);
    case kKovaSoundOutPlaying:
    case kKovaSoundOutEnded:
        robotSound_.SetCheck(event == kKovaSoundOutPlaying);
        return note(robotSound_.GetCheck() ? kTextSpeakerOn : kTextSpeakerOff);
    case kKovaMotionDone:
        if (code == kCodeWalkAway)
            SetAudioOutFlag(false);
        return;
    case kKovaStatus:
        return refreshStationButton();
    case kKovaReleaseRefused:
        SetAudioOutFlag(false);
        station_.SetCheck(false);
        return station_.Enable(isRemote_);
    case kKovaReleaseEnded:
        return onStationLeft(value == 1);
    case kKovaActivityStopped:
        return rememberForReboot();
    }
}

void MAINWND::OnActivity(bool isActive) {
    isPlaying_ = isActive;
    updatePulse();
}

void MAINWND::updatePulse() {
    const PulseLook& look = isPlaying_     ? kPulsePlaying
                            : isRemote_    ? kPulseRemote
                            : isConnected_ ? kPulseConnected
                                           : kPulseOff;
    pulse_.SetImageIndex(look.picture);
    pulse_.SetSpeed(look.speed);
    pulse_.SetLoop(look.loop);
}
