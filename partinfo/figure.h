#pragma once
// How the robot's parts hang together, and how it rests on the floor. The stand-in moves by it and
// the 3D model is built around it, so that a posture of the one is a posture of the other.

#include <array>

#include "partinfo/part_table.h"

namespace partinfo {

/// Millimetres.
struct Offset {
    double ahead = 0, left = 0, up = 0;
};

struct Bone {
    int parent;    ///< slot of the joint on which it hangs, -1 for the body
    Offset origin; ///< from the parent's joint, or from the middle of the body
    Offset axis;   ///< positive angles turn about it by the right-hand rule
};
/// In slot order.
std::span<const Bone> bones();

inline constexpr int kLegs = 4;
enum LegJoint { kSwing, kLift, kKnee };
constexpr int legSlot(int leg, LegJoint joint) {
    return kFirstLeg + leg * 3 + joint;
}
constexpr bool isFore(int leg) {
    return leg < 2;
}
constexpr bool isLeft(int leg) {
    return leg % 2 == 1;
}

inline constexpr Offset kBodyHalfSize{88, 44, 37};
inline constexpr double kBodyRounding = 24, kKneeRadius = 14, kPawRadius = 16;
/// From the knee to the middle of the paw.
constexpr double shinLength(int leg) {
    return isFore(leg) ? 52 : 57;
}

/// Degrees.
struct Pose {
    std::array<double, kJointCount> joints{};
    double pitch = 0; ///< lifts the nose
    double roll = 0;  ///< lifts the left side, after the pitch
};

/// Every joint within its range.
Pose limited(Pose pose);
/// With the pitch and roll at which front and back, left and right all touch the floor.
Pose resting(Pose pose);
/// Where a point of the part behind a joint (-1: the body) lies from the middle of the body.
Offset placeOf(const Pose& pose, int slot, Offset point);
/// How high the middle of the body is when its lowest part touches the floor.
double bodyHeight(const Pose& pose);

} // namespace partinfo
