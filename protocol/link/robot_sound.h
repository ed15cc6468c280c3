#pragma once
// Sound files that the robot's speaker can play as they are.

#include <optional>
#include <string>

namespace lumex {

struct RobotSound {
    static constexpr int kChunk = 1024; ///< bytes of one datagram

    int mode; ///< the robot's sound mode: 3 for 16 kHz with 16 bits, 15 for 8 kHz with 8 bits
    std::string samples;

    /// For how long one chunk plays.
    int chunkMs() const { return mode == 3 ? 32 : 128; }
};

/// Nothing for files that cannot be read and for all but these two forms, each with one channel.
std::optional<RobotSound> readRobotSound(const std::string& path);

} // namespace lumex
