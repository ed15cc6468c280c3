#include "model3d/rasteriser.h"

#include <algorithm>
#include <bit>

#include "model3d/texture.h"

namespace model3d {
namespace {

constexpr uint32_t kOpaque = 0xFF000000, kRedAndBlue = 0xFF00FF, kGreen = 0xFF00;

/// The first sample whose middle lies at or behind that place; 0 for no number.
int sampleFrom(double place, int count) {
    if (!(place > 0.5))
        return 0;
    if (place >= count)
        return count;
    const int whole = int(place - 0.5);
    return whole + (whole < place - 0.5);
}

/// Above 0 for a triangle that runs clockwise on the screen.
double areaOf(const Vector& a, const Vector& b, const Vector& c) {
    return (b.x - a.x) * (c.y - a.y) - (c.x - a.x) * (b.y - a.y);
}

Colour limited(Colour colour) {
    const auto limit = [](double part) { return part > 0 ? std::min(part, 1.0) : 0; };
    return {limit(colour.x), limit(colour.y), limit(colour.z)};
}

uint32_t byteOf(float part) {
    return uint32_t(int(part > 0 ? (part < 255 ? part : 255) : 0));
}

/// Three values along a row.
struct Run {
    float first[3], step[3];
    float at(int which, int offset) const { return first[which] + step[which] * float(offset); }
};

/// Three values across a triangle.
struct Plane {
    Vector at(int row, int column) const {
        return atOrigin + across * (column + 0.5) + down * (row + 0.5);
    }
    Run along(int row, int column) const {
        const Vector first = at(row, column);
        return {{float(first.x), float(first.y), float(first.z)},
                {float(across.x), float(across.y), float(across.z)}};
    }
    Vector atOrigin, across, down;
};

/// Walks over a texture in even steps, smooth between the four nearest pixels.
class Sampler {
public:
    Sampler(const Texture::Level& level, bool repeats, Vector from, Vector step)
        : pixels_(level.pixels.data()),
          x_(from.x, step.x, level.width, repeats),
          y_(from.y, step.y, level.height, repeats) {}

    uint32_t next() {
        const auto [left, right, across] = x_.next();
        const auto [top, bottom, down] = y_.next();
        const uint32_t *upper = pixels_ + top * x_.count, *lower = pixels_ + bottom * x_.count;
        return blend(blend(upper[left], upper[right], across),
                     blend(lower[left], lower[right], across), down);
    }

private:
    struct Between {
        int first, second;
        uint32_t part;
    };
    /// Places count in 2^32nds of the texture's side, so that an overflow is a repeat.
    struct Axis {
        Axis(double from, double by, int pixels, bool wraps)
            : place(fixed(from)), step(fixed(by)), count(pixels), repeats(wraps) {}
        static int64_t fixed(double part) {
            return std::abs(part) < 1e6 ? int64_t(part * 0x1p32) : 0;
        }
        Between next() {
            const auto inside =
                uint32_t(repeats ? place : std::clamp<int64_t>(place, 0, UINT32_MAX));
            place += step;
            const int at = int(uint64_t(inside) * uint32_t(count) >> 24) + 128, second = at >> 8;
            return {second > 0 ? second - 1
                    : repeats  ? count - 1
                               : 0,
                    second < count ? second
                    : repeats      ? 0
                                   : count - 1,
                    uint32_t(at & 255)};
        }
        int64_t place, step;
        int count;
        bool repeats;
    };

