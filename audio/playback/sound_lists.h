#pragma once

#include "base/array.h"
#include "platform/core/clock.h"

#include <cstdint>

/// One device for sound. Without a module it is the default one of the system.
struct SOUND_DEVICE_RECORD {
    WSTRING description;
    WSTRING module; ///< by which it is opened
};

class SOUND_DEVICE_LIST : public ARRAY<SOUND_DEVICE_RECORD> {
public:
    /// The content is lost when the number changes.
    void SetCount(uint32_t count) {
        if (count != size())
            assign(count, {});
    }
    /// Returns the index of a new, empty record.
    int32_t Append() {
        emplace_back();
        return int32_t(size()) - 1;
    }
};

struct PCM_FORMAT_RECORD {
    uint32_t rate = 0, bits = 0, channels = 0;
    bool operator==(const PCM_FORMAT_RECORD&) const = default;
};

class PCM_FORMAT_LIST : public ARRAY<PCM_FORMAT_RECORD> {
public:
    void Resize(uint32_t count, const PCM_FORMAT_RECORD& fill) { resize(count, fill); }
};

/// Measures how long a piece of work takes, in milliseconds.
class PERF_STOPWATCH {
public:
    void Reset() { *this = PERF_STOPWATCH(); }
    bool Start() {
        start_ = platform::clock().steadyMicros();
        return isStarted_ = true;
    }
    /// False when it was not started.
    bool Stop() {
        if (isStarted_)
            elapsed_ = double(platform::clock().steadyMicros() - start_) / 1000;
        return isStarted_;
    }
    bool GetElapsed(double* milliseconds) const {
        if (isStarted_)
            *milliseconds = elapsed_;
        return isStarted_;
    }
    double GetElapsedMs() const { return elapsed_; }

private:
    bool isStarted_ = false;
    int64_t start_ = 0;
    double elapsed_ = 0;
};
