#pragma once
// The pictures of the process: one store, usable from any thread. A stored picture never changes,
// so equal ones can be shared.
//
// Sizes and pixels are those of scale 1. A picture of the skin has a finer twin, which is read when
// it is first drawn where there is room for it; parts that are cut out take theirs along.

#include "platform/window/drawing/raster.h"
#include "platform/window/drawing/region.h"

#include <cstdint>
#include <utility>

/// Index of a stored picture.
using IMAGEREF = int;
constexpr IMAGEREF kNoImage = -1;

/// kNoImage is ignored by all of these.
void AddRefImage(IMAGEREF image);
/// The picture is freed with its last reference.
void ReleaseImage(IMAGEREF image);
/// 0 x 0 for kNoImage.
void GetImageSize(SIZE* out, IMAGEREF image);
/// Red, green, blue, alpha; rows from the top without gaps. Valid while a reference is held.
const uint8_t* GetImageBits(IMAGEREF image);

/// A new picture with one reference; kNoImage for empty or huge sizes.
IMAGEREF CreateImageFromPixels(const SIZE* size, const uint8_t* pixels);
/// A part of a picture as a picture with one reference of its own. The colour fills what lies
/// outside the source.
IMAGEREF CopyImageRect(int left, int top, int right, int bottom, IMAGEREF source, uint8_t red,
                       uint8_t green, uint8_t blue, uint8_t alpha);

namespace ui {

/// No picture is wider, higher, or larger than this.
constexpr int kMaxImageSide = 32768;
constexpr int64_t kMaxImagePixels = int64_t(1) << 26;
inline bool isImageSize(int64_t width, int64_t height) {
    return width > 0 && height > 0 && width <= kMaxImageSide && height <= kMaxImageSide &&
           width * height <= kMaxImagePixels;
}

/// Holds a reference.
class Image {
public:
    Image() = default;
    /// Takes a reference of its own.
    explicit Image(IMAGEREF image) : ref_(image) { AddRefImage(ref_); }
    /// Takes over the caller's reference.
    static Image adopt(IMAGEREF image) {
        Image result;
        result.ref_ = image;
        return result;
    }
    Image(const Image& other) : Image(other.ref_) {}
    Image(Image&& other) noexcept : ref_(std::exchange(other.ref_, kNoImage)) {}
    Image& operator=(Image other) noexcept {
        std::swap(ref_, other.ref_);
        return *this;
    }
    ~Image() { ReleaseImage(ref_); }

    IMAGEREF ref() const { return ref_; }
    bool empty() const { return ref_ == kNoImage; }
    SIZE size() const {
        SIZE result;
        GetImageSize(&result, ref_);
        return result;
    }
    /// The form that is drawn; empty for no picture.
    const platform::Raster& raster() const;
    /// Every pixel that is not fully transparent.
    platform::Region shape() const;

private:
    IMAGEREF ref_ = kNoImage;
};

/// A picture with a twin of a higher scale, which `makeFiner` gives when it is first needed.
Image createImage(const platform::PixelView& pixels, std::function<platform::Raster()> makeFiner);

/// Column c of `columns`, row r of `rows` of a sheet.
Image cutCell(IMAGEREF sheet, int column, int columns, int row, int rows);

} // namespace ui
