#pragma once

#include "audio/wavestream/peaks.h"
#include "audio/wavestream/rawstream.h"
#include "base/thread.h"
#include "ui/core/timerwnd1.h"

/// Writes a recording and its tables as the sound comes. The number of frames has to be known.
class WAVESTREAMCTRLFILEWRITER {
public:
    ~WAVESTREAMCTRLFILEWRITER() { Finish(); }

    bool Create(const char16_t* path, uint32_t rate, uint32_t channels, uint32_t frames,
                uint32_t ratio);
    bool WriteFrames(int count, const float* const* channels);
    bool Finish();

private:
    RAWSTREAMWRITER raw_;
    PeakTableWriter tables_;
};

/// Builds the tables of a recording that exists, step by step.
class WAVESTREAMTABLEBUILDER {
public:
    bool Create(const char16_t* path, uint32_t ratio);
    /// False when it failed, also in the end.
    bool Step(double* progress, bool* done, uint32_t framesPerStep);
    /// Also ends a build that is not complete; its tables are then none.
    bool Finish();

private:
    RAWSTREAMREADER raw_;
    PeakTableWriter tables_;
    uint32_t channels_ = 0, frames_ = 0, position_ = 0;
};

/// `state` 0 reports progress, without a path; 1 that the build of `path` has ended, however.
using TABLE_PROGRESS_CALLBACK = void (*)(int state, const char16_t* path, double progress,
                                         void* context);

/// Builds tables on a thread of its own, and reports on the one that made it.
class RAW_TO_WAVESTREAMCTRLFILE_THREAD_wavestreamctrlfile1 : public THREAD_thread1 {
public:
    static constexpr uint32_t kFramesPerStep = 102400, kRatio = 100;

    ~RAW_TO_WAVESTREAMCTRLFILE_THREAD_wavestreamctrlfile1() override;

    void Init(HINSTANCE instance, int intervalMs, uint32_t framesPerStep, uint32_t ratio,
              TABLE_PROGRESS_CALLBACK callback, void* context);
    /// Stops a build that runs.
    void Start(const char16_t* path);
    void Stop();

private:
    void Run() override;
    void onTimer();

    std::atomic<bool> stop_ = false;
    std::atomic<double> progress_ = 0;
    uint32_t framesPerStep_ = kFramesPerStep, ratio_ = kRatio;
    WSTRING path_;
    TABLE_PROGRESS_CALLBACK callback_ = nullptr;
    void* context_ = nullptr;
    XS_TIMERWND_timerwnd1 timer_;
};
