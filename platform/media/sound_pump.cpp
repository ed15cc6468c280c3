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
    source_->interrupt(true);
    changed_.wait(lock, [this] { return !isMoving_; });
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
        isMoving_ = isWanted_ && !hasEnded_;
        if (isMoving_) {
            move(lock);
        } else {
            changed_.notify_all();
            changed_.wait(lock);
        }
    }
}

/// One chunk, or the end.
void SoundPump::move(std::unique_lock<std::mutex>& lock) {
    const double place = place_;
    const bool isSeeking = isSeeking_;
    lock.unlock();
    bool isGood = true;
    if (isSeeking) {
        converter_.reset();
        isGood = source_->seek(place);
    }
    isGood = isGood && moveChunk();
    lock.lock();
    if (!isWanted_ && !isGood)
        return; // it was broken off, which is no end
    isSeeking_ = false;
    if (isGood)
        return;
    hasEnded_ = true;
    lock.unlock();
    first_.endOfStream();
    lock.lock();
}

bool SoundPump::moveChunk() {
    const int count = source_->read(chunk_.data(), kChunk);
    if (source_->rate() == rate_) {
        if (count > 0)
            first_.receive(chunk_.data(), count);
        return count > 0;
    }
    if (!converter_)
        converter_ = std::make_unique<RateConverter>(source_->rate(), rate_, 2);
    const std::vector<int16_t> sound =
        count > 0 ? converter_->add({chunk_.data(), size_t(count) * 2}) : converter_->finish();
    for (size_t at = 0; at < sound.size(); at += size_t(kChunk) * 2)
        first_.receive(&sound[at], int(std::min(sound.size() - at, size_t(kChunk) * 2) / 2));
    return count > 0;
}

} // namespace platform
