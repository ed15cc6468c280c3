#include "audio/playback/wavefileplayer.h"

#include <algorithm>

namespace WAVEFILEPLAYER1 {

bool WAVEFILEPLAYER::Open(const WSTRING& path) {
    file_.Wait();
    const bool isOpen = reader_.Open(path);
    if (isOpen) {
        int channels = 0, rate = 0;
        reader_.GetFormat(&channels, &rate, nullptr);
        source_.assign(size_t(channels), FLOAT_BUFFER(kChunk));
        for (RESAMPLER_CHANNEL& resampler : resamplers_) {
            resampler.Init(uint32_t(rate), outputRate_);
            resampler.Reserve(rate / 4 + kChunk); // more than any block of a mix takes
        }
    }
    isOpen_ = isOpen;
    file_.Set();
    return isOpen;
}

void WAVEFILEPLAYER::Close() {
    file_.Wait();
    reader_.Close();
    isOpen_ = false;
    file_.Set();
}

bool WAVEFILEPLAYER::Read(float* const* out, int frames) {
    if (!file_.IsSignalled())
        return false;
    const bool hasEnded = !isOpen_ || readResampled(out, frames);
    if (hasEnded) {
        reader_.Close();
        isOpen_ = false;
    }
    file_.Set();
    return hasEnded;
}

/// True when the file had less than was asked for.
bool WAVEFILEPLAYER::readResampled(float* const* out, int frames) {
    RESAMPLER_CHANNEL& first = resamplers_[0];
    while (first.AvailableOutput() < frames) {
        const int count = reader_.ReadFramesPadded(kChunk, source_);
        if (count == 0)
            break;
        for (size_t i = 0; i < resamplers_.size(); ++i) // a single channel plays on both sides
            resamplers_[i].PushSamples(source_[std::min(i, source_.size() - 1)].data(), count);
    }
    const bool hasEnded = first.AvailableOutput() < frames;
    for (size_t i = 0; i < resamplers_.size(); ++i)
        resamplers_[i].PullAdd(out[i], frames);
    return hasEnded;
}

void WAVEFILEPLAYER::FillSilence(float* const* out, int frames) {
    for (int i = 0; i < 2; ++i)
        std::fill_n(out[i], std::max(frames, 0), 0.0f);
}

} // namespace WAVEFILEPLAYER1
