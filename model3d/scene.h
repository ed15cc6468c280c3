#pragma once
// The figure on its floor, with camera and lights. It needs no window.

#include "model3d/drawing.h"
#include "model3d/figure.h"
#include "model3d/movement.h"
#include "model3d/text_panel.h"

namespace model3d {

struct Camera {
    /// The angles turn the world, not the lights.
    Matrix world() const { return Matrix::rotationY(angleB) * Matrix::rotationX(angleA); }

    float panX = 0, panY = -0.27f, distance = -1;
    float angleA = 0, angleB = 0; ///< degrees about x and about y
};

/// One place at which the figure is drawn.
struct Instance {
    bool isShown = false;
    Vector rotation, offset;
};

struct Scene {
    static constexpr size_t kCopies = 10;

    /// For a picture of that logical size. It borrows the figure's meshes.
    Drawing describe(SIZE size, double scale = 1);

    std::optional<Figure> figure;
    Instance original; ///< while it is hidden, so are the copies and the texts
    std::array<Instance, kCopies> copies;
    Camera camera;
    Lights lights;
    COLORREF background = 0, gridColour = 0;
    std::shared_ptr<const Texture> backTexture, floorTexture;
    bool hasFloor = true;

    Movement movement;
    bool showsTrack = false;
    double bodyHeight = 0; ///< raises the track

    TextPanel flatText, sceneText;
    Vector sceneTextPlace;

private:
    void addBackground(Drawing& drawing, SIZE size) const;
    void addFloor(Drawing& drawing) const;
    void addGrid(Drawing& drawing) const;
    void addTrack(Drawing& drawing) const;
    void addFigure(Drawing& drawing, const Instance& instance);
    Matrix floorWorld(Vector place) const;
};

} // namespace model3d
