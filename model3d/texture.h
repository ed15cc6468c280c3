#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

#include "platform/window/drawing/raster.h"

namespace model3d {

/// A picture and its ever smaller copies. Pixels are 0xAARRGGBB, multiplied by alpha.
class Texture {
public:
    struct Level {
        int width, height;
        std::vector<uint32_t> pixels;
    };

    /// A large picture is kept smaller. Not for an empty one.
    explicit Texture(const platform::Raster& picture);
    /// Null for all but a regular file with a picture in it.
    static std::shared_ptr<Texture> load(const std::string& path);
    /// A bitmap of the library; null when it has none of that number.
    static std::shared_ptr<Texture> fromResource(int id);

    const std::vector<Level>& levels() const { return levels_; }

    /// What it counts as where it repeats, however small it is kept.
    SIZE size;

private:
    std::vector<Level> levels_;
};

/// `part` is 0 to 256.
inline uint32_t blend(uint32_t from, uint32_t to, uint32_t part) {
    constexpr uint32_t kEveryOther = 0x00FF00FF;
    const uint32_t low = (from & kEveryOther) * (256 - part) + (to & kEveryOther) * part;
    const uint32_t high = (from >> 8 & kEveryOther) * (256 - part) + (to >> 8 & kEveryOther) * part;
    return (low >> 8 & kEveryOther) | (high & ~kEveryOther);
}

} // namespace model3d
