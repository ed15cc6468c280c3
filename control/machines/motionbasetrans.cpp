#include "control/machines/motionbasetrans.h"

#include <algorithm>
#include <utility>

namespace MOTIONBASETRANS1 {

MOTIONBASETRANS::MOTIONBASETRANS() : LINK_TRANS(this, STATES) {
    constexpr auto endAll = &MOTIONBASETRANS::endAll;
    machine_.AddRows(DISABLED,
                     {{EV_ENABLE, IDLE, &MOTIONBASETRANS::resume}, {EV_RESET, DISABLED, endAll}});
    machine_.AddRows(IDLE, {{EV_DISABLE, DISABLED},
                            {EV_REQUEST, BUSY, &MOTIONBASETRANS::onRequest},
                            {EV_RESET, DISABLED, endAll}});
    machine_.AddRows(BUSY, {{EV_LINK, BUSY, &MOTIONBASETRANS::onAnswer},
                            {EV_REQUEST, BUSY, &MOTIONBASETRANS::onRequest},
                            {EV_DONE, IDLE},
                            {EV_DISABLE, STOP_WAITING, &MOTIONBASETRANS::beginStop},
                            {EV_RESET, DISABLED, endAll}});
    machine_.AddRows(STOP_WAITING, {{EV_LINK, STOP_WAITING, &MOTIONBASETRANS::onAnswerBeforeStop},
                                    {EV_DONE, STOP_SENT, &MOTIONBASETRANS::sendStop},
                                    {EV_RESET, DISABLED, endAll}});
    machine_.AddRows(STOP_SENT, {{EV_LINK, STOP_SENT, &MOTIONBASETRANS::onAnswerAfterStop},
                                 {EV_DONE, DISABLED, &MOTIONBASETRANS::endSent},
                                 {EV_RESET, DISABLED, endAll}});
}

bool MOTIONBASETRANS::IsPending(int id) const {
    const auto isIt = [id](const MOTION_REQUEST& request) { return request.id == id; };
    return std::ranges::any_of(waiting_, isIt) || std::ranges::any_of(sent_, isIt);
}

bool MOTIONBASETRANS::IsOtherPending(int id) const {
    const auto isOther = [id](const MOTION_REQUEST& request) {
        return request.id >= 0 && request.id != id;
    };
    return std::ranges::any_of(waiting_, isOther) || std::ranges::any_of(sent_, isOther);
}

bool MOTIONBASETRANS::add(MOTION_REQUEST request) {
    if (state() == DISABLED || state() == STOP_SENT || isEnding_)
        return false;
    waiting_.push_back(std::move(request));
    machine_.PostEvent(EV_REQUEST);
    return true;
}

// --- sending -----------------------------------------------------------------------------------

/// What a stop has left behind goes on.
void MOTIONBASETRANS::resume() {
    if (!waiting_.empty())
        machine_.PostEvent(EV_REQUEST);
}

void MOTIONBASETRANS::sendNext() {
    if (!waiting_.empty()) {
        MOTION_REQUEST request = std::move(waiting_.front());
        waiting_.pop_front();
        request.succeeded = request.send(*core_, &request.number);
        if (request.succeeded)
            sent_.push_back(std::move(request));
        else
            finish(request);
    }
    if (isEmpty())
        machine_.PostEvent(EV_DONE);
    else if (sent_.empty())
        machine_.PostEvent(EV_REQUEST); // no answer will come that sends the next one
}

void MOTIONBASETRANS::onRequest() {
    if (sent_.size() <= 1)
        sendNext();
}

// --- answers -----------------------------------------------------------------------------------

/// True when it ended a request.
bool MOTIONBASETRANS::takeAnswer() {
    const KOVA_LINK_EVENT& event = machine_.GetData();
    const auto found = std::ranges::find_if(sent_, [&event](const MOTION_REQUEST& request) {
        return event.isAnswerTo(request.number);
    });
    if (found == sent_.end())
        return false;
    found->succeeded = event.succeeded();
    if (--found->outstanding > 0 && found->succeeded)
        return false;
    const MOTION_REQUEST ended = std::move(*found);
    sent_.erase(found);
    finish(ended);
    return true;
}

void MOTIONBASETRANS::onAnswer() {
    if (takeAnswer())
        sendNext();
}

void MOTIONBASETRANS::finish(const MOTION_REQUEST& request) {
    if (request.id != -1)
        report(KOVA_MOTION_DONE, request.id, request.succeeded);
}

// --- stopping ----------------------------------------------------------------------------------

void MOTIONBASETRANS::beginStop() {
    if (sent_.size() <= 1)
        machine_.PostEvent(EV_DONE);
}

void MOTIONBASETRANS::onAnswerBeforeStop() {
    if (takeAnswer() && sent_.size() <= 1)
        machine_.PostEvent(EV_DONE);
}

void MOTIONBASETRANS::sendStop() {
    MOTION_REQUEST stop = stopRequest();
    if (stop.send && stop.send(*core_, &stop.number)) {
        stop.succeeded = true;
        sent_.push_front(std::move(stop));
    }
    if (sent_.empty())
        machine_.PostEvent(EV_DONE);
}

void MOTIONBASETRANS::onAnswerAfterStop() {
    if (takeAnswer() && sent_.empty())
        machine_.PostEvent(EV_DONE);
}

void MOTIONBASETRANS::endSent() {
    for (const MOTION_REQUEST& ended : std::exchange(sent_, {}))
        finish(ended);
}

void MOTIONBASETRANS::endAll() {
    isEnding_ = true; // whoever hears of it may not ask for the next one
    for (const MOTION_REQUEST& dropped : std::exchange(waiting_, {}))
        finish(dropped);
    endSent();
    isEnding_ = false;
}

} // namespace MOTIONBASETRANS1
