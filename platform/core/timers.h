#pragma once
// The timers of one thread's windows.

#include "platform/core/messages.h"

#include <vector>

namespace platform {

class Timers {
public:
    void set(HWND window, uintptr_t id, uint32_t milliseconds);
    bool kill(HWND window, uintptr_t id);
    void killAll(HWND window);

    /// The one that is due longest. Taking it starts its next round.
    bool nextDue(MSG* message, Remove remove);
    /// Until the next one is due; -1 without timers, or when only `clockMoved` can tell.
    int millisecondsToNext() const;

private:
    struct Timer {
        HWND window;
        uintptr_t id;
        int64_t interval, due; ///< microseconds
    };
    std::vector<Timer> timers_;
};

} // namespace platform
