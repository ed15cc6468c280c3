#pragma once

#include <atomic>

#include "audio/playback/audioconstfilter.h"
#include "audio/playback/sample_block.h"
#include "player/sound/sound_analyser.h"

/// Holds the sound back by a fixed time and measures what has just come in, so that its values
/// describe the music that is about to be heard.
class KOVAFILTER : public AUDIOCONSTFILTER1::FILTER {
public:
    explicit KOVAFILTER(int lookAheadFrames) : lookAhead_(lookAheadFrames) {}

    /// From any thread.
    SoundAnalysis GetValues() const { return values_; }

protected:
    void OnBlockSize(uint32_t frames) override;
    void OnInputChunk(uint32_t) override {}
    void OnRun() override;
    void OnHold() override { isStopped_ = true; }
    void OnNewSegment() override;
    void ProcessStereo(float* const channels[2], int frames) override;
    void OnEndOfStream() override;

private:
    void emptyRings();
    void deliverBlock();

    const int lookAhead_;
    int blockSize_ = 0;
    // All else belongs to the thread of the pump, or is touched while that rests.
    std::atomic<bool> isStopped_ = true;
    std::atomic<SoundAnalysis> values_ = SoundAnalysis{0, 0};

    SOUND_ANALYSER analyser_;
    std::array<SAMPLE_BLOCK, 2> rings_;
    std::array<FLOAT_BUFFER, 2> block_;
};
