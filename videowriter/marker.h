#pragma once

#include "platform/window/drawing/raster.h"
#include "videowriter/qzvw.h"

#include <mutex>
#include <span>

/// Writes the local date and time on pictures.
class Marker {
public:
    explicit Marker(const QZVW_PARAMS& params);

    /// From any thread; the next picture shows it.
    void setActive(bool isActive);
    /// On rows of blue, green, red from the bottom up.
    void draw(std::span<uint8_t> picture);

private:
    void makeText(const char16_t* suffix);

    const QZVW_PARAMS params_;
    std::mutex mutex_;
    bool isActive_ = false;
    uint64_t shownSecond_ = 0; ///< local time of the text; 0 for none
    platform::Raster text_;    ///< with its outline, drawn once a second
};
