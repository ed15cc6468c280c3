#include "player/play/robot_patience.h"

#include <algorithm>
#include <utility>

#include "platform/core/clock.h"

namespace {

constexpr uint32_t kLimitMs = 60'000, kShortChanceMs = 10'000;
/// Only a waited command without an answer keeps the steps away for so long.
constexpr uint32_t kStandstillMs = 30'000;

} // namespace

void RobotPatience::step() {
    const uint32_t now = GetTickCount();
    const uint32_t passed = now - std::exchange(lastStep_, now).value_or(now);
    if (!std::exchange(isWaiting_, false) && passed < kStandstillMs)
        return;
    lostMs_ += passed;
    lastLoss_ = now;
}

void RobotPatience::beginAppointment() {
    step();
    const bool isRecent = GetTickCount() - lastLoss_ < kLimitMs;
    lostMs_ = isRecent ? std::min(lostMs_, kLimitMs - kShortChanceMs) : 0;
}

bool RobotPatience::waitsOn() {
    isWaiting_ = true;
    return !isOver();
}

bool RobotPatience::isOver() const {
    return lostMs_ >= kLimitMs;
}
