#pragma once

#include "platform/core/types.h"

#include <memory>

class QRegion;

namespace platform {

struct PixelView;

/// A set of pixels: what must be painted, or what a window's shape consists of. Copies share.
class Region {
public:
    Region();
    explicit Region(const RECT& rect);
    explicit Region(const QRegion& region);
    /// Every pixel whose alpha is above 0.
    static Region fromAlpha(const PixelView& pixels);

    bool empty() const;
    RECT bounds() const;

    const QRegion& qregion() const { return *region_; }

private:
    std::shared_ptr<const QRegion> region_;
};

} // namespace platform
