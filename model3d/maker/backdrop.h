#pragma once
// Flat scenery behind the figure, on a field of the size of an illustration.

#include "model3d/drawing.h"
#include "model3d/maker/robot_model.h"

namespace model3d::maker {

constexpr SIZE kIllustrationSize{212, 165};

struct Palette {
    Rgb sky, haze; ///< at the top, and at the horizon
    Rgb ground, ornament;
};

enum class Motif {
    Meadow,
    Night,
    Room,
    Hearts,
    Notes,
    Confetti,
    Rays,
    Rain,
    Snow,
    Petals,
    Bubbles
};

/// `seed` moves the ornaments about.
void addBackdrop(Drawing& drawing, Motif motif, const Palette& palette, unsigned seed);
/// Squares that fit together at the edges, for a floor of that many pixels each way.
void addTiles(Drawing& drawing, int side);

} // namespace model3d::maker
