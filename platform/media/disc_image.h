#pragma once

#include <functional>

#include "platform/media/disc_drive.h"

namespace platform {

struct DiscTrack {
    int number = 1;
    bool isAudio = true;
    int session = 1;
    int start = 0, length = 0; ///< sectors; between two tracks may lie some that belong to none
};

/// A disc in memory or in files, which answers the commands that audio discs need.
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
