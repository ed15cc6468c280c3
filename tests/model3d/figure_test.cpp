#include <gmock/gmock.h>

#include <random>
#include <regex>

#include "partinfo/figure.h"
#include "platform/files/files.h"
#include "platform/files/safe_file.h"
#include "tests/model3d/shipped.h"
#include "tests/support/programs.h"

using namespace model3d;

namespace {

constexpr char kSmallModel[] = R"(xof 0303txt 0032
template Odd { <01234567-89ab-cdef-0123-456789abcdef> DWORD n; array FLOAT v[n]; [...] }
Material red { 1.0;0.0;0.0;1.0;; 5.0; 0.0;0.0;0.0;; 0.25;0.0;0.0;; TextureFilename { "..\\up.bmp"; } }
Frame body { // a comment with a }
  FrameTransformMatrix { 1.0,0.0,0.0,0.0, 0.0,1.0,0.0,0.0, 0.0,0.0,1.0,0.0, 1.0,2.0,3.0,1.0;; }
  Odd { 1; 2.0; { nested } }
  Frame arm {
    Mesh { 5; 0.0;0.0;0.0;, 0.0;1.0;0.0;, 1.0;1.0;0.0;, 1.0;0.0;0.0;, 0.5;-1.0e0;0.0;;
      2; 4;0,1,2,3;, 3;0,3,4;;
      MeshNormals { 2; 0.0;0.0;-1.0;, 0.0;1.0;0.0;; 2; 4;0,0,0,0;, 3;1,1,1;; } # another
      MeshTextureCoords { 5; 0.0;0.0;, 0.0;1.0;, 1.0;1.0;, 1.0;0.0;, 0.5;0.5;; }
      MeshMaterialList { 2; 2; 0, 1;; { red } Material { 0.0;1.0;0.0;1.0;; 0.0; 0.0;0.0;0.0;; 0.0;0.0;0.0;; } }
    }
  }
  Frame leg { }
}
)";

JointRecord joint(int id, int child, int sameFrame = kNone, int sibling = kNone, int axisType = 0) {
    JointRecord record;
    record.id = id;
    record.child = child;
    record.sameFrameChild = sameFrame;
    record.sibling = sibling;
    record.axisType = uint8_t(axisType);
    return record;
}

std::string jointFile(const std::vector<JointRecord>& records) {
    return std::string(kJointFileHeader, 'h') +
           std::string(reinterpret_cast<const char*>(records.data()),
                       records.size() * sizeof(JointRecord));
}

/// Joints 1 and 2 both move the arm.
std::string smallJoints(int axisType) {
    return jointFile({joint(0, 1), joint(kBodyId, 2), joint(1, kNone, 3, 4),
                      joint(2, kNone, kNone, kNone, axisType), joint(3, kNone)});
}

std::string shipped(const char* name) {
    return platform::readFile(modelFolder() + name).value();
}

/// The corners of all triangles, in the axes of the whole.
std::vector<Vector> cornersOf(const Model& model) {
    std::vector<Vector> all;
    const auto placements = model.placements();
    for (size_t i = 0; i < placements.size(); ++i)
        for (const Mesh& mesh : model.frames[i].meshes)
            for (const Mesh::Surface& surface : mesh.surfaces)
                for (const uint32_t corner : surface.corners)
                    all.push_back(placements[i].point(mesh.vertices[corner].place));
    return all;
}

bool isNear(Vector a, Vector b, double limit = 1e-5) {
    return (a - b).dot(a - b) < limit * limit;
}

std::vector<uint32_t> pictureOf(Scene& scene, SIZE size = kPanel) {
    platform::Raster picture(size.cx, size.cy, platform::Raster::Kind::Opaque);
    Rasteriser().draw(scene.describe(size), picture);
    return pixelsOf(picture);
}

} // namespace

TEST(XFile, ReadsPolygonsNormalsAndMaterialsAndSkipsTheRest) {
    const Model model = readXFile(kSmallModel).value();
    ASSERT_EQ(model.frames.size(), 4u);
    EXPECT_EQ(model.frames[model.frames[2].nextSibling].name, "leg");
    const Mesh& mesh = model.frames[2].meshes.at(0);
    EXPECT_THAT(mesh.surfaces.at(0).corners, testing::ElementsAre(0, 1, 2, 0, 2, 3));
    EXPECT_EQ(mesh.surfaces[0].material.emissive.x, 0.25);
    EXPECT_EQ(mesh.surfaces.at(1).material.diffuse.y, 1);
    const Vertex& twin = mesh.vertices.at(mesh.surfaces[1].corners.at(1));
    EXPECT_TRUE(twin.u == 1 && twin.normal.y == 1 && mesh.vertices[3].normal.z == -1);
    EXPECT_TRUE(isNear(cornersOf(model).back(), {1.5, 1, 3}));
    EXPECT_FALSE(readXFile(std::regex_replace(kSmallModel, std::regex("txt "), "bin ")));
}

