#include "standin/shapes.h"

#include <algorithm>
#include <numbers>

namespace standin {
namespace {

constexpr double kQuarter = std::numbers::pi / 2;
using Outline = std::vector<Point>;

Point normalOf(const Outline& corners) {
    const size_t count = corners.size();
    return (corners[count / 2] - corners[0]).cross(corners[count * 3 / 4] - corners[count / 4]);
}

void addLit(Faces& faces, Outline corners, Colour colour) {
    constexpr Point kToTheLight{-0.1, 0.55, 0.83};
    const Point normal = normalOf(corners);
    if (const double length = std::sqrt(normal.dot(normal)); length > 0.01)
        faces.push_back(
            {std::move(corners), shaded(colour, 0.86 + 0.26 * normal.dot(kToTheLight) / length)});
}

/// The skin over outlines with equally many corners, the lowest first, with floor and lid.
void addSkin(Faces& faces, const std::vector<Outline>& outlines, Colour colour) {
    addLit(faces, {outlines.front().rbegin(), outlines.front().rend()}, colour);
    for (size_t level = 1; level < outlines.size(); ++level) {
        const Outline &lower = outlines[level - 1], &upper = outlines[level];
        for (size_t i = 0, last = lower.size() - 1; i < lower.size(); last = i++)
            addLit(faces, {lower[last], lower[i], upper[i], upper[last]}, colour);
    }
    addLit(faces, outlines.back(), colour);
}

/// Around the area's core, which lies `inset` inside it.
Outline outlineOf(const Area& area, double inset, double radius, double z, int steps) {
    const double xs[] = {area.front - inset, area.back + inset};
    const double ys[] = {area.left - inset, area.right + inset};
    Outline outline;
    for (int corner = 0; corner < 4; ++corner)
        for (int step = 0; step <= steps; ++step) {
            const double angle = (corner + double(step) / std::max(steps, 1)) * kQuarter;
            outline.push_back({xs[corner == 1 || corner == 2] + std::cos(angle) * radius,
                               ys[corner / 2] + std::sin(angle) * radius, z});
        }
    return outline;
}

} // namespace

void Sheet::shape(std::span<const Spot> corners, Colour colour, double cover) {
    origin_ = origin_ + right_.cross(up_) * layer_;
    Face face{{}, colour, cover};
    for (const Spot& spot : corners)
        face.corners.push_back(origin_ + right_ * spot.u + up_ * spot.v);
    faces_.push_back(std::move(face));
}

void Sheet::shape(std::initializer_list<Spot> corners, Colour colour, double cover) {
    shape(std::span(corners), colour, cover);
}

void Sheet::box(double u, double v, double width, double height, Colour colour, double cover) {
    shape({{u, v}, {u + width, v}, {u + width, v + height}, {u, v + height}}, colour, cover);
}

void Sheet::oval(Spot middle, double halfWidth, double halfHeight, Colour colour, double cover,
                 double turn) {
    const int steps = halfWidth > 300 ? 64 : 24;
    const double c = std::cos(turn), s = std::sin(turn);
    std::vector<Spot> corners;
    for (int i = 0; i < steps; ++i) {
        const double angle = 4 * kQuarter * i / steps;
        const double u = std::cos(angle) * halfWidth, v = std::sin(angle) * halfHeight;
        corners.push_back({middle.u + u * c - v * s, middle.v + u * s + v * c});
    }
    shape(corners, colour, cover);
}

void Sheet::line(Spot from, Spot to, double width, Colour colour) {
    constexpr int kSteps = 6;
    const double across = std::atan2(to.v - from.v, to.u - from.u) + kQuarter;
    std::vector<Spot> corners;
    for (int end = 0; end < 2; ++end)
        for (int i = 0; i <= kSteps; ++i) {
            const double angle = across + (end + double(i) / kSteps) * 2 * kQuarter;
            const Spot& middle = end ? to : from;
            corners.push_back(
                {middle.u + std::cos(angle) * width / 2, middle.v + std::sin(angle) * width / 2});
        }
    shape(corners, colour);
}

void addBlock(Faces& faces, const Area& area, double bottom, double rounding, Colour colour) {
    const int steps = rounding > 20 ? 4 : rounding > 0;
    std::vector<Outline> outlines{outlineOf(area, rounding, rounding, bottom, steps)};
    for (int step = 0; step <= steps; ++step) {
        const double angle = kQuarter * step / std::max(steps, 1);
        outlines.push_back(outlineOf(area, rounding, rounding * std::cos(angle),
                                     area.height - rounding * (1 - std::sin(angle)), steps));
    }
    addSkin(faces, outlines, colour);
}

void addTurned(Faces& faces, const Place& place, std::initializer_list<Ring> rings, Colour colour) {
    const int steps = rings.begin()->radius > 50 ? 24 : 8;
    std::vector<Outline> outlines;
    for (const Ring& ring : rings) {
        outlines.emplace_back();
        for (int i = 0; i < steps; ++i) {
            const Place corner =
                Place{place.x, place.y, 4 * kQuarter * i / steps}.ahead(ring.radius);
            outlines.back().push_back({corner.x, corner.y, ring.z});
        }
    }
    addSkin(faces, outlines, colour);
}

bool isTurnedTo(const Face& face, Point eye) {
    return normalOf(face.corners).dot(eye - face.corners[0]) > 0;
}

void addShadow(Faces& faces, const Area& area, double darkness) {
    const double core = std::min({area.front - area.back, area.left - area.right, 240.0}) / 2;
    for (const double spread : {1.7, 1.4, 1.15, 0.9})
        faces.push_back({outlineOf(area, core, core * spread, 0, 5), 0x2A1C14, 0.09 * darkness});
}

} // namespace standin
