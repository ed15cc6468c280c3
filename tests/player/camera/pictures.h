#pragma once

#include <algorithm>
#include <cstdlib>

#include "platform/window/drawing/raster.h"

/// Round all pixels in which two pictures of one size differ by more than `tolerance` in a colour.
inline RECT differences(const platform::Raster& a, const platform::Raster& b, int tolerance = 2) {
    RECT box = {a.width(), a.height(), 0, 0};
    for (int y = 0; y < a.height(); ++y) {
        const uint32_t *first = a.row(y), *second = b.row(y);
        for (int x = 0; x < a.width(); ++x)
            for (int shift = 0; first[x] != second[x] && shift < 24; shift += 8)
                if (std::abs(int(first[x] >> shift & 255) - int(second[x] >> shift & 255)) >
                    tolerance)
                    box = {std::min(box.left, x), std::min(box.top, y), std::max(box.right, x + 1),
                           std::max(box.bottom, y + 1)};
    }
    return box.right > 0 ? box : RECT{};
}
