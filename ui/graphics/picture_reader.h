#pragma once
// Picture files: PSD (its merged picture) and uncompressed BMP. Both are told by their content.

#include "platform/core/types.h"

#include <cstdint>
#include <optional>
#include <span>
#include <vector>

namespace ui {

struct Pixels {
    SIZE size;
    std::vector<uint8_t> rgba; ///< rows from the top without gaps
};

/// None when the bytes are damaged, cut off, or of another kind.
std::optional<Pixels> readPicture(std::span<const uint8_t> file);
std::optional<Pixels> readBmp(std::span<const uint8_t> file);
std::optional<Pixels> readPsd(std::span<const uint8_t> file);

} // namespace ui
