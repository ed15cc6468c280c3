#pragma once

#include "ui/graphics/graph2d1.h"

/// Which point of a picture lies at the position given.
enum class Anchor { TopLeft = 0, Right = 1, BottomRight = 2, Bottom = 3, Center = 4 };

/// Pictures on a surface: stored ones, and raw pixels of three bytes (red, green, blue; rows from
/// the top without gaps).
class XS_GRAPHIMAGE_graphimage1 : public XS_GRAPH2D_graph2d1 {
public:
    void DrawImage(IMAGEREF image, int x, int y, Anchor anchor = Anchor::TopLeft) {
        BlendImage(image, x, y, 255, anchor);
    }
    /// `alpha` (0 to 255) counts on top of that of each pixel, here and below.
    void BlendImage(IMAGEREF image, int x, int y, int alpha, Anchor anchor = Anchor::TopLeft);
    void StretchImage(IMAGEREF image, int x, int y, int width, int height) {
        BlendStretchImage(image, x, y, width, height, 255);
    }
    void BlendStretchImage(IMAGEREF image, int x, int y, int width, int height, int alpha);
    /// Turns what lies at the top left corner into the picture: `part` 0 not at all, 1 wholly.
    void MixImage(IMAGEREF image, double part);
    /// As large as fits into the box with its proportions, in the middle.
    void DrawImageFit(IMAGEREF image, int x, int y, int boxWidth, int boxHeight);

    void BlendPixels(const uint8_t* pixels, int width, int height, int x, int y, int alpha,
                     Anchor anchor = Anchor::TopLeft);
    void DrawPixelsFit(const uint8_t* pixels, int width, int height, int x, int y, int boxWidth,
                       int boxHeight, int alpha);

    /// Vertex i, in pixels, takes the point i of the picture (0 to 1 across and down). Any polygon,
    /// also a crossed one.
    void DrawTexturedPolygon(IMAGEREF image, const platform::PointF* vertices,
                             const platform::PointF* texture, int count, int alpha);

private:
    void drawFit(const platform::Raster& source, int x, int y, int width, int height, int alpha);
};
