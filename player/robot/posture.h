#pragma once

#include "player/robot/ck_kova.h"

/// The status of `CK_KOVA::GetPostureState`.
enum Posture : int {
    kPostureStanding = 0,
    kPostureSitting = 1,
    kPostureLying = 2,
    kPostureCrouching = 3,
    kPostureOnStation = 4,
    kPostureOnStation2 = 5,
    // The robot does not say what these are; their names say how the program treats them.
    kPostureResting = 6,
    kPostureNoWarning = 7, ///< of a low battery
    kPostureTrouble1 = 8,
    kPostureTrouble2 = 9,
    kPostureTrouble3 = 10,
    kPostureUnknown = 11,
    kPostureOccupied = 12,
};

/// What `CK_KOVA::SetPosture` takes.
enum PostureOrder : int { kOrderSit = 1, kOrderStand = 4, kOrderLie = 6 };

constexpr bool IsOnStation(int posture) {
    return posture == kPostureOnStation || posture == kPostureOnStation2;
}

/// The robot is not on its feet, and no longer knows where it is.
constexpr bool NeedsALook(int posture) {
    return posture == kPostureResting ||
           (posture >= kPostureTrouble1 && posture <= kPostureTrouble3);
}

inline int GetPosture(KOVACTRLMANAGER1::CK_KOVA& robot) {
    int posture = kPostureUnknown;
    robot.GetPostureState(&posture, nullptr);
    return posture;
}
