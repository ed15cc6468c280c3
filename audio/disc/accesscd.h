#pragma once

#include "audio/disc/cdtransport.h"

#include <atomic>

/// Drives, their discs and the sound on them. Drives and audio tracks are counted from 0; frames
/// are of 16-bit stereo at 44100 Hz, 588 to a sector. Time-outs are in seconds. One thread at a
/// time.
class XS_ACCESSCD_accesscd1 {
public:
    virtual ~XS_ACCESSCD_accesscd1() = default;

    /// `kind` is one of CD_TRANSPORT. True also when there is no drive.
    bool Open(uint32_t kind, uint32_t timeout);
    void Close() { transport_.Close(); }
    /// While it is set, the drive is asked nothing more, and all that needs it fails.
    void SetStopFlag(const std::atomic<bool>* stop) { stop_ = stop; }

    int32_t GetDriveCount() const { return int32_t(drives_.size()); }
    /// -1 when there is none.
    int32_t FindDrive(int32_t adapter, int32_t target, int32_t lun) const;
    CD_DRIVE_INFO GetDriveInfo(int32_t drive) const;

    /// -1 selects none. Without `readToc` the drive has no tracks yet.
    void SelectDrive(int32_t drive, uint32_t timeout, bool readToc);
    int32_t GetSelectedDrive() const { return selected_; }
    bool TestUnitReady(uint32_t timeout);
    void RefreshTrackList(uint32_t timeout);

    int32_t GetAudioTrackCount() const { return int32_t(audioTracks_.size()); }
    double GetTrackSeconds(int32_t track) const;
    int32_t GetTrackFrames(int32_t track) const;

    bool ReadFrames(int32_t track, uint32_t startFrame, uint32_t frames, uint32_t* out,
                    int32_t attempts, uint32_t timeout);
    bool ReadTrackSectors(int32_t track, int32_t sector, int32_t count, uint8_t* out,
                          int32_t attempts, uint32_t timeout);
    /// Silence stands for what lies behind the track's end; `ended` when that is all of it.
    bool ReadTrackSectorsPadded(int32_t track, int32_t sector, int32_t count, uint8_t* out,
                                int32_t attempts, uint32_t timeout, bool* ended);

private:
    CdSender sender(uint32_t timeout);
    const CD_TOC_ENTRY* findTrack(int32_t track) const;

    CD_TRANSPORT transport_;
    ARRAY<CD_DRIVE_INFO> drives_;
    int32_t selected_ = -1;
    ARRAY<CD_TOC_ENTRY> toc_;
    ARRAY<CD_TOC_ENTRY> audioTracks_;
    const std::atomic<bool>* stop_ = nullptr;
};
