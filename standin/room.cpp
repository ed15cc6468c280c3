#include "standin/room.h"

#include <algorithm>
#include <cmath>
#include <deque>
#include <map>
#include <numbers>

namespace standin {
namespace {

constexpr Area kFurniture[] = {kSofa, kSideTable, kOwner, kPlant,   kShelf,
                               kPouf, kCabinet,   kTable, kToyChest};

bool holdsAlong(const Place& from, const Place& to, const auto& condition) {
    const int steps = int(from.distanceTo(to) / 20) + 1;
    for (int i = 1; i <= steps; ++i) {
        const double part = double(i) / steps;
        if (!condition(Place{std::lerp(from.x, to.x, part), std::lerp(from.y, to.y, part)}))
            return false;
    }
    return true;
}

/// Steps on a grid, found breadth first.
std::vector<Place> stepsBetween(const Place& from, const Place& to, double radius) {
    constexpr double kCell = 60;
    using Cell = std::pair<int, int>;
    const auto placeOf = [&](Cell cell) {
        return Place{from.x + cell.first * kCell, from.y + cell.second * kCell};
    };
    std::map<Cell, Cell> cameFrom = {{{0, 0}, {0, 0}}};
    Cell nearest{0, 0};
    for (std::deque<Cell> open{nearest}; !open.empty(); open.pop_front()) {
        const auto [x, y] = open.front();
        if (placeOf({x, y}).distanceTo(to) < placeOf(nearest).distanceTo(to))
            nearest = {x, y};
        for (const Cell& next : {Cell{x + 1, y}, {x - 1, y}, {x, y + 1}, {x, y - 1}})
            if (isFree(placeOf(next), radius) && cameFrom.emplace(next, Cell{x, y}).second)
                open.push_back(next);
    }
    std::vector<Place> steps;
    for (Cell cell = nearest; cell != Cell{0, 0}; cell = cameFrom[cell])
        steps.push_back(placeOf(cell));
    std::ranges::reverse(steps);
    if (isFree(to, radius))
        steps.push_back(to);
    return steps;
}

} // namespace

double wrapped(double radians) {
    return std::remainder(radians, 2 * std::numbers::pi);
}

double radians(double degrees) {
    return degrees * std::numbers::pi / 180;
}

double degrees(double radians) {
    return radians * 180 / std::numbers::pi;
}

Place Place::ahead(double distance) const {
    return {x + std::cos(heading) * distance, y + std::sin(heading) * distance, heading};
}

double Place::distanceTo(const Place& other) const {
    return std::hypot(other.x - x, other.y - y);
}

double Place::bearingOf(const Place& other) const {
    return wrapped(std::atan2(other.y - y, other.x - x) - heading);
}

bool Area::contains(const Place& place, double margin) const {
    return place.x > back - margin && place.x < front + margin && place.y > right - margin &&
           place.y < left + margin;
}

void Room::pushBall(double heading, double speed) {
    things[Thing::Ball].place.heading = heading;
    ballSpeed = speed;
}

void Room::step(double seconds) {
    constexpr double kFriction = 260;  // millimetres a second, each second
    constexpr double kKeptClear = 160; // so that the robot can always get at it
    if (ballSpeed <= 0)
        return;
    Place& ball = things[Thing::Ball].place;
    const Place next = ball.ahead(ballSpeed * seconds);
    if (isFree(next, kKeptClear))
        ball = next;
    else if (isFree({ball.x, next.y}, kKeptClear))
        ball.heading = std::numbers::pi - ball.heading;
    else
        ball.heading = -ball.heading;
    ballSpeed = std::max(0.0, ballSpeed - kFriction * seconds);
}

bool isFree(const Place& place, double radius) {
    const auto isInTheWay = [&](const Area& area) { return area.contains(place, radius); };
    return kWalls.contains(place, -radius) && std::ranges::none_of(kFurniture, isInTheWay);
}

bool isOpenView(const Place& from, const Place& to, double height) {
    return holdsAlong(from, to, [height](const Place& place) {
        return std::ranges::none_of(kFurniture, [&](const Area& area) {
            return area.height > height && area.contains(place, 0);
        });
    });
}

std::vector<Place> wayBetween(const Place& from, const Place& to, double radius) {
    const auto isStraight = [radius](const Place& a, const Place& b) {
        return holdsAlong(a, b, [radius](const Place& place) { return isFree(place, radius); });
    };
    if (isStraight(from, to))
        return {to};
    const auto steps = stepsBetween(from, to, radius);
    std::vector<Place> corners;
    for (size_t i = 0; i < steps.size(); ++i)
        if (i + 1 == steps.size() ||
            !isStraight(corners.empty() ? from : corners.back(), steps[i + 1]))
            corners.push_back(steps[i]);
    return corners;
}

} // namespace standin
