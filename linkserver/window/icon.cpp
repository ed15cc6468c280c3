#include "linkserver/window/icon.h"

#include <cmath>

namespace {

struct Colour {
    int r, g, b, a;
};
constexpr Colour kNothing{0, 0, 0, 0}, kEye{30, 40, 60, 255};

bool inEllipse(double x, double y, double cx, double cy, double rx, double ry) {
    const double dx = (x - cx) / rx, dy = (y - cy) / ry;
    return dx * dx + dy * dy < 1;
}

/// A dog's head from the front, in a square of side 1; waves beside it while a robot is connected.
Colour colourAt(double x, double y, LinkIcon icon) {
    const Colour head =
        icon == LinkIcon::NotConnected ? Colour{150, 155, 165, 255} : Colour{70, 130, 200, 255};
    const Colour wave = icon == LinkIcon::Connected ? Colour{60, 190, 90, 255} : kNothing;
    for (const double side : {-1.0, 1.0})
        if (inEllipse(x, y, 0.5 + side * 0.1, 0.47, 0.045, 0.06))
            return kEye;
    if (inEllipse(x, y, 0.5, 0.66, 0.06, 0.04))
        return kEye;
    if (inEllipse(x, y, 0.5, 0.53, 0.24, 0.29))
        return head;
    for (const double side : {-1.0, 1.0})
        if (inEllipse(x, y, 0.5 + side * 0.25, 0.46, 0.08, 0.22))
            return {head.r * 3 / 4, head.g * 3 / 4, head.b * 3 / 4, 255};
    const double distance = std::hypot(x - 0.5, y - 0.5);
    const bool beside = std::abs(y - 0.5) < std::abs(x - 0.5) * 0.8;
    if (beside && distance > 0.41 && distance < 0.48)
        return wave;
    return kNothing;
}

} // namespace

platform::Raster drawIcon(LinkIcon icon, int size) {
    constexpr int kSteps = 4; // each way within a pixel, for smooth edges
    platform::Raster picture(size, size, platform::Raster::Kind::Alpha);
    for (int y = 0; y < size; ++y)
        for (int x = 0; x < size; ++x) {
            int r = 0, g = 0, b = 0, a = 0;
            for (int i = 0; i < kSteps * kSteps; ++i) {
                const Colour colour = colourAt((x + (i % kSteps + 0.5) / kSteps) / size,
                                               (y + (i / kSteps + 0.5) / kSteps) / size, icon);
                const bool covered = colour.a > 0;
                r += covered ? colour.r : 0;
                g += covered ? colour.g : 0;
                b += covered ? colour.b : 0;
                a += colour.a;
            }
            constexpr int kAll = kSteps * kSteps;
            picture.row(y)[x] = uint32_t(a / kAll) << 24 | uint32_t(r / kAll) << 16 |
                                uint32_t(g / kAll) << 8 | uint32_t(b / kAll);
        }
    return picture;
}
