#pragma once
// Pictures as the writer gets and keeps them: rows of blue, green, red from the bottom up, each
// filled up to 4 bytes.

#include "platform/core/types.h"

#include <cstdint>
#include <span>
#include <vector>

constexpr int rowBytes(int width) {
    return (width * 3 + 3) & ~3;
}
constexpr size_t pictureBytes(SIZE size) {
    return size_t(rowBytes(size.cx)) * size_t(size.cy);
}

/// Puts a picture into a larger one that is black around it; `position` from the top left.
void placePicture(std::span<uint8_t> outer, SIZE outerSize, std::span<const uint8_t> picture,
                  SIZE size, POINT position);

/// Decodes a JPEG of exactly that size; empty when it is none.
std::vector<uint8_t> pictureOfJpeg(std::span<const uint8_t> jpeg, SIZE size);
/// Empty when that fails.
std::vector<uint8_t> jpegOfPicture(std::span<const uint8_t> picture, SIZE size, int quality);
