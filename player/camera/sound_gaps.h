#pragma once

#include <cstdint>
#include <optional>

/// Finds where the robot's sound was lost on its way. Its blocks carry no numbers, so only the
/// clock tells: late blocks catch up with it, and after lost ones the sound stays behind.
/// All times are microseconds.
class SoundGaps {
public:
    struct Gap {
        int64_t length = 0;
        int64_t age = 0; ///< the sound that has come since, the newest block included
    };

    /// For each block as it arrives. A gap is told once, and counts as filled then.
    std::optional<Gap> onBlock(int64_t now, int64_t length);

private:
    std::optional<int64_t> soundEnd_; ///< where the sound so far reaches, by the clock
    std::optional<Gap> suspected_;
    int blocksBehind_ = 0; ///< since the suspected gap
};
