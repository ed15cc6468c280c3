#pragma once

namespace lumex {

/// A few bytes can announce gigabytes: a camera picture with a longer side counts as unreadable.
constexpr int kLongestPictureSide = 2048;

constexpr bool isPictureSize(int width, int height) {
    return width <= kLongestPictureSide && height <= kLongestPictureSide;
}

} // namespace lumex
