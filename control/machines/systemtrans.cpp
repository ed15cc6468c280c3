#include "control/machines/systemtrans.h"

#include <utility>

namespace SYSTEMTRANS1 {

SYSTEMTRANS::SYSTEMTRANS() : LinkTrans(this, STATES) {
    constexpr auto endFirst = &SYSTEMTRANS::endFirst;
    constexpr auto endAll = &SYSTEMTRANS::endAll;
    machine_.AddRows(OFFLINE, {{EV_ENABLE, READY}});
    machine_.AddRows(READY, {{EV_SEND, WAITING, &SYSTEMTRANS::send},
                             {EV_DISABLE, OFFLINE, endAll},
                             {EV_RESET, OFFLINE, endAll}});
    machine_.AddRows(WAITING, {{EV_LINK, WAITING, &SYSTEMTRANS::awaitDone},
                               {EV_FAILED, READY, endFirst},
                               {EV_DONE, READY, endFirst},
                               {EV_DISABLE, LOST},
                               {EV_RESET, OFFLINE, endAll}});
    machine_.AddRows(LOST, {{EV_LINK, LOST, &SYSTEMTRANS::awaitDone},
                            {EV_DONE, OFFLINE, endAll},
                            {EV_RESET, OFFLINE, endAll}});
}

bool SYSTEMTRANS::SendCommand(int requestCode, int command, int p1, int p2, int p3, int p4) {
    if (state() == OFFLINE || state() == LOST || isEnding_)
        return false;
    commands_.push_back({requestCode, command, p1, p2, p3, p4});
    machine_.PostEvent(EV_SEND);
    return true;
}

void SYSTEMTRANS::send() {
    Command& first = commands_.front();
    const bool isSent =
        core_->SendCmd(first.command, first.p1, first.p2, first.p3, first.p4, &first.number);
    if (!isSent || first.isLate)
        machine_.PostEvent(EV_FAILED);
}

void SYSTEMTRANS::awaitDone() {
    const KOVA_LINK_EVENT& event = machine_.GetData();
    if (!event.isAnswerTo(commands_.front().number))
        return;
    commands_.front().succeeded = event.succeeded();
    for (Command& waiting : commands_)
        waiting.isLate |= event.isUnanswered();
    machine_.PostEvent(EV_DONE);
}

void SYSTEMTRANS::endFirst() {
    const Command ended = commands_.front();
    commands_.pop_front();
    report(kKovaCommandDone, ended.requestCode, ended.succeeded);
    if (!commands_.empty())
        machine_.PostEvent(EV_SEND);
}

void SYSTEMTRANS::endAll() {
    isEnding_ = true; // whoever hears of it may not queue the next one
    for (const Command& ended : std::exchange(commands_, {}))
        report(kKovaCommandDone, ended.requestCode, ended.succeeded);
    isEnding_ = false;
}

} // namespace SYSTEMTRANS1

namespace SYSTEMREMOTETRANS1 {

SYSTEMREMOTETRANS::SYSTEMREMOTETRANS() : LinkTrans(this, STATES) {
    machine_.AddRows(OFFLINE, {{EV_ENABLE, READY}});
    machine_.AddRows(READY, {{EV_DISABLE, OFFLINE}, {EV_RESET, OFFLINE}});
}

} // namespace SYSTEMREMOTETRANS1
