#include "audio/disc/streamcd.h"

#include "audio/pcm/conversion.h"
#include "platform/media/disc_drive.h"

#include <algorithm>
#include <chrono>
#include <cstring>

using platform::kSectorSize;

namespace {

constexpr int32_t kAttempts = 5;
constexpr std::chrono::milliseconds
    kStep(100); ///< between two blocks, so that the drive stays calm

} // namespace

bool XS_STREAMCD_streamcd1::Open(uint32_t kind, int32_t sectorsPerBlock, int32_t blockCount,
                                 uint32_t timeout) {
    {
        const std::lock_guard lock(mutex_);
        sectorsPerBlock_ = sectorsPerBlock;
        blockCount_ = blockCount;
        blockSamples_ = int64_t(sectorsPerBlock) * kSectorSize / 2;
        ring_.assign(size_t(blockSamples_ * blockCount), 0);
        filled_ = 0;
    }
    timeout_ = timeout;
    reader_.SetStopFlag(&stop_);
    return query_.Open(kind, timeout) && reader_.Open(kind, timeout);
}

void XS_STREAMCD_streamcd1::Close() {
    query_.Close();
    reader_.Close();
}

bool XS_STREAMCD_streamcd1::Start() {
    if (!IsFinished())
        return false;
    stop_ = false;
    return THREAD_thread1::Start();
}

void XS_STREAMCD_streamcd1::Stop() {
    {
        const std::lock_guard lock(mutex_);
        stop_ = true;
    }
    stopped_.notify_all();
    Wait();
}

void XS_STREAMCD_streamcd1::StartTrack(const CD_DRIVE_INFO& drive, int32_t track,
                                       uint32_t startFrame) {
    const std::lock_guard lock(mutex_);
    drive_ = drive;
    track_ = track;
    isNewTrack_ = true;
    trackFrames_ = 0;
    ended_ = false;
    restartPending_ = true;
    filled_ = 0;
    position_ = int64_t(startFrame) * 2;
}

void XS_STREAMCD_streamcd1::Seek(uint32_t frame) {
    const std::lock_guard lock(mutex_);
    ended_ = false;
    restartPending_ = true;
    filled_ = 0;
    position_ = int64_t(frame) * 2;
}

XS_STREAMCD_streamcd1::Status XS_STREAMCD_streamcd1::GetStatus() const {
    const std::lock_guard lock(mutex_);
    Status status;
    status.capacity = uint32_t(ring_.size() / 2);
    if (blockSamples_ > 0)
        status.available =
            uint32_t(std::max<int64_t>(0, filled_ * blockSamples_ - position_ % blockSamples_) / 2);
    status.ended = ended_;
    status.trackFrames = trackFrames_;
    status.position = uint32_t(position_ / 2);
    return status;
}

void XS_STREAMCD_streamcd1::Run() {
    for (;;) {
        const auto next = std::chrono::steady_clock::now() + kStep;
        fill();
        std::unique_lock lock(mutex_);
        if (stopped_.wait_until(lock, next, [this] { return stop_.load(); }))
            return;
    }
}

bool XS_STREAMCD_streamcd1::nextRequest(Request* request) {
    const std::lock_guard lock(mutex_);
    if (filled_ == blockCount_ || ended_)
        return false;
    const int64_t block = position_ / blockSamples_ + filled_;
    *request = {drive_, track_, int32_t(block * sectorsPerBlock_), isNewTrack_};
    isNewTrack_ = restartPending_ = false;
    return true;
}

void XS_STREAMCD_streamcd1::fill() {
    Request request;
    if (!nextRequest(&request))
        return;
    uint32_t trackFrames = 0;
    const bool isRead = readBlock(request, &trackFrames);
    deliver(isRead, trackFrames);
}

