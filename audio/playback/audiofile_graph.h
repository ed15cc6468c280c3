#pragma once

#include "audio/playback/audioconstfilter.h"
#include "audio/playback/renderqueue.h"
#include "platform/media/sound_source.h"

#include <memory>
#include <mutex>

struct CD_DRIVE_INFO;

/// Plays one media file, stream or disc track: decodes ahead on a thread of its own, and gives the
/// sound out as float samples at whatever pace it is read. Its owner calls it from one thread at a
/// time, but `Read`, `IsDrained`, `GetPositionMs` and `Cancel`, which may come from any.
class AUDIOFILE_GRAPH {
public:
    using Filter = std::shared_ptr<AUDIOCONSTFILTER1::FILTER>;

    AUDIOFILE_GRAPH() = default;
    ~AUDIOFILE_GRAPH() { Release(); }

    /// Both count from the next `Open` on.
    void SetSampleRate(uint32_t hz) { sampleRate_ = hz; }
    void SetBlockSize(uint32_t frames) { blockSize_ = frames; }

    /// Takes the place of what was open; true once the first sound is decoded. `passThrough` works
    /// on the sound on its way; a plain one is made without it.
    bool Open(const char16_t* pathOrAddress, Filter passThrough = nullptr);
    /// `track` counts the audio tracks of the disc, from 0.
    bool OpenCd(const CD_DRIVE_INFO& drive, int track, Filter passThrough = nullptr);
    /// Ends a running `Open` at once, and refuses every later one: for the end of a worker.
    void Cancel();
    void Release();

    /// Goes on where it was stopped, as far as the source can seek.
    bool Run();
    void Stop();

    /// Silence where there is no sound (yet).
    void Read(float* const channels[2], int frames);
    /// All of it was read, or nothing is open.
    bool IsDrained() const;
    /// False, and `ms` as it was, for what has no known length.
    bool GetDurationMs(int64_t* ms) const;
    /// Runs ahead of what was read, by about one block.
    bool GetPositionMs(int64_t* ms) const;
    /// Of the duration, from 0 to 1.
    bool SeekFraction(double fraction);
    bool CanSeek() const;

private:
    void build(std::unique_ptr<platform::SoundSource> source, Filter passThrough);

    uint32_t sampleRate_ = 44100, blockSize_ = 1024;
    bool isRunning_ = false, wasStopped_ = false;

    /// Held for a change of `render_`, and by all who read it on other threads: the playing goes on
    /// while another file is opened.
    mutable std::mutex reading_;
    // Destroyed from the source on.
    std::unique_ptr<AUDIOMEIDACTRL_RENDER> render_;
    Filter filter_;
    std::unique_ptr<platform::SoundPump> pump_;

    std::mutex cancelling_; // guards what follows
    platform::SoundSource* opening_ = nullptr;
    bool isCancelled_ = false;
};
