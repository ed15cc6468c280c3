#pragma once

#include <atomic>

#include "audio/playback/audiofile_graph.h"
#include "player/sound/sound_analyser.h"

class KOVAFILTER;

/// One sound on its way into the mix, through the analysis filter. It is opened once, and before
/// the mix gets it. `Pull` comes from the thread of the sound device, `Cancel` from any.
class SOUND_GRAPH {
public:
    void Configure(int sampleRate, int blockFrames, int lookAheadMs);
    /// A path or an address. Both can take seconds: see SoundOpener.
    bool OpenFile(const char16_t* path, float gain);
    bool OpenCd(const CD_DRIVE_INFO& drive, int track, float gain);
    /// Ends the opening of an address, for good.
    void Cancel() { graph_.Cancel(); }

    /// False when it runs already.
    bool Run();
    void Stop();

    void Pull(float* const channels[2], int frames);
    /// As the last `Pull` found them; negative before the first, and while it is stopped.
    SoundAnalysis GetAnalysis() const { return isRunning_ ? values_.load() : SoundAnalysis(); }

    bool IsDrained() const { return graph_.IsDrained(); }
    bool GetDurationMs(int64_t* ms) const { return graph_.GetDurationMs(ms); }
    bool GetPositionMs(int64_t* ms) const { return graph_.GetPositionMs(ms); }
    bool Seek(double fraction) { return graph_.SeekFraction(fraction); }

private:
    AUDIOFILE_GRAPH::Filter makeFilter(float gain);

    AUDIOFILE_GRAPH graph_;
    std::shared_ptr<KOVAFILTER> filter_;
    int lookAhead_ = 0; ///< frames
    float gain_ = 1;
    bool isRunning_ = false;
    std::atomic<SoundAnalysis> values_ = SoundAnalysis();
};
