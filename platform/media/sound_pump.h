#pragma once
// Moves sound along a chain: a source, any number of transforms, and an end that makes the others
// wait until somebody wants more.

#include <condition_variable>
#include <cstdint>
#include <memory>
#include <mutex>
#include <thread>
#include <vector>

#include "platform/media/rate_converter.h"
#include "platform/media/sound_source.h"

namespace platform {

/// One link of the chain. It is called by the thread of the pump, or while that rests; `beginFlush`
/// alone comes from another thread at any time.
class SoundInput {
public:
    virtual ~SoundInput() = default;

    /// The most frames that come at once; told before any sound.
    virtual void setChunkSize(int frames) = 0;
    /// What follows belongs at `start` seconds of the whole, and what was kept so far is void. Ends
    /// a flush.
    virtual void newSegment(double start) = 0;
    /// 16-bit stereo. May wait.
    virtual void receive(const int16_t* frames, int count) = 0;
    virtual void endOfStream() = 0;
    /// Whatever waits returns at once, and sound that still comes is dropped, until the next
    /// segment.
    virtual void beginFlush() = 0;
};

/// Reads a source on a thread of its own, into the first link. Controlled by one thread at a time.
class SoundPump {
public:
    /// The link, and all behind it, have to outlive the pump.
    SoundPump(std::unique_ptr<SoundSource> source, int rate, SoundInput& first);
    /// Waits for the source, which may hang in a file.
    ~SoundPump();

    void run();
    /// Returns when the links are at rest; the source may still be reading what will be dropped. A
    /// link that waits has to be released before.
    void hold();
    /// Returns when the links know of the new place; the sound follows as soon as the source is
    /// there. Goes on running when it ran.
    void seek(double seconds);

    SoundSource& source() { return *source_; }

private:
    void work();
    void move(std::unique_lock<std::mutex>& lock);
    void deliver(int count);

    std::unique_ptr<SoundSource> source_;
    SoundInput& first_;
    int rate_;
    std::unique_ptr<RateConverter> converter_; ///< only where the source has another rate
    std::vector<int16_t> chunk_;

    std::mutex mutex_; // guards what follows
    std::condition_variable changed_;
    bool isWanted_ = false, hasEnded_ = false, isClosing_ = false;
    bool isDelivering_ = false; ///< the thread is in the links
    int holds_ = 0;             ///< counts them: what was being read then is void
    bool isSeeking_ = false;    ///< the source has yet to go to `place_`
    double place_ = 0;
    std::thread thread_;
};

} // namespace platform
