#include "linkserver/window/icon.h"

#include <algorithm>
#include <cmath>

namespace {

struct Colour {
    int r, g, b, a;
};
constexpr Colour kNothing{0, 0, 0, 0}, kVisor{32, 48, 58, 255};

bool inCircle(double x, double y, double cx, double cy, double radius) {
    return std::hypot(x - cx, y - cy) < radius;
}

/// Round the line x = 0.
bool inRounded(double x, double y, double halfWidth, double top, double bottom, double radius) {
    return inCircle(x, y, std::min(x, halfWidth - radius),
                    std::clamp(y, top + radius, bottom - radius), radius);
}

/// The head of the program's emblem, on its field of 64 x 64, but grey and without a ground, so
/// that the two can be told apart in the tray. Its eyes shine, with waves beside it, while a robot
/// is connected.
Colour colourAt(double across, double down, LinkIcon icon) {
    constexpr Colour kHead{176, 187, 198, 255}, kEar{125, 138, 151, 255}, kDark{110, 122, 134, 255},
        kLight{139, 230, 234, 255}, kWave{47, 180, 189, 255};
    const double x = std::abs(across * 64 - 32), y = down * 64; // both halves are alike
    if (inCircle(x, y, 7, 37.5, 3.6))
        return icon == LinkIcon::NotConnected ? kDark : kLight;
    if (inRounded(x, y, 16, 27, 48, 7))
        return kVisor;
    if (inRounded(x, y, 22, 20, 55, 11))
        return kHead;
    if (y < 26 && y > 6 + (14.5 - x) * 1.2 && y > 6 + (x - 14.5) * 4.5)
        return kEar;
    const bool isWave = inCircle(x, y, 0, 37.5, 31.5) && !inCircle(x, y, 0, 37.5, 27.5) &&
                        std::abs(y - 37.5) < x * 0.45;
    return isWave && icon == LinkIcon::Connected ? kWave : kNothing;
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
