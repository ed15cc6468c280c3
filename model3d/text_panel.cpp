#include "model3d/text_panel.h"

#include <bit>

#include "model3d/texture.h"

namespace model3d {
namespace {

constexpr int kLargestSide = 2048, kMargin = 4, kFontHeight = 24;

} // namespace

bool TextPanel::setSize(int width, int height) {
    if (width <= 0 || height <= 0 || width > kLargestSide || height > kLargestSide)
        return false;
    size = {width, height};
    textureSize = {int(std::bit_ceil(unsigned(width))), int(std::bit_ceil(unsigned(height)))};
    return true;
}

void TextPanel::setArea(Area wanted) {
    area = {wanted.x, wanted.y, wanted.width > 0 ? wanted.width : area.width,
            wanted.height > 0 ? wanted.height : area.height};
}

void TextPanel::addFlat(Drawing& drawing, double scale) const {
    add(drawing, scale, Batch::Kind::Flat, {}, area, {1, 1});
}

void TextPanel::addUpright(Drawing& drawing, double scale, const Matrix& world) const {
    add(drawing, scale, Batch::Kind::Plain, world, {-area.x, area.y, area.width, -area.height},
        {double(size.cx) / textureSize.cx, double(size.cy) / textureSize.cy});
}

void TextPanel::add(Drawing& drawing, double scale, Batch::Kind kind, const Matrix& world,
                    Area plate, Vector used) const {
    using platform::Raster;
    if (!isShown || size.cx == 0)
        return;
    Raster sheet(textureSize.cx, textureSize.cy,
                 isBackTransparent ? Raster::Kind::Alpha : Raster::Kind::Opaque, scale);
    if (!isBackTransparent)
        sheet.context().fillRect({0, 0, size.cx, size.cy}, backColour);
    sheet.context().drawText({kMargin, kMargin, size.cx - kMargin, size.cy - kMargin}, text,
                             font ? *font : platform::Font::get({u"", kFontHeight}), colour,
                             platform::kDrawLeft);
    Material material;
    material.texture = std::make_shared<Texture>(sheet);
    material.repeats = false;

    std::vector<Vertex> corners;
    std::vector<Vector> frame;
    for (const Vector at : {Vector{0, 0}, {1, 0}, {1, 1}, {0, 1}}) {
        frame.push_back({plate.x + at.x * plate.width, plate.y + at.y * plate.height, 0});
        corners.push_back({frame.back(), {}, at.x * used.x, at.y * used.y});
    }
    frame.push_back(frame.front());
    drawing.add(polygon(std::move(corners), std::move(material)), kind, world);
    drawing.add(lineStrip(frame, RGB(255, 255, 255)), kind, world);
}

} // namespace model3d
