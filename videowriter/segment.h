#pragma once

#include "platform/text/datetime.h"
#include "videowriter/recording.h"

#include <memory>
#include <string>
#include <vector>

/// One film file with its thumbnail. It is written under a temporary name, and gets one made of its
/// start and end when it is done.
class Segment {
public:
    Segment(std::string movieFolder, std::string thumbnailFolder, const QZVW_PARAMS& params)
        : movieFolder_(std::move(movieFolder)),
          thumbnailFolder_(std::move(thumbnailFolder)),
          params_(params) {}
    ~Segment() { finish(); }

    HRESULT start(Marker* marker);
    /// False when the film could not get its name. One without any content is no failure.
    bool finish();

    HRESULT write(QZVW_STREAMID stream, std::span<const uint8_t> bytes, bool isActive);
    /// Long or large enough to end.
    bool isDue() const;
    Recording& recording() { return *recording_; }

private:
    std::string finalName() const;
    void saveThumbnail(const std::string& path) const;

    const std::string movieFolder_, thumbnailFolder_;
    const QZVW_PARAMS params_;
    std::unique_ptr<Recording> recording_;
    std::string temporary_;
    platform::FileTime start_ = 0;      ///< UTC
    std::vector<uint8_t> firstPicture_; ///< as it was pushed
};

/// Bytes that have to stay free on a disk of that size.
constexpr uint64_t diskReserve(uint64_t total) {
    constexpr uint64_t most = 512ull << 20;
    return total / 10 < most ? total / 10 : most;
}

struct DiskSpace {
    uint64_t total = 0, free = 0;
};
/// Where the writer learns of the disk; replaceable in tests. False when it cannot be learned.
extern bool (*queryDiskSpace)(const std::string& folder, DiskSpace* out);
/// S_OK, or kWriterDiskFull below the reserve.
HRESULT checkDiskSpace(const std::string& folder);
