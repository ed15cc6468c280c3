#pragma once
// The one table of robot parts. The stand-in and the 3D model read it directly.

#include <cstdint>
#include <span>

namespace partinfo {

enum class SensorKind {
    Joint,        ///< micro-radians
    Acceleration, ///< micrometres per second squared
    Switch,       ///< 0, or more while touched
    Distance,     ///< micrometres
    Temperature,  ///< millionths of a degree Celsius
    Level,        ///< millionths of the full scale
};

struct Joint {
    int id;           ///< in the 3D model; its body is 1000
    const char* name;
    int minDegrees;
    int maxDegrees;
    int homeDegrees;  ///< standing
};

struct Sensor {
    SensorKind kind;
    int joint;           ///< slot in `joints()`, -1 for all that is no joint
    const char* locator; ///< its place in the robot: parts from the body on, then the primitive
};

inline constexpr int kRobotDesign = 1;
inline constexpr int kLocatorSize = 128;

/// Slots of joints that callers need by themselves.
inline constexpr int kNeckTilt = 0;
inline constexpr int kHeadPan = 1;
inline constexpr int kHeadTilt = 3;

/// The sensor that also reports a direction beside its value.
inline constexpr int kSoundDirection = 36;

/// In slot order.
std::span<const Joint> joints();

/// The index is the sensor id.
std::span<const Sensor> sensors();

/// Groups of three words, as the robot reports its body, head, tail and legs.
std::span<const uint16_t> structure();

} // namespace partinfo
