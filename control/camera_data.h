#pragma once

#include <cstdint>
#include <vector>

#include "base/membuf.h"
#include "control/kovacontrol.h"

namespace KOVACORE1 {
class KOVACORE;
}

/// The last camera picture, and what the robot has recognised in it.
class CameraData {
public:
    /// Fetches and decodes a picture of so many bytes. What cannot be read leaves the last good
    /// picture; the recognition is new in any case.
    void Refresh(KOVACORE1::KOVACORE& core, int jpegSize);

    const std::vector<uint8_t>& jpeg() const { return jpeg_; }
    const MEMBUF& pixels() const { return pixels_; }
    SIZE size() const { return size_; }

    const std::vector<char>& pattern() const { return pattern_; } ///< 0 or 1 a point
    SIZE patternSize() const { return patternSize_; }
    const std::vector<MarkEntry>& marks() const { return marks_; }
    const DetectedTarget& target() const { return target_; }
    const DetectedMark& markPair() const { return markPair_; }

private:
    struct Block;

    void refreshRecognition(KOVACORE1::KOVACORE& core);
    void take(Block block, SIZE patternSize);
    void takeTarget(Block block);
    void takePattern(Block block, SIZE size);

    std::vector<uint8_t> jpeg_, nextJpeg_;
    MEMBUF pixels_, nextPixels_;
    SIZE size_;
    std::vector<char> pattern_;
    SIZE patternSize_;
    std::vector<MarkEntry> marks_;
    DetectedTarget target_;
    DetectedMark markPair_;
};
