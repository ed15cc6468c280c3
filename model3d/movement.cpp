#include "model3d/movement.h"

#include "platform/core/clock.h"

namespace model3d {
namespace {

constexpr double kUnitsForEachPace = 0.02, kTrackHeight = -0.005;

double finiteOrNone(float value) {
    return std::isfinite(value) ? value : 0;
}

} // namespace

void Movement::catchUp() {
    advance((GetTickCount() - lastTick) * 0.001);
}

void Movement::advance(double seconds) {
    heading += seconds * turnRate;
    place = place +
            Vector{std::sin(radians(heading)), 0, -std::cos(radians(heading))} * (seconds * speed);
    lastTick = GetTickCount();
}

void Movement::addTrackPoint() {
    if (track.size() == kTrackPoints)
        track.pop_front();
    track.push_back({place.x, kTrackHeight, place.z});
}

void Movement::walk(bool moves, float pace) {
    if (moves || isMoving) {
        catchUp();
        addTrackPoint();
    }
    isMoving = moves;
    speed = finiteOrNone(pace) * kUnitsForEachPace;
}

void Movement::turn(float degreesPerSecond) {
    if (isMoving) {
        catchUp();
        addTrackPoint();
    }
    turnRate = finiteOrNone(degreesPerSecond);
}

void Movement::turnAtOnce(float degrees) {
    turnRate = finiteOrNone(degrees);
    advance(1);
    turnRate = 0;
}

} // namespace model3d
