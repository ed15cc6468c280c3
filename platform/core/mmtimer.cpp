#include "platform/core/mmtimer.h"

#include "platform/core/clock.h"

#include <condition_variable>
#include <mutex>

namespace {

/// Where all timers wait, so that a clock that is moved can wake them.
struct Waiting {
    std::mutex mutex;
    std::condition_variable_any changed;
    uint64_t changes = 0;
};

Waiting& waiting() {
    static auto* everlasting = new Waiting;
    return *everlasting;
}

void wakeAll() {
    const std::scoped_lock lock(waiting().mutex);
    ++waiting().changes;
    waiting().changed.notify_all();
}

int64_t now() {
    return platform::clock().steadyMicros();
}

/// Until the next tick, and moves `due` to the one after it. False when the timer was stopped.
bool waitForTick(int64_t& due, int64_t period, const std::stop_token& stop) {
    std::unique_lock lock(waiting().mutex);
    while (!stop.stop_requested()) {
        const int64_t time = now();
        if (time >= due) {
            due += ((time - due) / period + 1) * period;
            return true;
        }
        due = std::min(due, time + period); // another clock has taken over
        const auto hasMoved = [seen = waiting().changes] { return waiting().changes != seen; };
        if (platform::isClockReplaced())
            waiting().changed.wait(lock, stop, hasMoved);
        else
            waiting().changed.wait_for(lock, stop, std::chrono::microseconds(due - time), hasMoved);
    }
    return false;
}

} // namespace

bool MMTIMER::Start(int periodMs, std::function<void()> tick) {
    Stop();
    if (periodMs <= 0 || !tick)
        return false;
    platform::addClockListener(wakeAll);
    const int64_t period = int64_t(periodMs) * 1000;
    thread_ = std::jthread(
        [period, due = now() + period, tick = std::move(tick)](std::stop_token stop) mutable {
            while (waitForTick(due, period, stop))
                tick();
        });
    return true;
}
