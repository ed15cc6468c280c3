// A picture mapped onto a polygon, in software: triangles whose pixels look up their colour.
#include "ui/graphics/graphimage1.h"

#include <algorithm>
#include <cmath>
#include <vector>

namespace {

using platform::PointF;
using platform::Raster;

struct Corner {
    PointF at, texture;
};

Corner between(const Corner& a, const Corner& b, double t) {
    const auto mix = [t](const PointF& p, const PointF& q) {
        return PointF{p.x + (q.x - p.x) * t, p.y + (q.y - p.y) * t};
    };
    return {mix(a.at, b.at), mix(a.texture, b.texture)};
}

/// A picture, asked once: each question to a raster is a call into another library.
struct Texels {
    explicit Texels(const Raster& picture) : width(picture.width()), height(picture.height()) {
        for (int y = 0; y < height; ++y)
            rows.push_back(picture.row(y));
    }
    int width, height;
    std::vector<const uint32_t*> rows;
};

/// Colour at a point of the picture, mixed from its four neighbours.
uint32_t sample(const Texels& source, double u, double v) {
    const double x = std::clamp(u * source.width - 0.5, 0.0, source.width - 1.0);
    const double y = std::clamp(v * source.height - 0.5, 0.0, source.height - 1.0);
    const int x0 = static_cast<int>(x), y0 = static_cast<int>(y);
    const int x1 = std::min(x0 + 1, source.width - 1), y1 = std::min(y0 + 1, source.height - 1);
    const uint32_t fx = static_cast<uint32_t>((x - x0) * 256);
    const uint32_t fy = static_cast<uint32_t>((y - y0) * 256);
    const uint32_t* above = source.rows[size_t(y0)];
    const uint32_t* below = source.rows[size_t(y1)];
    if (above[x0] == above[x1] && above[x0] == below[x0] && above[x0] == below[x1])
        return above[x0]; // most of a skin's picture is plain
    uint32_t result = 0;
    for (int shift = 0; shift < 32; shift += 8) {
        const auto part = [shift](uint32_t pixel) { return pixel >> shift & 0xFF; };
        const uint32_t top = part(above[x0]) * (256 - fx) + part(above[x1]) * fx;
        const uint32_t bottom = part(below[x0]) * (256 - fx) + part(below[x1]) * fx;
        result |= (top * (256 - fy) + bottom * fy) >> 16 << shift;
    }
    return result;
}

/// Both in the multiplied form of rasters.
uint32_t blend(uint32_t below, uint32_t above, uint32_t alpha) {
    const uint32_t cover = 255 - (above >> 24) * alpha / 255;
    uint32_t result = 0;
    for (int shift = 0; shift < 32; shift += 8) {
        const uint32_t value =
            (above >> shift & 0xFF) * alpha / 255 + ((below >> shift & 0xFF) * cover + 127) / 255;
        result |= std::min(value, 255u) << shift;
    }
    return result;
}

/// Takes each pixel whose centre lies inside. Of an edge that two triangles share each pixel
/// belongs to one, so that nothing is blended twice.
void fillTriangle(Raster& target, const SIZE& size, const Texels& source, const Corner& a,
                  const Corner& b, const Corner& c, uint32_t alpha) {
    const double area =
        (b.at.x - a.at.x) * (c.at.y - a.at.y) - (c.at.x - a.at.x) * (b.at.y - a.at.y);
    if (std::abs(area) < 1e-9 || !std::isfinite(area))
        return;
    const auto crossing = [](const PointF& p, const PointF& q, double y, double* left,
                             double* right) {
        if ((p.y <= y) == (q.y <= y))
            return;
        const double x = p.x + (y - p.y) / (q.y - p.y) * (q.x - p.x);
        *left = std::min(*left, x);
        *right = std::max(*right, x);
    };
    const double top = std::min({a.at.y, b.at.y, c.at.y}),
                 bottom = std::max({a.at.y, b.at.y, c.at.y});
    const int firstY = static_cast<int>(std::clamp(std::ceil(top - 0.5), 0.0, double(size.cy)));
    const int endY = static_cast<int>(std::clamp(std::ceil(bottom - 0.5), 0.0, double(size.cy)));
    for (int y = firstY; y < endY; ++y) {
        const double middle = y + 0.5;
        double left = HUGE_VAL, right = -HUGE_VAL;
        crossing(a.at, b.at, middle, &left, &right);
        crossing(b.at, c.at, middle, &left, &right);
        crossing(c.at, a.at, middle, &left, &right);
        if (left > right)
            continue;
        const int firstX =
            static_cast<int>(std::clamp(std::ceil(left - 0.5), 0.0, double(size.cx)));
        const int endX = static_cast<int>(std::clamp(std::ceil(right - 0.5), 0.0, double(size.cx)));
        uint32_t* row = target.row(y);
        for (int x = firstX; x < endX; ++x) {
            const double dx = x + 0.5 - a.at.x, dy = middle - a.at.y;
            const double s = (dx * (c.at.y - a.at.y) - dy * (c.at.x - a.at.x)) / area;
            const double t = (dy * (b.at.x - a.at.x) - dx * (b.at.y - a.at.y)) / area;
            const double u =
                a.texture.x + s * (b.texture.x - a.texture.x) + t * (c.texture.x - a.texture.x);
            const double v =
                a.texture.y + s * (b.texture.y - a.texture.y) + t * (c.texture.y - a.texture.y);
            row[x] = blend(row[x], sample(source, u, v), alpha);
        }
    }
}

} // namespace

void XS_GRAPHIMAGE_graphimage1::DrawTexturedPolygon(IMAGEREF image, const PointF* vertices,
                                                    const PointF* texture, int count, int alpha) {
    const ui::Image held(image);
    const Raster& source = held.raster().bestFor(pixels_.scale());
    if (count < 3 || source.empty() || pixels_.empty() || alpha <= 0)
        return;
    SIZE size;
    GetSize(&size);
    const double scale = pixels_.scale();
    if (scale != 1)
        size = {pixels_.width(), pixels_.height()};
    const uint32_t cover = std::min(alpha, 255);
    const auto corner = [&](int i) {
        return Corner{{vertices[i].x * scale, vertices[i].y * scale}, texture[i]};
    };
    const Texels texels(source);
    const auto fill = [&](const Corner& a, const Corner& b, const Corner& c) {
        fillTriangle(pixels_, size, texels, a, b, c, cover);
    };
    if (count != 4) {
        for (int i = 1; i + 1 < count; ++i)
            fill(corner(0), corner(i), corner(i + 1));
        return;
    }
    // In two triangles a quadrilateral seen at a slant has a fold along its diagonal, in many small
    // ones it has none.
    constexpr int kCells = 12;
    const auto node = [&](int column, int row) {
        const double s = double(column) / kCells, t = double(row) / kCells;
        return between(between(corner(0), corner(1), s), between(corner(3), corner(2), s), t);
    };
    for (int row = 0; row < kCells; ++row) {
        for (int column = 0; column < kCells; ++column) {
            const Corner a = node(column, row), b = node(column + 1, row);
            const Corner c = node(column + 1, row + 1), d = node(column, row + 1);
            fill(a, b, c);
            fill(a, c, d);
        }
    }
}
