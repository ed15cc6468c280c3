#pragma once
// What the robot hands to an overlay: pictures with what it recognises, and events in between.

#include "base/array.h"
#include "control/kovacontrol.h"

#include <array>
#include <optional>

namespace KOVACTRLMANAGER1 {
class CK_KOVA;
}

/// The camera's modes, from the largest picture down.
constexpr SIZE kCameraSizes[] = {{412, 318}, {204, 159}, {102, 79}};
constexpr int kLargestCameraMode = 0;

/// `DetectedTarget::kind`.
enum TargetKind {
    kTargetPattern = 0, ///< a taught card; the value is its slot
    kTargetFavorite = 1,
    kTargetStation = 2,
    kTargetPole = 3, ///< the pole that leads to the station
    kTargetCard = 4, ///< one of the cards that the robot knows from birth
    kTargetRobot = 5,
    kTargetUnshown1 = 6,
    kTargetUnshown2 = 7,
};

struct CameraFrame {
    /// Takes the robot's latest picture. False, and no change, when there is none. A card that
    /// another installation has taught counts as not found.
    bool ReadFrom(KOVACTRLMANAGER1::CK_KOVA& robot);

    SIZE size;
    std::vector<uint8_t> pixels; ///< red, green, blue; top row first
    ARRAY<MarkEntry> blocks;
    SIZE bitmapSize;
    std::vector<char> bitmap; ///< 1 for each cell in which the robot sees pink
    DetectedTarget object;
    DetectedMark region;
    std::array<int, 8> values = {}; ///< its inner state
};

/// An event of the robot that shows on the picture.
struct FRAME_NOTICE {
    enum Kind {
        kVoice,
        kCliff,
        kCollision,
        kHoldBone,
        kReleaseBone,
        kCaptionValue,
        kCaptionKind,
        kCaptionParam,
        kCaptionReset,
    };

    /// From the arguments of `OnKovaEvent`; none for an event that does not show.
    static std::optional<FRAME_NOTICE> OfEvent(int event, int value, intptr_t data,
                                               const int32_t* values);

    Kind kind;
    int value = 0;
};
