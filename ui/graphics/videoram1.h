#pragma once

#include "base/membuf.h"
#include "platform/window/drawing/device_context.h"
#include "ui/graphics/image_store.h"

/// The pixels of an off-screen surface. Usable on any thread, by one at a time.
class XS_VIDEORAM_videoram1 {
public:
    using Kind = platform::Raster::Kind;

    /// Makes the pixels anew, unless the size is the same. `out` gets it. 0 x 0 empties the
    /// surface. It has the scale of the `compatible` window, and without one scale 1: for films,
    /// photos and whatever else is read pixel by pixel. All sizes and places here are logical.
    void Create(SIZE* out, HWND compatible, int width, int height, Kind kind = Kind::Opaque);
    void GetSize(SIZE* out) const { *out = size_; }
    /// At scale 1 the width in memory is a multiple of 4.
    void GetBufferSize(SIZE* out) const { *out = pixels_.logicalSize(); }
    /// Every pixel fully transparent; black where alpha does not count.
    void Erase() { pixels_.erase(); }
    HDC GetDC() { return &pixels_.context(); }

    /// A new stored picture with one reference; pixels in the key colour are transparent. kNoImage
    /// when the surface is empty.
    IMAGEREF CaptureImage(IMAGEREF* out, bool useKey = false, COLORREF key = 0) const;
    /// A part; what lies outside the surface is black. kNoImage when nothing lies inside.
    IMAGEREF CaptureRect(IMAGEREF* out, int x, int y, int width, int height) const;
    /// Rows from the bottom, blue, green, red, padded to 4 bytes.
    void CopyToDib24(MEMBUF* out) const;
    /// The whole surface, scaled smoothly into a rectangle.
    void StretchTo(HDC target, const RECT& rect) const;
    void StretchTo(XS_VIDEORAM_videoram1& target, const RECT& rect) const {
        StretchTo(target.GetDC(), rect);
    }

    const platform::Raster& pixels() const { return pixels_; }

protected:
    platform::DeviceContext& context() { return pixels_.context(); }
    platform::Raster pixels_;

private:
    SIZE size_;
};
