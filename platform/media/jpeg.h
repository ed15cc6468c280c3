#pragma once
// JPEG pictures in memory. Pixels are red, green, blue, top row first, without padding. Works on
// any thread, several pictures at once.

#include <cstdint>
#include <optional>
#include <span>
#include <vector>

namespace platform {

struct JpegInfo {
    int width = 0;
    int height = 0;
    int channels = 0; ///< of the coded picture: 1 grey, 3 colour
};

/// Reads the header alone; nothing when the bytes are no JPEG picture.
std::optional<JpegInfo> readJpegInfo(std::span<const uint8_t> jpeg);

/// Decodes into `pixels`, which must hold exactly width x height x 3 bytes. Grey pictures become
/// equal red, green and blue. False when the picture is damaged beyond reading, has another
/// number of channels than 1 or 3, or does not fit; the buffer may then be partly written.
/// Missing data at a picture's end leaves grey, as viewers show it.
bool decodeJpeg(std::span<const uint8_t> jpeg, std::span<uint8_t> pixels);

enum class JpegTables {
    Standard,  ///< the four standard Huffman tables, one after the other
    Optimized, ///< a smaller file for twice the work
};

/// Half colour resolution in both directions; `quality` is 1 to 100. Empty on a failure.
std::vector<uint8_t> encodeJpeg(std::span<const uint8_t> pixels, int width, int height, int quality,
                                JpegTables tables = JpegTables::Standard);

} // namespace platform
