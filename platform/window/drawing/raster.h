#pragma once
// Pixels in memory that can be drawn on, and drawn from.

#include "platform/core/types.h"

#include <cstddef>
#include <cstdint>
#include <functional>
#include <memory>

class QImage;

namespace platform {

class DeviceContext;

/// Four bytes a pixel: red, green, blue, alpha; not multiplied; rows from the top without gaps.
struct PixelView {
    const uint8_t* bits = nullptr;
    int width = 0;
    int height = 0;
};

/// A picture of 32-bit pixels. Usable on any thread, by one thread at a time; several may draw
/// *from* it at once.
///
/// A raster may have a scale: so many pixels for each logical one. Drawing on it and from it counts
/// in logical pixels; `width`, `height` and `row` speak of the real ones.
class Raster {
public:
    enum class Kind {
        Opaque, ///< alpha does not count
        Alpha,
    };

    Raster();
    /// Of this logical size; black, or fully transparent.
    Raster(int width, int height, Kind kind, double scale = 1);
    /// `Opaque` when every pixel is.
    explicit Raster(const PixelView& pixels, double scale = 1);
    explicit Raster(const QImage& image);
    Raster(Raster&&) noexcept;
    Raster& operator=(Raster&&) noexcept;
    ~Raster();

    bool empty() const { return width() == 0; }
    int width() const;
    int height() const;
    bool opaque() const;
    double scale() const;
    SIZE logicalSize() const;

    /// Gives it a twin with a higher scale, which is drawn in its place where there is room for
    /// more pixels. `find` is called on any thread, each time; an empty answer stands for none.
    void setFiner(std::function<const Raster&()> find);
    /// Itself, or its twin where that is better for so many pixels for each logical one.
    const Raster& bestFor(double scale) const;
    /// A copy at another scale, made from the best.
    Raster atScale(double scale) const;

    /// Rows of 0xAARRGGBB, red, green and blue multiplied by alpha; null when empty.
    uint32_t* row(int y);
    const uint32_t* row(int y) const;

    /// Every pixel fully transparent; black where alpha does not count.
    void erase();

    /// For drawing on it; lives as long as the raster.
    DeviceContext& context();
    const QImage& image() const;
    /// The picture as it is now. Nothing is copied before this raster is drawn on again, and not
    /// even then when it is erased first.
    QImage share() const;

private:
    struct Data;
    std::unique_ptr<Data> data_;
};

} // namespace platform
