#pragma once

#include <array>
#include <cstddef>
#include <cstdint>
#include <deque>
#include <vector>

struct SensorRec;

/// The robot's latest joint and sensor values, and what follows from them.
class ROBOT_PART_STATE {
public:
    static constexpr int kJoints = 19, kSensorKinds = 43;

    ROBOT_PART_STATE();

    void SetStatusClass(int status) { status_ = status; }
    void Update(const SensorRec* records, int count);

    /// Joints 3, 4 and 37 in degrees, all else as it came. 0 for an id that does not exist.
    int GetKindValue(int sensorId) const;
    int GetRobotDesign() const { return kDesign; }
    /// Degrees.
    void GetBodyInclination(float* pitch, float* roll) const;
    void GetHeadAngle(int* pan, int* tilt) const;
    struct HeadRange {
        int panMin, panMax, tiltMin, tiltMax;
    };
    /// How far the head gets now. False when the robot's parts are unknown.
    bool GetHeadRange(HeadRange* out) const;

    const std::vector<int>& jointIds() const { return jointIds_; }
    const std::array<float, kJoints>& jointAngles() const { return angles_; }

private:
    static constexpr int kDesign = 1;

    int slot(size_t index) const { return index < slots_.size() ? slots_[index] : 0; }
    /// 1 for the earth's gravity.
    double gravity(int axis) const;

    std::vector<int> jointIds_;
    std::vector<int> slotOf_; ///< by sensor id
    std::vector<int> slots_;
    std::array<float, kJoints> angles_{};
    std::array<int, kSensorKinds> kinds_{};
    std::array<std::deque<int>, 3> accelerations_; ///< the last few of each axis
    int status_ = 0;
};
