#pragma once

#include <cstdint>
#include <optional>

/// The minute that an appointment may lose, in all, to a robot that does not answer. After that it
/// goes on as if the robot had refused.
class RobotPatience {
public:
    /// With every step of the engine, also while nothing plays: an appointment may come due while
    /// the program stands still for the robot.
    void step();
    /// What was lost a moment ago has held this one up too, so the robot only gets a short chance.
    void beginAppointment();

    /// Asked with each step by whoever waits for the robot, which counts that step as lost.
    bool waitsOn();
    bool isOver() const;
    /// The robot obeys, however long it took.
    void answered() { lostMs_ = 0; }

private:
    std::optional<uint32_t> lastStep_;
    uint32_t lostMs_ = 0, lastLoss_ = 0;
    bool isWaiting_ = false;
};
