#pragma once

#include <cstdint>
#include <string_view>

namespace standin {

/// As the robot reports it in the high half of its status.
enum Posture : uint16_t {
    Standing = 1,
    Sitting = 2,
    Lying = 3,
    Crouching = 4,
    OnStation = 5,
    Fallen = 7,
    Lifted = 0x1000,
};

struct PostureName {
    Posture posture;
    std::string_view word;
    std::string_view pose; ///< in the table of motions
};

inline constexpr PostureName kPostureNames[] = {
    {Standing, "standing", "stand"},   {Sitting, "sitting", "sit"},
    {Lying, "lying", "lie"},           {Crouching, "crouching", "crouch"},
    {OnStation, "station", "station"}, {Fallen, "fallen", "fallen"},
    {Lifted, "lifted", "carried"},
};

constexpr PostureName nameOf(Posture posture) {
    for (const PostureName& name : kPostureNames)
        if (name.posture == posture)
            return name;
    return {posture, "other", "stand"};
}

/// Whether it can walk off, or take another posture.
constexpr bool isOnItsFeet(Posture posture) {
    return posture >= Standing && posture <= Crouching;
}

} // namespace standin
