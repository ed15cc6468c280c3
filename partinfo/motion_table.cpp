#include "partinfo/motion_table.h"

#include <algorithm>
#include <stdexcept>
#include <string>

namespace partinfo {
namespace {

constexpr int16_t kResting = INT16_MIN; // a body angle that follows from the legs
constexpr size_t kPitch = kJointCount, kRoll = kJointCount + 1;

struct NamedPose {
    std::string_view name;
    KeyPose key;
};

#include "motion_rows.inc"

Pose wholePose(const KeyPose& key) {
    Pose pose;
    std::copy_n(key.begin(), kJointCount, pose.joints.begin());
    pose = limited(pose);
    if (key[kPitch] == kResting)
        return resting(pose);
    pose.pitch = key[kPitch];
    pose.roll = key[kRoll] == kResting ? 0 : key[kRoll];
    return pose;
}

const Motion* findIf(const auto& isIt) {
    const auto found = std::ranges::find_if(kMotions, isIt);
    return found == std::end(kMotions) ? nullptr : found;
}

} // namespace

Pose Motion::poseAt(size_t index, const Pose& rest, bool mayMoveLegs) const {
    if (!relative)
        return wholePose(keys[index]);
    Pose pose = rest;
    for (size_t slot = 0; slot < kJointCount; ++slot)
        if (mayMoveLegs || slot < kFirstLeg || slot >= kTailTilt)
            pose.joints[slot] += keys[index][slot];
    return mayMoveLegs ? resting(limited(pose)) : limited(pose);
}

std::span<const Motion> motions() {
    return kMotions;
}

const Motion* findMotion(uint32_t id) {
    return findIf([id](const Motion& motion) { return motion.id >> 8 == id >> 8; });
}

const Motion* findMotion(std::string_view title) {
    return findIf([title](const Motion& motion) { return motion.title == title; });
}

Pose namedPose(std::string_view name) {
    const auto found = std::ranges::find(kPoses, name, &NamedPose::name);
    if (found == std::end(kPoses))
        throw std::invalid_argument("no pose is named " + std::string(name));
    return wholePose(found->key);
}

} // namespace partinfo
