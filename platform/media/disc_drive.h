#pragma once
// Drives for discs. They take the command blocks of the SCSI standard.

#include <cstdint>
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

} // namespace platform
