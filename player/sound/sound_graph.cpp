#include "player/sound/sound_graph.h"

#include "player/sound/kovafilter.h"

void SOUND_GRAPH::Configure(int sampleRate, int blockFrames, int lookAheadMs) {
    lookAhead_ = int(int64_t(sampleRate) * lookAheadMs / 1000);
    graph_.SetSampleRate(uint32_t(sampleRate));
    graph_.SetBlockSize(uint32_t(blockFrames));
}

AUDIOFILE_GRAPH::Filter SOUND_GRAPH::makeFilter(float gain) {
    gain_ = gain;
    filter_ = std::make_shared<KOVAFILTER>(lookAhead_);
    return filter_;
}

bool SOUND_GRAPH::OpenFile(const char16_t* path, float gain) {
    return graph_.Open(path, makeFilter(gain));
}

bool SOUND_GRAPH::OpenCd(const CD_DRIVE_INFO& drive, int track, float gain) {
    return graph_.OpenCd(drive, track, makeFilter(gain));
}

bool SOUND_GRAPH::Run() {
    if (isRunning_)
        return false;
    values_ = SoundAnalysis();
    isRunning_ = graph_.Run();
    return isRunning_;
}

void SOUND_GRAPH::Stop() {
    graph_.Stop();
    isRunning_ = false;
}

void SOUND_GRAPH::Pull(float* const channels[2], int frames) {
    graph_.Read(channels, frames);
    for (float* channel : {channels[0], channels[1]})
        for (int i = 0; i < frames; ++i)
            channel[i] *= gain_;
    if (filter_)
        values_ = filter_->GetValues();
}
