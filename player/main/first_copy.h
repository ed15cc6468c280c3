#pragma once

#include "platform/core/messages.h"
#include "platform/core/shared_block.h"

/// Lets one copy of the program run in a session; a later start only brings that one forward.
class FirstCopy {
public:
    /// What the first copy's window hears of a later start.
    static uint32_t showMessage();

    /// False when another copy runs; that one has been asked to show itself then.
    bool claim();
    void publish(HWND window);

private:
    platform::SessionMark mark_;
    platform::SharedBlock window_;
};
