#include "platform/media/sound_pump.h"

namespace platform {
namespace {

constexpr int kChunk = 2048; ///< frames

} // namespace

SoundPump::SoundPump(std::unique_ptr<SoundSource> source, int rate, SoundInput& first)
    : source_(std::move(source)), first_(first), rate_(rate), chunk_(size_t(kChunk) * 2) {
    first_.setChunkSize(kChunk);
    first_.newSegment(0);
}

SoundPump::~SoundPump() {
    first_.beginFlush();
    {
        const std::lock_guard lock(mutex_);
        isClosing_ = true;
        isWanted_ = false;
        source_->interrupt(true);
    }
    changed_.notify_all();
    if (thread_.joinable())
        thread_.join();
}

void SoundPump::run() {
    {
        const std::lock_guard lock(mutex_);
        isWanted_ = true;
        source_->interrupt(false);
    }
    changed_.notify_all();
    if (!thread_.joinable())
        thread_ = std::thread(&SoundPump::work, this);
}

void SoundPump::hold() {
    std::unique_lock lock(mutex_);
    isWanted_ = false;
    ++holds_;
    source_->interrupt(true);
    changed_.wait(lock, [this] { return !isDelivering_; });
}

void SoundPump::seek(double seconds) {
    std::unique_lock lock(mutex_);
    const bool ran = isWanted_;
    lock.unlock();
    first_.beginFlush();
    hold();
    first_.newSegment(seconds);
    lock.lock();
    place_ = seconds;
    isSeeking_ = true;
    hasEnded_ = false;
    lock.unlock();
    if (ran)
        run();
}

void SoundPump::work() {
    std::unique_lock lock(mutex_);
    while (!isClosing_) {
        if (isWanted_ && !hasEnded_)
            move(lock);
        else
            changed_.wait(lock);
    }
}

/// One chunk, or the end.
void SoundPump::move(std::unique_lock<std::mutex>& lock) {
    const int holds = holds_;
    const double place = place_;
    const bool isSeeking = isSeeking_;
    lock.unlock();
    const bool isThere = !isSeeking || source_->seek(place);
    const int count = isThere ? source_->read(chunk_.data(), kChunk) : 0;
    lock.lock();
    if (holds != holds_ || isClosing_)
        return; // it was broken off, which is no end
    isSeeking_ = false;
    hasEnded_ = count <= 0;
    isDelivering_ = true;
    lock.unlock();
    if (isSeeking)
        converter_.reset();
    deliver(std::max(count, 0));
    if (count <= 0)
        first_.endOfStream();
    lock.lock();
    isDelivering_ = false;
    changed_.notify_all();
}

/// 0 brings what the converter still holds.
void SoundPump::deliver(int count) {
    if (source_->rate() == rate_) {
        if (count > 0)
            first_.receive(chunk_.data(), count);
        return;
    }
    if (!converter_)
        converter_ = std::make_unique<RateConverter>(source_->rate(), rate_, 2);
    const std::vector<int16_t> sound =
        count > 0 ? converter_->add({chunk_.data(), size_t(count) * 2}) : converter_->finish();
    for (size_t at = 0; at < sound.size(); at += size_t(kChunk) * 2)
        first_.receive(&sound[at], int(std::min(sound.size() - at, size_t(kChunk) * 2) / 2));
}

} // namespace platform
