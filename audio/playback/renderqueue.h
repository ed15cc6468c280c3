#pragma once

#include "audio/playback/sample_block.h"
#include "platform/media/sound_pump.h"

#include <array>
#include <condition_variable>
#include <mutex>

/// The end of a chain. It keeps the sound until the player asks for it, and makes the chain wait
/// as long as it has enough: reading is what paces playback.
class RenderQueue : public platform::SoundInput {
public:
    void Run();
    /// Lets go whoever waits. The queue keeps what it has.
    void Stop();

    /// As much as there is, then silence. While it does not run, silence alone. Waits for nobody
    /// longer than one block takes to copy.
    void ReadSamples(float* const channels[2], int frames);
    /// Seconds. Counts what has come in, so it runs ahead of what was read.
    double GetPosition() const;

    void setChunkSize(int frames) override;
    void newSegment(double start) override;
    void receive(const int16_t* frames, int count) override;
    void endOfStream() override;
    void beginFlush() override;

protected:
    using Convert = void (*)(float* left, float* right, const int16_t* in, int frames);
    /// The chain waits from `limit` frames on.
    RenderQueue(uint32_t rate, uint32_t limit, Convert convert);

    mutable std::mutex mutex_; // guards all but the scratch
    uint32_t rate_;
    int limit_;
    std::array<SAMPLE_BLOCK, 2> queue_;
    double segmentStart_ = 0;
    int64_t received_ = 0; ///< frames since then
    bool hasEnded_ = false;

private:
    const Convert convert_;
    std::condition_variable room_;
    std::array<FLOAT_BUFFER, 2> scratch_;
    bool isRunning_ = false, isFlushing_ = false;
};

/// The end of the graphs that play files and discs.
class AUDIOMEIDACTRL_RENDER : public RenderQueue {
public:
    AUDIOMEIDACTRL_RENDER(uint32_t rate, uint32_t limit);
    /// The stream has ended and all of it was read.
    bool IsFinished() const;
    /// Seconds; the place of the next sound that will be read.
    double GetReadPosition() const;
};

namespace AUDIOMEDIACTRLRENDERFILTER1 {

/// The same job with a limit that can change, and full scale at 32767.
class CDump : public RenderQueue {
public:
    CDump();
    void SetSampleRate(uint32_t hz);
    void SetBlockSize(uint32_t frames);
};

} // namespace AUDIOMEDIACTRLRENDERFILTER1
