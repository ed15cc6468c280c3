#pragma once
// The stand-in's body: where it stands, how its joints lie, and which movement runs. Everything
// happens on the loop's thread.

#include <array>
#include <deque>
#include <functional>
#include <vector>

#include "protocol/wire/robot_protocol.h"
#include "standin/loop.h"

namespace standin {

/// As the robot reports it in the high half of its status.
enum Posture : uint16_t {
    Standing = 1,
    Sitting = 2,
    Lying = 3,
    Crouching = 4,
    OnStation = 5,
};

struct Place {
    double x = 0, y = 0; ///< millimetres, x ahead at the start, y to the left
    double heading = 0;  ///< radians, to the left
};

class Body {
public:
    /// `pace`: how many times faster than a real robot it moves.
    Body(Loop& loop, double pace);

    /// A motion record. `completed` is called once, or twice for records that ask for it.
    void play(const ROBOT_COMMAND_RECORD& record);
    /// Everything that runs or waits counts as completed.
    void stop();
    /// A walk or turn by itself, as a robot function does it; no completion.
    void setPosture(Posture posture);

    std::function<void(uint32_t number)> completed;
    std::function<void(Posture)> postureChanged;

    Place place() const;
    Posture posture() const { return posture_; }
    bool isMoving() const { return !waiting_.empty(); }
    double headPan() const; ///< radians
    double headTilt() const;
    /// In slot order, micro-radians.
    std::vector<int32_t> joints() const;

private:
    struct Motion {
        uint32_t number = 0;
        bool reportsStart = false;
        bool endless = false;
        Milliseconds length{0};
        double speed = 0;   ///< millimetres a second
        double aside = 0;   ///< radians between heading and way
        double turning = 0; ///< radians a second
        Posture posture{};  ///< in the end, 0 for no change
    };
    struct Head {
        double pan = 0, tilt = 0;
    };
    Motion motionOf(const ROBOT_COMMAND_RECORD& record) const;
    void begin();
    void end();
    void moveHead(const ROBOT_COMMAND_RECORD& record);
    void after(Milliseconds length, std::function<void()> work);
    Head head() const;

    Loop& loop_;
    double pace_;
    Place place_; ///< when the running motion began
    Posture posture_ = Standing;
    std::deque<Motion> waiting_; ///< the first one runs
    uint32_t run_ = 0;           ///< tells an old timer that its motion is over
    Time began_{};
    Head headFrom_, headTo_;
    Time headBegan_{};
    Milliseconds headLength_{0};
};

} // namespace standin
