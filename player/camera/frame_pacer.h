#pragma once

#include "platform/core/mmtimer.h"

#include <atomic>
#include <cstdint>

/// Calls a function so many times a second, on a thread of its own. Calls that come late are made
/// up for, unless they are very many: then the next one is told how many were skipped.
class FRAME_PACER {
public:
    ~FRAME_PACER() { Stop(); }

    bool Start(int framesPerSecond, std::function<void(int skipped)> frame);
    /// Waits for a call that runs.
    void Stop();

private:
    void Tick();

    int framesPerSecond_ = 0;
    std::function<void(int skipped)> frame_;
    int64_t startMicros_ = 0, next_ = 0;
    std::atomic<bool> isRunning_ = false;
    MMTIMER timer_;
};
