#include "audio/disc/accesscd.h"

#include "platform/media/disc_drive.h"

#include <algorithm>
#include <cstring>
#include <vector>

using platform::kSectorSize;

namespace {

constexpr int32_t kFrameSize = 4;
constexpr int32_t kFramesPerSector = kSectorSize / kFrameSize;
constexpr double kBytesPerSecond = 44100.0 * kFrameSize;

} // namespace

bool XS_ACCESSCD_accesscd1::Open(uint32_t kind, uint32_t timeout) {
    if (!transport_.Open(kind, timeout))
        return false;
    drives_.clear();
    for (int32_t i = 0; i < transport_.GetAdapterCount(); ++i) {
        const CD_ADAPTER adapter = transport_.GetAdapter(i);
        for (const CD_DEVICE& device : adapter.devices)
            if (device.type == CD_DEVICE::kDisc)
                drives_.push_back(
                    {device.vendor, device.product, adapter.adapter, device.target, device.lun});
    }
    return true;
}

int32_t XS_ACCESSCD_accesscd1::FindDrive(int32_t adapter, int32_t target, int32_t lun) const {
    for (int32_t i = 0; i < GetDriveCount(); ++i) {
        const CD_DRIVE_INFO& drive = drives_[size_t(i)];
        if (drive.adapter == adapter && drive.target == target && drive.lun == lun)
            return i;
    }
    return -1;
}

CD_DRIVE_INFO XS_ACCESSCD_accesscd1::GetDriveInfo(int32_t drive) const {
    return drive >= 0 && drive < GetDriveCount() ? drives_[size_t(drive)] : CD_DRIVE_INFO();
}

/// To the selected drive.
CdSender XS_ACCESSCD_accesscd1::sender(uint32_t timeout) {
    return [send = transport_.GetSender(GetDriveInfo(selected_), timeout),
            stop = stop_](std::span<const uint8_t> command, std::span<uint8_t> answer) {
        return !(stop && *stop) && send(command, answer);
    };
}

void XS_ACCESSCD_accesscd1::SelectDrive(int32_t drive, uint32_t timeout, bool readToc) {
    selected_ = drive >= 0 && drive < GetDriveCount() ? drive : -1;
    toc_.clear();
    audioTracks_.clear();
    if (readToc)
        RefreshTrackList(timeout);
}

bool XS_ACCESSCD_accesscd1::TestUnitReady(uint32_t timeout) {
    return selected_ >= 0 && disc::testUnitReady(sender(timeout));
}

void XS_ACCESSCD_accesscd1::RefreshTrackList(uint32_t timeout) {
    toc_.clear();
    audioTracks_.clear();
    if (selected_ < 0)
        return;
    toc_ = disc::readToc(sender(timeout));
    std::ranges::copy_if(toc_, std::back_inserter(audioTracks_), [](const CD_TOC_ENTRY& entry) {
        return entry.audio && entry.track != CD_TOC_ENTRY::kLeadOut;
    });
}

const CD_TOC_ENTRY* XS_ACCESSCD_accesscd1::findTrack(int32_t track) const {
    return track >= 0 && track < GetAudioTrackCount() ? &audioTracks_[size_t(track)] : nullptr;
}

double XS_ACCESSCD_accesscd1::GetTrackSeconds(int32_t track) const {
    const CD_TOC_ENTRY* found = findTrack(track);
    return found ? found->length * double(kSectorSize) / kBytesPerSecond : 0;
}

int32_t XS_ACCESSCD_accesscd1::GetTrackFrames(int32_t track) const {
    const CD_TOC_ENTRY* found = findTrack(track);
    return found ? found->length * kFramesPerSector : 0;
}

bool XS_ACCESSCD_accesscd1::ReadFrames(int32_t track, uint32_t startFrame, uint32_t frames,
                                       uint32_t* out, int32_t attempts, uint32_t timeout) {
    const uint64_t end = uint64_t(startFrame) + frames;
    const auto first = int32_t(startFrame / kFramesPerSector);
    const auto count = int32_t((end + kFramesPerSector - 1) / kFramesPerSector) - first;
    std::vector<uint8_t> sectors(size_t(count) * kSectorSize);
    if (!ReadTrackSectors(track, first, count, sectors.data(), attempts, timeout))
        return false;
    memcpy(out, sectors.data() + size_t(startFrame % kFramesPerSector) * kFrameSize,
           size_t(frames) * kFrameSize);
    return true;
}

bool XS_ACCESSCD_accesscd1::ReadTrackSectors(int32_t track, int32_t sector, int32_t count,
                                             uint8_t* out, int32_t attempts, uint32_t timeout) {
    const CD_TOC_ENTRY* found = findTrack(track);
    return found && disc::readSectors(sender(timeout), found->start + sector, count, out, attempts);
}

bool XS_ACCESSCD_accesscd1::ReadTrackSectorsPadded(int32_t track, int32_t sector, int32_t count,
                                                   uint8_t* out, int32_t attempts, uint32_t timeout,
                                                   bool* ended) {
    const CD_TOC_ENTRY* found = findTrack(track);
    if (!found || count < 0)
        return false;
    const int32_t there = std::clamp(found->length - sector, 0, count);
    if (there > 0 && !ReadTrackSectors(track, sector, there, out, attempts, timeout))
        return false;
    std::fill_n(out + size_t(there) * kSectorSize, size_t(count - there) * kSectorSize, 0);
    *ended = there == 0;
    return true;
}
