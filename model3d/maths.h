#pragma once
// Left-handed axes with y up. Vectors are rows: v * a * b goes through a first, and a matrix has
// its translation in the last row.

#include <array>
#include <cmath>
#include <numbers>

namespace model3d {

constexpr double radians(double degrees) {
    return degrees * std::numbers::pi / 180;
}

struct Vector {
    double x = 0, y = 0, z = 0;

    Vector operator+(Vector other) const { return {x + other.x, y + other.y, z + other.z}; }
    Vector operator-(Vector other) const { return {x - other.x, y - other.y, z - other.z}; }
    Vector operator-() const { return {-x, -y, -z}; }
    Vector operator*(double factor) const { return {x * factor, y * factor, z * factor}; }
    Vector times(Vector other) const { return {x * other.x, y * other.y, z * other.z}; }
    double dot(Vector other) const { return x * other.x + y * other.y + z * other.z; }
    Vector cross(Vector o) const {
        return {y * o.z - z * o.y, z * o.x - x * o.z, x * o.y - y * o.x};
    }
    /// Of length 1; no length stays none.
    Vector unit() const {
        const double square = dot(*this);
        return square > 0 ? *this * (1 / std::sqrt(square)) : *this;
    }
    bool isFinite() const { return std::isfinite(x + y + z); }
};

/// Turns, stretches and moves; it has no perspective.
struct Matrix {
    std::array<Vector, 4> rows = {{{1, 0, 0}, {0, 1, 0}, {0, 0, 1}, {}}};

    static Matrix translation(Vector by) {
        Matrix out;
        out.rows[3] = by;
        return out;
    }
    /// About an axis of length 1: about x, y goes towards z.
    static Matrix rotation(Vector axis, double degrees) {
        const double c = std::cos(radians(degrees)), s = std::sin(radians(degrees));
        Matrix out;
        for (Vector& row : out.rows)
            row = row * c + axis.cross(row) * s + axis * (axis.dot(row) * (1 - c));
        return out;
    }
    static Matrix rotationX(double degrees) { return rotation({1, 0, 0}, degrees); }
    static Matrix rotationY(double degrees) { return rotation({0, 1, 0}, degrees); }
    /// About x, then y, then z.
    static Matrix rotation(Vector degrees) {
        return rotationX(degrees.x) * rotationY(degrees.y) * rotation({0, 0, 1}, degrees.z);
    }

    Vector direction(Vector v) const { return rows[0] * v.x + rows[1] * v.y + rows[2] * v.z; }
    Vector point(Vector v) const { return direction(v) + rows[3]; }
    Matrix operator*(const Matrix& then) const {
        return {{then.direction(rows[0]), then.direction(rows[1]), then.direction(rows[2]),
                 then.point(rows[3])}};
    }
    /// Turned further about its own origin, which stays where it is.
    Matrix turnedInPlace(const Matrix& turn) const {
        Matrix out = *this * turn;
        out.rows[3] = rows[3];
        return out;
    }
};

} // namespace model3d
