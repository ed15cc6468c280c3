#include "audio/playback/normalfilter.h"

void NORMALFILTER::resetRings() {
    for (SAMPLE_BLOCK& ring : rings_)
        ring.SetCapacity(blockSize_ + inputChunk_);
}

void NORMALFILTER::OnBlockSize(uint32_t frames) {
    blockSize_ = int(frames);
    resetRings();
    for (FLOAT_BUFFER& channel : output_)
        channel.resize(frames);
}

void NORMALFILTER::OnInputChunk(uint32_t frames) {
    inputChunk_ = int(frames);
    resetRings();
}

void NORMALFILTER::ProcessStereo(float* const channels[2], int frames) {
    for (size_t i = 0; i < rings_.size(); ++i)
        rings_[i].Write(channels[i], frames);
    while (blockSize_ > 0 && rings_[0].GetCount() >= blockSize_)
        deliver(blockSize_);
}

void NORMALFILTER::OnEndOfStream() {
    if (const int rest = rings_[0].GetCount(); rest > 0)
        deliver(rest);
}

void NORMALFILTER::deliver(int frames) {
    for (size_t i = 0; i < rings_.size(); ++i) {
        rings_[i].Read(output_[i].data(), frames);
        std::fill(output_[i].begin() + frames, output_[i].end(), 0.0f);
    }
    const float* const channels[] = {output_[0].data(), output_[1].data()};
    DeliverStereo(channels);
}
