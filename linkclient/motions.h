#pragma once
// The movements that the link client knows by number, as records for the link server.

#include <cstdint>
#include <optional>

#include "protocol/link/link_records.h"

namespace motions {

constexpr int kWalks = 69;

/// Which request carries a movement.
enum class Form { First, Second };
struct Movement {
    MotionRecord record;
    Form form;
};

/// Nothing for numbers that no movement has.
std::optional<Movement> walk(int pattern, int angleDeg, int distance);
std::optional<Movement> kick(int kind);
std::optional<Movement> header(int kind);

struct CodedMotion {
    uint32_t code;
    int secondForm;
};
std::optional<CodedMotion> approach(int pattern);

MotionRecord head(int panDeg, int tiltDeg, int speed);
/// Type, subtype, pattern and speed come from the code's bytes.
MotionRecord angles(uint32_t code, int panDeg, int tiltDeg);
/// Switches the sixth robot object.
MotionRecord object6(bool on);

struct Posture {
    uint32_t code;
    int secondForm;
    bool thenSettles; ///< plays `kSettle` behind it
};
Posture posture(uint16_t number);

constexpr uint32_t kSettle = 0x00300600;
constexpr uint32_t kLeaveStation = 0x030303FF;
constexpr uint32_t kTurn = 0x08010000;
constexpr uint32_t kAfterTurn = 0x0A038120;

} // namespace motions
