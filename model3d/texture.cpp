#include "model3d/texture.h"

#include <algorithm>
#include <bit>

#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "platform/modules/resource_module.h"
#include "platform/text/unicode.h"
#include "ui/graphics/imageframes.h"

namespace model3d {
namespace {

constexpr int kLargestSide = 640;

/// `row` gives the pixels of a row of the larger picture.
Texture::Level halved(int width, int height, const auto& row) {
    Texture::Level half{std::max(width / 2, 1), std::max(height / 2, 1), {}};
    half.pixels.reserve(size_t(half.width) * size_t(half.height));
    for (int y = 0; y < half.height; ++y) {
        const uint32_t *upper = row(2 * y), *lower = row(std::min(2 * y + 1, height - 1));
        for (int x = 0; x < half.width; ++x) {
            const int right = std::min(2 * x + 1, width - 1);
            half.pixels.push_back(blend(blend(upper[2 * x], upper[right], 128),
                                        blend(lower[2 * x], lower[right], 128), 128));
        }
    }
    return half;
}

std::shared_ptr<Texture> textureOf(const IMAGEFRAMES& frames) {
    const ui::Image image(frames.GetImage());
    return image.empty() ? nullptr : std::make_shared<Texture>(image.raster());
}

/// The two pixels around a place, and how far it lies between them.
struct Between {
    Between(float place, int count, bool repeats) {
        // Far from 0 a float has no fraction left, and no int holds it.
        place = place > -1e6f && place < 1e6f ? place : 0;
        const float whole = float(int(place) - (place < 0));
        const float inside = repeats ? place - whole : std::clamp(place, 0.f, 1.f);
        const int fixed = int(inside * float(count) * 256) + 128; // from the pixel before the first
        part = uint32_t(fixed & 255);
        second = fixed >> 8;
        first = second > 0 ? second - 1 : repeats ? count - 1 : 0;
        if (second >= count)
            second = repeats ? 0 : count - 1;
    }
    int first, second;
    uint32_t part;
};

} // namespace

Texture::Texture(const platform::Raster& picture) : size{picture.width(), picture.height()} {
    if (std::max(size.cx, size.cy) > kLargestSide)
        levels_.push_back(halved(size.cx, size.cy, [&](int y) { return picture.row(y); }));
    else
        levels_.push_back({size.cx, size.cy, {picture.row(0), picture.row(0) + size.cx * size.cy}});
    while (levels_.back().pixels.size() > 1) {
        const Level& last = levels_.back();
        Level next = halved(last.width, last.height,
                            [&](int y) { return &last.pixels[size_t(y * last.width)]; });
        if (std::max(last.width, last.height) > kLargestSide)
            levels_.pop_back();
        levels_.push_back(std::move(next));
    }
}

std::shared_ptr<Texture> Texture::load(const std::string& path) {
    const std::string found = platform::findForReading(platform::nativePath(path));
    IMAGEFRAMES frames;
    if (platform::isFile(found)) // opening a pipe would wait for its writer
        frames.LoadFile(platform::toWide(found).c_str());
    return textureOf(frames);
}

std::shared_ptr<Texture> Texture::fromResource(int id) {
    IMAGEFRAMES frames;
    frames.LoadResource(platform::ResourceModule::load(platform::shippedFolder() + "Kova3D.dll"),
                        u"BITMAP", platform::toWide(std::to_string(id)).c_str());
    const auto texture = textureOf(frames);
    if (texture) // it counts as stretched to the next powers of two
        texture->size = {int(std::bit_ceil(unsigned(texture->size.cx))),
                         int(std::bit_ceil(unsigned(texture->size.cy)))};
    return texture;
}

uint32_t Texture::sample(size_t level, float u, float v, bool repeats) const {
    const auto& [width, height, pixels] = levels_[std::min(level, levels_.size() - 1)];
    const Between x(u, width, repeats), y(v, height, repeats);
    const uint32_t* upper = &pixels[size_t(y.first * width)];
    const uint32_t* lower = &pixels[size_t(y.second * width)];
    return blend(blend(upper[x.first], upper[x.second], x.part),
                 blend(lower[x.first], lower[x.second], x.part), y.part);
}

} // namespace model3d
