#pragma once
// The robot's reports on its semantics channel.

#include <array>
#include <cstdint>

namespace standin {

enum Report : uint16_t {
    kSeesBall = 257,
    kSeesBone = 266,
    kSeesToyToHold = 267,
    kMovement = 519,
    kFirstSegment = 524, ///< three of them
    kWayPoint = 527,
    kVoice = 769,
    kNoise = 1793,
    kBattery = 2052,
    kBump = 2073,
    kHolding = 2079,
    kMishap = 2309,
    kCliff = 2310,
    kMood = 2574,
    kVolume = 3605,
    kMediaRun = 3608,
    kActivity = 3612,
    kCardInView = 5697,
    kCardInSlot = 5713,
    kBallPlace = 6145,
    kBonePlace = 6146,
    kStationPlace = 6147,
    kCardPlace = 6148,
    kSofaPlace = 6149,
    kTablePlace = 6150,
    kFacePlace = 6151,
    kOwnStep = 6368,
};

/// A report's flag.
enum Change { kBegins = 1, kEnds = 2 };

/// First value of `kActivity`, beside those of control/robot_activity.h.
enum Announcement { kRecordingWanted = 1, kRecordingOver = 2, kRestarting = 3 };

using Values = std::array<int32_t, 4>;

} // namespace standin
