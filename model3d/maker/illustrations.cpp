#include "model3d/maker/illustrations.h"

#include <algorithm>
#include <utility>

#include "model3d/maker/backdrop.h"
#include "model3d/rasteriser.h"
#include "model3d/scene.h"
#include "partinfo/motion_table.h"

namespace model3d::maker {
namespace {

using Finish = Parts::Finish;

enum class Prop {
    None,
    Ball,
    BallOnHead,
    Bone,
    Cushion,
    Hat,
    Scarf,
    Butterfly,
    Station,
    Blocks,
    Umbrella
};

struct Illustration {
    std::string_view motion; ///< its title; without a key, the name of a pose
    int key;
    double pan, tilt; ///< added to the head's
    Eyes eyes;
    float from; ///< the camera: degrees round to the robot's left
    Prop prop;
    Motif motif;
    Palette palette;
};

constexpr Palette kDay{0x8FD0F2, 0xE2F4FB, 0xA5D68A, 0xFFE27A},
    kDusk{0xF59A7B, 0xFFE3B0, 0xC9B777, 0xFFF3C4};
constexpr Palette kNight{0x27325E, 0x5A68A3, 0x46548A, 0xFFE9A0},
    kRose{0xFFC9D4, 0xFFEFEA, 0xF7B9C2, 0xF2678A};
constexpr Palette kHome{0xF6E3BE, 0xF6E3BE, 0xD9A873, 0xD9744A},
    kDen{0xC5E3D6, 0xC5E3D6, 0xE0BC8A, 0x6488B4};
constexpr Palette kSunny{0xFFD466, 0xFFE9A8, 0xF5B655, 0xFFFFFF},
    kLilac{0xCDBDF2, 0xF1E9FD, 0xB5A2E3, 0x7A5CC2};
constexpr Palette kMint{0xA6E5DC, 0xEAFAF4, 0x7FD0C6, 0x1E9AA3},
    kCream{0xFFF1D6, 0xFFFAF0, 0xF9D9A6, 0xFFFFFF};
constexpr Palette kGrey{0x9DB4C8, 0xD9E5EC, 0x8FBF9A, 0x5C8FC4},
    kWinter{0x8FB4E0, 0xD5E5F7, 0xEDF4FC, 0xFFFFFF};
constexpr Palette kSpring{0xC4E6F7, 0xFDF0F3, 0xBEE09C, 0xFFAEC4},
    kWater{0x7CCBEA, 0xD4F1FA, 0xF3E2B3, 0xC2ECFA};

// clang-format off
constexpr Illustration kTable[] = {
    {"sit",                -1,  22,   4, Eyes::Open,    35, Prop::None,       Motif::Meadow,   kDay},
    {"asleep",             -1,   0,   0, Eyes::Closed,  42, Prop::Cushion,    Motif::Night,    kNight},
    {"stretch",            -1,  25,  10, Eyes::Closed,  60, Prop::None,       Motif::Room,     kHome},
    {"Beg",                 2, -15,   0, Eyes::Open,   -35, Prop::None,       Motif::Hearts,   kRose},
    {"Give a paw",          1, -22,   0, Eyes::Happy,  -40, Prop::None,       Motif::Room,     kDen},
    {"bow",                -1,  25,  12, Eyes::Happy,   55, Prop::None,       Motif::Rays,     kSunny},
    {"sit",                -1, -10,  30, Eyes::Open,   -42, Prop::None,       Motif::Night,    kNight},
    {"Kick left",           1, -20,  12, Eyes::Open,   -55, Prop::Ball,       Motif::Meadow,   kDay},
    {"March",               0,  28, -22, Eyes::Happy,   52, Prop::Bone,       Motif::Meadow,   kDusk},
    {"Wave a paw",          2,   8,   6, Eyes::Happy,   12, Prop::None,       Motif::Petals,   kSpring},
    {"Hooray",              1,   0,   8, Eyes::Happy,   14, Prop::Hat,        Motif::Confetti, kCream},
    {"Waltz",               0, -15,   8, Eyes::Happy,   38, Prop::None,       Motif::Notes,    kLilac},
    {"Roll over",           3,   0,   0, Eyes::Happy,   50, Prop::None,       Motif::Hearts,   kMint},
    {"Catch a butterfly",   3,   0,  22, Eyes::Open,   -50, Prop::Butterfly,  Motif::Petals,   kSpring},
    {"station",            -1,  25,  -5, Eyes::Closed,  48, Prop::Station,    Motif::Room,     kDen},
    {"sit",                -1, -20,  10, Eyes::Open,   -28, Prop::Scarf,      Motif::Snow,     kWinter},
    {"sit",                -1,  12,   8, Eyes::Open,    22, Prop::Umbrella,   Motif::Rain,     kGrey},
    {"Sniff the floor",     0, -18,  24, Eyes::Open,   -52, Prop::Blocks,     Motif::Room,     kHome},
    {"Stand on three legs", 0,  20,   0, Eyes::Happy,   40, Prop::BallOnHead, Motif::Rays,     kMint},
    {"flat",               -1, -12,   0, Eyes::Happy,  -30, Prop::None,       Motif::Bubbles,  kWater},
};
// clang-format on
static_assert(std::size(kTable) == kIllustrations);

constexpr Rgb kPink = 0xFF5C9E, kRed = 0xF0604F, kYellow = 0xFFD04D, kTeal = 0x3CC0C8;
constexpr float kLookingDown = -12;

Offset evenly(double length) {
    return {length, length, length};
}

/// What it wears or carries moves with it; the rest stands on the floor. Returns the height of what
/// it lies on.
double addProp(Prop prop, RobotModel& robot, Parts floor) {
    Parts head = robot.partsOf(partinfo::kHeadTilt), neck = robot.partsOf(partinfo::kNeckTilt);
    switch (prop) {
    case Prop::None:
        break;
    case Prop::Ball:
        floor.ball({215, 45, 62}, 46, kPink, Finish::Outlined);
        break;
    case Prop::BallOnHead:
        head.ball({26, 0, 108}, 40, kPink, Finish::Outlined);
        break;
    case Prop::Bone:
        head.box({{52, 0, -14}, {10, 62, 10}, evenly(10)}, kPink, Finish::Outlined);
        for (const double side : {-66, 66})
            for (const double up : {-23, -5})
                head.ball({52, side, up}, 13, 0xFFFFFF, Finish::Outlined);
        break;
    case Prop::Cushion:
        floor.box({{50, 0, 15}, {175, 135, 15}, {90, 90, 15}}, kYellow, Finish::Outlined);
        return 27;
    case Prop::Hat:
        head.box({{18, 0, 94}, {22, 22, 30}, {22, 22, 3}, 0.02}, kTeal, Finish::Outlined);
        head.ball({18, 0, 126}, 9, kRed, Finish::Outlined);
        break;
    case Prop::Scarf:
        neck.box({{6, 0, 20}, {42, 46, 14}, {38, 38, 13}}, kRed, Finish::Outlined);
        neck.box({{52, -22, 2}, {36, 13, 7}, evenly(6)}, kRed, Finish::Outlined);
        head.box({{14, 0, 68}, {30, 24, 20}, {28, 22, 20}}, kRed, Finish::Outlined);
        head.ball({14, 0, 94}, 11, 0xFFFFFF, Finish::Outlined);
        break;
    case Prop::Butterfly:
        for (const double side : {-1, 1}) {
            floor.box({{170 + side * 19, 0, 290}, {18, 3, 21}, {18, 3, 21}}, kYellow,
                      Finish::Outlined);
            floor.box({{170 + side * 14, 0, 262}, {13, 3, 13}, {13, 3, 13}}, kRed,
                      Finish::Outlined);
        }
        floor.box({{170, -3, 276}, {4, 5, 22}, evenly(4)}, 0x34414E);
        break;
    case Prop::Station:
        floor.box({{-20, 0, 7}, {200, 100, 7}, {40, 40, 6}}, 0x66727F);
        floor.box({{-205, 0, 95}, {22, 70, 90}, {18, 30, 30}}, 0xFFFFFF, Finish::Outlined);
        for (const double up : {95, 120, 145})
            floor.box({{-183, 0, up}, {2, 30, 8}, {2, 4, 4}}, 0x4FD08A, Finish::Glowing);
        return 14;
    case Prop::Blocks:
        floor.box({{235, 30, 28}, evenly(28), evenly(6)}, kRed, Finish::Outlined);
        floor.box({{245, 92, 28}, evenly(28), evenly(6)}, kTeal, Finish::Outlined);
        floor.box({{240, 60, 86}, evenly(28), evenly(6)}, kYellow, Finish::Outlined);
        break;
    case Prop::Umbrella:
        floor.box({{0, -75, 186}, {4, 4, 186}, evenly(4)}, 0x34414E);
        floor.box({{10, -45, 322}, {135, 135, 34}, {135, 135, 8}, 0.3, -14}, kRed,
                  Finish::Outlined);
        break;
    }
    return 0;
}

void takePose(Figure& figure, const Illustration& row) {
    using namespace partinfo;
    Pose pose = row.key < 0
                    ? namedPose(row.motion)
                    : findMotion(row.motion)->poseAt(size_t(row.key), namedPose("stand"), true);
    pose.joints[kHeadPan] += row.pan;
    pose.joints[kHeadTilt] += row.tilt;
    pose = limited(pose);
    for (size_t slot = 0; slot < kJointCount; ++slot)
        figure.turnJoint(joints()[slot].id, float(pose.joints[slot]));
    figure.turnBody({pose.pitch, 0, pose.roll});
}

/// Moves the camera until all that is drawn fills the picture, and stands near its lower edge.
void frameIt(Drawing& drawing) {
    constexpr double kHalfWidth = 1.0 * kIllustrationSize.cx / kIllustrationSize.cy;
    constexpr double kFill = 0.83, kFoot = -0.84; // of half the picture's height
    const double focal = 1 / std::tan(kFieldOfView / 2);
    for (int round = 0; round < 12; ++round) {
        Vector low{HUGE_VAL, HUGE_VAL}, high = -low;
        for (const Batch& batch : drawing.batches)
            for (const Vertex& vertex : batch.mesh->vertices) {
                const Vector before = batch.world.point(vertex.place) + drawing.view;
                const Vector seen = before * (focal / before.z);
                low = {std::min(low.x, seen.x), std::min(low.y, seen.y)};
                high = {std::max(high.x, seen.x), std::max(high.y, seen.y)};
            }
        const double size = std::max((high.x - low.x) / kHalfWidth, high.y - low.y) / 2;
        const Vector off{(low.x + high.x) / 2, low.y - kFoot};
        drawing.view = drawing.view - off * (drawing.view.z / focal);
        drawing.view.z *= std::sqrt(size / kFill);
    }
}

/// Whichever way up a part lies, the light seems to come from the upper left, before the picture.
void relight(Batch& batch) {
    constexpr Vector kToTheLight{-0.4, 0.65, -0.65};
    Mesh mesh = *batch.mesh;
    for (Vertex& vertex : mesh.vertices) {
        const double lit = 0.58 + 0.42 * batch.world.direction(vertex.normal).dot(kToTheLight);
        vertex.place = batch.world.point(vertex.place);
        vertex.normal = {std::sqrt(std::max(0.0, 1 - lit * lit)), lit, 0};
    }
    batch = {std::make_shared<Mesh>(std::move(mesh)), batch.kind, {}};
}

/// The same meshes, pressed flat on the floor.
void addShadows(Drawing& drawing, const std::vector<Batch>& things, const Camera& camera,
                Rgb ground) {
    const Matrix unturned = Matrix::rotationX(-camera.angleA) * Matrix::rotationY(-camera.angleB);
    Matrix flat;
    flat.rows[1] = {};
    for (const Batch& thing : things) {
        Mesh shadow = *thing.mesh;
        for (Mesh::Surface& surface : shadow.surfaces)
            surface.material.diffuse = rgb(ground).times({0.8, 0.8, 0.84});
        drawing.add(std::move(shadow), Batch::Kind::Plain, unturned * flat * camera.world());
    }
}

} // namespace

platform::Raster drawIllustration(int index) {
    const Illustration& row = kTable[index];
    RobotModel robot(row.eyes);
    Mesh props;
    Scene scene;
    scene.original = {true, {}, inModel({0, 0, addProp(row.prop, robot, Parts(props))})};
    scene.figure = Figure::join(robot.model, robot.jointFile());
    takePose(*scene.figure, row);
    scene.hasFloor = false;
    scene.lights = {0xFFFFFF, 0xFFFFFF, 0xFFFFFF};
    scene.camera.angleA = kLookingDown;
    scene.camera.angleB = row.from;

    Drawing drawing = scene.describe(kIllustrationSize);
    drawing.add(std::move(props), Batch::Kind::Lit, scene.camera.world());
    std::ranges::for_each(drawing.batches, relight);
    frameIt(drawing);
    const std::vector<Batch> things = std::exchange(drawing.batches, {});
    addBackdrop(drawing, row.motif, row.palette, unsigned(index));
    addShadows(drawing, things, scene.camera, row.palette.ground);
    drawing.batches.insert(drawing.batches.end(), things.begin(), things.end());

    platform::Raster picture(kIllustrationSize.cx, kIllustrationSize.cy,
                             platform::Raster::Kind::Opaque);
    Rasteriser(4).draw(drawing, picture);
    return picture;
}

} // namespace model3d::maker
