#pragma once

#include "model3d/drawing.h"
#include "platform/window/drawing/raster.h"

namespace model3d {

/// Draws triangles and lines without a graphics card, and without a display. It keeps its buffers
/// from one picture to the next.
class Rasteriser {
public:
    /// Each pixel is the mean of `fineness` x `fineness` samples; 16 at most.
    explicit Rasteriser(int fineness = 2) : fineness_(fineness) {}

    /// Fills the whole target, at its own scale.
    void draw(const Drawing& drawing, platform::Raster& target);

private:
    /// Before the camera, or in samples with 1 / depth as z.
    struct Corner {
        Vector place;
        Colour colour;
        Vector texel; ///< u and v; in samples, times 1 / depth
    };
    struct Planes;

    void drawBatch(const Batch& batch, const Drawing& drawing);
    void drawSurface(const Mesh& mesh, const Mesh::Surface& surface);
    Corner projected(Corner corner) const;
    void drawClipped(const Corner* corners, int count);
    void drawLine(const Corner& from, const Corner& to);
    void fill(const Corner& a, const Corner& b, const Corner& c);
    void shadeRow(int row, int first, int end, const Planes& planes);
    void textureRow(int row, int first, int end, const Planes& planes);
    void scaleDown(platform::Raster& target) const;

    int fineness_;
    int width_ = 0, height_ = 0; ///< in samples
    double scale_ = 1;           ///< samples for a logical pixel
    std::vector<uint32_t> colours_;
    std::vector<float> nearness_; ///< 1 / depth, which runs evenly across a triangle

    // Of what is being drawn.
    Batch::Kind kind_ = Batch::Kind::Lit;
    const Material* material_ = nullptr;
    std::vector<Corner> corners_; ///< their colour is the light that falls on them
    std::vector<Vector> onScreen_;
};

} // namespace model3d
