#pragma once

#include <cstdint>
#include <memory>
#include <span>
#include <vector>

#include "player/play/transaction.h"

namespace SENSORSWTRANS1 {

class SWITCH_TRANS;

/// Turns the robot's touch switches into commands. A pattern is a combination of switches that is
/// held for a time; it fires once, and none can fire again until all switches were let go. One
/// group of patterns counts under remote control, the other outside it.
class MAIN_TRANS : private Transaction<MAIN_TRANS> {
public:
    /// One byte for each switch, 1 when it is pressed.
    using Switches = std::span<const uint8_t>;
    enum class Group { Normal, Remote };
    static constexpr int kNone = -1;

    explicit MAIN_TRANS(int switchCount);
    ~MAIN_TRANS();

    /// Returns its index, which counts from 0; kNone for a wrong number of switches.
    int AddPattern(Switches switches, Group group, int holdMs);

    // After each of these, all switches have to be seen released before anything counts.
    void Start() { post(EV_START); }
    void Stop() { post(EV_STOP); }
    void EnterRemote() { post(EV_REMOTE_ON); }
    void LeaveRemote() { post(EV_REMOTE_OFF); }

    /// With every sensor report. Returns the pattern that fires now, else kNone.
    int Match(Switches switches);

private:
    enum State { STOPPED, REMOTE_MATCHING, NORMAL_MATCHING, REMOTE_WAITING, NORMAL_WAITING };
    enum Event { EV_START, EV_STOP, EV_SWITCHES, EV_RELEASED, EV_REMOTE_ON, EV_REMOTE_OFF };

    struct Pattern {
        std::vector<uint8_t> switches;
        Group group;
        std::unique_ptr<SWITCH_TRANS> timing;
    };

    bool areAllReleased() const;
    void awaitRelease() { postIf(areAllReleased(), EV_RELEASED); }
    void resetPatterns();
    void matchPatterns();

    std::vector<Pattern> patterns_;
    std::vector<uint8_t> switches_;
    int fired_ = kNone;
};

} // namespace SENSORSWTRANS1
