#pragma once
// A tree of frames with meshes, as a .X file describes it.

#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "model3d/maths.h"
#include "platform/core/types.h"
#include "platform/window/drawing/color.h"

namespace model3d {

class Texture;

/// Red, green and blue from 0 to 1.
using Colour = Vector;
Colour colourOf(COLORREF colour);
COLORREF colorRefOf(Colour colour);

struct Material {
    Colour diffuse{1, 1, 1}; ///< for the ambient light too; without light, the colour itself
    Colour emissive;
    std::string textureName;
    std::shared_ptr<const Texture> texture;
    bool repeats = true; ///< else the texture's edges go on
};

struct Vertex {
    Vector place, normal;
    double u = 0, v = 0;
};

struct Mesh {
    /// All that has one material.
    struct Surface {
        Material material;
        std::vector<uint32_t> corners; ///< three for a triangle, clockwise; two for a line
    };
    std::vector<Vertex> vertices;
    std::vector<Surface> surfaces;
    bool isLines = false;
};

constexpr int kNone = -1;

struct Frame {
    std::string name;
    Matrix matrix; ///< into its parent's axes
    std::vector<Mesh> meshes;
    int parent = kNone, firstChild = kNone, nextSibling = kNone;
};

struct Model {
    Model();
    /// Behind the children that the parent has; returns its index.
    int addFrame(int parent, std::string name);
    /// For each frame, into the axes of the whole.
    std::vector<Matrix> placements() const;

    std::vector<Frame> frames; ///< the root first, and every parent before its children
};

/// The text form of a .X file. None for a binary or compressed one, and for one that is damaged.
/// Textures are named, not loaded.
std::optional<Model> readXFile(std::string_view text);

} // namespace model3d