/// False at the track's end, and for everything that cannot be read.
bool XS_STREAMCD_streamcd1::readBlock(const Request& request, uint32_t* trackFrames) {
    if (request.isNewTrack) // there may be another disc in the drive by now
        reader_.SelectDrive(
            reader_.FindDrive(request.drive.adapter, request.drive.target, request.drive.lun),
            timeout_, true);
    *trackFrames = uint32_t(reader_.GetTrackFrames(request.track));
    block_.resize(size_t(sectorsPerBlock_) * kSectorSize);
    bool ended = false;
    const auto read = [&](int32_t attempts) {
        return reader_.ReadTrackSectorsPadded(request.track, request.sector, sectorsPerBlock_,
                                              block_.data(), attempts, timeout_, &ended);
    };
    // Asking first whether the drive is ready would cost a slow one as much as reading.
    return (read(1) || (reader_.TestUnitReady(timeout_) && read(kAttempts - 1))) && !ended;
}

void XS_STREAMCD_streamcd1::deliver(bool isRead, uint32_t trackFrames) {
    const std::lock_guard lock(mutex_);
    if (restartPending_)
        return;
    if (!isRead && stop_) { // broken off, which is no end
        isNewTrack_ = true;
        return;
    }
    trackFrames_ = trackFrames;
    ended_ = !isRead;
    if (!isRead || filled_ == blockCount_)
        return;
    const int64_t block = (position_ / blockSamples_ + filled_) % blockCount_;
    memcpy(&ring_[size_t(block * blockSamples_)], block_.data(), block_.size());
    ++filled_;
}

/// Under the lock.
uint32_t XS_STREAMCD_streamcd1::take(uint32_t frames, int16_t* out) {
    if (ring_.empty())
        return 0;
    const int64_t first = position_ / blockSamples_;
    const int64_t available = std::max<int64_t>(0, (first + filled_) * blockSamples_ - position_);
    const int64_t count = std::min(available, int64_t(frames) * 2);
    const auto size = int64_t(ring_.size()), at = position_ % size;
    const int64_t before = std::min(count, size - at);
    std::copy_n(ring_.begin() + at, before, out);
    std::copy_n(ring_.begin(), count - before, out + before);
    position_ += count;
    filled_ -= int32_t(position_ / blockSamples_ - first);
    return uint32_t(count / 2);
}

bool XS_STREAMCD_streamcd1::ReadAvailable(uint32_t frames, int16_t* out, uint32_t* got) {
    const std::lock_guard lock(mutex_);
    *got = take(frames, out);
    return !ended_;
}

bool XS_STREAMCD_streamcd1::Read(uint32_t frames, int16_t* out) {
    const std::lock_guard lock(mutex_);
    const uint32_t got = take(frames, out);
    if (got == frames)
        return true;
    std::fill_n(out + size_t(got) * 2, size_t(frames - got) * 2, int16_t(0));
    position_ += int64_t(frames - got) * 2;
    filled_ = 0;
    if (ended_)
        return false;
    restartPending_ = true; // reading goes on from the new position
    return true;
}

bool XS_STREAMCD_streamcd1::ReadFloatAvailable(uint32_t frames, float* const* channels,
                                               int32_t channelCount, uint32_t* got) {
    if (channelCount < 1)
        return false;
    scratch_.resize(size_t(frames) * 2);
    const bool goesOn = ReadAvailable(frames, scratch_.data(), got);
    StereoS16ToFloat(channels[0], channelCount > 1 ? channels[1] : nullptr, scratch_.data(),
                     int(*got));
    return goesOn;
}

bool XS_STREAMCD_streamcd1::ReadFloat(uint32_t frames, float* const* channels,
                                      int32_t channelCount) {
    if (channelCount < 1)
        return false;
    scratch_.resize(size_t(frames) * 2);
    const bool goesOn = Read(frames, scratch_.data());
    StereoS16ToFloat(channels[0], channelCount > 1 ? channels[1] : nullptr, scratch_.data(),
                     int(frames));
    return goesOn;
}
