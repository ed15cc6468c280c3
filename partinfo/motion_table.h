#pragma once
// The key poses of the robot's repertoire, as the build reads them from resources/motions.

#include <string_view>

#include "partinfo/figure.h"

namespace partinfo {

/// Degrees of the joints, then pitch and roll.
using KeyPose = std::array<int16_t, kJointCount + 2>;

struct Motion {
    uint32_t id;
    const char* title; ///< English
    double seconds;
    bool relative; ///< its keys are added to whatever posture the robot has
    std::span<const KeyPose> keys;

    /// Key number `index` for a robot in the pose `rest`, within the joints' ranges and on the
    /// floor. A relative motion moves the legs only when it may.
    Pose poseAt(size_t index, const Pose& rest, bool mayMoveLegs) const;
};

std::span<const Motion> motions();
/// Null for an unknown id. Its last byte, the speed, does not count.
const Motion* findMotion(uint32_t id);
const Motion* findMotion(std::string_view title);

/// A pose of the whole body by its name in the table, such as "sit". Throws for an unknown one.
Pose namedPose(std::string_view name);

} // namespace partinfo
