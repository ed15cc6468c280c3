#include "control/machines/motionbasetrans.h"

#include <algorithm>
#include <utility>
#include <vector>

#include "platform/core/clock.h"

namespace MOTIONBASETRANS1 {

namespace {
constexpr size_t kMostSent = 2;
constexpr uint32_t kSilenceMs = 5000;
} // namespace

MOTIONBASETRANS::MOTIONBASETRANS() : LinkTrans(this, STATES) {
    constexpr auto endAll = &MOTIONBASETRANS::endAll;
    machine_.AddRows(DISABLED,
                     {{EV_ENABLE, IDLE, &MOTIONBASETRANS::resume}, {EV_RESET, DISABLED, endAll}});
    machine_.AddRows(IDLE, {{EV_DISABLE, DISABLED},
                            {EV_REQUEST, BUSY, &MOTIONBASETRANS::sendNext},
                            {EV_RESET, DISABLED, endAll}});
    machine_.AddRows(BUSY, {{EV_LINK, BUSY, &MOTIONBASETRANS::onAnswer},
                            {EV_REQUEST, BUSY, &MOTIONBASETRANS::sendNext},
                            {EV_INTERRUPT, BUSY, &MOTIONBASETRANS::sendInterruption},
                            {EV_DONE, IDLE},
                            {EV_DISABLE, STOP_WAITING, &MOTIONBASETRANS::beginStop},
                            {EV_RESET, DISABLED, endAll}});
    machine_.AddRows(STOP_WAITING, {{EV_LINK, STOP_WAITING, &MOTIONBASETRANS::onAnswerBeforeStop},
                                    {EV_DISABLE, STOP_WAITING, &MOTIONBASETRANS::beginStop},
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

bool MOTIONBASETRANS::takesRequests() const {
    return state() != DISABLED && state() != STOP_SENT && !isEnding_;
}

bool MOTIONBASETRANS::add(MOTION_REQUEST request) {
    if (!takesRequests())
        return false;
    waiting_.push_back(std::move(request));
    machine_.PostEvent(EV_REQUEST);
    return true;
}

bool MOTIONBASETRANS::interrupt(MOTION_REQUEST stop) {
    if (!takesRequests())
        return false;
    interruption_ = std::move(stop);
    // Inside a handler the event would wait for the host's callback, which may take any time.
    if (machine_.IsBusy())
        sendInterruption();
    else
        machine_.PostEvent(EV_INTERRUPT);
    return true;
}

// --- sending -----------------------------------------------------------------------------------

/// What a stop has left behind goes on.
void MOTIONBASETRANS::resume() {
    if (!waiting_.empty())
        machine_.PostEvent(EV_REQUEST);
}

/// The robot may have lost the ends of two motions. That of a third one stands for them.
bool MOTIONBASETRANS::hasRoom() const {
    return sent_.size() < kMostSent ||
           (sent_.back().queues && GetTickCount() - sentAt_ >= kSilenceMs);
}

void MOTIONBASETRANS::sendNext() {
    if (!waiting_.empty() && hasRoom()) {
        MOTION_REQUEST request = std::move(waiting_.front());
        waiting_.pop_front();
        isSending_ = true;
        sentAt_ = GetTickCount();
        request.succeeded = request.send(*core_, &request.number);
        isSending_ = false;
        if (request.succeeded)
            sent_.push_back(std::move(request));
        else
            finish(request);
    }
    if (isEmpty())
        machine_.PostEvent(EV_DONE);
    else if (!waiting_.empty() && hasRoom())
        machine_.PostEvent(EV_REQUEST); // what is with the robot may be a walk that never ends
}

void MOTIONBASETRANS::sendInterruption() {
    std::deque<MOTION_REQUEST> dropped;
    for (MOTION_REQUEST& request : std::exchange(waiting_, {}))
        (request.travels ? dropped : waiting_).push_back(std::move(request));
    MOTION_REQUEST stop = std::move(interruption_);
    stop.stops = true;
    if (stop.send(*core_, &stop.number))
        sent_.push_back(std::move(stop));
    for (const MOTION_REQUEST& request : dropped)
        finish(request);
    machine_.PostEvent(EV_REQUEST);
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
    auto over = found;
    // Told or not, what walked before a stop walks no more, and a motion is over before the next.
    if (ended.stops && (ended.succeeded || event.isUnanswered()))
        over = std::stable_partition(sent_.begin(), found, [](const MOTION_REQUEST& sent) {
            return !sent.travels && !sent.stops;
        });
    else if (ended.queues && ended.succeeded)
        over = sent_.begin();
    std::vector<MOTION_REQUEST> untold(over, found);
    sent_.erase(over, found + 1);
    for (MOTION_REQUEST& request : untold) {
        request.succeeded = false;
        finish(request);
    }
    finish(ended);
    return true;
}

void MOTIONBASETRANS::onAnswer() {
    if (!takeAnswer())
        return;
    if (machine_.GetData().isUnanswered()) // nobody expects any more what has waited for that
        endWaiting();
    sendNext();
}

void MOTIONBASETRANS::finish(const MOTION_REQUEST& request) {
    if (request.id != -1)
        report(kKovaMotionDone, request.id, request.succeeded);
}

// --- stopping ----------------------------------------------------------------------------------

void MOTIONBASETRANS::beginStop() {
    for (MOTION_REQUEST& request : sent_)
        request.succeeded = false; // until the robot says so: the wait may be given up
    if (hasRoom())
        machine_.PostEvent(EV_DONE);
}

void MOTIONBASETRANS::onAnswerBeforeStop() {
    if (takeAnswer() && sent_.size() < kMostSent)
        machine_.PostEvent(EV_DONE);
}

void MOTIONBASETRANS::sendStop() {
    MOTION_REQUEST stop = stopRequest();
    if (stop.send && stop.send(*core_, &stop.number)) {
        stop.succeeded = true;
        sent_.push_back(std::move(stop));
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

void MOTIONBASETRANS::endWaiting() {
    for (const MOTION_REQUEST& dropped : std::exchange(waiting_, {}))
        finish(dropped);
}

void MOTIONBASETRANS::endAll() {
    isEnding_ = true; // whoever hears of it may not ask for the next one
    endWaiting();
    endSent();
    isEnding_ = false;
}

} // namespace MOTIONBASETRANS1
