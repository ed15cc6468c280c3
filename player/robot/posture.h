#pragma once

/// The status of `CK_KOVA::GetPostureState`.
enum Posture : int {
    POSTURE_STANDING = 0,
    POSTURE_SITTING = 1,
    POSTURE_LYING = 2,
    POSTURE_CROUCHING = 3,
    POSTURE_ON_STATION = 4,
    POSTURE_ON_STATION_2 = 5,
};

/// What `CK_KOVA::SetPosture` takes.
enum PostureOrder : int { ORDER_SIT = 1, ORDER_STAND = 4, ORDER_LIE = 6 };

constexpr bool IsOnStation(int posture) {
    return posture == POSTURE_ON_STATION || posture == POSTURE_ON_STATION_2;
}

/// The robot is not on its feet, and no longer knows where it is.
constexpr bool NeedsALook(int posture) {
    return posture == 6 || (posture >= 8 && posture <= 10);
}
