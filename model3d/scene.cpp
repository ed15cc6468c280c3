#include "model3d/scene.h"

#include "model3d/texture.h"

namespace model3d {
namespace {

constexpr double kFloorReach = 8, kGridStep = 0.8, kTexelsForEachUnit = 64;
constexpr int kGridLinesEachSide = 10;
constexpr double kTrackLift = 0.05;
constexpr COLORREF kTrackColour = RGB(0, 0, 255);

/// Left and top, right and top, and so on.
constexpr Vector kSquare[] = {{0, 0}, {1, 0}, {1, 1}, {0, 1}};

} // namespace

Drawing Scene::describe(SIZE size, double scale) {
    Drawing drawing{background, lights, {camera.panX, camera.panY, -camera.distance}, {}};
    if (backTexture)
        addBackground(drawing, size);
    if (hasFloor)
        floorTexture ? addFloor(drawing) : addGrid(drawing);
    if (showsTrack)
        addTrack(drawing);
    if (!original.isShown)
        return drawing;
    addFigure(drawing, original);
    for (const Instance& copy : copies)
        addFigure(drawing, copy);
    flatText.addFlat(drawing, scale);
    const Matrix facing = Matrix::rotationX(-camera.angleA) * Matrix::rotationY(-camera.angleB);
    sceneText.addUpright(drawing, scale,
                         facing * Matrix::translation(sceneTextPlace) * camera.world());
    return drawing;
}

void Scene::addBackground(Drawing& drawing, SIZE size) const {
    std::vector<Vertex> corners;
    for (const Vector& at : kSquare)
        corners.push_back({{at.x * size.cx, at.y * size.cy}, {}, at.x, at.y});
    drawing.add(polygon(std::move(corners), {{1, 1, 1}, {}, {}, backTexture, false}),
                Batch::Kind::Flat);
}

Matrix Scene::floorWorld(Vector place) const {
    return Matrix::translation(-place) * Matrix::rotationY(movement.heading) * camera.world();
}

/// The floor stays under the figure however far it walks; only its pattern slides.
void Scene::addFloor(Drawing& drawing) const {
    const double periodU = floorTexture->size.cx / kTexelsForEachUnit;
    const double periodV = floorTexture->size.cy / kTexelsForEachUnit;
    const double u = std::remainder(movement.place.x, periodU);
    const double v = std::remainder(-movement.place.z, periodV);
    std::vector<Vertex> corners;
    for (const Vector& corner : kSquare) {
        const Vector at = corner * (2 * kFloorReach);
        corners.push_back({{at.x - kFloorReach, 0, kFloorReach - at.y},
                           {},
                           (at.x + u) / periodU,
                           (at.y + v) / periodV});
    }
    drawing.add(polygon(std::move(corners), {{1, 1, 1}, {}, {}, floorTexture}), Batch::Kind::Plain,
                floorWorld({}));
}

void Scene::addGrid(Drawing& drawing) const {
    const Matrix world = floorWorld({std::remainder(movement.place.x, kGridStep), 0,
                                     std::remainder(movement.place.z, kGridStep)});
    for (int line = -kGridLinesEachSide; line <= kGridLinesEachSide; ++line) {
        const double at = line * kGridStep;
        drawing.add(lineStrip({{at, 0, -kFloorReach}, {at, 0, kFloorReach}}, gridColour),
                    Batch::Kind::Plain, world);
        drawing.add(lineStrip({{-kFloorReach, 0, at}, {kFloorReach, 0, at}}, gridColour),
                    Batch::Kind::Plain, world);
    }
}

void Scene::addTrack(Drawing& drawing) const {
    drawing.add(lineStrip({movement.track.begin(), movement.track.end()}, kTrackColour),
                Batch::Kind::Plain,
                floorWorld(movement.place - Vector{0, bodyHeight + kTrackLift, 0}));
}

void Scene::addFigure(Drawing& drawing, const Instance& instance) {
    if (!figure || !instance.isShown)
        return;
    const auto placements = figure->placements(instance.rotation, instance.offset);
    const Matrix world = camera.world();
    for (size_t i = 0; i < placements.size(); ++i)
        for (const Mesh& mesh : figure->model().frames[i].meshes)
            drawing.batches.push_back(
                {{std::shared_ptr<void>(), &mesh}, Batch::Kind::Lit, placements[i] * world});
}

} // namespace model3d
