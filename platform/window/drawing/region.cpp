#include "platform/window/drawing/region.h"

#include "platform/window/drawing/raster.h"

#include <QRegion>

#include <vector>

namespace platform {
namespace {

const std::shared_ptr<const QRegion>& emptyRegion() {
    static const auto region = std::make_shared<const QRegion>();
    return region;
}

} // namespace

Region::Region() : region_(emptyRegion()) {}
Region::Region(const RECT& r)
    : region_(std::make_shared<const QRegion>(r.left, r.top, r.width(), r.height())) {}
Region::Region(const QRegion& region) : region_(std::make_shared<const QRegion>(region)) {}

Region Region::fromAlpha(const PixelView& pixels) {
    // Rows with the same runs form one band, which is the form that QRegion keeps itself.
    std::vector<QRect> rects, band;
    size_t lastBand = 0;
    for (int y = 0; y < pixels.height; ++y) {
        band.clear();
        const uint8_t* row = pixels.bits + size_t(y) * pixels.width * 4;
        for (int x = 0; x < pixels.width; ++x) {
            if (row[x * 4 + 3] == 0)
                continue;
            const int start = x;
            while (x < pixels.width && row[x * 4 + 3] != 0)
                ++x;
            band.emplace_back(start, y, x - start, 1);
        }
        const bool continues = !band.empty() && rects.size() - lastBand == band.size() &&
                               rects[lastBand].bottom() == y - 1 &&
                               std::equal(band.begin(), band.end(), rects.begin() + lastBand,
                                          [](const QRect& a, const QRect& b) {
                                              return a.left() == b.left() && a.right() == b.right();
                                          });
        if (continues) {
            for (size_t i = lastBand; i < rects.size(); ++i)
                rects[i].setBottom(y);
        } else if (!band.empty()) {
            lastBand = rects.size();
            rects.insert(rects.end(), band.begin(), band.end());
        }
    }
    QRegion region;
    region.setRects(rects.data(), static_cast<int>(rects.size()));
    return Region(region);
}

bool Region::empty() const {
    return region_->isEmpty();
}

RECT Region::bounds() const {
    const QRect r = region_->boundingRect();
    return {r.x(), r.y(), r.x() + r.width(), r.y() + r.height()};
}

} // namespace platform
