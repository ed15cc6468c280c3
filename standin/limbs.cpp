#include "standin/limbs.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace standin {
namespace {

using namespace partinfo;

constexpr double kNeckSpeed = 180; // degrees a second
constexpr double kStrideSwing = 17, kStrideLift = 34, kCarryingJaw = -22;

double towards(double value, double goal, double most) {
    return std::abs(goal - value) <= most ? goal : value + std::copysign(most, goal - value);
}

} // namespace

void Limbs::moveThrough(std::vector<Pose> keys, double seconds) {
    keys.insert(keys.begin(), keyed());
    keys_ = std::move(keys);
    length_ = seconds;
    elapsed_ = 0;
}

double Limbs::lookAt(Look look) {
    wanted_ = {std::clamp(look.pan, -91.0, 91.0), std::clamp(look.tilt, -90.0, 90.0)};
    return std::max(std::abs(wanted_.pan - look_.pan), std::abs(wanted_.tilt - look_.tilt)) /
           kNeckSpeed;
}

void Limbs::step(double seconds, double strides) {
    age_ += seconds;
    elapsed_ = std::min(elapsed_ + seconds, length_);
    look_.pan = towards(look_.pan, wanted_.pan, kNeckSpeed * seconds);
    look_.tilt = towards(look_.tilt, wanted_.tilt, kNeckSpeed * seconds);
    stride_ = towards(stride_, strides != 0, seconds * 5);
    phase_ += strides * seconds * 2 * std::numbers::pi;
}

bool Limbs::isStill() const {
    return elapsed_ >= length_ && look_ == wanted_ && stride_ == 0;
}

Pose Limbs::keyed() const {
    if (elapsed_ >= length_)
        return keys_.back();
    const double position = elapsed_ / length_ * double(keys_.size() - 1);
    const size_t key = std::min(size_t(position), keys_.size() - 2);
    const double part = (1 - std::cos((position - double(key)) * std::numbers::pi)) / 2;
    const Pose &from = keys_[key], &to = keys_[key + 1];
    Pose pose{{}, std::lerp(from.pitch, to.pitch, part), std::lerp(from.roll, to.roll, part)};
    for (size_t i = 0; i < pose.joints.size(); ++i)
        pose.joints[i] = std::lerp(from.joints[i], to.joints[i], part);
    return pose;
}

Pose Limbs::pose() const {
    Pose pose = keyed();
    auto& joints = pose.joints;
    // A trot: the legs go in diagonal pairs, and each is drawn up on its way forward.
    for (int leg = 0; leg < kLegs; ++leg) {
        const double phase = phase_ + (isFore(leg) == isLeft(leg) ? 0 : std::numbers::pi);
        const double drawnUp = std::max(0.0, std::cos(phase)) * kStrideLift * stride_;
        joints[legSlot(leg, kSwing)] += std::sin(phase) * kStrideSwing * stride_ - drawnUp / 2;
        joints[legSlot(leg, kKnee)] += drawnUp;
    }
    pose.roll += std::sin(phase_) * stride_;
    joints[kHeadPan] += look_.pan;
    joints[kHeadTilt] += look_.tilt;
    joints[kTailPan] += std::sin(age_ * 7) * wagging + std::sin(phase_) * 15 * stride_;
    if (carries)
        joints[kJaw] = kCarryingJaw;
    return limited(pose);
}

} // namespace standin
