#pragma once
// Values that the robot and its partners have agreed on. They are no secrets of an owner: the
// same for every robot. Another robot may use others, so the link server lets its settings
// replace them, and the stand-in takes them as an argument.

#include <array>
#include <cstdint>
#include <string>

struct RobotValues {
    std::array<uint8_t, 8> loginKey = {'q', 'T', 'x', '4', '-', 'L', 'n', 'K'};
    std::array<uint32_t, 4> chaining = {0x5A3C96E1, 0xC71D08B5, 0x19E4F273, 0x82B06D4C};
    uint32_t step20 = 0xE7D3F8CB; ///< the fourth step constant of the digest's second round
    std::string uploadAccount = "kova-net-upload"; ///< user name and password
};

/// The stored login is masked, not encrypted: it only keeps the texts from plain sight.
constexpr uint8_t kUserIdMask = 0x5A;
constexpr uint8_t kPasswordMask = 0xA7;