TEST(XFile, TexturesComeFromTheFolderOfTheModelAlone) {
    const std::string above = platform::dataFolder(), folder = above + "small/";
    platform::createFolders(folder);
    platform::saveFile(folder + kModelFile, kSmallModel);
    platform::saveFile(folder + kJointFile, smallJoints(0));
    for (const std::string& place : {above, folder}) {
        platform::saveFile(place + "up.bmp", shipped("Floor.bmp"));
        const Figure figure = Figure::load(folder).value();
        EXPECT_EQ(bool(figure.model().frames[2].meshes[0].surfaces[0].material.texture),
                  place == folder);
    }
}

TEST(XFile, AnotherReaderFindsTheSameModelAndWeReadWhatItWrites) {
    const Model ours = readXFile(shipped(kModelFile)).value();
    const auto corners = cornersOf(ours);
    const std::string info =
        runProgram({"assimp", "info", modelFolder() + kModelFile, "-r"}).output;
    Vector low = corners[0], high = low;
    for (const Vector& at : corners) {
        low = {std::min(low.x, at.x), std::min(low.y, at.y), std::min(low.z, -at.z)};
        high = {std::max(high.x, at.x), std::max(high.y, at.y), std::max(high.z, -at.z)};
    }
    const auto told = [&](const std::string& label) {
        Vector out;
        std::istringstream(info.substr(info.find_first_of("-0123456789", info.find(label)))) >>
            out.x >> out.y >> out.z;
        return out;
    };
    EXPECT_EQ(told("\nFaces:").x, double(corners.size() / 3));
    EXPECT_TRUE(isNear(told("Minimum point"), low) && isNear(told("Maximum point"), high)) << info;

    // It draws the tree with two signs of three bytes or fewer for each level.
    std::istringstream tree(info.substr(info.find("Node hierarchy:\n") + 16));
    for (const Frame& frame : std::span(ours.frames).subspan(1)) {
        std::string line;
        std::getline(tree, line);
        const size_t name = line.find(frame.name);
        ASSERT_NE(name, line.npos) << line;
        int signs = int(std::count_if(line.begin(), line.begin() + ptrdiff_t(name),
                                      [](char byte) { return (byte & 0xC0) != 0x80; }));
        for (int parent = frame.parent; parent > 0; parent = ours.frames[size_t(parent)].parent)
            signs -= 2;
        EXPECT_EQ(signs, 0) << line;
    }

    const std::string exported = platform::dataFolder() + "exported.x";
    ASSERT_EQ(runProgram({"assimp", "export", modelFolder() + kModelFile, exported}).exitCode, 0);
    const auto again = cornersOf(readXFile(platform::readFile(exported).value()).value());
    EXPECT_TRUE(
        std::ranges::equal(corners, again, [](Vector a, Vector b) { return isNear(a, b); }));
}

TEST(Joints, EachMovesItsPartAndWhatHangsOnItAsTheBonesSay) {
    using namespace partinfo;
    const Figure loaded = Figure::load(modelFolder()).value();
    for (size_t moved = 0; moved < kJointCount; ++moved) {
        Figure figure = loaded;
        Pose pose{{}, 20, -10};
        pose.joints[moved] = 25;
        ASSERT_EQ(figure.turnJoint(joints()[moved].id, 25), kOk);
        figure.turnBody({pose.pitch, 0, pose.roll});
        const auto& frames = figure.model().frames;
        const auto placements = figure.model().placements();
        for (int slot = 0; slot < kJointCount; ++slot) {
            const std::string name =
                std::regex_replace(joints()[size_t(slot)].name, std::regex(" "), "_");
            const size_t frame =
                size_t(std::ranges::find(frames, name, &Frame::name) - frames.begin());
            const Offset wanted = placeOf(pose, slot, {10, 20, 30});
            EXPECT_FALSE(frames.at(frame).meshes.empty()) << name;
            EXPECT_TRUE(isNear(placements[frame].point({0.02, 0.03, -0.01}) - placements[1].rows[3],
                               Vector{wanted.left, wanted.up, -wanted.ahead} * 0.001))
                << joints()[moved].name << " and " << name;
        }
    }
}

