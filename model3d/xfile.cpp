// Reads the text form of .X files. Commas and semicolons count as blanks: every list says its
// length first, and writers do not agree on where they belong.

#include <algorithm>
#include <charconv>
#include <map>

#include "model3d/model.h"

namespace model3d {
namespace {

constexpr int kDeepest = 100;
constexpr size_t kMostFrames = 4000, kMostMaterials = 4000, kLongestTextureName = 260;

struct Damaged {};

class Tokens {
public:
    explicit Tokens(std::string_view text) : text_(text) {}

    /// A brace, a text with its quotes, or a word; empty at the end.
    std::string_view next();
    std::string_view needed() {
        const auto token = next();
        return token.empty() ? throw Damaged{} : token;
    }
    bool skip(std::string_view token) {
        Tokens ahead = *this;
        const bool isIt = ahead.next() == token;
        if (isIt)
            *this = ahead;
        return isIt;
    }
    template <class Number>
    Number number() {
        const auto word = next();
        Number value{};
        const auto [end, error] = std::from_chars(word.begin(), word.end(), value);
        return error != std::errc{} || end != word.end() || !std::isfinite(float(value))
                   ? throw Damaged{}
                   : value;
    }
    Vector vector() { return {number<double>(), number<double>(), number<double>()}; }
    uint32_t below(size_t limit) {
        const auto value = number<uint32_t>();
        return value < limit ? value : throw Damaged{};
    }
    /// Of things that have yet to come, and so cannot be more than the text has room for.
    uint32_t count() { return below(text_.size() / 2); }

private:
    static bool isBlank(char c) { return uint8_t(c) <= ' ' || c == ',' || c == ';'; }
    std::string_view take(size_t length);

    std::string_view text_;
};

std::string_view Tokens::take(size_t length) {
    const auto token = text_.substr(0, length);
    text_.remove_prefix(token.size());
    return token;
}

std::string_view Tokens::next() {
    while (!text_.empty()) {
        if (isBlank(text_[0]))
            take(1);
        else if (text_[0] == '#' || text_.starts_with("//"))
            take(text_.find('\n'));
        else if (text_[0] == '<') // the identity of a block
            take(take(text_.find('>')).empty() ? 0 : 1);
        else
            break;
    }
    if (text_.empty() || text_[0] == '{' || text_[0] == '}')
        return take(1);
    if (text_[0] == '"')
        return take(std::min(text_.find('"', 1), text_.size()) + 1);
    const auto ends = [](char c) { return isBlank(c) || c == '{' || c == '}'; };
    return take(size_t(std::ranges::find_if(text_, ends) - text_.begin()));
}

/// Indexes, polygon by polygon.
struct Polygons {
    std::vector<uint32_t> sizes, corners;
};

class Reader {
public:
    explicit Reader(std::string_view text) : in_(text) {}
    Model read();

private:
    /// A reference to a named block has no kind, and is over with its head.
    struct Block {
        std::string_view kind, name;
    };
    Block head(std::string_view first);
    /// Hands each block inside the open one to `take`, and skips those that it answers false to.
    void readInside(const auto& take);
    void skipBlock();

    bool readIntoFrame(const Block& block, int frame, int depth);
    Mesh readMesh();
    Polygons readPolygons(size_t vertexCount);
    std::vector<Vector> readVectors();
    void readMaterialList(Mesh& mesh, std::vector<uint32_t>& materialOf);
    Material readMaterial(std::string_view name);

