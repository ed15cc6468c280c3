#pragma once

#include "base/transmachine.h"
#include "control/kovacontrol.h"
#include "control/kovacore.h"
#include "control/message_interface.h"

/// What all machines below the connection have in common. In their first state, 0, they rest: the
/// link is down, or the computer may not use what they drive.
template <class Owner>
class LinkTrans {
public:
    void SetLinks(KOVACORE1::KOVACORE* core, KOVACTRLUNIT1::MESSAGE_INTERFACE* sink) {
        core_ = core;
        sink_ = sink;
    }
    void Enable() { machine_.PostEvent(EV_ENABLE); }
    /// Ends what runs in an orderly way, which may take a while.
    void Disable() { machine_.PostEvent(EV_DISABLE); }
    /// Ends at once.
    void Reset() { machine_.PostEvent(EV_RESET); }
    void OnLinkEvent(const KOVA_LINK_EVENT& event) { machine_.PostEvent(EV_LINK, event); }
    bool IsStopped() const { return state() == 0; }

protected:
    enum : int { EV_ENABLE, EV_DISABLE, EV_RESET, EV_LINK, EV_OWN };

    LinkTrans(Owner* self, int stateCount) : machine_(self) { machine_.SetStateCount(stateCount); }

    int state() const { return machine_.GetState(); }
    void report(KOVA_EVENT event, int code = -1, int value = 0, intptr_t data = 0) {
        sink_->ReportEvent(event, code, value, data, nullptr, nullptr);
    }
    // Handlers for the tables.
    template <KOVA_EVENT event>
    void report() {
        report(event);
    }
    /// Waits for the robot's answer to the request for a service.
    template <const RobotService& service, int granted, int refused>
    void awaitService() {
        const ServiceAnswer answer = machine_.GetData().answerOf(service);
        if (answer != ServiceAnswer::None)
            machine_.PostEvent(answer == ServiceAnswer::Granted ? granted : refused);
    }

    TRANS_MACHINE<Owner, KOVA_LINK_EVENT> machine_;
    KOVACORE1::KOVACORE* core_ = nullptr;
    KOVACTRLUNIT1::MESSAGE_INTERFACE* sink_ = nullptr;
};