TEST(Joints, AllAxisTypesTurnAboutTheirAxis) {
    // x, y, z; "c" and "s" of the parent's angle, capitals with a minus.
    std::istringstream axes(
        "100 I00 010 0I0 001 00I cs0 cS0 c0s c0S sc0 Sc0 0cs 0cS s0c S0c 0sc 0Sc "
        "Cs0 CS0 C0s C0S sC0 SC0 0Cs 0CS s0C S0C 0sC 0SC");
    const std::map<char, double> parts = {{'0', 0},    {'1', 1},   {'I', -1},  {'c', 0.8},
                                          {'C', -0.8}, {'s', 0.6}, {'S', -0.6}};
    int type = 0;
    for (std::string word; axes >> word; ++type) {
        Figure figure = Figure::join(*readXFile(kSmallModel), smallJoints(type)).value();
        const Matrix& arm = figure.model().frames[2].matrix;
        figure.turnJoint(1, 36.8699f);
        const Vector before = arm.point({1, 2, 3});
        ASSERT_EQ(figure.turnJoint(2, 90), kOk);
        const Vector axis{parts.at(word[0]), parts.at(word[1]), parts.at(word[2])};
        EXPECT_TRUE(isNear(arm.point({1, 2, 3}), axis.cross(before) + axis * axis.dot(before)))
            << type;
    }
    EXPECT_EQ(type, 30);
    Figure figure = Figure::join(*readXFile(kSmallModel), smallJoints(30)).value();
    EXPECT_EQ(figure.turnJoint(2, 90), kNoSuchPart);
    EXPECT_EQ(figure.turnJoint(3, 90), kOk) << "the sibling";
    EXPECT_EQ(figure.turnJoint(4, 90), kNoSuchPart);
}

TEST(Joints, AMillionMovesLeaveNoTrace) {
    Scene scene = homeScene();
    const auto first = pictureOf(scene);
    std::minstd_rand random(1);
    for (int move = 0; move < 1'000'000; ++move)
        scene.figure->turnJoint(partinfo::joints()[random() % 19].id,
                                float(random() % 36000) / 100 - 180);
    for (const float angle : {NAN, INFINITY, 3e38f})
        scene.figure->turnJoint(1102, angle);
    EXPECT_NE(pictureOf(scene), first);
    scene.figure->goHome();
    EXPECT_EQ(pictureOf(scene), first);
}

TEST(BadInput, GivesNoFigureOrASmallerOne) {
    Scene scene = homeScene();
    const auto tryOut = [&](std::optional<Model> model, std::string_view joints,
                            size_t mostFrames) {
        scene.figure = model ? Figure::join(std::move(*model), joints) : std::nullopt;
        if (!scene.figure)
            return;
        EXPECT_LE(scene.figure->model().frames.size(), mostFrames);
        scene.figure->goHome();
        scene.figure->materialOf(1106, 0xFF);
        pictureOf(scene, {8, 8});
    };
    std::minstd_rand random(1);
    const auto changed = [&](std::string text, std::string_view bytes) {
        for (int count = 1 + int(random() % 4); count > 0; --count)
            text[random() % text.size()] =
                bytes.empty() ? char(random()) : bytes[random() % bytes.size()];
        return text;
    };
    const std::tuple<std::string, std::string, size_t> files[] = {
        {kSmallModel, smallJoints(6), 1500}, {shipped(kModelFile), shipped(kJointFile), 100}};
    for (const auto& [text, joints, tries] : files) {
        const Model whole = readXFile(text).value();
        for (size_t i = 0; i < tries; ++i) {
            const size_t most = whole.frames.size();
            tryOut(readXFile(text.substr(0, text.size() * i / tries)), joints, most);
            tryOut(readXFile(changed(text, i % 2 ? "" : "0123456789e-{};\"<")), joints, most);
            tryOut(whole, joints.substr(0, joints.size() * i / tries), most);
            tryOut(whole, changed(joints, ""), most);
        }
    }

    Figure looped = Figure::join(*readXFile(kSmallModel),
                                 jointFile({joint(1, 1, 0, 0), joint(2, 9, 0, 2), joint(3, 1)}))
                        .value();
    EXPECT_EQ(looped.turnJoint(2, 5), kOk);
    EXPECT_EQ(looped.turnJoint(3, 5), kNoSuchPart) << "there is no frame for it";
    std::string deep = "xof 0303txt 0032";
    for (int i = 0; i < 100'000; ++i)
        deep += " Frame {";
    EXPECT_FALSE(readXFile(deep));
    EXPECT_FALSE(readXFile("xof 0303txt 0032 Mesh { 4000000000; 1.0;"));
    const std::string triangle = "xof 0303txt 0032 Mesh { 3; 0;0;0;, 0;1;0;, 1;0;0;; 1; 3;0,1,";
    EXPECT_TRUE(readXFile(triangle + "2;; }"));
    EXPECT_FALSE(readXFile(triangle + "3;; }")) << "one past the last vertex";
}
