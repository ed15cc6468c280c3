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

/// At 0 the legs hang straight down, the neck is upright, the mouth shut, and the tail points back.
/// Positive angles: neck, head, jaw and tail tilt upwards (so the jaw opens below 0); head and tail
/// pan to the robot's left; swing and knee move the paw forwards; lift moves it away from the body.
struct Joint {
    int id; ///< in the 3D model; its body is 1000
    const char* name;
    int minDegrees;
    int maxDegrees;
    int homeDegrees; ///< standing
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
inline constexpr int kJaw = 2;
inline constexpr int kHeadTilt = 3;
inline constexpr int kFirstLeg =
    4; ///< swing, lift, knee: right fore, left fore, right and left hind
inline constexpr int kTailTilt = 16;
inline constexpr int kTailPan = 17;
inline constexpr int kEars = 18;
inline constexpr int kJointCount = 19;

/// The sensor that also reports a direction beside its value.
inline constexpr int kSoundDirection = 36;

/// In slot order.
std::span<const Joint> joints();

/// The index is the sensor id.
std::span<const Sensor> sensors();

/// Groups of three words, as the robot reports its body, head, tail and legs.
std::span<const uint16_t> structure();

} // namespace partinfo
