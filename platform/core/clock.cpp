#include "platform/core/clock.h"

#include <algorithm>
#include <atomic>
#include <ctime>
#include <mutex>
#include <vector>

namespace platform {

namespace {

/// From 1601 to 1970, in 100 ns steps.
constexpr uint64_t kUnixEpoch = 116'444'736'000'000'000ull;

class MachineClock : public Clock {
public:
    int64_t steadyMicros() const override { return machineMicros(); }
    uint64_t fileTime() const override {
        timespec now;
        clock_gettime(CLOCK_REALTIME, &now);
        return kUnixEpoch + uint64_t(now.tv_sec) * 10'000'000 + uint64_t(now.tv_nsec) / 100;
    }
};

const MachineClock machineClock;
std::atomic<const Clock*> current = nullptr;

struct Listeners {
    std::mutex mutex;
    std::vector<void (*)()> all;
};

Listeners& listeners() {
    static auto* everlasting = new Listeners;
    return *everlasting;
}

} // namespace

int64_t machineMicros() {
    timespec now;
    clock_gettime(CLOCK_MONOTONIC, &now);
    return int64_t(now.tv_sec) * 1'000'000 + now.tv_nsec / 1000;
}

const Clock& clock() {
    const Clock* set = current.load(std::memory_order_acquire);
    return set ? *set : machineClock;
}

void setClock(const Clock* replacement) {
    current.store(replacement, std::memory_order_release);
    clockMoved();
}

void clockMoved() {
    std::unique_lock lock(listeners().mutex);
    const auto all = listeners().all;
    lock.unlock();
    for (const auto listener : all)
        listener();
}

bool isClockReplaced() {
    return current.load() != nullptr;
}

void addClockListener(void (*listener)()) {
    const std::scoped_lock lock(listeners().mutex);
    if (std::ranges::count(listeners().all, listener) == 0)
        listeners().all.push_back(listener);
}

ManualClock::ManualClock(uint64_t startFileTime) : start_(startFileTime) {}

int64_t ManualClock::steadyMicros() const {
    return micros_;
}

uint64_t ManualClock::fileTime() const {
    return start_ + uint64_t(micros_) * 10;
}

void ManualClock::advance(int64_t milliseconds) {
    micros_ += milliseconds * 1000;
    clockMoved();
}

} // namespace platform

uint32_t GetTickCount() {
    return uint32_t(platform::clock().steadyMicros() / 1000);
}
