#include "model3d/drawing.h"

namespace model3d {

Mesh polygon(std::vector<Vertex> corners, Material material) {
    Mesh mesh{std::move(corners), {{std::move(material), {}}}};
    for (uint32_t i = 2; i < mesh.vertices.size(); ++i)
        mesh.surfaces[0].corners.insert(mesh.surfaces[0].corners.end(), {0, i - 1, i});
    return mesh;
}

Mesh lineStrip(const std::vector<Vector>& points, COLORREF colour) {
    Mesh mesh{{}, {{}}, true};
    mesh.surfaces[0].material.diffuse = colourOf(colour);
    for (uint32_t i = 0; i < points.size(); ++i) {
        mesh.vertices.push_back({points[i], {}});
        if (i > 0)
            mesh.surfaces[0].corners.insert(mesh.surfaces[0].corners.end(), {i - 1, i});
    }
    return mesh;
}

} // namespace model3d
