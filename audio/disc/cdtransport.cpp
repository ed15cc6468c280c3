#include "audio/disc/cdtransport.h"

#include "platform/media/disc_drive.h"

#include <mutex>

namespace {

std::mutex tableLock; // guards the table and its users
std::vector<platform::NamedDrive> table;
int tableUsers = 0;

platform::NamedDrive driveAt(int32_t drive) {
    const std::lock_guard lock(tableLock);
    return drive >= 0 && size_t(drive) < table.size() ? table[size_t(drive)]
                                                      : platform::NamedDrive();
}

} // namespace

bool CD_IOCTL_TRANSPORT::Open() {
    const std::lock_guard lock(tableLock);
    if (!opened_ && tableUsers++ == 0)
        table = platform::discDrives();
    opened_ = true;
    return true;
}

void CD_IOCTL_TRANSPORT::Close() {
    const std::lock_guard lock(tableLock);
    if (opened_ && --tableUsers == 0)
        table.clear();
    opened_ = false;
}

int32_t CD_IOCTL_TRANSPORT::GetDriveCount() const {
    const std::lock_guard lock(tableLock);
    return int32_t(table.size());
}

WSTRING CD_IOCTL_TRANSPORT::GetDriveName(int32_t drive) const {
    return WSTRING::ConstructFromAnsi(driveAt(drive).name.c_str());
}

CdSender CD_IOCTL_TRANSPORT::GetSender(int32_t drive, uint32_t seconds) const {
    return [device = driveAt(drive).drive, seconds](std::span<const uint8_t> command,
                                                    std::span<uint8_t> answer) {
        uint8_t status = 0;
        return device && device->send(command, answer, int(seconds) * 1000, &status) && status == 0;
    };
}

bool CD_TRANSPORT::Open(uint32_t kind, uint32_t seconds) {
    switch (kind) {
    case kAspi:
    case kAspiFirst:
        kind_ = kAspi;
        if (aspi_.Open(seconds * 1000))
            return true;
        if (kind == kAspi)
            return false;
        [[fallthrough]];
    case kSystem:
    case kBySystemVersion: // only systems of long ago had nothing of their own
        kind_ = kSystem;
        return ioctl_.Open();
    default:
        return false;
    }
}

void CD_TRANSPORT::Close() {
    if (kind_ == kAspi)
        aspi_.Close();
    else
        ioctl_.Close();
}

int32_t CD_TRANSPORT::GetAdapterCount() const {
    return kind_ == kAspi ? aspi_.GetAdapterCount() : 1;
}

CD_ADAPTER CD_TRANSPORT::GetAdapter(int32_t index) const {
    if (kind_ == kAspi)
        return aspi_.GetAdapter(index);
    CD_ADAPTER adapter{0, 0, {}, {}};
    for (int32_t i = 0; i < ioctl_.GetDriveCount(); ++i)
        adapter.devices.push_back({i, 0, CD_DEVICE::kDisc, {}, ioctl_.GetDriveName(i), true});
    return adapter;
}

CdSender CD_TRANSPORT::GetSender(const CD_DRIVE_INFO& drive, uint32_t seconds) {
    if (kind_ == kAspi)
        return aspi_.GetSender(drive.adapter, drive.target, drive.lun, seconds * 1000);
    return ioctl_.GetSender(drive.adapter == 0 ? drive.target : -1, seconds);
}