    const uint32_t* pixels_;
    Axis x_, y_;
};

/// The level whose pixels lie about as far apart as the samples.
const Texture::Level& levelFor(const Texture& texture, Vector across, Vector down) {
    const auto& levels = texture.levels();
    const Vector size{double(levels[0].width), double(levels[0].height), 0};
    across = across.times(size);
    down = down.times(size);
    const auto square = float(std::max({1.0, across.dot(across), down.dot(down)}));
    const size_t halfItsExponent = ((std::bit_cast<uint32_t>(square) >> 23) - 126) / 2;
    return levels[std::min(halfItsExponent, levels.size() - 1)];
}

} // namespace

struct Rasteriser::Planes {
    Plane colour; ///< 0 to 255
    Plane texel;  ///< u and v, each times z, the nearness
};

void Rasteriser::draw(const Drawing& drawing, platform::Raster& target) {
    width_ = target.width() * fineness_;
    height_ = target.height() * fineness_;
    scale_ = target.scale() * fineness_;
    const COLORREF ground = drawing.background;
    const size_t samples = size_t(width_) * size_t(height_);
    colours_.assign(samples, RGB(GetBValue(ground), GetGValue(ground), GetRValue(ground)));
    nearness_.assign(samples, float(1 / kFarPlane));
    for (const Batch& batch : drawing.batches)
        drawBatch(batch, drawing);
    scaleDown(target);
}

void Rasteriser::drawBatch(const Batch& batch, const Drawing& drawing) {
    const Colour sun = colourOf(drawing.lights.sun), ambient = colourOf(drawing.lights.ambient);
    const Colour lamp = colourOf(drawing.lights.lamp) * (1 / kLampAttenuation);
    kind_ = batch.kind;
    corners_.clear();
    onScreen_.clear();
    for (const Vertex& vertex : batch.mesh->vertices) {
        const Vector place = batch.world.point(vertex.place);
        Corner corner{place + drawing.view, {1, 1, 1}, {vertex.u, vertex.v, 1}};
        if (kind_ == Batch::Kind::Flat) {
            corner.place = {place.x, place.y, 1};
        } else if (kind_ == Batch::Kind::Lit) {
            const Vector normal = batch.world.direction(vertex.normal).unit();
            corner.colour = ambient + sun * std::max(normal.y, 0.0) +
                            lamp * std::max(normal.dot((kLampPlace - place).unit()), 0.0);
        }
        corners_.push_back(corner);
        onScreen_.push_back(projected(corner).place);
    }
    for (const Mesh::Surface& surface : batch.mesh->surfaces)
        drawSurface(*batch.mesh, surface);
}

void Rasteriser::drawSurface(const Mesh& mesh, const Mesh::Surface& surface) {
    material_ = &surface.material;
    const bool isLit = kind_ == Batch::Kind::Lit;
    const Colour own = isLit ? material_->emissive : Colour{};
    const int count = mesh.isLines ? 2 : 3;
    for (size_t at = 0; at < surface.corners.size(); at += size_t(count)) {
        const uint32_t* index = &surface.corners[at];
        const auto isSeen = [this](uint32_t i) { return corners_[i].place.z >= kNearPlane; };
        // Half of all triangles are turned away: they leave before any work is spent on them.
        if (isLit && count == 3 && std::all_of(index, index + count, isSeen) &&
            areaOf(onScreen_[index[0]], onScreen_[index[1]], onScreen_[index[2]]) <= 0)
            continue;
        Corner corners[3];
        for (int i = 0; i < count; ++i) {
            corners[i] = corners_[index[i]];
            corners[i].colour = limited(own + material_->diffuse.times(corners[i].colour)) * 255;
        }
        drawClipped(corners, count);
    }
}

Rasteriser::Corner Rasteriser::projected(Corner corner) const {
    const Vector& place = corner.place;
    if (kind_ == Batch::Kind::Flat)
        return {{place.x * scale_, place.y * scale_, 1}, corner.colour, corner.texel};
    const double nearness = 1 / place.z;
    const double scale = nearness * height_ * (0.5 / std::tan(kFieldOfView / 2));
    return {{width_ / 2.0 + place.x * scale, height_ / 2.0 - place.y * scale, nearness},
            corner.colour,
            corner.texel * nearness};
}

/// Cuts off what lies nearer than the near plane. That has to come before the division.
void Rasteriser::drawClipped(const Corner* corners, int count) {
    Corner kept[4];
    int left = 0;
    for (int i = 0; i < count; ++i) {
        const Corner &from = corners[i], &to = corners[(i + 1) % count];
        const bool isSeen = from.place.z >= kNearPlane;
        if (isSeen)
            kept[left++] = projected(from);
        if (isSeen == (to.place.z >= kNearPlane) || (count == 2 && i == 1))
            continue;
        const double part = (kNearPlane - from.place.z) / (to.place.z - from.place.z);
        const auto between = [part](Vector a, Vector b) { return a + (b - a) * part; };
        kept[left++] = projected({between(from.place, to.place), between(from.colour, to.colour),
                                  between(from.texel, to.texel)});
    }
    if (left == 2)
        drawLine(kept[0], kept[1]);
    for (int i = 2; i < left; ++i)
        fill(kept[0], kept[i - 1], kept[i]);
}

void Rasteriser::drawLine(const Corner& from, const Corner& to) {
    const Vector aside =
        Vector{to.place.y - from.place.y, from.place.x - to.place.x, 0}.unit() * (scale_ / 2);
    const auto moved = [&](Corner corner, double side) {
        corner.place = corner.place + aside * side;
        return corner;
    };
    fill(moved(from, 1), moved(to, 1), moved(to, -1));
    fill(moved(from, 1), moved(to, -1), moved(from, -1));
}

void Rasteriser::fill(const Corner& a, const Corner& b, const Corner& c) {
    const double area = areaOf(a.place, b.place, c.place);
    if (!std::isnormal(area) || (area < 0 && kind_ == Batch::Kind::Lit))
        return;
    const Vector *top = &a.place, *middle = &b.place, *bottom = &c.place;
    if (middle->y < top->y)
        std::swap(top, middle);
    if (bottom->y < middle->y)
        std::swap(middle, bottom);
    if (middle->y < top->y)
        std::swap(top, middle);
    const int firstRow = sampleFrom(top->y, height_), endRow = sampleFrom(bottom->y, height_);
    if (firstRow == endRow)
        return;

    const Vector toB = (b.place - a.place) * (1 / area), toC = (c.place - a.place) * (1 / area);
    const auto planeOf = [&](Vector Corner::*value) {
        const Vector atB = b.*value - a.*value, atC = c.*value - a.*value;
        const Vector across = atB * toC.y - atC * toB.y, down = atC * toB.x - atB * toC.x;
        return Plane{a.*value - across * a.place.x - down * a.place.y, across, down};
    };
    const Planes planes{planeOf(&Corner::colour), planeOf(&Corner::texel)};
    const auto slopeOf = [](const Vector* from, const Vector* to) {
        return (to->x - from->x) / (to->y - from->y);
    };
    const double whole = slopeOf(top, bottom);
    const double upper = slopeOf(top, middle), lower = slopeOf(middle, bottom);
    for (int row = firstRow; row < endRow; ++row) {
        const double y = row + 0.5;
        const double one = top->x + (y - top->y) * whole;
        const double other =
            y < middle->y ? top->x + (y - top->y) * upper : middle->x + (y - middle->y) * lower;
        const int first = sampleFrom(std::min(one, other), width_);
        const int end = sampleFrom(std::max(one, other), width_);
        if (first >= end)
            continue;
        if (material_->texture)
            textureRow(row, first, end, planes);
        else
            shadeRow(row, first, end, planes);
    }
}

void Rasteriser::shadeRow(int row, int first, int end, const Planes& planes) {
    const Run colour = planes.colour.along(row, first), texel = planes.texel.along(row, first);
    const size_t start = size_t(row) * size_t(width_) + size_t(first);
    uint32_t* colours = &colours_[start];
    float* nearness = &nearness_[start];
    const bool isFlat = kind_ == Batch::Kind::Flat;
    for (int i = 0; i < end - first; ++i) {
        if (!isFlat) {
            if (texel.at(2, i) < nearness[i])
                continue;
            nearness[i] = texel.at(2, i);
        }
        colours[i] = byteOf(colour.at(0, i) + 0.5f) << 16 | byteOf(colour.at(1, i) + 0.5f) << 8 |
                     byteOf(colour.at(2, i) + 0.5f);
    }
}

/// The perspective is worked out for the ends of short stretches, and taken as even between them.
void Rasteriser::textureRow(int row, int first, int end, const Planes& planes) {
    constexpr int kStretch = 12;
    const Plane& plane = planes.texel;
    const bool isLit = kind_ == Batch::Kind::Lit, isFlat = kind_ == Batch::Kind::Flat;
    const auto texelOf = [](Vector weighted) { return weighted * (1 / weighted.z); };
    for (; first < end; first += kStretch) {
        const int count = std::min(kStretch, end - first);
        const Vector weighted = plane.at(row, first), from = texelOf(weighted);
        const int steps = std::max(count - 1, 1);
        const Vector step = (texelOf(weighted + plane.across * steps) - from) * (1.0 / steps);
        const Vector down = (plane.down - from * plane.down.z) * (1 / weighted.z);
        Sampler sampler(levelFor(*material_->texture, step, down), material_->repeats, from, step);
        const Run colour = planes.colour.along(row, first), texel = plane.along(row, first);
        const size_t start = size_t(row) * size_t(width_) + size_t(first);
        uint32_t* colours = &colours_[start];
        float* nearness = &nearness_[start];
        for (int i = 0; i < count; ++i) {
            uint32_t sample = sampler.next();
            const uint32_t alpha = sample >> 24;
            if (alpha == 0 || (!isFlat && texel.at(2, i) < nearness[i]))
                continue;
            const auto tinted = [&](int which, int shift) {
                return (sample >> shift & 0xFF) * byteOf(colour.at(which, i) + 0.5f) / 255 << shift;
            };
            if (isLit)
                sample = tinted(0, 16) | tinted(1, 8) | tinted(2, 0);
            colours[i] = alpha == 255 ? sample : sample + blend(colours[i], 0, alpha + 1);
            if (!isFlat)
                nearness[i] = texel.at(2, i);
        }
    }
}

void Rasteriser::scaleDown(platform::Raster& target) const {
    const size_t fineness = size_t(fineness_), width = size_t(target.width());
    const auto part = uint32_t(65536 / (fineness * fineness));
    std::vector<uint32_t> redAndBlue(width), green(width);
    for (int y = 0; y < target.height(); ++y) {
        std::ranges::fill(redAndBlue, 0);
        std::ranges::fill(green, 0);
        for (size_t down = 0; down < fineness; ++down)
            for (size_t across = 0; across < fineness; ++across) {
                const uint32_t* samples =
                    &colours_[(size_t(y) * fineness + down) * size_t(width_) + across];
                for (size_t x = 0; x < width; ++x) {
                    redAndBlue[x] += samples[x * fineness] & kRedAndBlue;
                    green[x] += samples[x * fineness] & kGreen;
                }
            }
        uint32_t* out = target.row(y);
        const auto mean = [part](uint32_t sum) { return (sum * part + 32768) >> 16; };
        for (size_t x = 0; x < width; ++x)
            out[x] = kOpaque | mean(redAndBlue[x] >> 16) << 16 | mean(green[x] >> 8) << 8 |
                     mean(redAndBlue[x] & 0xFFFF);
    }
}

} // namespace model3d
