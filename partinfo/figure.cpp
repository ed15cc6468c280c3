#include "partinfo/figure.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <vector>

namespace partinfo {
namespace {

constexpr Offset kNoseUp{0, -1, 0}, kNoseDown{0, 1, 0};
constexpr Offset kNoseLeft{0, 0, 1}, kNoseRight{0, 0, -1};
constexpr Offset kLeftUp{1, 0, 0}, kRightUp{-1, 0, 0};

constexpr Bone kBones[] = {
    {-1, {62, 0, 22}, kNoseUp},         // neck
    {kNeckTilt, {0, 0, 34}, kNoseLeft}, // head pan
    {kHeadTilt, {14, 0, -4}, kNoseUp},  // jaw
    {kHeadPan, {0, 0, 8}, kNoseUp},     // head tilt
    {-1, {56, -52, -10}, kNoseUp},      // right fore leg
    {4, {}, kRightUp},
    {5, {0, 0, -52}, kNoseUp},
    {-1, {56, 52, -10}, kNoseUp}, // left fore leg
    {7, {}, kLeftUp},
    {8, {0, 0, -52}, kNoseUp},
    {-1, {-56, -52, -10}, kNoseUp}, // right hind leg
    {10, {}, kRightUp},
    {11, {0, 0, -56}, kNoseUp},
    {-1, {-56, 52, -10}, kNoseUp}, // left hind leg
    {13, {}, kLeftUp},
    {14, {0, 0, -56}, kNoseUp},
    {-1, {-80, 0, 22}, kNoseDown},    // tail tilt
    {kTailTilt, {}, kNoseRight},      // tail pan
    {kHeadTilt, {6, 0, 62}, kNoseUp}, // ears
};
static_assert(std::size(kBones) == kJointCount);

Offset turned(Offset p, Offset axis, double degrees) {
    const double angle = degrees * std::numbers::pi / 180;
    const double c = std::cos(angle), s = std::sin(angle);
    const double along = (p.ahead * axis.ahead + p.left * axis.left + p.up * axis.up) * (1 - c);
    return {p.ahead * c + (axis.left * p.up - axis.up * p.left) * s + axis.ahead * along,
            p.left * c + (axis.up * p.ahead - axis.ahead * p.up) * s + axis.left * along,
            p.up * c + (axis.ahead * p.left - axis.left * p.ahead) * s + axis.up * along};
}

/// A ball on which the robot can rest.
struct Support {
    Offset centre; ///< with a level body
    double radius;
    bool fore, left;
};

std::vector<Support> supportsOf(Pose pose) {
    pose.pitch = pose.roll = 0;
    std::vector<Support> all;
    for (int leg = 0; leg < kLegs; ++leg) {
        const bool fore = isFore(leg), left = isLeft(leg);
        const int knee = legSlot(leg, kKnee);
        const Offset corner{(kBodyHalfSize.ahead - kBodyRounding) * (fore ? 1 : -1),
                            (kBodyHalfSize.left - kBodyRounding) * (left ? 1 : -1),
                            kBodyRounding - kBodyHalfSize.up};
        all.push_back({corner, kBodyRounding, fore, left});
        all.push_back({placeOf(pose, knee, {}), kKneeRadius, fore, left});
        all.push_back({placeOf(pose, knee, {0, 0, -shinLength(leg)}), kPawRadius, fore, left});
    }
    return all;
}

/// Sets one body angle so that the side that it lifts is as low as the other. Where legs reach past
/// each other there are several such angles: it takes the one at which the body lies lowest.
void balance(Pose& pose, double& angle, int reach, std::span<const Support> supports,
             bool Support::*lifted) {
    constexpr int kStep = 6;
    const auto sidesAt = [&](double tried) {
        angle = tried;
        const Offset ahead = placeOf(pose, -1, {1, 0, 0}), left = placeOf(pose, -1, {0, 1, 0}),
                     up = placeOf(pose, -1, {0, 0, 1});
        std::array lowest{HUGE_VAL, HUGE_VAL};
        for (const Support& support : supports) {
            const Offset& at = support.centre;
            const double middle = at.ahead * ahead.up + at.left * left.up + at.up * up.up;
            lowest[support.*lifted] = std::min(lowest[support.*lifted], middle - support.radius);
        }
        return lowest;
    };
    const auto needsMore = [&](double tried) {
        const auto lowest = sidesAt(tried);
        return lowest[true] < lowest[false];
    };
    double best = 0, bestFloor = -HUGE_VAL;
    for (int from = -reach; from < reach; from += kStep) {
        double low = from, high = from + kStep;
        if (!needsMore(low) || needsMore(high))
            continue;
        while (high - low > 0.001)
            (needsMore((low + high) / 2) ? low : high) = (low + high) / 2;
        if (const double floor = sidesAt(high)[0]; floor > bestFloor) {
            best = high;
            bestFloor = floor;
        }
    }
    angle = best;
}

} // namespace

std::span<const Bone> bones() {
    return kBones;
}

Pose limited(Pose pose) {
    for (size_t i = 0; i < pose.joints.size(); ++i)
        pose.joints[i] =
            std::clamp<double>(pose.joints[i], joints()[i].minDegrees, joints()[i].maxDegrees);
    return pose;
}

Pose resting(Pose pose) {
    const auto supports = supportsOf(pose);
    pose.roll = 0;
    balance(pose, pose.pitch, 66, supports, &Support::fore);
    balance(pose, pose.roll, 30, supports, &Support::left);
    return pose;
}

Offset placeOf(const Pose& pose, int slot, Offset point) {
    for (; slot >= 0; slot = kBones[slot].parent) {
        const Bone& bone = kBones[slot];
        point = turned(point, bone.axis, pose.joints[size_t(slot)]);
        point = {point.ahead + bone.origin.ahead, point.left + bone.origin.left,
                 point.up + bone.origin.up};
    }
    return turned(turned(point, kNoseUp, pose.pitch), kLeftUp, pose.roll);
}

double bodyHeight(const Pose& pose) {
    double lowest = 0;
    for (const Support& support : supportsOf(pose))
        lowest = std::min(lowest, placeOf(pose, -1, support.centre).up - support.radius);
    return -lowest;
}

} // namespace partinfo
