#pragma once

#include "audio/playback/audioconstfilter.h"
#include "audio/playback/sample_block.h"

/// Cuts the sound into blocks and changes nothing else. The last block is filled up with silence.
class NORMALFILTER : public AUDIOCONSTFILTER1::FILTER {
protected:
    void OnBlockSize(uint32_t frames) override;
    void OnInputChunk(uint32_t frames) override;
    void OnRun() override {}
    void OnHold() override {} // what is on its way arrives: nothing may get lost
    void OnNewSegment() override { resetRings(); }
    void ProcessStereo(float* const channels[2], int frames) override;
    void OnEndOfStream() override;

private:
    void resetRings();
    void deliver(int frames);

    int inputChunk_ = 0, blockSize_ = 0;
    std::array<SAMPLE_BLOCK, 2> rings_; ///< with room for one block and one chunk
    std::array<FLOAT_BUFFER, 2> output_;
};
