#include "model3d/maker/backdrop.h"

#include <random>

namespace model3d::maker {
namespace {

constexpr double kWidth = kIllustrationSize.cx, kHeight = kIllustrationSize.cy, kHorizon = 104;
constexpr Colour kWhite{1, 1, 1};

Colour mixed(Colour from, Colour to, double part) {
    return from + (to - from) * part;
}

Vector towards(double degrees) {
    return {std::sin(radians(degrees)), -std::cos(radians(degrees))};
}

class Painter {
public:
    explicit Painter(Drawing& drawing) : drawing_(drawing) {}

    /// Every corner can be seen from the first.
    void shape(const std::vector<Vector>& corners, Colour colour) {
        std::vector<Vertex> vertices;
        for (const Vector& corner : corners)
            vertices.push_back({corner, {}});
        drawing_.add(polygon(std::move(vertices), {colour, {}, {}, {}}), Batch::Kind::Flat);
    }
    void box(double x, double y, double width, double height, Colour colour) {
        shape({{x, y}, {x + width, y}, {x + width, y + height}, {x, y + height}}, colour);
    }
    /// `edge` gives the point of the outline for each angle.
    void around(Vector middle, int steps, Colour colour, const auto& edge) {
        std::vector<Vector> corners{middle};
        for (int i = 0; i <= steps; ++i)
            corners.push_back(middle + edge(360.0 * i / steps));
        shape(corners, colour);
    }
    void oval(Vector middle, double halfWidth, double halfHeight, Colour colour) {
        around(middle, 72, colour, [=](double a) {
            return towards(a).times({halfWidth, halfHeight});
        });
    }
    void disc(Vector middle, double radius, Colour colour) { oval(middle, radius, radius, colour); }
    void line(Vector from, Vector to, double width, Colour colour) {
        const Vector aside = Vector{to.y - from.y, from.x - to.x}.unit() * (width / 2);
        shape({from + aside, to + aside, to - aside, from - aside}, colour);
        disc(from, width / 2, colour);
        disc(to, width / 2, colour);
    }

