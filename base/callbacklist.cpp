#include "base/callbacklist.h"

#include <algorithm>

CALLBACKLIST::~CALLBACKLIST() {
    slots_->listeners.clear();
}

void CALLBACKLIST::Slots::trim() {
    while (!listeners.empty() && !listeners.back().function)
        listeners.pop_back();
}

int CALLBACKLIST::Add(Function function, void* context) {
    auto& listeners = slots_->listeners;
    auto slot = listeners.end();
    // An emptied slot may still lie before the caller in this round.
    if (slots_->callsRunning == 0)
        slot = std::find_if(listeners.begin(), listeners.end(),
                            [](const Listener& l) { return !l.function; });
    if (slot == listeners.end())
        slot = listeners.insert(slot, Listener());
    *slot = {function, context};
    return int(slot - listeners.begin());
}

void CALLBACKLIST::Remove(int slot) {
    if (slot < 0 || size_t(slot) >= slots_->listeners.size())
        return;
    slots_->listeners[size_t(slot)] = {};
    if (slots_->callsRunning == 0)
        slots_->trim();
}

void CALLBACKLIST::CallAll(int kind, int a, int b) {
    const std::shared_ptr<Slots> slots = slots_; // outlives this object when a listener ends it
    const size_t count = slots->listeners.size();
    ++slots->callsRunning;
    for (size_t i = 0; i < count && i < slots->listeners.size(); ++i) {
        const Listener listener = slots->listeners[i];
        if (listener.function)
            listener.function(kind, listener.context, a, b);
    }
    if (--slots->callsRunning == 0)
        slots->trim();
}
