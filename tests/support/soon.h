#pragma once
// Acting inside a modal dialog, and waiting for a worker that sends no message.

#include "platform/core/messages.h"

#include <memory>

/// Runs in the next message loop of this thread: that of the dialog which is opened next.
inline void soon(std::function<void()> work) {
    using Work = std::function<void()>;
    static const HWND window = [] {
        RegisterClass({.name = u"Soon", .proc = [](HWND to, uint32_t message, WPARAM w, LPARAM l) {
                           if (message == WM_USER)
                               (*std::unique_ptr<Work>(reinterpret_cast<Work*>(l)))();
                           return DefWindowProc(to, message, w, l);
                       }});
        return CreateWindowEx(0, u"Soon", u"", 0, 0, 0, 0, 0, HWND_MESSAGE, 0, nullptr, nullptr);
    }();
    PostMessage(window, WM_USER, 0, reinterpret_cast<LPARAM>(new Work(std::move(work))));
}

/// Handles messages and asks again and again. False when it has not come true in a minute.
inline bool eventually(const std::function<bool()>& isTrue) {
    constexpr int kPollMs = 5, kPolls = 60'000 / kPollMs;
    for (int poll = 0; poll < kPolls; ++poll) {
        if (platform::pumpUntil(isTrue, kPollMs))
            return true;
    }
    return false;
}
