#include "ui/graphics/videoram1.h"

#include "platform/window/window.h"

#include <algorithm>

namespace {

void toRgb(uint32_t pixel, uint8_t* out) {
    out[0] = pixel >> 16 & 0xFF;
    out[1] = pixel >> 8 & 0xFF;
    out[2] = pixel & 0xFF;
}

/// The pixels of a surface at scale 1; a copy only where it has another.
class PlainPixels {
public:
    explicit PlainPixels(const platform::Raster& pixels)
        : copy_(pixels.scale() == 1 ? platform::Raster() : pixels.atScale(1)),
          pixels_(pixels.scale() == 1 ? pixels : copy_) {}
    const uint32_t* row(int y) const { return pixels_.row(y); }

private:
    const platform::Raster copy_;
    const platform::Raster& pixels_;
};

} // namespace

void XS_VIDEORAM_videoram1::Create(SIZE* out, HWND compatible, int width, int height, Kind kind) {
    const bool exists = width > 0 && height > 0;
    const SIZE size = exists ? SIZE{width, height} : SIZE{};
    const double scale = compatible && exists ? GetWindowScale(compatible) : 1;
    if (size != size_ ||
        (exists && (pixels_.opaque() != (kind == Kind::Opaque) || pixels_.scale() != scale))) {
        size_ = size;
        pixels_ =
            platform::Raster(scale == 1 ? (size.cx + 3) / 4 * 4 : width, size.cy, kind, scale);
        if (pixels_.empty())
            size_ = {};
    }
    if (out)
        *out = size_;
}

IMAGEREF XS_VIDEORAM_videoram1::CaptureImage(IMAGEREF* out, bool useKey, COLORREF key) const {
    std::vector<uint8_t> rgba(size_t(size_.cx) * size_.cy * 4);
    const PlainPixels plain(pixels_);
    uint8_t* pixel = rgba.data();
    for (int y = 0; y < size_.cy; ++y) {
        const uint32_t* row = plain.row(y);
        for (int x = 0; x < size_.cx; ++x, pixel += 4) {
            toRgb(row[x], pixel);
            pixel[3] = useKey && RGB(pixel[0], pixel[1], pixel[2]) == key ? 0 : 255;
        }
    }
    const IMAGEREF image = CreateImageFromPixels(&size_, rgba.data());
    if (out)
        *out = image;
    return image;
}

IMAGEREF XS_VIDEORAM_videoram1::CaptureRect(IMAGEREF* out, int x, int y, int width,
                                            int height) const {
    IMAGEREF image = kNoImage;
    const int64_t left = std::max(x, 0), top = std::max(y, 0);
    const int64_t right = std::min<int64_t>(int64_t(x) + width, size_.cx);
    const int64_t bottom = std::min<int64_t>(int64_t(y) + height, size_.cy);
    if (left < right && top < bottom && ui::isImageSize(width, height)) {
        std::vector<uint8_t> rgba(size_t(width) * height * 4);
        for (size_t i = 3; i < rgba.size(); i += 4)
            rgba[i] = 255;
        const PlainPixels plain(pixels_);
        for (int64_t sy = top; sy < bottom; ++sy)
            for (int64_t sx = left; sx < right; ++sx)
                toRgb(plain.row(static_cast<int>(sy))[sx], &rgba[((sy - y) * width + sx - x) * 4]);
        const SIZE size{width, height};
        image = CreateImageFromPixels(&size, rgba.data());
    }
    if (out)
        *out = image;
    return image;
}

void XS_VIDEORAM_videoram1::CopyToDib24(MEMBUF* out) const {
    const size_t stride = (size_t(size_.cx) * 3 + 3) / 4 * 4;
    if (out->GetSize() != stride * size_.cy)
        out->Allocate(stride * size_.cy);
    const PlainPixels plain(pixels_);
    for (int y = 0; y < size_.cy; ++y) {
        const uint32_t* row = plain.row(y);
        uint8_t* pixel = out->GetData() + stride * (size_.cy - 1 - y);
        for (int x = 0; x < size_.cx; ++x, pixel += 3) {
            pixel[0] = row[x] & 0xFF;
            pixel[1] = row[x] >> 8 & 0xFF;
            pixel[2] = row[x] >> 16 & 0xFF;
        }
    }
}

void XS_VIDEORAM_videoram1::StretchTo(HDC target, const RECT& rect) const {
    if (target)
        target->drawRaster(rect, pixels_, {0, 0, size_.cx, size_.cy});
}
