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

/// `DETECTED_TARGET::kind`.
enum TargetKind {
    TARGET_PATTERN = 0, ///< a taught card; the value is its slot
    TARGET_FAVORITE = 1,
    TARGET_STATION = 2,
    TARGET_POLE = 3, ///< the pole that leads to the station
    TARGET_CARD = 4, ///< one of the cards that the robot knows from birth
    TARGET_ROBOT = 5,
    TARGET_UNSHOWN_1 = 6,
    TARGET_UNSHOWN_2 = 7,
};

struct CAMERA_FRAME {
    /// Takes the robot's latest picture. False, and no change, when there is none. A card that
    /// another installation has taught counts as not found.
    bool ReadFrom(KOVACTRLMANAGER1::CK_KOVA& robot);

    SIZE size;
    std::vector<uint8_t> pixels; ///< red, green, blue; top row first
    ARRAY<MARK_ENTRY> blocks;
    SIZE bitmapSize;
    std::vector<char> bitmap; ///< 1 for each cell in which the robot sees pink
    DETECTED_TARGET object;
    DETECTED_MARK region;
    std::array<int, 8> values = {}; ///< its inner state
};

/// An event of the robot that shows on the picture.
struct FRAME_NOTICE {
    enum Kind {
        VOICE,
        CLIFF,
        COLLISION,
        HOLD_BONE,
        RELEASE_BONE,
        CAPTION_VALUE,
        CAPTION_KIND,
        CAPTION_PARAM,
        CAPTION_RESET,
    };

    /// From the arguments of `OnKovaEvent`; none for an event that does not show.
    static std::optional<FRAME_NOTICE> OfEvent(int event, int value, intptr_t data,
                                               const int32_t* values);

    Kind kind;
    int value = 0;
};
