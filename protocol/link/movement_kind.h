#pragma once
// What a movement means for a robot that walks. Link client and link server both let a stop go
// before the walks that have not left yet.

#include <cstdint>

enum class MovementKind {
    Walk, ///< also a turn or an approach
    Stop,
    Posture, ///< ends a walk too
    Other,
};

constexpr MovementKind movementKind(uint8_t type, uint8_t subtype) {
    enum Type { kWalk = 0x08, kSecondWalk = 0x18, kPosture = 0x0B };
    enum WalkSubtype { kTurning = 1, kStraight = 2, kStanding = 3, kCurve = 7 };
    if (type == kPosture)
        return MovementKind::Posture;
    if (type != kWalk && type != kSecondWalk)
        return MovementKind::Other;
    if (subtype == kTurning || subtype == kStraight || subtype == kCurve)
        return MovementKind::Walk;
    return subtype == kStanding ? MovementKind::Stop : MovementKind::Other;
}

/// Of a motion that is played by its code.
constexpr MovementKind movementKind(uint32_t code) {
    return movementKind(uint8_t(code >> 24), uint8_t(code >> 16));
}
