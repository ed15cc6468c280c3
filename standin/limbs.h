#pragma once
// How the stand-in's joints lie from moment to moment: key poses, the gait, and where it looks.

#include <vector>

#include "partinfo/motion_table.h"

namespace standin {

using partinfo::Pose;

/// Degrees from straight ahead: to the left, upwards.
struct Look {
    double pan = 0, tilt = 0;
    bool operator==(const Look&) const = default;
};

class Limbs {
public:
    /// From the present pose through the keys, evenly spread over the time. The last one stays.
    void moveThrough(std::vector<Pose> keys, double seconds);
    /// Returns the seconds that the head will take.
    double lookAt(Look look);
    /// `strides`: a second, below 0 backwards, 0 while it does not walk.
    void step(double seconds, double strides);

    Pose pose() const;
    bool isStill() const;

    bool carries = false; ///< something holds the jaw open
    double wagging = 0;   ///< degrees to either side

private:
    Pose keyed() const;

    std::vector<Pose> keys_{partinfo::namedPose("stand")};
    double length_ = 0, elapsed_ = 0;
    Look look_, wanted_;
    double phase_ = 0;  ///< of the gait, radians
    double stride_ = 0; ///< 0 to 1, so that the gait sets in and ends softly
    double age_ = 0;
};

} // namespace standin
