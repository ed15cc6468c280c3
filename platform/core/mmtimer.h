#pragma once

#include <functional>
#include <thread>

/// A periodic timer on a thread of its own, by the clock in force (platform/core/clock.h). Ticks
/// keep their grid; those that were missed during a long call or a jump of the clock make one call.
class MMTIMER {
public:
    ~MMTIMER() { Stop(); }

    /// Stops a running timer first. The first call comes after one period. False without a period.
    bool Start(int periodMs, std::function<void()> tick);
    /// Waits for a call that runs, so it is not for that call itself. None comes afterwards.
    void Stop() { thread_ = {}; }
    bool IsActive() const { return thread_.joinable(); }

private:
    std::jthread thread_;
};
