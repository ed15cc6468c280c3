#include "audio/playback/renderqueue.h"

#include "audio/pcm/conversion.h"

RenderQueue::RenderQueue(uint32_t rate, uint32_t limit, Convert convert)
    : rate_(rate), limit_(int(limit)), convert_(convert) {}

void RenderQueue::Run() {
    const std::lock_guard lock(mutex_);
    isRunning_ = true;
}

void RenderQueue::Stop() {
    {
        const std::lock_guard lock(mutex_);
        isRunning_ = false;
    }
    room_.notify_all();
}

void RenderQueue::ReadSamples(float* const channels[2], int frames) {
    if (frames <= 0)
        return;
    int count = 0;
    bool hasRoom = false;
    {
        const std::lock_guard lock(mutex_);
        if (isRunning_)
            count = std::min(frames, queue_[0].GetCount());
        for (size_t i = 0; i < queue_.size(); ++i)
            queue_[i].Read(channels[i], count);
        hasRoom = queue_[0].GetCount() < limit_;
    }
    if (hasRoom)
        room_.notify_all();
    for (size_t i = 0; i < queue_.size(); ++i)
        std::fill_n(channels[i] + count, frames - count, 0.0f);
}

double RenderQueue::GetPosition() const {
    const std::lock_guard lock(mutex_);
    return segmentStart_ + double(received_) / rate_;
}

void RenderQueue::setChunkSize(int frames) {
    const std::lock_guard lock(mutex_);
    for (SAMPLE_BLOCK& channel : queue_)
        channel.SetCapacity(limit_ + frames);
}

void RenderQueue::newSegment(double start) {
    const std::lock_guard lock(mutex_);
    for (SAMPLE_BLOCK& channel : queue_)
        channel.SetCapacity(channel.GetCapacity());
    segmentStart_ = start;
    received_ = 0;
    hasEnded_ = isFlushing_ = false;
}

void RenderQueue::receive(const int16_t* frames, int count) {
    for (FLOAT_BUFFER& channel : scratch_)
        channel.resize(size_t(count));
    convert_(scratch_[0].data(), scratch_[1].data(), frames, count);
    std::unique_lock lock(mutex_);
    if (isFlushing_)
        return;
    for (size_t i = 0; i < queue_.size(); ++i) {
        queue_[i].MakeRoom(count); // a delivery is always taken whole
        queue_[i].Write(scratch_[i].data(), count);
    }
    received_ += count;
    room_.wait(lock,
               [this] { return !isRunning_ || isFlushing_ || queue_[0].GetCount() < limit_; });
}

void RenderQueue::endOfStream() {
    const std::lock_guard lock(mutex_);
    hasEnded_ = true;
}

void RenderQueue::beginFlush() {
    {
        const std::lock_guard lock(mutex_);
        isFlushing_ = true;
    }
    room_.notify_all();
}

AUDIOMEIDACTRL_RENDER::AUDIOMEIDACTRL_RENDER(uint32_t rate, uint32_t limit)
    : RenderQueue(rate, limit, StereoS16ToFloat) {}

bool AUDIOMEIDACTRL_RENDER::IsFinished() const {
    const std::lock_guard lock(mutex_);
    return hasEnded_ && queue_[0].GetCount() == 0;
}

double AUDIOMEIDACTRL_RENDER::GetReadPosition() const {
    const std::lock_guard lock(mutex_);
    return segmentStart_ + double(received_ - queue_[0].GetCount()) / rate_;
}

namespace AUDIOMEDIACTRLRENDERFILTER1 {
namespace {

void toFullScale(float* left, float* right, const int16_t* in, int frames) {
    constexpr float kScale = 1.0f / 32767;
    for (int i = 0; i < frames; ++i) {
        left[i] = kScale * float(in[2 * i]);
        right[i] = kScale * float(in[2 * i + 1]);
    }
}

} // namespace

CDump::CDump() : RenderQueue(44100, 1024, toFullScale) {}

void CDump::SetSampleRate(uint32_t hz) {
    const std::lock_guard lock(mutex_);
    rate_ = hz;
}

void CDump::SetBlockSize(uint32_t frames) {
    const std::lock_guard lock(mutex_);
    limit_ = int(frames);
}

} // namespace AUDIOMEDIACTRLRENDERFILTER1
