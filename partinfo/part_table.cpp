#include "partinfo/part_table.h"

namespace partinfo {
namespace {

constexpr Joint kJoints[] = {
    // id, name, min, max, home
    {1101, "neck tilt", -79, 2, 0},
    {1102, "head pan", -91, 91, 0},
    {1104, "jaw", -58, 0, 0},
    {1103, "head tilt", -16, 44, 0},
    {1201, "right fore swing", -115, 130, -15},
    {1202, "right fore lift", -9, 87, 3},
    {1203, "right fore knee", -25, 119, 45},
    {1301, "left fore swing", -115, 130, -15},
    {1302, "left fore lift", -9, 87, 3},
    {1303, "left fore knee", -25, 119, 45},
    {1401, "right hind swing", -130, 115, -30},
    {1402, "right hind lift", -9, 87, 3},
    {1403, "right hind knee", -25, 119, 65},
    {1501, "left hind swing", -130, 115, -30},
    {1502, "left hind lift", -9, 87, 3},
    {1503, "left hind knee", -25, 119, 65},
    {1601, "tail tilt", 2, 63, 30},
    {1602, "tail pan", -59, 59, 0},
    {1105, "ears", 0, 1, 0},
};
static_assert(std::size(kJoints) == 19);

constexpr SensorKind J = SensorKind::Joint;
constexpr SensorKind S = SensorKind::Switch;

constexpr Sensor kSensors[] = {
    /*  0 */ {SensorKind::Acceleration, -1, "PRM:/body/accel-forward"},
    /*  1 */ {SensorKind::Acceleration, -1, "PRM:/body/accel-side"},
    /*  2 */ {SensorKind::Acceleration, -1, "PRM:/body/accel-up"},
    /*  3 */ {J, kHeadTilt, "PRM:/head/pan/tilt"},
    /*  4 */ {J, kHeadPan, "PRM:/head/pan"},
    /*  5 */ {J, 2, "PRM:/head/pan/tilt/jaw"},
    /*  6 */ {S, -1, "PRM:/head/pan/tilt/touch-top"},
    /*  7 */ {J, 18, "PRM:/head/pan/tilt/ears"},
    /*  8 */ {S, -1, "PRM:/head/pan/tilt/touch-chin"},
    /*  9 */ {J, 4, "PRM:/leg-rf/swing"},
    /* 10 */ {J, 5, "PRM:/leg-rf/swing/lift"},
    /* 11 */ {J, 6, "PRM:/leg-rf/swing/lift/knee"},
    /* 12 */ {S, -1, "PRM:/leg-rf/swing/lift/knee/paw"},
    /* 13 */ {J, 7, "PRM:/leg-lf/swing"},
    /* 14 */ {J, 8, "PRM:/leg-lf/swing/lift"},
    /* 15 */ {J, 9, "PRM:/leg-lf/swing/lift/knee"},
    /* 16 */ {S, -1, "PRM:/leg-lf/swing/lift/knee/paw"},
    /* 17 */ {J, 10, "PRM:/leg-rh/swing"},
    /* 18 */ {J, 11, "PRM:/leg-rh/swing/lift"},
    /* 19 */ {J, 12, "PRM:/leg-rh/swing/lift/knee"},
    /* 20 */ {S, -1, "PRM:/leg-rh/swing/lift/knee/paw"},
    /* 21 */ {J, 13, "PRM:/leg-lh/swing"},
    /* 22 */ {J, 14, "PRM:/leg-lh/swing/lift"},
    /* 23 */ {J, 15, "PRM:/leg-lh/swing/lift/knee"},
    /* 24 */ {S, -1, "PRM:/leg-lh/swing/lift/knee/paw"},
    /* 25 */ {J, 16, "PRM:/tail/tilt"},
    /* 26 */ {S, -1, "PRM:/body/touch-front"},
    /* 27 */ {J, 17, "PRM:/tail/tilt/pan"},
    /* 28 */ {SensorKind::Distance, -1, "PRM:/head/pan/tilt/distance-near"},
    /* 29 */ {SensorKind::Distance, -1, "PRM:/head/pan/tilt/distance-far"},
    /* 30 */ {SensorKind::Distance, -1, "PRM:/body/distance-chest"},
    /* 31 */ {SensorKind::Temperature, -1, "PRM:/body/temperature"},
    /* 32 */ {SensorKind::Level, -1, "PRM:/body/battery-level"},
    /* 33 */ {SensorKind::Temperature, -1, "PRM:/body/battery-temperature"},
    /* 34 */ {SensorKind::Level, -1, "PRM:/body/vibration"},
    /* 35 */ {SensorKind::Level, -1, "PRM:/body/brightness"},
    /* 36 */ {SensorKind::Level, -1, "PRM:/head/pan/tilt/sound-direction"},
    /* 37 */ {J, kNeckTilt, "PRM:/head/neck"},
    /* 38 */ {S, -1, "PRM:/body/touch-middle"},
    /* 39 */ {S, -1, "PRM:/body/touch-rear"},
    /* 40 */ {SensorKind::Level, -1, "PRM:/head/pan/tilt/sound-level"},
    /* 41 */ {S, -1, "PRM:/body/station-contact"},
    /* 42 */ {S, -1, "PRM:/body/lifted"},
};
static_assert(std::size(kSensors) == 43);
static_assert(std::size(kSensors) <= 50, "the shared sensor area holds 50 records");

// Part, its place on the body, its number of joints.
constexpr uint16_t kStructure[] = {
    1, 0, 0, //
    2, 1, 5, //
    3, 2, 2, //
    4, 3, 3, //
    4, 4, 3, //
    4, 5, 3, //
    4, 6, 3, //
};

} // namespace

std::span<const Joint> joints() {
    return kJoints;
}

std::span<const Sensor> sensors() {
    return kSensors;
}

std::span<const uint16_t> structure() {
    return kStructure;
}

} // namespace partinfo
