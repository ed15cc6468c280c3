#pragma once
// Drives for discs. They take the command blocks of the SCSI standard; a disc image answers those
// that audio discs need in place of a drive.

#include <cstdint>
#include <functional>
#include <memory>
#include <span>
#include <string>
#include <vector>

namespace platform {

constexpr int kSectorSize = 2352; ///< of sound: 588 frames, 75 sectors a second

class DiscDrive {
public:
    virtual ~DiscDrive() = default;
    /// False when the drive does not answer within the time. Else `status` is what it says: 0 when
    /// it has carried out the command, 2 when a look at the reason is due. From any thread.
    virtual bool send(std::span<const uint8_t> command, std::span<uint8_t> answer, int milliseconds,
                      uint8_t* status) = 0;
};

struct NamedDrive {
    std::string name; ///< short, as "sr0"
    std::shared_ptr<DiscDrive> drive;
};
/// The drives of this computer that can be opened, and the cue sheet that `QUILLON_DISC` names as a
/// disc in a drive of its own.
std::vector<NamedDrive> discDrives();
/// For tests: from now on these are the drives. An empty list brings the computer's own back.
void setDiscDrives(std::vector<NamedDrive> drives);

struct DiscTrack {
    int number = 1;
    bool isAudio = true;
    int session = 1;
    int start = 0, length = 0; ///< sectors; between two tracks may lie some that belong to none
};

class DiscImage : public DiscDrive {
public:
    /// Fills one sector of sound; false where it cannot be read.
    using ReadSector = std::function<bool(int sector, uint8_t* sound)>;

    DiscImage(std::vector<DiscTrack> tracks, ReadSector read)
        : tracks_(std::move(tracks)), read_(std::move(read)) {}
    /// Null when the sheet, or a file that it names, cannot be read.
    static std::shared_ptr<DiscImage> openCueSheet(const std::string& path);

    bool send(std::span<const uint8_t> command, std::span<uint8_t> answer, int milliseconds,
              uint8_t* status) override;

private:
    std::vector<uint8_t> tracksByAddress() const;
    std::vector<uint8_t> sessions() const;
    std::vector<uint8_t> tracksOfSession(int session) const;
    std::vector<uint8_t> sound(int first, int count) const;
    int endOf(int session) const;

    std::vector<DiscTrack> tracks_;
    ReadSector read_;
};

} // namespace platform
