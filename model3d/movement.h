#pragma once

#include <cstdint>
#include <deque>

#include "model3d/maths.h"

namespace model3d {

/// Where the figure has walked to. It stays in the middle of the picture, and the floor moves.
struct Movement {
    static constexpr size_t kTrackPoints = 200;

    /// By the time since `lastTick`.
    void catchUp();
    void addTrackPoint();
    void walk(bool moves, float pace);
    void turn(float degreesPerSecond);
    void turnAtOnce(float degrees);

    Vector place;
    double heading = 0;  ///< degrees, to the left
    double speed = 0;    ///< units a second
    double turnRate = 0; ///< degrees a second
    bool isMoving = false;
    uint32_t lastTick = 0;
    std::deque<Vector> track;

private:
    void advance(double seconds);
};

} // namespace model3d
