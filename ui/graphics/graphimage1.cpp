#include "ui/graphics/graphimage1.h"

#include <algorithm>
#include <cmath>

namespace {

POINT anchored(int x, int y, int width, int height, Anchor anchor) {
    if (anchor == Anchor::Center)
        return {x - width / 2, y - height / 2};
    if (anchor == Anchor::Right || anchor == Anchor::BottomRight)
        x -= width;
    if (anchor == Anchor::Bottom || anchor == Anchor::BottomRight)
        y -= height;
    return {x, y};
}

platform::Raster fromRgb(const uint8_t* pixels, int width, int height) {
    if (!pixels || !ui::isImageSize(width, height))
        return {};
    platform::Raster raster(width, height, platform::Raster::Kind::Opaque);
    for (int y = 0; y < raster.height(); ++y) {
        uint32_t* row = raster.row(y);
        for (int x = 0; x < width; ++x, pixels += 3)
            row[x] = 0xFF000000u | pixels[0] << 16 | pixels[1] << 8 | pixels[2];
    }
    return raster;
}

} // namespace

void XS_GRAPHIMAGE_graphimage1::BlendImage(IMAGEREF image, int x, int y, int alpha, Anchor anchor) {
    const ui::Image held(image);
    const platform::Raster& source = held.raster();
    const POINT at = anchored(x, y, source.width(), source.height(), anchor);
    context().drawRaster(at.x, at.y, source, alpha);
}

void XS_GRAPHIMAGE_graphimage1::BlendStretchImage(IMAGEREF image, int x, int y, int width,
                                                  int height, int alpha) {
    const ui::Image held(image);
    const platform::Raster& source = held.raster();
    context().drawRaster({x, y, x + width, y + height}, source,
                         {0, 0, source.width(), source.height()}, alpha);
}

void XS_GRAPHIMAGE_graphimage1::MixImage(IMAGEREF image, double part) {
    const ui::Image held(image);
    const platform::Raster& best = held.raster().bestFor(pixels_.scale());
    const bool fits = best.scale() == pixels_.scale();
    const platform::Raster scaled = fits ? platform::Raster() : best.atScale(pixels_.scale());
    const platform::Raster& source = fits ? best : scaled;
    const uint32_t opaque = source.opaque() ? 0xFF000000u : 0;
    const uint32_t b = static_cast<uint32_t>(std::clamp(part, 0.0, 1.0) * 256), a = 256 - b;
    const int width = std::min(pixels_.width(), source.width());
    for (int y = 0; y < std::min(pixels_.height(), source.height()); ++y) {
        uint32_t* to = pixels_.row(y);
        const uint32_t* from = source.row(y);
        for (int x = 0; x < width; ++x) { // two channels at once
            const uint32_t p = to[x], q = from[x] | opaque;
            const uint32_t low = ((p & 0xFF00FF) * a + (q & 0xFF00FF) * b) >> 8 & 0xFF00FF;
            const uint32_t high = (p >> 8 & 0xFF00FF) * a + (q >> 8 & 0xFF00FF) * b;
            to[x] = low | (high & 0xFF00FF00);
        }
    }
}

void XS_GRAPHIMAGE_graphimage1::DrawImageFit(IMAGEREF image, int x, int y, int boxWidth,
                                             int boxHeight) {
    const ui::Image held(image);
    drawFit(held.raster(), x, y, boxWidth, boxHeight, 255);
}

void XS_GRAPHIMAGE_graphimage1::BlendPixels(const uint8_t* pixels, int width, int height, int x,
                                            int y, int alpha, Anchor anchor) {
    const POINT at = anchored(x, y, width, height, anchor);
    context().drawRaster(at.x, at.y, fromRgb(pixels, width, height), alpha);
}

void XS_GRAPHIMAGE_graphimage1::DrawPixelsFit(const uint8_t* pixels, int width, int height, int x,
                                              int y, int boxWidth, int boxHeight, int alpha) {
    drawFit(fromRgb(pixels, width, height), x, y, boxWidth, boxHeight, alpha);
}

void XS_GRAPHIMAGE_graphimage1::drawFit(const platform::Raster& source, int x, int y, int width,
                                        int height, int alpha) {
    if (source.empty() || width <= 0 || height <= 0)
        return;
    const double scale = std::min(double(width) / source.width(), double(height) / source.height());
    const int w = std::max(1, static_cast<int>(std::lround(source.width() * scale)));
    const int h = std::max(1, static_cast<int>(std::lround(source.height() * scale)));
    const int left = x + (width - w) / 2, top = y + (height - h) / 2;
    context().drawRaster({left, top, left + w, top + h}, source,
                         {0, 0, source.width(), source.height()}, alpha);
}