    void cloud(Vector at, double size, Colour colour) {
        line(at - Vector{size, 0}, at + Vector{size, 0}, size, colour);
        disc(at + Vector{-0.3, -0.45} * size, size * 0.62, colour);
        disc(at + Vector{0.45, -0.3} * size, size * 0.5, colour);
    }
    void star(Vector at, double size, Colour colour) {
        around(at, 10, colour,
               [=](double a) { return towards(a) * (int(a) % 72 ? size * 0.48 : size); });
    }
    void heart(Vector at, double size, Colour colour) {
        around(at, 48, colour, [=](double degrees) {
            const double a = radians(degrees);
            const double y =
                13 * std::cos(a) - 5 * std::cos(2 * a) - 2 * std::cos(3 * a) - std::cos(4 * a);
            return Vector{16 * std::pow(std::sin(a), 3), -y} * (size / 16);
        });
    }
    void note(Vector at, double size, Colour colour) {
        const Vector top = at + Vector{0.42, -1.7} * size;
        oval(at, size * 0.55, size * 0.42, colour);
        line(at + Vector{size * 0.42, 0}, top, size * 0.24, colour);
        line(top, top + Vector{0.6, 0.45} * size, size * 0.3, colour);
    }
    void flower(Vector at, double size, Colour colour) {
        for (int petal = 0; petal < 5; ++petal)
            disc(at + towards(petal * 72) * (size * 0.58), size * 0.44, colour);
        disc(at, size * 0.3, rgb(0xFFD35C));
    }

private:
    Drawing& drawing_;
};

/// Places along the left, upper and right edge, where the figure leaves room.
constexpr Vector kFreePlaces[] = {{16, 84},  {33, 58},  {14, 32},  {42, 19},  {76, 12},
                                  {142, 11}, {172, 24}, {198, 14}, {197, 50}, {190, 84}};

void paintRoom(Painter& paint, const Palette& palette) {
    for (double x = 6; x < kWidth; x += 24)
        paint.box(x, 0, 10, kHorizon, mixed(rgb(palette.sky), kWhite, 0.35));
    paint.box(10, 12, 50, 58, kWhite);
    paint.box(14, 16, 42, 50, rgb(0xA9DAF5));
    paint.cloud({30, 54}, 7, kWhite);
    paint.disc({46, 27}, 6, rgb(0xFFE58A));
    paint.box(33.5, 16, 3, 50, kWhite);
    paint.box(14, 39, 42, 3, kWhite);
    paint.box(0, kHorizon - 7, kWidth, 7, kWhite);
    for (const double lean : {-34, -12, 10, 32})
        paint.line({193, 86}, Vector{193, 86} + towards(lean) * (36 - std::abs(lean) / 4), 7,
                   rgb(lean < 0 ? 0x5FA568 : 0x72B773));
    paint.shape({{181, 84}, {205, 84}, {201, 104}, {185, 104}}, rgb(palette.ornament));
}

void paintSky(Painter& paint, Motif motif, const Palette& palette) {
    const Colour ornament = rgb(palette.ornament);
    if (motif == Motif::Meadow) {
        paint.disc({186, 24}, 19, mixed(rgb(palette.sky), ornament, 0.4));
        paint.disc({186, 24}, 14, ornament);
        paint.cloud({32, 32}, 13, kWhite);
        paint.cloud({190, 66}, 8, kWhite);
    } else if (motif == Motif::Night) {
        const auto edge = [](double angle, double width) { // of a crescent moon
            return Vector{184, 30} +
                   Matrix::rotation({0, 0, 1}, -25).point(towards(angle).times({width, 17}));
        };
        for (double a = -180; a < 0; a += 10)
            paint.shape({edge(a, 17), edge(a + 10, 17), edge(a + 10, 6), edge(a, 6)}, ornament);
    } else if (motif == Motif::Room) {
        paintRoom(paint, palette);
    } else if (motif == Motif::Rays) {
        const Vector middle{kWidth / 2, 90};
        for (double angle = -96; angle < 100; angle += 30)
            paint.shape({middle, middle + towards(angle) * 200, middle + towards(angle + 13) * 200},
                        mixed(rgb(palette.haze), kWhite, 0.45));
    } else if (motif == Motif::Rain) {
        for (const Vector at : {Vector{28, 16}, {178, 14}})
            paint.cloud(at, 18, mixed(rgb(palette.sky), kWhite, 0.6));
    }
}

void paintOrnament(Painter& paint, Motif motif, Vector at, double size, Colour colour,
                   unsigned any) {
    constexpr Rgb kConfetti[] = {0xF0705F, 0x2FB4BD, 0xFFC94D, 0x9B7FD1, 0x7BC67E};
    switch (motif) {
    case Motif::Night:
        return at.x > 160 && at.y < 55 ? void() : paint.star(at, size * 0.65, colour);
    case Motif::Rays:
        return any % 2 ? void() : paint.star(at, size, colour);
    case Motif::Hearts:
        return paint.heart(at, size, colour);
    case Motif::Notes:
        return paint.note(at + Vector{0, 8}, size, colour);
    case Motif::Confetti:
        paint.disc(at + towards(any) * 15, 2.2, rgb(kConfetti[any / 5 % 5]));
        return paint.line(at, at + towards(any + 120) * size, 3.6, rgb(kConfetti[any % 5]));
    case Motif::Rain:
        return paint.line(at + Vector{0, 22}, at + Vector{-2, 22 + size}, 2.2, colour);
    case Motif::Snow:
        for (const double angle : {0, 60, 120})
            paint.line(at - towards(angle) * (size * 0.8), at + towards(angle) * (size * 0.8), 1.5,
                       colour);
        return paint.disc(at + towards(any) * 16, 1.8, colour);
    case Motif::Petals:
        return paint.flower(at, size, colour);
    case Motif::Bubbles:
        paint.disc(at, size * 1.1, colour);
        return paint.disc(at - Vector{0.35, 0.35} * size, size * 0.28, kWhite);
    default:
        return;
    }
}

} // namespace

void addBackdrop(Drawing& drawing, Motif motif, const Palette& palette, unsigned seed) {
    Painter paint(drawing);
    for (double y = 0; y < kHeight; y += 2)
        paint.box(0, y, kWidth, 2,
                  mixed(rgb(palette.sky), rgb(palette.haze), std::min(1.0, y / kHorizon)));
    paintSky(paint, motif, palette);

    const Colour ground = rgb(palette.ground);
    if (motif == Motif::Room) {
        paint.box(0, kHorizon, kWidth, kHeight, ground);
    } else {
        paint.oval({20, kHorizon + 26}, 90, 42, mixed(ground, rgb(palette.haze), 0.5));
        paint.oval({200, kHorizon + 28}, 80, 40, mixed(ground, rgb(palette.haze), 0.35));
        paint.oval({kWidth / 2, kHeight}, 260, kHeight - kHorizon + 4, ground);
    }
    if (motif == Motif::Meadow || motif == Motif::Petals)
        for (const Vector at : {Vector{12, 128}, {26, 152}, {198, 146}, {203, 122}})
            paint.flower(at, at.y / 30, kWhite);

    std::minstd_rand random(seed + 1);
    for (const Vector& place : kFreePlaces) {
        const Vector at = place + towards(double(random() % 360)) * 4;
        const double size = 5 + double(random() % 5);
        const Colour colour = mixed(rgb(palette.ornament), kWhite, double(random() % 3) * 0.18);
        paintOrnament(paint, motif, at, size, colour, unsigned(random() % 360));
    }
}

void addTiles(Drawing& drawing, int side) {
    constexpr int kTile = 8;
    constexpr Rgb kChecks[] = {0xF6EEDC, 0xBFE0DA, 0x86C5C2};
    Painter paint(drawing);
    for (int y = 0; y < side / kTile; ++y)
        for (int x = 0; x < side / kTile; ++x)
            paint.box(x * kTile, y * kTile, kTile, kTile, rgb(kChecks[x % 2 + y % 2]));
}

} // namespace model3d::maker
