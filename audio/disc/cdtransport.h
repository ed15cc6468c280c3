#pragma once

#include "audio/disc/aspi.h"
#include "audio/disc/cddrives.h"
#include "audio/disc/disc_commands.h"

/// The drives that the system knows itself. All instances share one table of them, which lives from
/// the first `Open` to the last `Close`.
class CD_IOCTL_TRANSPORT {
public:
    ~CD_IOCTL_TRANSPORT() { Close(); }

    bool Open();
    void Close();
    int32_t GetDriveCount() const;
    /// Empty where there is none.
    WSTRING GetDriveName(int32_t drive) const;
    CdSender GetSender(int32_t drive, uint32_t seconds) const;

private:
    bool opened_ = false;
};

/// Chooses the way to the drives.
class CD_TRANSPORT {
public:
    enum Kind : uint32_t { kAspi, kSystem, kBySystemVersion, kAspiFirst };

    bool Open(uint32_t kind, uint32_t seconds);
    void Close();
    int32_t GetAdapterCount() const;
    CD_ADAPTER GetAdapter(int32_t index) const;
    /// For commands to one device; it fails when there is no such device.
    CdSender GetSender(const CD_DRIVE_INFO& drive, uint32_t seconds);

private:
    Kind kind_ = kAspi;
    CD_IOCTL_TRANSPORT ioctl_;
    ASPI32DLL_aspi1 aspi_;
};
