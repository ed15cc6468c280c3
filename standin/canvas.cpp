#include "standin/canvas.h"

#include <algorithm>

namespace standin {
namespace {

constexpr uint32_t kRedAndBlue = 0xFF00FF, kGreen = 0x00FF00;

/// The first pixel whose middle lies at or behind that place.
int pixelFrom(double place, int count) {
    return int(std::clamp(std::ceil(place - 0.5), 0.0, double(count)));
}

/// `part` is 0 to 256.
Colour scaled(Colour colour, uint32_t part) {
    return ((colour & kRedAndBlue) * part >> 8 & kRedAndBlue) |
           ((colour & kGreen) * part >> 8 & kGreen);
}

Colour byChannel(const auto& channel) {
    Colour out = 0;
    for (const int shift : {16, 8, 0})
        out |= Colour(std::clamp(channel(shift), 0.0, 255.0)) << shift;
    return out;
}

} // namespace

Colour shaded(Colour colour, double light) {
    return byChannel([=](int shift) { return (colour >> shift & 0xFF) * light; });
}

Colour mixed(Colour from, Colour to, double part) {
    return byChannel([=](int shift) {
        return std::lerp(double(from >> shift & 0xFF), double(to >> shift & 0xFF), part);
    });
}

void Canvas::begin(const Sight& sight, PictureSize size) {
    lens_ = Lens(sight, {size.width * 2, size.height * 2});
    const size_t pixels = size_t(lens_.size.width) * size_t(lens_.size.height);
    colours_.assign(pixels, 0x8A7660); // shows in the joints between the boards
    nearness_.assign(pixels, 0);
    from_.resize(size_t(lens_.size.height));
    to_.resize(from_.size());
}

/// Its corners in the picture, without what lies behind the lens. False when nothing of it shows.
bool Canvas::outline(const Face& face) {
    before_.clear();
    corners_.clear();
    for (const Point& corner : face.corners)
        before_.push_back(lens_.before(corner));
    Point last = before_.back();
    for (const Point& next : before_) {
        if ((last.x < Lens::kNearest) != (next.x < Lens::kNearest))
            corners_.push_back(lens_.pixelOf(
                last + (next - last) * ((Lens::kNearest - last.x) / (next.x - last.x))));
        if (next.x >= Lens::kNearest)
            corners_.push_back(lens_.pixelOf(next));
        last = next;
    }
    return std::ranges::any_of(corners_, [](Point p) { return p.x > 0; }) &&
           std::ranges::any_of(corners_, [this](Point p) { return p.x < lens_.size.width; });
}

template <class Fill>
void Canvas::fillRows(Fill fill) {
    const auto [width, height] = lens_.size;
    int top = height, bottom = 0;
    Point last = corners_.back();
    for (const Point& next : corners_) {
        const bool downwards = last.y < next.y;
        const Point upper = downwards ? last : next, lower = downwards ? next : last;
        last = next;
        const int first = pixelFrom(upper.y, height), end = pixelFrom(lower.y, height);
        if (first == end)
            continue;
        const Point slope = (lower - upper) * (1 / (lower.y - upper.y));
        for (int row = first; row < end; ++row)
            (downwards ? from_ : to_)[size_t(row)] = upper + slope * (row + 0.5 - upper.y);
        top = std::min(top, first);
        bottom = std::max(bottom, end);
    }
    for (int row = top; row < bottom; ++row) {
        Point from = from_[size_t(row)], to = to_[size_t(row)];
        if (from.x > to.x)
            std::swap(from, to);
        const int first = pixelFrom(from.x, width), end = pixelFrom(to.x, width);
        if (first < end)
            fill(size_t(row * width + first), end - first, from + Point{-first - 0.5}, to - from);
    }
}

void Canvas::paint(const Face& face) {
    if (!outline(face))
        return;
    const auto cover = uint32_t(face.cover * 256);
    fillRows(
        [this, cover, colour = scaled(face.colour, cover)](size_t at, int count, Point, Point) {
            Colour* pixels = &colours_[at];
            if (cover == 256)
                std::fill_n(pixels, count, colour);
            else
                for (int i = 0; i < count; ++i)
                    pixels[i] = scaled(pixels[i], 256 - cover) + colour;
        });
}

void Canvas::paintSolid(const Face& face) {
    if (!outline(face))
        return;
    fillRows([this, colour = face.colour](size_t at, int count, Point from, Point way) {
        const double slope = way.z / way.x;
        const auto first = float(from.z - from.x * slope), step = float(slope);
        Colour* pixels = &colours_[at];
        float* nearness = &nearness_[at];
        for (int i = 0; i < count; ++i) {
            const float own = first + step * float(i), other = nearness[i];
            const Colour shows = own > other ? ~0u : 0u; // without a branch, four go at once
            pixels[i] = (colour & shows) | (pixels[i] & ~shows);
            nearness[i] = std::max(own, other);
        }
    });
}

std::vector<uint8_t> Canvas::picture() const {
    const int width = lens_.size.width / 2, height = lens_.size.height / 2;
    std::vector<uint8_t> out(size_t(width * height) * 3);
    uint8_t* to = out.data();
    // A small lens lets less light into the corners.
    const int64_t fading = (int64_t(44) << 20) / (width * width + height * height);
    for (int row = 0; row < height; ++row) {
        const Colour* upper = &colours_[size_t(row * width) * 4];
        const Colour* lower = upper + width * 2;
        for (int column = 0; column < width; ++column, upper += 2, lower += 2) {
            const int x = 2 * column - width, y = 2 * row - height;
            const auto light = uint32_t(256 - ((x * x + y * y) * fading >> 20));
            const auto sum = [&](uint32_t mask) {
                return (upper[0] & mask) + (upper[1] & mask) + (lower[0] & mask) +
                       (lower[1] & mask);
            };
            const uint32_t redAndBlue = sum(kRedAndBlue);
            *to++ = uint8_t((redAndBlue >> 16) * light >> 10);
            *to++ = uint8_t(sum(kGreen) * light >> 18);
            *to++ = uint8_t((redAndBlue & 0xFFFF) * light >> 10);
        }
    }
    return out;
}

} // namespace standin
