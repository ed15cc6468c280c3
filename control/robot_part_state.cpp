#include "control/robot_part_state.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <numeric>

#include "linkclient/lumex.h"
#include "partinfo/part_info.h"

namespace {

constexpr size_t kAverageOf = 5;
constexpr int kNeckTilt = 0, kHeadPan = 1, kHeadTilt = 3; // slots
constexpr double kDegreesInRadian = 57.29579;

int jointDegrees(double microRadians) {
    return int(microRadians * 3.1830996e-7 * 180);
}

} // namespace

ROBOT_PART_STATE::ROBOT_PART_STATE() {
    const CPartInfo parts(kDesign);
    jointIds_.resize(size_t(parts.GetJointArray(nullptr)));
    parts.GetJointArray(jointIds_.data());
    slotOf_.resize(size_t(parts.GetSensorArray(nullptr)));
    parts.GetSensorArray(slotOf_.data());
    slots_.resize(slotOf_.size());
}

void ROBOT_PART_STATE::Update(const SensorRec* records, int count) {
    for (int i = 0; i < count; ++i) {
        const uint32_t id = records[i].kind;
        const int value = int(records[i].value);
        const size_t slot = id < slotOf_.size() ? size_t(slotOf_[id]) : slots_.size();
        if (slot < slots_.size())
            slots_[slot] = value;
        if (slot >= kJoints && id < accelerations_.size()) {
            auto& last = accelerations_[id];
            last.push_back(value);
            if (last.size() > kAverageOf)
                last.pop_front();
        }
        const bool inDegrees = id == 3 || id == 4 || id == 37;
        if (id < kSensorKinds)
            kinds_[id] = inDegrees ? int(value * 0.00005729579) : value;
    }
    for (size_t i = 0; i < kJoints; ++i)
        angles_[i] = float(jointDegrees(slot(i)));
}

int ROBOT_PART_STATE::GetKindValue(int sensorId) const {
    return sensorId >= 0 && sensorId < kSensorKinds ? kinds_[size_t(sensorId)] : 0;
}

double ROBOT_PART_STATE::gravity(int axis) const {
    const auto& last = accelerations_[size_t(axis)];
    if (last.empty())
        return 0;
    const int64_t sum = std::accumulate(last.begin(), last.end(), int64_t(0));
    return std::clamp(double(sum / int64_t(last.size())) * 1.0197162e-7, -1.0, 1.0);
}

void ROBOT_PART_STATE::GetBodyInclination(float* pitch, float* roll) const {
    double forward = -std::asin(gravity(0)) * kDegreesInRadian;
    double aside = std::asin(gravity(1)) * kDegreesInRadian;
    if (gravity(2) > 0) { // upside down: the larger angle goes on beyond 90 degrees
        const auto mirror = [](double angle) { return (angle >= 0 ? 180 : -180) - angle; };
        if (std::abs(int(aside)) < std::abs(int(forward)))
            forward = mirror(forward);
        else
            aside = mirror(aside);
    }
    if (pitch)
        *pitch = float(forward);
    if (roll)
        *roll = float(aside);
}

void ROBOT_PART_STATE::GetHeadAngle(int* pan, int* tilt) const {
    float pitch = 0;
    GetBodyInclination(&pitch, nullptr);
    *pan = jointDegrees(slot(kHeadPan));
    *tilt = jointDegrees(double(slot(kHeadTilt)) + slot(kNeckTilt)) + int(pitch);
}

bool ROBOT_PART_STATE::GetHeadRange(HeadRange* out) const {
    if (slots_.empty())
        return false;
    constexpr int kLying = 2; // status class
    float pitch = 0;
    GetBodyInclination(&pitch, nullptr);
    const int neck = jointDegrees(slot(kNeckTilt));
    int low = neck < -39 ? neck + 3 : neck - 7, high = neck + 47;
    if (status_ == kLying) {
        low = std::max(low, -15);
        high = std::max(high, -15);
    }
    *out = {-90, 90, low + int(pitch), high + int(pitch)};
    return true;
}
