#pragma once
// What the room is built of: flat figures on a wall or on the floor, and solid bodies in the light
// of its window.

#include <initializer_list>

#include "standin/canvas.h"

namespace standin {

using Faces = std::vector<Face>;

/// A plane to draw on, with u to the right and v upwards for whoever stands before it.
class Sheet {
public:
    struct Spot {
        double u, v;
    };

    /// Each figure lies `layer` nearer to the viewer than the one before.
    Sheet(Faces& faces, Point origin, Point right, Point up, double layer = 0)
        : faces_(faces), origin_(origin), right_(right), up_(up), layer_(layer) {}

    void shape(std::span<const Spot> corners, Colour colour, double cover = 1);
    void shape(std::initializer_list<Spot> corners, Colour colour, double cover = 1);
    void box(double u, double v, double width, double height, Colour colour, double cover = 1);
    /// Around its middle; `turn` in radians.
    void oval(Spot middle, double halfWidth, double halfHeight, Colour colour, double cover = 1,
              double turn = 0);
    void disc(Spot middle, double radius, Colour colour) { oval(middle, radius, radius, colour); }
    /// With round ends.
    void line(Spot from, Spot to, double width, Colour colour);

private:
    Faces& faces_;
    Point origin_, right_, up_;
    double layer_;
};

/// A height and the radius there.
struct Ring {
    double z, radius;
};

// The corners of a solid's faces run against the clock for whoever sees them from outside.

/// An area from `bottom` to its height, with rounded edges.
void addBlock(Faces& faces, const Area& area, double bottom, double rounding, Colour colour);
/// What a potter could turn, from the lowest ring upwards.
void addTurned(Faces& faces, const Place& place, std::initializer_list<Ring> rings, Colour colour);
bool isTurnedTo(const Face& face, Point eye);

/// A soft patch on the floor.
void addShadow(Faces& faces, const Area& area, double darkness = 1);

} // namespace standin
