#include "control/machines/robottrans.h"

#include <algorithm>
#include <utility>

namespace ROBOTTRANS1 {

ROBOTTRANS::ROBOTTRANS() : LINK_TRANS(this, STATES) {
    constexpr auto start = &ROBOTTRANS::start;
    constexpr auto awaitEnded = &ROBOTTRANS::awaitEnded;
    constexpr auto endFirst = &ROBOTTRANS::endFirst;
    constexpr auto endAll = &ROBOTTRANS::endAll;
    machine_.AddRows(OFFLINE, {{EV_ENABLE, READY}});
    machine_.AddRows(READY, {{EV_DISABLE, OFFLINE, endAll},
                             {EV_REQUEST, RUNNING, start},
                             {EV_NEXT, RUNNING, start},
                             {EV_RESET, OFFLINE, endAll}});
    machine_.AddRows(RUNNING, {{EV_LINK, RUNNING, &ROBOTTRANS::awaitTakenOrEnded},
                               {EV_FAILED, READY, endFirst},
                               {EV_ENDED, READY, endFirst},
                               {EV_REQUEST, STOPPING, &ROBOTTRANS::stop},
                               {EV_DISABLE, LOST, &ROBOTTRANS::stopAndForget},
                               {EV_RESET, OFFLINE, endAll}});
    machine_.AddRows(STOPPING, {{EV_LINK, STOPPING, awaitEnded},
                                {EV_ENDED, READY, endFirst},
                                {EV_DISABLE, LOST},
                                {EV_RESET, OFFLINE, endAll},
                                {EV_FAILED, RUNNING}});
    machine_.AddRows(
        LOST,
        {{EV_LINK, LOST, awaitEnded}, {EV_ENDED, OFFLINE, endAll}, {EV_RESET, OFFLINE, endAll}});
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
    requests_.push_back({requestCode, function, serial});
    refused_ = false;
    machine_.PostEvent(EV_REQUEST);
    if (refused_)
        std::erase_if(requests_, [serial](const REQUEST& each) { return each.serial == serial; });
    return !refused_;
}

bool ROBOTTRANS::IsRequestPending(int requestCode) const {
    return std::ranges::any_of(requests_, [requestCode](const REQUEST& each) {
        return each.function != kStopMarker && each.requestCode == requestCode;
    });
}

// --- steps -------------------------------------------------------------------------------------

void ROBOTTRANS::start() {
    REQUEST& first = requests_.front();
    if (!core_->DoRobotFunction(first.function, &first.number))
        machine_.PostEvent(EV_FAILED);
}

void ROBOTTRANS::stop() {
    if (core_->StopRobotFunction())
        return;
    refused_ = true;
    machine_.PostEvent(EV_FAILED);
}

void ROBOTTRANS::stopAndForget() {
    core_->StopRobotFunction();
}

void ROBOTTRANS::awaitTakenOrEnded() {
    const KOVA_LINK_EVENT& event = machine_.GetData();
    if (event.isAnswerTo(requests_.front().number) && !event.succeeded())
        machine_.PostEvent(EV_ENDED);
    else
        awaitEnded();
}

void ROBOTTRANS::awaitEnded() {
    const KOVA_LINK_EVENT& event = machine_.GetData();
    if (!event.isAnswerTo(requests_.front().number, kStateReport))
        return;
    requests_.front().succeeded = event.succeeded();
    machine_.PostEvent(EV_ENDED);
}

void ROBOTTRANS::reportEnd(const REQUEST& ended) {
    if (ended.function != kStopMarker)
        report(KOVA_FUNCTION_DONE, ended.requestCode, ended.succeeded);
}

void ROBOTTRANS::endFirst() {
    // First sort out what stays: the host may ask for more when it hears of the end.
    auto ended = std::exchange(requests_, {});
    if (ended.size() > 1) {
        if (ended.back().function != kStopMarker)
            requests_.push_back(ended.back());
        ended.pop_back();
    }
    for (const REQUEST& each : ended)
        reportEnd(each);
    if (!requests_.empty())
        machine_.PostEvent(EV_NEXT);
}

void ROBOTTRANS::endAll() {
    isEnding_ = true;
    for (const REQUEST& each : std::exchange(requests_, {}))
        reportEnd(each);
    isEnding_ = false;
}

} // namespace ROBOTTRANS1
