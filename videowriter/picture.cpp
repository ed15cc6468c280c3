#include "videowriter/picture.h"

#include "platform/media/jpeg.h"

#include <algorithm>

namespace {

/// Between rows from the bottom (blue, green, red, filled up) and rows from the top (red, green,
/// blue, without gaps).
void turnRow(uint8_t* to, const uint8_t* from, int width) {
    for (int x = 0; x < width; ++x, to += 3, from += 3) {
        to[0] = from[2];
        to[1] = from[1];
        to[2] = from[0];
    }
}

} // namespace

void placePicture(std::span<uint8_t> outer, SIZE outerSize, std::span<const uint8_t> picture,
                  SIZE size, POINT position) {
    std::ranges::fill(outer, 0);
    const int below = outerSize.cy - position.y - size.cy;
    for (int y = 0; y < size.cy; ++y)
        std::copy_n(picture.data() + size_t(y) * size_t(rowBytes(size.cx)), size.cx * 3,
                    outer.data() + size_t(below + y) * size_t(rowBytes(outerSize.cx)) +
                        position.x * 3);
}

std::vector<uint8_t> pictureOfJpeg(std::span<const uint8_t> jpeg, SIZE size) {
    const auto info = platform::readJpegInfo(jpeg);
    if (!info || info->width != size.cx || info->height != size.cy)
        return {};
    std::vector<uint8_t> pixels(size_t(size.cx) * size_t(size.cy) * 3);
    platform::decodeJpeg(jpeg, pixels); // a damaged one is shown as far as it goes
    std::vector<uint8_t> result(pictureBytes(size));
    for (int y = 0; y < size.cy; ++y)
        turnRow(result.data() + size_t(size.cy - 1 - y) * size_t(rowBytes(size.cx)),
                pixels.data() + size_t(y) * size_t(size.cx) * 3, size.cx);
    return result;
}

std::vector<uint8_t> jpegOfPicture(std::span<const uint8_t> picture, SIZE size, int quality) {
    if (picture.size() < pictureBytes(size))
        return {};
    std::vector<uint8_t> pixels(size_t(size.cx) * size_t(size.cy) * 3);
    for (int y = 0; y < size.cy; ++y)
        turnRow(pixels.data() + size_t(y) * size_t(size.cx) * 3,
                picture.data() + size_t(size.cy - 1 - y) * size_t(rowBytes(size.cx)), size.cx);
    return platform::encodeJpeg(pixels, size.cx, size.cy, quality);
}
