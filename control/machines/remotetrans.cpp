#include "control/machines/remotetrans.h"

#include <utility>

#include "platform/core/clock.h"

namespace REMOTETRANS1 {

namespace {
constexpr int kMostTicksToPrepare = 300; // half a minute: the robot may first end what it does
/// By the clock, since closing the speaker can hold up the ticks.
constexpr uint32_t kLongestStopMs = 30'000;
} // namespace

REMOTETRANS::REMOTETRANS() {
    constexpr auto refuse = &REMOTETRANS::refuse;
    constexpr auto lose = &REMOTETRANS::lose;
    constexpr auto prepared = &REMOTETRANS::goOnWhenPrepared;
    machine_.SetStateCount(STATES);
    machine_.AddRows(IDLE, {{EV_START, REQUESTING, &REMOTETRANS::request},
                            {EV_ENTERED, PREPARING, &REMOTETRANS::prepareAgain},
                            {EV_LINK_DOWN, IDLE, &REMOTETRANS::resetAll}});
    machine_.AddRows(REQUESTING, {{EV_LINK, REQUESTING, &REMOTETRANS::awaitTaken},
                                  {EV_FAILED, IDLE, refuse},
                                  {EV_LINK_DOWN, IDLE, &REMOTETRANS::refuseAndReset},
                                  {EV_LEFT, IDLE, refuse},
                                  {EV_GO_ON, PREPARING, &REMOTETRANS::prepare},
                                  {EV_ENTERED, PREPARING, &REMOTETRANS::prepare}});
    machine_.AddRows(PREPARING, {{EV_TICK, PREPARING, prepared},
                                 {EV_LINK_DOWN, IDLE, &REMOTETRANS::refuseAndReset},
                                 {EV_LEFT, IDLE, &REMOTETRANS::refuseAndReset},
                                 {EV_GO_ON, REMOTE, &REMOTETRANS::begin}});
    machine_.AddRows(REMOTE, {{EV_LINK_DOWN, IDLE, lose},
                              {EV_LEFT, IDLE, lose},
                              {EV_STOP, STOPPING, &REMOTETRANS::disableAll},
                              {EV_FUNCTION, FUNCTION_RUNS, &REMOTETRANS::beginFunction}});
    machine_.AddRows(STOPPING, {{EV_TICK, STOPPING, &REMOTETRANS::goOnWhenStopped},
                                {EV_LINK_DOWN, IDLE, lose},
                                {EV_LEFT, IDLE, lose},
                                {EV_GO_ON, RELEASING, &REMOTETRANS::giveBack}});
    machine_.AddRows(RELEASING, {{EV_LINK, RELEASING, &REMOTETRANS::awaitGivenBack},
                                 {EV_LINK_DOWN, IDLE, lose},
                                 {EV_LEFT, IDLE, lose},
                                 {EV_GO_ON, IDLE, &REMOTETRANS::end},
                                 {EV_ENTERED, RESTORING, &REMOTETRANS::prepareAgain}});
    machine_.AddRows(RESTORING, {{EV_TICK, RESTORING, prepared},
                                 {EV_LINK_DOWN, IDLE, lose},
                                 {EV_LEFT, IDLE, lose},
                                 {EV_GO_ON, REMOTE, &REMOTETRANS::restore}});
    machine_.AddRows(FUNCTION_RUNS, {{EV_TICK, FUNCTION_RUNS, &REMOTETRANS::goOnWhenFunctionEnded},
                                     {EV_FUNCTION, FUNCTION_RUNS, &REMOTETRANS::startFunction},
                                     {EV_LINK_DOWN, IDLE, &REMOTETRANS::loseInFunction},
                                     {EV_LEFT, IDLE, &REMOTETRANS::loseInFunction},
                                     {EV_GO_ON, FUNCTION_ENDS, &REMOTETRANS::prepareAgain}});
    machine_.AddRows(FUNCTION_ENDS, {{EV_TICK, FUNCTION_ENDS, prepared},
                                     {EV_LINK_DOWN, IDLE, &REMOTETRANS::loseInFunction},
                                     {EV_LEFT, IDLE, &REMOTETRANS::loseInFunction},
                                     {EV_GO_ON, REMOTE, &REMOTETRANS::endFunction}});
}

void REMOTETRANS::SetLinks(HINSTANCE module, KOVACORE1::KOVACORE* core,
                           KOVACTRLUNIT1::MESSAGE_INTERFACE* sink) {
    core_ = core;
    sink_ = sink;
    forAll([=](auto& machine) { machine.SetLinks(core, sink); });
    speaker_.Init(module);
}

template <class Call>
void REMOTETRANS::forAll(Call call) {
    call(system_), call(function_), call(robotObject_), call(speaker_);
    call(motion_), call(release_), call(neck_), call(walk_);
}

void REMOTETRANS::resetAll() {
    forAll([](auto& machine) { machine.Reset(); });
}

void REMOTETRANS::report(KOVA_EVENT event, int code) {
    sink_->ReportEvent(event, code, 0, 0, nullptr, nullptr);
}

// --- from the connection -----------------------------------------------------------------------

void REMOTETRANS::OnConnected() {
    if (core_->IsRemote())
        machine_.PostEvent(EV_ENTERED);
}

void REMOTETRANS::OnDisconnected() {
    isBeingFreed_ = false;
    machine_.PostEvent(EV_LINK_DOWN);
}

void REMOTETRANS::OnLinkEvent(const KOVA_LINK_EVENT& event) {
    const bool isWord = event.notice == LinkNotice::RemoteNotify;
    if (isWord && std::exchange(isBeingFreed_, false) && !event.lParam)
        return; // it says nothing about a request that came since
    forAll([&event](auto& machine) { machine.OnLinkEvent(event); });
    machine_.PostEvent(EV_LINK, {-1, event});
    if (isWord)
        machine_.PostEvent(event.lParam ? EV_ENTERED : EV_LEFT);
}

void REMOTETRANS::OnStatus(int status) {
    release_.OnStatus(status);
    speaker_.OnRobotStatus(status);
}

void REMOTETRANS::OnInternalResult(int requestCode, bool ok) {
    if (requestCode == KOVACTRLUNIT1::kReleaseRequest)
        release_.OnMotionDone(ok);
    else if (requestCode == KOVACTRLUNIT1::kRobotObjectRequest)
        robotObject_.OnMotionDone();
}

bool REMOTETRANS::RequestRobotFunction(int requestCode, int function) {
    // From within the callback it could neither begin now nor answer for itself later.
    if ((state() != REMOTE && state() != FUNCTION_RUNS) || machine_.IsBusy())
        return false;
    functionCode_ = requestCode;
    functionNumber_ = function;
    functionTaken_ = false;
    machine_.PostEvent(EV_FUNCTION);
    return functionTaken_;
}

// --- taking control ----------------------------------------------------------------------------

void REMOTETRANS::request() {
    requestCode_ = machine_.GetData().requestCode;
    if (core_->IsRemote() && !isBeingFreed_)
        machine_.PostEvent(EV_GO_ON);
    else if (!core_->ExternalControl(&number_))
        machine_.PostEvent(EV_FAILED);
}

/// The robot first takes the command, then tells that it obeys. Both have one limit of time.
void REMOTETRANS::awaitTaken() {
    const KOVA_LINK_EVENT& event = machine_.GetData().link;
    if (event.isAnswerTo(number_) && !event.succeeded())
        machine_.PostEvent(EV_FAILED);
}

void REMOTETRANS::refuse() {
    report(kKovaRemoteRefused, std::exchange(requestCode_, -1));
}

void REMOTETRANS::refuseLate() {
    report(kKovaRemoteRefused, machine_.GetData().requestCode);
}

void REMOTETRANS::refuseAndReset() {
    resetAll();
    refuse();
}

void REMOTETRANS::prepare() {
    motion_.Enable(); // the preparation moves the robot
    prepareAgain();
}

void REMOTETRANS::prepareAgain() {
    preparingTicks_ = 0;
    robotObject_.Enable();
    robotObject_.Run();
}

/// Nothing depends on its answers, so one that stays away does not keep the owner from driving.
void REMOTETRANS::goOnWhenPrepared() {
    if (++preparingTicks_ > kMostTicksToPrepare) {
        robotObject_.Reset();
        robotObject_.Enable();
    }
    if (robotObject_.IsIdle())
        machine_.PostEvent(EV_GO_ON);
}

void REMOTETRANS::begin() {
    forAll([](auto& machine) { machine.Enable(); });
    setUpCamera();
    report(kKovaRemoteGranted, std::exchange(requestCode_, -1));
    report(kKovaRemoteOn);
}

void REMOTETRANS::setUpCamera() {
    constexpr int kCommand = 196872, kParameter = 224;
    core_->CameraSetModeAEAWB();
    sink_->SendCommand(KOVACTRLUNIT1::kRemoteRequest, kCommand, kParameter, 0, 0, 0);
}

void REMOTETRANS::lose() {
    resetAll();
    report(kKovaRemoteOff);
}

// --- giving it back ----------------------------------------------------------------------------

void REMOTETRANS::disableAll() {
    stoppingSince_ = GetTickCount();
    walk_.Disable(); // first: others wait for the robot
    system_.Disable();
    function_.Disable();
    robotObject_.Disable();
    speaker_.Disable();
    release_.Disable(); // holds the robot's lock, which would refuse the motion machine's stop
    motion_.Disable();
    neck_.Disable();
}

/// An answer that stays away does not keep the robot from being set free.
void REMOTETRANS::goOnWhenStopped() {
    motion_.Disable(); // its stop may wait for room, which comes with time
    if (GetTickCount() - stoppingSince_ >= kLongestStopMs)
        resetAll();
    bool stopped = true;
    forAll([&stopped](auto& machine) { stopped = stopped && machine.IsStopped(); });
    if (stopped)
        machine_.PostEvent(EV_GO_ON);
}

void REMOTETRANS::giveBack() {
    if (!core_->InternalControl(&number_))
        machine_.PostEvent(EV_ENTERED);
}

void REMOTETRANS::awaitGivenBack() {
    const KOVA_LINK_EVENT& event = machine_.GetData().link;
    if (event.isAnswerTo(number_))
        machine_.PostEvent(event.succeeded() ? EV_GO_ON : EV_ENTERED);
}

void REMOTETRANS::end() {
    isBeingFreed_ = true;
    report(kKovaRemoteOff);
}

void REMOTETRANS::restore() {
    forAll([](auto& machine) { machine.Enable(); });
    report(kKovaRemoteKept);
}

// --- robot functions ---------------------------------------------------------------------------

void REMOTETRANS::beginFunction() {
    functionRuns_ = true;
    walk_.RequestWalkStop(); // a walk that still waits would follow the function
    startFunction();
    report(kKovaFunctionOn);
}

void REMOTETRANS::startFunction() {
    functionTaken_ = function_.DoRobotFunction(functionCode_, functionNumber_);
}

void REMOTETRANS::goOnWhenFunctionEnded() {
    if (!function_.IsBusy())
        machine_.PostEvent(EV_GO_ON);
}

void REMOTETRANS::loseInFunction() {
    functionRuns_ = false;
    report(kKovaFunctionOff);
    lose();
}

void REMOTETRANS::endFunction() {
    functionRuns_ = false;
    setUpCamera();
    report(kKovaFunctionOff);
}

} // namespace REMOTETRANS1
