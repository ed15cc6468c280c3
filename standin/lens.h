#pragma once
// From the room to the camera's picture.

#include <cmath>

#include "standin/room.h"

namespace standin {

/// In the room, z upwards; or before the lens: x in depth, y to the left, z upwards.
struct Point {
    double x = 0, y = 0, z = 0;

    Point operator+(Point other) const { return {x + other.x, y + other.y, z + other.z}; }
    Point operator-(Point other) const { return {x - other.x, y - other.y, z - other.z}; }
    Point operator*(double factor) const { return {x * factor, y * factor, z * factor}; }
    double dot(Point other) const { return x * other.x + y * other.y + z * other.z; }
    Point cross(Point o) const { return {y * o.z - z * o.y, z * o.x - x * o.z, x * o.y - y * o.x}; }
};

/// Where the camera is and where it looks.
struct Sight {
    Place place;
    double tilt = 0, roll = 0; ///< radians
    double height = 210;
    bool operator==(const Sight&) const = default;
};

struct PictureSize {
    int width, height;
    bool operator==(const PictureSize&) const = default;
};

struct Lens {
    static constexpr double kNearest = 20;

    Lens(const Sight& sight, PictureSize picture)
        : size(picture),
          focal(picture.width * 0.922), // 57 degrees across
          eye{sight.place.x, sight.place.y, sight.height} {
        const double yaw = sight.place.heading;
        ahead = Point{std::cos(yaw), std::sin(yaw), 0} * std::cos(sight.tilt);
        ahead.z = std::sin(sight.tilt);
        const Point level{-std::sin(yaw), std::cos(yaw), 0};
        left = level * std::cos(sight.roll) + ahead.cross(level) * std::sin(sight.roll);
        up = ahead.cross(left);
    }

    Point before(Point point) const {
        const Point from = point - eye;
        return {from.dot(ahead), from.dot(left), from.dot(up)};
    }
    /// Of a point before the lens: column, row, and pixels for each millimetre there.
    Point pixelOf(Point point) const {
        const double scale = focal / point.x;
        return {size.width / 2.0 - point.y * scale, size.height / 2.0 - point.z * scale, scale};
    }

    PictureSize size;
    double focal; ///< pixels
    Point eye, ahead, left, up;
};

} // namespace standin
