#include "model3d/maker/robot_model.h"

#include <algorithm>
#include <charconv>
#include <cstring>

namespace model3d::maker {
namespace {

using namespace partinfo;
using Finish = Parts::Finish;

constexpr Rgb kShell = 0xFBFDFF, kJoint = 0x34414E, kShin = 0x5C6A78, kScreen = 0x17242D;
constexpr Rgb kOrange = 0xFFA53C, kLight = 0x8BF0F4, kCollar = 0x2FB4BD, kLine = 0x3A4652;
constexpr double kLineWidth = 2; // millimetres

Offset evenly(double length) {
    return {length, length, length};
}

Offset grown(Offset offset, double by) {
    return {offset.ahead + by, offset.left + by, offset.up + by};
}

/// The lights all come from above, and together they are four times as strong as one white lamp.
/// So most of a colour is its own glow, and only a little of it answers to light.
Material materialOf(Rgb colour, Finish finish) {
    const Colour full = rgb(colour);
    if (finish == Finish::Glowing)
        return {{}, full, {}, {}};
    const bool isDark = full.x + full.y + full.z < 1.5;
    return {full * (isDark ? 0.24 : 0.135), full * (isDark ? 0.42 : 0.53), {}, {}};
}

bool isAlike(const Material& a, const Material& b) {
    return colorRefOf(a.diffuse) == colorRefOf(b.diffuse) &&
           colorRefOf(a.emissive) == colorRefOf(b.emissive);
}

/// Of the joint file: +x, -x, +y, -y, +z, -z. A mirrored system turns the other way round.
uint8_t axisTypeOf(Offset axis) {
    const Vector v = -inModel(axis);
    return uint8_t((v.x != 0 ? 0 : v.y != 0 ? 2 : 4) + (v.x + v.y + v.z < 0));
}

// --- the .X file -------------------------------------------------------------------------------

/// Always with a point, whatever the locale: some readers take "1,0" for one number.
std::string text(double number) {
    char buffer[32];
    return {buffer,
            std::to_chars(buffer, std::end(buffer), number, std::chars_format::fixed, 5).ptr};
}

std::string text(Vector v, const std::string& between = ";") {
    return text(v.x) + between + text(v.y) + between + text(v.z) + between;
}

std::string list(const std::vector<std::string>& items) {
    std::string out = std::to_string(items.size()) + ";\n";
    for (const std::string& item : items)
        out += item + (&item == &items.back() ? ";\n" : ",\n");
    return out;
}

std::string text(const Mesh& mesh) {
    std::vector<std::string> places, normals, faces, materialOfFace;
    for (const Vertex& vertex : mesh.vertices) {
        places.push_back(text(vertex.place));
        // Leaning the normals upwards lets the light from above reach round the sides.
        normals.push_back(text((vertex.normal + Vector{0, 0.95, 0}).unit()));
    }
    std::string materials;
    for (size_t index = 0; const auto& [material, corners] : mesh.surfaces) {
        for (size_t i = 0; i < corners.size(); i += 3) {
            faces.push_back("3;" + std::to_string(corners[i]) + "," +
                            std::to_string(corners[i + 1]) + "," + std::to_string(corners[i + 2]) +
                            ";");
            materialOfFace.push_back(std::to_string(index));
        }
        materials += "Material {\n" + text(material.diffuse) + "1.0;;\n0.0;\n" + text(Vector{}) +
                     ";\n" + text(material.emissive) + ";\n}\n";
        ++index;
    }
    return "Mesh {\n" + list(places) + list(faces) + "MeshNormals {\n" + list(normals) +
           list(faces) + "}\nMeshMaterialList {\n" + std::to_string(mesh.surfaces.size()) + ";\n" +
           list(materialOfFace) + materials + "}\n}\n";
}

std::string framesIn(const Model& model, const Frame& parent) {
    std::string out;
    for (int index = parent.firstChild; index != kNone;) {
        const Frame& frame = model.frames[size_t(index)];
        out += "Frame " + frame.name + " {\nFrameTransformMatrix {\n";
        for (const Vector& row : frame.matrix.rows)
            out += text(row, ",") + (&row == &frame.matrix.rows[3] ? "1.0;;\n}\n" : "0.0,\n");
        for (const Mesh& mesh : frame.meshes)
            out += text(mesh);
        out += framesIn(model, frame) + "}\n";
        index = frame.nextSibling;
    }
    return out;
}

} // namespace

Colour rgb(Rgb colour) {
    return colourOf(RGB(colour >> 16, colour >> 8, colour));
}

Vector inModel(Offset offset) {
    return Vector{offset.left, offset.up, -offset.ahead} * 0.001;
}

// --- shapes ------------------------------------------------------------------------------------

void Parts::ball(Offset middle, double radius, Rgb colour, Finish finish) {
    box({middle, evenly(radius), evenly(radius)}, colour, finish);
}

void Parts::box(const Box& box, Rgb colour, Finish finish) {
    add(box, materialOf(colour, finish), false);
    if (finish == Finish::Outlined) // a larger one of which only the far side shows
        add({box.middle, grown(box.half, kLineWidth), grown(box.rounding, kLineWidth),
             std::min(1.0, box.taper + 0.08), box.lean},
            materialOf(kLine, Finish::Glowing), true);
}

/// A ball that is cut into eighths, and these moved apart to the corners.
void Parts::add(const Box& box, const Material& material, bool insideOut) {
    const auto lengths = [](Offset o) { return inModel({-o.ahead, o.left, o.up}); };
    const Vector radii = lengths(box.rounding), half = lengths(box.half), core = half - radii;
    const double largest = std::max({box.rounding.ahead, box.rounding.left, box.rounding.up});
    const int steps = largest > 20 ? 5 : largest > 7 ? 3 : 2;
    const uint32_t rings = 2 * uint32_t(steps + 1), around = 2 * rings;
    const Matrix place =
        Matrix::rotation({0, 0, 1}, box.lean) * Matrix::translation(inModel(box.middle));
    const auto first = uint32_t(mesh_.vertices.size());
    for (uint32_t i = 0; i < rings * around; ++i) {
        const auto ring = std::div(int(i / around), steps + 1),
                   spoke = std::div(int(i % around), steps + 1);
        const double rise = radians(90 * (ring.quot - 1 + double(ring.rem) / steps));
        const double turn = radians(90 * (spoke.quot + double(spoke.rem) / steps));
        const Vector out{std::cos(turn) * std::cos(rise), std::sin(rise),
                         std::sin(turn) * std::cos(rise)};
        const Vector corner{spoke.quot % 3 ? -1.0 : 1, ring.quot ? 1.0 : -1,
                            spoke.quot < 2 ? 1.0 : -1};
        const Vector point = core.times(corner) + radii.times(out);
        const double width = std::lerp(1, box.taper, (point.y / half.y + 1) / 2);
        const Vector normal = out.times({1 / radii.x, 1 / radii.y, 1 / radii.z}).unit();
        mesh_.vertices.push_back(
            {place.point(point.times({width, 1, std::sqrt(width)})), place.direction(normal)});
    }

    auto surface = std::ranges::find_if(mesh_.surfaces, [&](const Mesh::Surface& each) {
        return isAlike(each.material, material);
    });
    if (surface == mesh_.surfaces.end())
        surface = mesh_.surfaces.insert(surface, {material, {}});
    const auto triangle = [&](uint32_t a, uint32_t b, uint32_t c) {
        const auto at = [&](uint32_t index) { return mesh_.vertices[first + index].place; };
        if (const Vector area = (at(b) - at(a)).cross(at(c) - at(a)); area.dot(area) > 1e-20)
            surface->corners.insert(surface->corners.end(), {first + a, first + (insideOut ? c : b),
                                                             first + (insideOut ? b : c)});
    };
    for (uint32_t i = 0; i + around < rings * around; ++i) {
        const uint32_t next = i - i % around + (i + 1) % around;
        triangle(i, i + around, next + around);
        triangle(i, next + around, next);
    }
    const uint32_t quarter = around / 4, top = (rings - 1) * around;
    for (const uint32_t corner : {1u, 2u}) {
        triangle(0, corner * quarter, (corner + 1) * quarter);
        triangle(top, top + (corner + 1) * quarter, top + corner * quarter);
    }
}

// --- the tree ----------------------------------------------------------------------------------

RobotModel::RobotModel(Eyes eyes) {
    JointRecord body;
    body.id = kBodyId;
    frames_[0] = addFrame(0, "body", {0, 0, 120}, body);
    addJoints(-1, frames_[0]);
    shapeBody();
    shapeHead(eyes);
    for (int leg = 0; leg < kLegs; ++leg)
        shapeLeg(leg);
}

int RobotModel::addFrame(int parent, const std::string& name, Offset origin, JointRecord record) {
    std::string word = name;
    std::ranges::replace(word, ' ', '_');
    const int frame = model.addFrame(parent, word);
    model.frames.back().matrix = Matrix::translation(inModel(origin));
    word.copy(record.name, sizeof record.name - 1);
    records_.push_back(record);
    return frame;
}

void RobotModel::addJoints(int parentSlot, int parentFrame) {
    for (size_t slot = 0; slot < kJointCount; ++slot) {
        const Bone& bone = bones()[slot];
        if (bone.parent != parentSlot)
            continue;
        JointRecord record;
        record.id = joints()[slot].id;
        record.home = float(joints()[slot].homeDegrees);
        record.axisType = axisTypeOf(bone.axis);
        frames_[slot + 1] = addFrame(parentFrame, joints()[slot].name, bone.origin, record);
        addJoints(int(slot), frames_[slot + 1]);
    }
}

Parts RobotModel::partsOf(int slot) {
    auto& meshes = model.frames[size_t(frames_[size_t(slot + 1)])].meshes;
    meshes.resize(1);
    return Parts(meshes[0]);
}

std::string RobotModel::modelFile() const {
    return "xof 0303txt 0032\n" + framesIn(model, model.frames[0]);
}

std::string RobotModel::jointFile() const {
    std::string file(kJointFileHeader, '\0');
    for (size_t i = 0; i < records_.size(); ++i) {
        JointRecord record = records_[i];
        record.child = model.frames[i].firstChild;
        record.sibling = model.frames[i].nextSibling;
        file.append(reinterpret_cast<const char*>(&record), sizeof record);
    }
    return file;
}

// --- the figure --------------------------------------------------------------------------------

void RobotModel::shapeBody() {
    Parts body = partsOf(-1);
    body.box({{}, kBodyHalfSize, evenly(kBodyRounding)}, kShell, Finish::Outlined);
    body.box({{-14, 0, 35}, {42, 15, 4}, {14, 14, 3}}, kJoint); // the three places to stroke
    for (const double ahead : {-38, -14, 10})
        body.box({{ahead, 0, 38.5}, {6, 6, 1.5}, {6, 6, 1.5}}, kLight, Finish::Glowing);
    body.box({{87, 0, -2}, {3, 11, 11}, {3, 11, 11}}, kCollar);

    partsOf(kNeckTilt).box({{0, 0, 15}, {19, 19, 34}, evenly(19)}, kJoint);
    partsOf(kNeckTilt).box({{0, 0, 19}, {24, 24, 6}, {24, 24, 5}}, kCollar);
    partsOf(kHeadPan).ball({0, 0, 6}, 17, kJoint);
    partsOf(kTailTilt).ball({-2, 0, 0}, 12, kJoint);
    partsOf(kTailPan).box({{-34, 0, 0}, {32, 6.5, 6.5}, evenly(6.5)}, kOrange, Finish::Outlined);
    partsOf(kTailPan).ball({-64, 0, 0}, 10, kOrange, Finish::Outlined);
}

void RobotModel::shapeHead(Eyes eyes) {
    Parts head = partsOf(kHeadTilt);
    head.box({{14, 0, 29}, {46, 56, 39}, evenly(23)}, kShell, Finish::Outlined);
    head.box({{50, 0, 30}, {13, 44, 27}, {4, 21, 21}}, kScreen);
    for (const double side : {-1, 1}) {
        head.box({{10, side * 56, 28}, {15, 4, 15}, {15, 3, 15}}, kJoint);
        head.box({{10, side * 60, 28}, {6, 1.5, 6}, {6, 1.5, 6}}, kLight, Finish::Glowing);
        partsOf(kEars).box({{2, side * 31, 17}, {10, 24, 22}, {8, 9, 8}, 0.14, side * -13}, kOrange,
                           Finish::Outlined);
    }
    partsOf(kJaw).box({{14, 0, -7}, {28, 29, 8}, {14, 14, 7}}, kJoint);
    partsOf(kJaw).box({{22, 0, 0}, {15, 14, 3}, {12, 12, 3}}, 0xF0705F);

    for (const double side : {-1, 1}) {
        JointRecord record;
        record.id = side < 0 ? kRightEyeId : kLeftEyeId;
        record.flags = JointRecord::Coloured;
        const std::string name = side < 0 ? "right eye" : "left eye";
        const int eye = addFrame(frames_[kHeadTilt + 1], name, {63, side * 20, 31}, record);
        addFrame(eye, name + " light", {});
        Parts light(model.frames.back().meshes.emplace_back());
        if (eyes == Eyes::Open) {
            light.box({{}, {2, 8, 12}, {2, 8, 8}}, kLight, Finish::Glowing);
            continue;
        }
        const double bend = eyes == Eyes::Happy ? 1 : -0.7;
        for (double angle = -80; angle <= 80; angle += 10)
            light.ball(
                {0, std::sin(radians(angle)) * 10, (std::cos(radians(angle)) * 10 - 5) * bend}, 2.8,
                kLight, Finish::Glowing);
    }
}

void RobotModel::shapeLeg(int leg) {
    const double out = isLeft(leg) ? 1 : -1;
    const double thigh = -bones()[size_t(legSlot(leg, kKnee))].origin.up, shin = shinLength(leg);
    partsOf(legSlot(leg, kSwing)).box({{0, out * -4, 0}, {22, 15, 22}, {22, 10, 22}}, kJoint);
    Parts upper = partsOf(legSlot(leg, kLift));
    upper.box({{0, out * 3, 6 - thigh / 2}, {14, 12, thigh / 2 + 9}, {13, 11, 13}, 1.2}, kShell,
              Finish::Outlined);
    Parts lower = partsOf(legSlot(leg, kKnee));
    lower.box({{0, out * 2, 0}, {kKneeRadius, 16, kKneeRadius}, {kKneeRadius, 8, kKneeRadius}},
              kJoint);
    lower.box({{0, out * 18, 0}, {5, 1.5, 5}, {5, 1.5, 5}}, kLight, Finish::Glowing);
    lower.box({{0, 0, -shin / 2}, {11, 11, shin / 2 + 4}, evenly(11)}, kShin);
    lower.ball({0, 0, -shin}, kPawRadius, kJoint);
}

} // namespace model3d::maker
