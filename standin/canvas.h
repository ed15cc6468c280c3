#pragma once
// Paints flat, convex faces as a lens sees them. It works at twice the picture's size, so that the
// edges come out smooth.

#include <cstdint>
#include <span>
#include <vector>

#include "standin/lens.h"

namespace standin {

using Colour = uint32_t; ///< 0xRRGGBB

Colour shaded(Colour colour, double light);
Colour mixed(Colour from, Colour to, double part);

struct Face {
    std::vector<Point> corners;
    Colour colour;
    double cover = 1; ///< below 1 it lets through what was painted before
};

class Canvas {
public:
    void begin(const Sight& sight, PictureSize size);
    /// Over all that was painted before: walls, floor, and what lies flat on them.
    void paint(const Face& face);
    /// Hides, and is hidden by, other solid faces.
    void paintSolid(const Face& face);
    /// Red, green, blue, top row first.
    std::vector<uint8_t> picture() const;

    const Lens& lens() const { return lens_; }

private:
    bool outline(const Face& face);
    template <class Fill>
    void fillRows(Fill fill);

    Lens lens_{{}, {}};
    std::vector<Colour> colours_;
    std::vector<float> nearness_; ///< of solid faces; it runs evenly along a row
    std::vector<Point> before_, corners_;
    std::vector<Point> from_, to_; ///< the ends of each row of the face
};

} // namespace standin
