#include "control/machines/kovatrans.h"

namespace KOVATRANS1 {

namespace {
constexpr int kTickMs = 100;
constexpr int kMostLinkedTicks = 30'000 / kTickMs; // as long as the link waits for the robot
constexpr int kMostTicksForNews = 1000 / kTickMs;
constexpr int kAskSemantics = 10, kActivityLevel = 2574; // robot command and its parameter
} // namespace

KOVATRANS::KOVATRANS() {
    constexpr auto fail = &KOVATRANS::fail;
    constexpr auto awaitUp = &KOVATRANS::awaitUp;
    constexpr auto end = &KOVATRANS::end;
    machine_.SetStateCount(STATES);
    machine_.AddRows(IDLE, {{EV_CONNECT, CONNECTING, &KOVATRANS::connect}});
    machine_.AddRows(CONNECTING, {{EV_LINK, CONNECTING, awaitUp},
                                  {EV_DISCONNECT, CANCELLED, &KOVATRANS::cancel},
                                  {EV_FAILED, IDLE, fail},
                                  {EV_GO_ON, LINKED, &KOVATRANS::linkUp},
                                  {EV_CLOSED, IDLE, fail}});
    machine_.AddRows(LINKED, {{EV_TICK, LINKED, &KOVATRANS::goOnWhenSensorsSettled},
                              {EV_DISCONNECT, DISCONNECTING, &KOVATRANS::giveUp},
                              {EV_GO_ON, CONNECTED, &KOVATRANS::beginConnected},
                              {EV_CLOSED, IDLE, &KOVATRANS::failLinked}});
    machine_.AddRows(CANCELLED, {{EV_LINK, CANCELLED, awaitUp},
                                 {EV_FAILED, IDLE, fail},
                                 {EV_GO_ON, DISCONNECTING, &KOVATRANS::giveUp},
                                 {EV_CLOSED, IDLE, fail}});
    machine_.AddRows(CONNECTED, {{EV_DISCONNECT, DISCONNECTING, &KOVATRANS::disconnect},
                                 {EV_CLOSED, IDLE, &KOVATRANS::lose}});
    machine_.AddRows(DISCONNECTING, {{EV_TICK, DISCONNECTING, &KOVATRANS::awaitNewsOfEnd},
                                     {EV_GO_ON, IDLE, end},
                                     {EV_CLOSED, IDLE, end}});
}

void KOVATRANS::Init(HINSTANCE module, KOVACORE1::KOVACORE* core,
                     KOVACTRLUNIT1::MESSAGE_INTERFACE* sink) {
    core_ = core;
    sink_ = sink;
    sensor_.SetLinks(core, sink);
    system_.SetLinks(core, sink);
    remote_.SetLinks(module, core, sink);
    image_.SetLinks(core, sink);
    image_.Init(module);
    microphone_.SetLinks(core, sink);
    const auto onTick = [](void* self) { static_cast<KOVATRANS*>(self)->tick(); };
    timer_.Register(module, kTickMs, onTick, this, true);
    timer_.Create();
}

void KOVATRANS::tick() {
    core_->OnTick();
    remote_.OnTick();
    machine_.PostEvent(EV_TICK);
}

void KOVATRANS::report(KOVA_EVENT event, int code) {
    sink_->ReportEvent(event, code, 0, 0, nullptr, nullptr);
}

void KOVATRANS::OnLinkEvent(const KOVA_LINK_EVENT& event) {
    sensor_.OnLinkEvent(event);
    system_.OnLinkEvent(event);
    image_.OnLinkEvent(event);
    microphone_.OnLinkEvent(event);
    if (connected_) // what the robot says before and after begins no remote control
        remote_.OnLinkEvent(event);
    // One event alone: the host may connect anew as soon as it hears of the end.
    machine_.PostEvent(event.linkIsDown() ? EV_CLOSED : EV_LINK, {-1, event});
}

void KOVATRANS::OnCommandResult(int requestCode, bool ok) {
    if (requestCode == KOVACTRLUNIT1::kImageRequest)
        image_.OnCommandResult(ok);
    else if (requestCode == KOVACTRLUNIT1::kMicrophoneRequest)
        microphone_.OnCommandDone(ok);
}

// --- connecting --------------------------------------------------------------------------------

bool KOVATRANS::Connect(int requestCode, const char16_t* host, const char16_t* user,
                        const char16_t* password, int* error) {
    host_ = host;
    userGiven_ = user != nullptr;
    user_ = user;
    passwordGiven_ = password != nullptr;
    password_ = password;
    error_ = 0;
    const bool waits = machine_.IsBusy();
    if (machine_.PostRequest(EV_CONNECT, {requestCode, {}}, &KOVATRANS::refuse) &&
        (waits || !IsIdle()))
        return true;
    if (error)
        *error = error_;
    return false;
}

void KOVATRANS::connect() {
    requestCode_ = machine_.GetData().requestCode;
    if (!core_->ConnectClient(host_, userGiven_ ? user_.GetText() : nullptr,
                              passwordGiven_ ? password_.GetText() : nullptr, &error_))
        machine_.PostEvent(EV_FAILED);
}

void KOVATRANS::refuse() {
    report(kKovaConnectFailed, machine_.GetData().requestCode);
}

void KOVATRANS::cancel() {
    core_->Disconnect();
}

void KOVATRANS::awaitUp() {
    if (machine_.GetData().link.linkIsUp())
        machine_.PostEvent(EV_GO_ON);
}

void KOVATRANS::fail() {
    const KOVA_LINK_EVENT& event = machine_.GetData().link;
    const bool hasLoginFailed =
        event.notice == LinkNotice::Disconnect && event.lParam == kLoginFailed;
    sink_->ReportEvent(kKovaConnectFailed, requestCode_, hasLoginFailed, 0, nullptr, nullptr);
}

void KOVATRANS::linkUp() {
    waitedTicks_ = 0;
    sensor_.Enable();
    image_.Enable();
    microphone_.Enable();
    system_.Enable();
    sensor_.Start();
}

void KOVATRANS::goOnWhenSensorsSettled() {
    if (!sensor_.IsRequesting())
        machine_.PostEvent(EV_GO_ON);
    else if (++waitedTicks_ >= kMostLinkedTicks)
        machine_.PostEvent(EV_DISCONNECT);
}

void KOVATRANS::beginConnected() {
    connected_ = true;
    report(kKovaConnected, requestCode_);
    report(kKovaConnectionSetUp);
    remote_.OnConnected();
    sink_->SendCommand(KOVACTRLUNIT1::kConnectionRequest, kAskSemantics, kActivityLevel, 0, 0, 0);
}

// --- disconnecting -----------------------------------------------------------------------------

void KOVATRANS::giveUp() {
    resetAndClose(kKovaConnectFailed);
}

void KOVATRANS::disconnect() {
    connected_ = false;
    resetAndClose(kKovaDisconnected);
}

void KOVATRANS::resetAndClose(KOVA_EVENT reason) {
    remote_.OnDisconnected();
    sensor_.Reset();
    system_.Reset();
    microphone_.Reset();
    image_.Reset();
    endReason_ = reason;
    waitedTicks_ = 0;
    hasEnded_ = !core_->Disconnect();
}

/// What cannot be ended has ended by itself. The next connection must not meet the news of that.
void KOVATRANS::awaitNewsOfEnd() {
    if (hasEnded_ && ++waitedTicks_ >= kMostTicksForNews)
        machine_.PostEvent(EV_GO_ON);
}

void KOVATRANS::end() {
    report(endReason_, endReason_ == kKovaConnectFailed ? requestCode_ : -1);
}

// --- a lost link -------------------------------------------------------------------------------

void KOVATRANS::resetForLoss() {
    remote_.OnDisconnected();
    sensor_.Reset();
    image_.Reset();
    microphone_.Reset();
    system_.Reset();
}

void KOVATRANS::failLinked() {
    resetForLoss();
    fail();
}

void KOVATRANS::lose() {
    connected_ = false;
    resetForLoss();
    report(kKovaDisconnected);
}

} // namespace KOVATRANS1
