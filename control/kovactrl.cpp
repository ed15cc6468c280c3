#include "control/kovactrl.h"

#include <algorithm>

namespace KOVACTRL1 {

KOVACTRL::~KOVACTRL() {
    beginClosing();
    callback_ = nullptr;
    AudioClose();
}

void KOVACTRL::Initialize(HINSTANCE module, int patternModelCount, KOVA_HOST_CALLBACK callback,
                          void* user) {
    reports_.models.resize(size_t(std::max(patternModelCount, 0)));
    callback_ = callback;
    user_ = user;
    CreateNotifyWindow(module);
    machines_.Init(module, this, this);
}

// --- what the link client tells ----------------------------------------------------------------

void KOVACTRL::PostAudioBlock(int size) {
    machines_.microphone().OnAudioData(size);
}

void KOVACTRL::PostLinkEvent(LinkNotice notice, uint32_t wParam, intptr_t lParam) {
    KOVA_LINK_EVENT event{notice, wParam, lParam};
    if (prepare(event))
        post(event);
}

void KOVACTRL::PostNoAnswer(int number) {
    KOVA_LINK_EVENT event{LinkNotice::Semantics, kCommandReport, KOVA_LINK_EVENT::kUnanswered};
    event.values[0] = number;
    post(event);
}

void KOVACTRL::post(const KOVA_LINK_EVENT& event) {
    events_.push_back(event);
    if (!isPumping_) // else a machine or the host is at work, and the loop below goes on after it
        pump();
}

/// The host hears of something only when all machines know it.
void KOVACTRL::pump() {
    isPumping_ = true;
    while (!events_.empty() || !messages_.empty()) {
        if (!events_.empty()) {
            const KOVA_LINK_EVENT event = events_.front();
            events_.pop_front();
            machines_.OnLinkEvent(event);
            continue;
        }
        const KOVA_HOST_MESSAGE message = messages_.front();
        messages_.pop_front();
        ReportEvent(message.event, -1, message.value, message.data, message.values.data(),
                    message.extra.data());
    }
    isPumping_ = false;
}

/// Takes from the link client what belongs to the notice: the next one replaces it. False for a
/// notice that concerns no machine.
bool KOVACTRL::prepare(KOVA_LINK_EVENT& event) {
    switch (event.notice) {
    case LinkNotice::Connect:
    case LinkNotice::ClientUpdate:
    case LinkNotice::Disconnect:
        if (event.linkIsUp()) {
            connectedHost_ = requestedHost_;
        } else {
            connectedHost_ = {};
            reports_.Reset();
        }
        return true;
    case LinkNotice::Semantics:
        GetSemInfo(event.values.data());
        if (event.isReport(kStatusReport)) {
            reports_.TakeStatus(event.lParam);
            parts_.SetStatusClass(reports_.status);
            machines_.remote().OnStatus(reports_.status);
        }
        return true;
    case LinkNotice::InputSemantics:
        GetInputSemantics(&event.code, event.values.data(), event.extra.data());
        reports_.TakeInputSemantics(event);
        return true;
    case LinkNotice::SensorData:
        if (event.lParam)
            parts_.Update(reinterpret_cast<const SensorRec*>(event.lParam),
                          std::min(int(event.low()), kSensorRecords));
        event.lParam = 0; // it dies with the notice
        return true;
    case LinkNotice::ImageTPUpdate:
        camera_.Refresh(*this, int(event.lParam));
        messages_.push_back({kKovaImageFrame});
        return true;
    case LinkNotice::BatteryLevel:
    case LinkNotice::RemoteNotify:
        return true;
    default:
        return false;
    }
}

// --- what the machines tell --------------------------------------------------------------------

void KOVACTRL::ReportEvent(int event, int code, int value, intptr_t data, const int32_t* values,
                           const int32_t* extra) {
    const bool isOwn = code <= KOVACTRLUNIT1::kFirstOwnRequest;
    if (event == kKovaCommandDone && isOwn)
        machines_.OnCommandResult(code, value != 0);
    else if (event == kKovaMotionDone && isOwn)
        machines_.remote().OnInternalResult(code, value != 0);
    else if (callback_)
        callback_(event, code, value, data, values, extra, user_);
}

bool KOVACTRL::SendCommand(int requestCode, int command, int p1, int p2, int p3, int p4) {
    return machines_.system().SendCommand(requestCode, command, p1, p2, p3, p4);
}

bool KOVACTRL::PlayMotion(int requestCode, int motion, int flag1, int flag2, int target) {
    return machines_.remote().motion().RequestMotion(requestCode, motion, flag1 == 1, flag2 == 1,
                                                     target);
}

} // namespace KOVACTRL1
