#include "player/sound/kovafilter.h"

void KOVAFILTER::OnBlockSize(uint32_t frames) {
    blockSize_ = int(frames);
    for (FLOAT_BUFFER& channel : block_)
        channel.resize(frames);
    emptyRings();
}

void KOVAFILTER::OnRun() {
    analyser_ = SOUND_ANALYSER(int(GetSampleRate()));
    values_ = analyser_.GetValues();
    OnNewSegment();
}

void KOVAFILTER::OnNewSegment() {
    emptyRings();
    isStopped_ = false;
}

void KOVAFILTER::emptyRings() {
    for (SAMPLE_BLOCK& ring : rings_)
        ring.SetCapacity(blockSize_ + lookAhead_);
}

void KOVAFILTER::ProcessStereo(float* const channels[2], int frames) {
    for (int done = 0; done < frames && !isStopped_;) {
        const int part = std::min(frames - done, rings_[0].GetFree());
        analyser_.Process(channels[0] + done, channels[1] + done, part);
        values_ = analyser_.GetValues();
        for (size_t i = 0; i < rings_.size(); ++i)
            rings_[i].Write(channels[i] + done, part);
        done += part;
        if (rings_[0].GetFree() == 0)
            deliverBlock();
    }
}

void KOVAFILTER::OnEndOfStream() {
    while (!isStopped_ && rings_[0].GetCount() > 0)
        deliverBlock();
}

/// Filled up with silence where the rings hold less.
void KOVAFILTER::deliverBlock() {
    const int count = std::min(rings_[0].GetCount(), blockSize_);
    for (size_t i = 0; i < rings_.size(); ++i) {
        rings_[i].Read(block_[i].data(), count);
        std::fill(block_[i].begin() + count, block_[i].end(), 0.0f);
    }
    const float* const channels[] = {block_[0].data(), block_[1].data()};
    DeliverStereo(channels);
}
