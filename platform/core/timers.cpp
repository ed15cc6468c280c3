#include "platform/core/timers.h"

#include "platform/core/clock.h"

#include <algorithm>

namespace platform {

namespace {
constexpr uint32_t kShortestInterval = 10; ///< ms; no timer is finer
}

void Timers::set(HWND window, uintptr_t id, uint32_t milliseconds) {
    kill(window, id);
    const int64_t interval = int64_t(std::max(milliseconds, kShortestInterval)) * 1000;
    timers_.push_back({window, id, interval, clock().steadyMicros() + interval});
}

bool Timers::kill(HWND window, uintptr_t id) {
    return std::erase_if(timers_,
                         [&](const Timer& t) { return t.window == window && t.id == id; }) > 0;
}

void Timers::killAll(HWND window) {
    std::erase_if(timers_, [&](const Timer& t) { return t.window == window; });
}

bool Timers::nextDue(MSG* message, Remove remove) {
    const auto first =
        std::min_element(timers_.begin(), timers_.end(),
                         [](const Timer& a, const Timer& b) { return a.due < b.due; });
    const int64_t now = clock().steadyMicros();
    if (first == timers_.end() || first->due > now)
        return false;
    *message = {
        .hwnd = first->window, .message = WM_TIMER, .wParam = first->id, .time = GetTickCount()};
    if (remove == Remove::Yes) {
        // In step with its start, unless that lies in the past already: missed rounds are gone.
        first->due += first->interval;
        if (first->due <= now)
            first->due = now + first->interval;
    }
    return true;
}

int Timers::millisecondsToNext() const {
    if (timers_.empty())
        return -1;
    int64_t due = INT64_MAX;
    for (const Timer& timer : timers_)
        due = std::min(due, timer.due);
    const int64_t left = due - clock().steadyMicros();
    if (left <= 0)
        return 0;
    return isClockReplaced() ? -1 : int(std::min<int64_t>((left + 999) / 1000, 1'000'000));
}

} // namespace platform
