#pragma once

#include "audio/pcm/wavefilewriter.h"
#include "audio/playback/sample_block.h"
#include "base/thread.h"

#include <atomic>
#include <mutex>

namespace WAVEFILERECODER1 {

/// Records sound into a WAVE file. The thread that plays only leaves its sound here; another one
/// writes it.
class WAVEFILERECODER : public THREAD_thread1 {
public:
    ~WAVEFILERECODER() override { Stop(); }

    /// `frameLimit` ends the recording; -1 for none. `ringFrames` is how far the disk may fall
    /// behind before sound is lost.
    bool Start(const WSTRING& path, int channels, int bits, int rate, int frameLimit,
               int ringFrames);
    /// Does nothing while no recording runs. Channels that are missing, or all of them where `in`
    /// is null, are silent.
    void Feed(const float* const* in, int channels, int frames);
    /// What was fed so far still gets into the file. False when any of it could not be written.
    bool Stop();

    uint32_t GetRecordedFrames() const { return written_; }
    /// True when the recording is complete, or has failed. `fraction` is of the limit, 0 without
    /// one.
    bool GetProgress(double* fraction) const;

private:
    void Run() override;
    int takeChunk();

    WAVEFILEWRITER writer_;
    std::vector<FLOAT_BUFFER> chunk_;
    int frameLimit_ = -1;
    std::atomic<uint32_t> written_ = 0;
    std::atomic<bool> stop_ = false, hasFailed_ = false;

    std::mutex mutex_; // guards what follows
    bool isRecording_ = false;
    std::vector<SAMPLE_BLOCK> rings_;
};

} // namespace WAVEFILERECODER1
