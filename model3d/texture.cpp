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

} // namespace model3d
