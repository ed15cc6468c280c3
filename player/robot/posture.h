#pragma once

#include "player/robot/ck_kova.h"

/// The status of `CK_KOVA::GetPostureState`.
enum Posture : int {
    POSTURE_STANDING = 0,
    POSTURE_SITTING = 1,
    POSTURE_LYING = 2,
    POSTURE_CROUCHING = 3,
    POSTURE_ON_STATION = 4,
    POSTURE_ON_STATION_2 = 5,
    // The robot does not say what these are; their names say how the program treats them.
    POSTURE_RESTING = 6,
    POSTURE_NO_WARNING = 7, ///< of a low battery
    POSTURE_TROUBLE_1 = 8,
    POSTURE_TROUBLE_2 = 9,
    POSTURE_TROUBLE_3 = 10,
    POSTURE_UNKNOWN = 11,
    POSTURE_OCCUPIED = 12,
};

/// What `CK_KOVA::SetPosture` takes.
enum PostureOrder : int { ORDER_SIT = 1, ORDER_STAND = 4, ORDER_LIE = 6 };

constexpr bool IsOnStation(int posture) {
    return posture == POSTURE_ON_STATION || posture == POSTURE_ON_STATION_2;
}

/// The robot is not on its feet, and no longer knows where it is.
constexpr bool NeedsALook(int posture) {
    return posture == POSTURE_RESTING ||
           (posture >= POSTURE_TROUBLE_1 && posture <= POSTURE_TROUBLE_3);
}

inline int GetPosture(KOVACTRLMANAGER1::CK_KOVA& robot) {
    int posture = POSTURE_UNKNOWN;
    robot.GetPostureState(&posture, nullptr);
    return posture;
}
