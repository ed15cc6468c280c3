#include "audio/playback/wavefilerecoder.h"

#include <chrono>

namespace WAVEFILERECODER1 {
namespace {

constexpr int kChunk = 1024; ///< frames
constexpr std::chrono::milliseconds kIdle(40);

} // namespace

bool WAVEFILERECODER::Start(const WSTRING& path, int channels, int bits, int rate, int frameLimit,
                            int ringFrames) {
    Stop();
    if (ringFrames < 1 || !writer_.Create(path, channels, rate, bits))
        return false;
    written_ = 0;
    frameLimit_ = frameLimit;
    hasFailed_ = stop_ = false;
    chunk_.assign(size_t(channels), FLOAT_BUFFER(kChunk));
    {
        const std::lock_guard lock(mutex_);
        rings_.assign(size_t(channels), SAMPLE_BLOCK(ringFrames));
        isRecording_ = true;
    }
    if (THREAD_thread1::Start())
        return true;
    Stop();
    return false;
}

void WAVEFILERECODER::Feed(const float* const* in, int channels, int frames) {
    const std::lock_guard lock(mutex_);
    if (!isRecording_ || frames < 1)
        return;
    for (size_t i = 0; i < rings_.size(); ++i) {
        if (in && int(i) < channels)
            rings_[i].Write(in[i], frames);
        else
            rings_[i].WriteSilence(frames);
    }
}

bool WAVEFILERECODER::Stop() {
    {
        const std::lock_guard lock(mutex_);
        isRecording_ = false;
    }
    stop_ = true;
    Wait();
    if (writer_.IsOpen() && !writer_.Close())
        hasFailed_ = true;
    return !hasFailed_;
}

bool WAVEFILERECODER::GetProgress(double* fraction) const {
    const double limit = frameLimit_, written = written_;
    *fraction = limit > 0 ? written / limit : 0;
    return hasFailed_ || (frameLimit_ >= 0 && written >= limit);
}

void WAVEFILERECODER::Run() {
    while (!hasFailed_) {
        const bool isLast = stop_;
        const int count = takeChunk();
        if (count == 0) {
            if (isLast)
                return;
            std::this_thread::sleep_for(kIdle);
            continue;
        }
        if (writer_.WriteChannels(chunk_))
            written_ += uint32_t(count);
        else
            hasFailed_ = true;
    }
}

/// 0 when nothing is there, or no more wanted.
int WAVEFILERECODER::takeChunk() {
    const std::lock_guard lock(mutex_);
    int count = std::min(rings_[0].GetCount(), kChunk);
    if (frameLimit_ >= 0)
        count = std::min(count, frameLimit_ - int(written_));
    for (size_t i = 0; i < rings_.size() && count > 0; ++i) {
        chunk_[i].resize(size_t(count));
        rings_[i].Read(chunk_[i].data(), count);
    }
    return std::max(count, 0);
}

} // namespace WAVEFILERECODER1
