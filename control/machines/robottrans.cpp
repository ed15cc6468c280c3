#include "control/machines/robottrans.h"

#include <algorithm>
#include <utility>

namespace ROBOTTRANS1 {

ROBOTTRANS::ROBOTTRANS() : LinkTrans(this, STATES) {
    constexpr auto start = &ROBOTTRANS::start;
    constexpr auto awaitEnd = &ROBOTTRANS::awaitEnd;
    constexpr auto endFirst = &ROBOTTRANS::endFirst;
    constexpr auto endAll = &ROBOTTRANS::endAll;
    machine_.AddRows(OFFLINE, {{EV_ENABLE, READY}});
    machine_.AddRows(READY, {{EV_DISABLE, OFFLINE, endAll},
                             {EV_REQUEST, READY, &ROBOTTRANS::goOn},
                             {EV_NEXT, RUNNING, start},
                             {EV_RESET, OFFLINE, endAll}});
    machine_.AddRows(RUNNING, {{EV_LINK, RUNNING, awaitEnd},
                               {EV_FAILED, READY, endFirst},
                               {EV_ENDED, READY, endFirst},
                               {EV_REQUEST, STOPPING, &ROBOTTRANS::stop},
                               {EV_DISABLE, LOST, &ROBOTTRANS::stopAndForget},
                               {EV_RESET, OFFLINE, endAll}});
    machine_.AddRows(STOPPING, {{EV_LINK, STOPPING, awaitEnd},
                                {EV_ENDED, READY, endFirst},
                                {EV_DISABLE, LOST},
                                {EV_RESET, OFFLINE, endAll},
                                {EV_FAILED, RUNNING}});
    machine_.AddRows(LOST, {{EV_LINK, LOST, awaitEnd},
                            {EV_FAILED, OFFLINE, endAll},
                            {EV_ENDED, OFFLINE, endAll},
                            {EV_RESET, OFFLINE, endAll}});
}

// --- requests ----------------------------------------------------------------------------------

bool ROBOTTRANS::DoRobotFunction(int requestCode, int function) {
    return (function == 0 || function == 1) && request(requestCode, function);
}

bool ROBOTTRANS::StopRobotFunction() {
    return !requests_.empty() && request(-1, kStopMarker);
}

bool ROBOTTRANS::request(int requestCode, int function) {
    if (state() == OFFLINE || state() == LOST || isEnding_)
        return false;
    const int serial = ++lastSerial_;
    const int failedStops = failedStops_;
    requests_.push_back({requestCode, function, serial});
    if (!isSorting_) // else it takes part in what is sorted out
        machine_.PostEvent(EV_REQUEST);
    // While a stop waits for the robot, the function may end by itself. The next one has begun
    // then, or has ended too.
    const auto own = std::ranges::find(requests_, serial, &Request::serial);
    const bool waits = own != requests_.end() && own != requests_.begin();
    if (failedStops_ == failedStops || !waits)
        return true;
    requests_.erase(own);
    return false;
}

bool ROBOTTRANS::IsRequestPending(int requestCode) const {
    return std::ranges::any_of(requests_, [requestCode](const Request& each) {
        return each.function != kStopMarker && each.requestCode == requestCode;
    });
}

// --- steps -------------------------------------------------------------------------------------

void ROBOTTRANS::goOn() {
    if (!requests_.empty())
        machine_.PostEvent(EV_NEXT);
}

void ROBOTTRANS::start() {
    Request& first = requests_.front();
    if (!core_->DoRobotFunction(first.function, &first.number))
        machine_.PostEvent(EV_FAILED);
    else if (requests_.size() > 1)
        machine_.PostEvent(EV_REQUEST); // came while the others were told of their end
}

void ROBOTTRANS::stop() {
    if (core_->StopRobotFunction(requests_.front().number))
        return;
    ++failedStops_;
    machine_.PostEvent(EV_FAILED);
}

void ROBOTTRANS::stopAndForget() {
    core_->StopRobotFunction(requests_.front().number);
}

/// A function that the robot refuses to begin has no end of its own.
void ROBOTTRANS::awaitEnd() {
    const KOVA_LINK_EVENT& event = machine_.GetData();
    Request& first = requests_.front();
    const bool hasEnded = event.isAnswerTo(first.number, kStateReport);
    if (!hasEnded && (!event.isAnswerTo(first.number) || event.succeeded()))
        return;
    first.succeeded = event.succeeded();
    machine_.PostEvent(EV_ENDED);
}

void ROBOTTRANS::reportEnd(const Request& ended) {
    if (ended.function != kStopMarker)
        report(kKovaFunctionDone, ended.requestCode, ended.succeeded);
}

/// The host may ask for more, or for a stop, whenever it hears of an end.
void ROBOTTRANS::endFirst() {
    isSorting_ = true;
    const Request first = requests_.front();
    requests_.pop_front();
    reportEnd(first);
    auto dropped = std::exchange(requests_, {});
    if (!dropped.empty()) {
        if (dropped.back().function != kStopMarker)
            requests_.push_back(dropped.back());
        dropped.pop_back();
    }
    for (const Request& each : dropped)
        reportEnd(each);
    isSorting_ = false;
    goOn();
}

void ROBOTTRANS::endAll() {
    isEnding_ = true;
    for (const Request& each : std::exchange(requests_, {}))
        reportEnd(each);
    isEnding_ = false;
}

} // namespace ROBOTTRANS1
