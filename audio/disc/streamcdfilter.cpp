#include "audio/disc/streamcdfilter.h"

#include <algorithm>
#include <chrono>
#include <cmath>
#include <thread>

namespace STREAMCDFILTER1 {
namespace {

constexpr uint32_t kTimeout = 5; ///< seconds
constexpr int32_t kSectorsPerBlock = 27, kBlocks = 5;
constexpr uint32_t kRefillPercent = 50;
constexpr std::chrono::milliseconds kWait(5);

} // namespace

STREAMCD_streamcdfilter1::STREAMCD_streamcdfilter1() {
    readAhead_.Open(CD_TRANSPORT::kBySystemVersion, kSectorsPerBlock, kBlocks, kTimeout);
    readAhead_.Start();
}

STREAMCD_streamcdfilter1::~STREAMCD_streamcdfilter1() {
    readAhead_.Stop();
    readAhead_.Close();
}

void STREAMCD_streamcdfilter1::SelectDrive(int32_t drive) {
    XS_ACCESSCD_accesscd1& query = readAhead_.GetQuery();
    query.SelectDrive(drive, kTimeout, true);
    const std::lock_guard lock(mutex_);
    drive_ = query.GetDriveInfo(query.GetSelectedDrive());
    track_ = -1;
    trackRequested_ = true;
}

void STREAMCD_streamcdfilter1::SelectTrack(const CD_DRIVE_INFO& drive, int32_t track) {
    XS_ACCESSCD_accesscd1& query = readAhead_.GetQuery();
    int32_t index = 0;
    while (index < query.GetDriveCount() && query.GetDriveInfo(index) != drive)
        ++index;
    if (index == query.GetDriveCount())
        return;
    query.SelectDrive(index, kTimeout, true);
    if (track >= query.GetAudioTrackCount())
        track = -1;
    seconds_ = query.GetTrackSeconds(track);
    const std::lock_guard lock(mutex_);
    drive_ = drive;
    track_ = track;
    trackRequested_ = true;
}

bool STREAMCD_streamcdfilter1::IsDriveReady() {
    return readAhead_.GetQuery().TestUnitReady(kTimeout);
}

void STREAMCD_streamcdfilter1::RefreshTracks() {
    readAhead_.GetQuery().RefreshTrackList(kTimeout);
}

void STREAMCD_streamcdfilter1::SetTrack(int32_t track) {
    const std::lock_guard lock(mutex_);
    track_ = track;
    trackRequested_ = true;
}

void STREAMCD_streamcdfilter1::GetPlayState(int32_t* trackFrames, int32_t* position, double* fill) {
    const std::lock_guard lock(mutex_);
    *trackFrames = int32_t(status_.trackFrames);
    *position = int32_t(status_.position);
    *fill = status_.capacity > 0 ? double(status_.available) / status_.capacity : 0;
}

void STREAMCD_streamcdfilter1::SeekFraction(double fraction) {
    const std::lock_guard lock(mutex_);
    seekFrame_ = int32_t(status_.trackFrames * fraction);
    seekRequested_ = true;
}

bool STREAMCD_streamcdfilter1::seek(double seconds) {
    const double last = seconds_ * rate() - 1;
    const std::lock_guard lock(mutex_);
    seekFrame_ = int32_t(std::max(0.0, std::min(std::round(seconds * rate()), last)));
    seekRequested_ = true;
    return true;
}

int STREAMCD_streamcdfilter1::read(int16_t* frames, int max) {
    while (!isInterrupted_) {
        uint32_t got = 0;
        const Block block = readBlock(frames, uint32_t(max), &got);
        if (block != Block::Wait)
            return int(got);
        std::this_thread::sleep_for(kWait);
    }
    return 0;
}

STREAMCD_streamcdfilter1::Block STREAMCD_streamcdfilter1::readBlock(int16_t* frames, uint32_t max,
                                                                    uint32_t* got) {
    const std::lock_guard lock(mutex_);
    if (trackRequested_)
        readAhead_.StartTrack(drive_, track_, 0);
    if (seekRequested_)
        readAhead_.Seek(uint32_t(std::max(seekFrame_, 0)));
    isRefilling_ = isRefilling_ || trackRequested_ || seekRequested_;
    trackRequested_ = seekRequested_ = false;

    status_ = readAhead_.GetStatus();
    if (isRefilling_ && !status_.ended &&
        status_.available * 100 < status_.capacity * kRefillPercent)
        return Block::Wait;
    isRefilling_ = false;
    // The reader is at the end long before the ring has played out.
    const bool goesOn = readAhead_.ReadAvailable(max, frames, got);
    if (*got > 0)
        return Block::Sound;
    return goesOn ? Block::Wait : Block::End;
}

} // namespace STREAMCDFILTER1