    Tokens in_;
    Model model_;
    std::map<std::string_view, Material> materials_;
};

Reader::Block Reader::head(std::string_view first) {
    if (first == "{") {
        const Block reference{{}, in_.needed()};
        if (reference.name != "}")
            skipBlock();
        return reference;
    }
    if (in_.skip("{"))
        return {first, {}};
    const Block named{first, in_.needed()};
    return in_.skip("{") ? named : throw Damaged{};
}

void Reader::skipBlock() {
    for (size_t depth = 1; depth > 0;) {
        const auto token = in_.needed();
        depth = depth + (token == "{") - (token == "}");
    }
}

void Reader::readInside(const auto& take) {
    for (auto token = in_.needed(); token != "}"; token = in_.needed())
        if (const Block block = head(token); !take(block) && !block.kind.empty())
            skipBlock();
}

Model Reader::read() {
    for (auto token = in_.next(); !token.empty(); token = in_.next())
        if (const Block block = head(token); !readIntoFrame(block, 0, 0) && !block.kind.empty())
            skipBlock();
    return std::move(model_);
}

bool Reader::readIntoFrame(const Block& block, int frame, int depth) {
    if (block.kind == "Frame") {
        if (depth >= kDeepest || model_.frames.size() >= kMostFrames)
            throw Damaged{};
        const int child = model_.addFrame(frame, std::string(block.name));
        readInside([&](const Block& inner) { return readIntoFrame(inner, child, depth + 1); });
    } else if (block.kind == "FrameTransformMatrix") {
        for (Vector& row : model_.frames[size_t(frame)].matrix.rows) {
            row = in_.vector();
            in_.number<double>();
        }
        skipBlock();
    } else if (block.kind == "Mesh") {
        model_.frames[size_t(frame)].meshes.push_back(readMesh());
    } else if (block.kind == "Material") {
        readMaterial(block.name);
    } else {
        return false;
    }
    return true;
}

std::vector<Vector> Reader::readVectors() {
    std::vector<Vector> all;
    for (uint32_t left = in_.count(); left > 0; --left)
        all.push_back(in_.vector());
    return all;
}

Polygons Reader::readPolygons(size_t vertexCount) {
    Polygons polygons;
    for (uint32_t left = in_.count(); left > 0; --left) {
        polygons.sizes.push_back(in_.count());
        for (uint32_t corner = 0; corner < polygons.sizes.back(); ++corner)
            polygons.corners.push_back(in_.below(vertexCount));
    }
    return polygons;
}

Material Reader::readMaterial(std::string_view name) {
    Material material;
    material.diffuse = in_.vector();
    in_.number<double>(); // alpha, power and the specular colour are not drawn
    in_.number<double>();
    in_.vector();
    material.emissive = in_.vector();
    readInside([&](const Block& block) {
        if (block.kind != "TextureFilename" && block.kind != "TextureFileName")
            return false;
        const auto quoted = in_.needed();
        if (quoted.size() < 2 || quoted.size() > kLongestTextureName)
            throw Damaged{};
        material.textureName = quoted.substr(1, quoted.size() - 2);
        return false;
    });
    if (!name.empty())
        materials_[name] = material;
    return material;
}

void Reader::readMaterialList(Mesh& mesh, std::vector<uint32_t>& materialOf) {
    const uint32_t count = in_.below(kMostMaterials);
    for (uint32_t left = in_.count(); left > 0; --left)
        materialOf.push_back(in_.below(count));
    readInside([&](const Block& block) {
        if (mesh.surfaces.size() >= count)
            return false;
        if (block.kind == "Material")
            mesh.surfaces.push_back({readMaterial(block.name), {}});
        else if (block.kind.empty())
            mesh.surfaces.push_back({materials_[block.name], {}});
        return block.kind == "Material";
    });
}

/// The file counts normals apart from places; a vertex is one pair of the two.
void joinNormals(Mesh& mesh, Polygons& faces, const std::vector<Vector>& normals,
                 const Polygons& normalFaces) {
    std::vector<int64_t> firstNormal(mesh.vertices.size(), kNone);
    std::map<std::pair<uint32_t, uint32_t>, uint32_t> twins;
    for (size_t i = 0; i < faces.corners.size(); ++i) {
        uint32_t& vertex = faces.corners[i];
        const uint32_t normal = normalFaces.corners[i];
        if (firstNormal[vertex] == kNone) {
            firstNormal[vertex] = normal;
        } else if (firstNormal[vertex] != normal) {
            const auto [twin, isNew] = twins.try_emplace({vertex, normal}, mesh.vertices.size());
            if (isNew)
                mesh.vertices.push_back(Vertex(mesh.vertices[vertex]));
            vertex = twin->second;
        }
        mesh.vertices[vertex].normal = normals[normal];
    }
}

void workOutNormals(Mesh& mesh) {
    for (const Mesh::Surface& surface : mesh.surfaces)
        for (size_t i = 0; i < surface.corners.size(); i += 3) {
            const auto at = [&](size_t n) -> Vertex& {
                return mesh.vertices[surface.corners[i + n]];
            };
            const Vector normal = (at(1).place - at(0).place).cross(at(2).place - at(0).place);
            for (size_t n = 0; n < 3; ++n)
                at(n).normal = at(n).normal + normal;
        }
}

Mesh Reader::readMesh() {
    Mesh mesh;
    for (const Vector& place : readVectors())
        mesh.vertices.push_back({place, {}});
    Polygons faces = readPolygons(mesh.vertices.size()), normalFaces;
    std::vector<Vector> normals;
    std::vector<uint32_t> materialOf; // by polygon; the last one holds for the rest
    readInside([&](const Block& block) {
        if (block.kind == "MeshNormals") {
            normals = readVectors();
            normalFaces = readPolygons(normals.size());
        } else if (block.kind == "MeshTextureCoords") {
            const uint32_t count = in_.below(mesh.vertices.size() + 1);
            for (uint32_t i = 0; i < count; ++i) {
                mesh.vertices[i].u = in_.number<double>();
                mesh.vertices[i].v = in_.number<double>();
            }
        } else if (block.kind == "MeshMaterialList") {
            readMaterialList(mesh, materialOf);
            return true;
        }
        return false;
    });

    const bool hasNormals = !normals.empty() && normalFaces.sizes == faces.sizes;
    if (hasNormals)
        joinNormals(mesh, faces, normals, normalFaces);
    if (mesh.surfaces.empty())
        mesh.surfaces.emplace_back();
    const uint32_t* corners = faces.corners.data();
    for (size_t face = 0; face < faces.sizes.size(); corners += faces.sizes[face++]) {
        const size_t material =
            materialOf.empty() ? 0 : materialOf[std::min(face, materialOf.size() - 1)];
        auto& triangles = mesh.surfaces[std::min(material, mesh.surfaces.size() - 1)].corners;
        for (uint32_t i = 2; i < faces.sizes[face]; ++i)
            triangles.insert(triangles.end(), {corners[0], corners[i - 1], corners[i]});
    }
    if (!hasNormals)
        workOutNormals(mesh);
    return mesh;
}

} // namespace

std::optional<Model> readXFile(std::string_view text) try {
    constexpr size_t kFormAt = 8, kHeaderSize = 16; // "xof 0303txt 0032"
    if (text.size() < kHeaderSize || !text.starts_with("xof ") || text.substr(kFormAt, 4) != "txt ")
        return {};
    return Reader(text.substr(kHeaderSize)).read();
} catch (Damaged) {
    return {};
}

} // namespace model3d
