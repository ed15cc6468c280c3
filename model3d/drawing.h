#pragma once
// All that one picture shows, in the order in which it is drawn.

#include "model3d/model.h"

namespace model3d {

/// One shines straight down; the other is a lamp 10 units above the origin, and counts double.
struct Lights {
    COLORREF sun = 0xFFFFFF, lamp = 0xE5E5E5, ambient = 0x808080;
};
constexpr Vector kLampPlace{0, 10, 0};
constexpr double kLampAttenuation = 0.5;

constexpr double kFieldOfView = 0.785; ///< radians, from top to bottom
constexpr double kNearPlane = 0.01, kFarPlane = 200;

struct Batch {
    enum class Kind {
        Lit,   ///< only the fronts of its triangles show
        Plain, ///< without light, from both sides
        Flat,  ///< like Plain, but in logical pixels of the picture, over all that came before
    };
    std::shared_ptr<const Mesh> mesh;
    Kind kind = Kind::Lit;
    Matrix world;
};

struct Drawing {
    void add(Mesh mesh, Batch::Kind kind, const Matrix& world = {}) {
        batches.push_back({std::make_shared<Mesh>(std::move(mesh)), kind, world});
    }

    COLORREF background = 0;
    Lights lights;
    Vector view; ///< added to a point of the world, it gives the point before the camera
    std::vector<Batch> batches;
};

/// A convex polygon of one material.
Mesh polygon(std::vector<Vertex> corners, Material material);
/// One logical pixel wide, from each point to the next.
Mesh lineStrip(const std::vector<Vector>& points, COLORREF colour);

} // namespace model3d
