#pragma once
// The three machines that move the robot's body. They run side by side; each keeps its own
// requests in order.

#include "control/machines/motionbasetrans.h"

namespace MOTIONTRANS1 {

class MOTIONTRANS : public MOTIONBASETRANS1::MOTIONBASETRANS {
public:
    /// `flag2` makes the robot report the start too. `target`: 0 to 7.
    bool RequestMotion(int id, int code, bool flag1, bool flag2, int target);
    bool RequestMotionStop() { return add(stopRequest()); }

private:
    MOTIONBASETRANS1::MOTION_REQUEST stopRequest() const override;
};

} // namespace MOTIONTRANS1

namespace NECKTRANS1 {

class NECKTRANS : public MOTIONBASETRANS1::MOTIONBASETRANS {
public:
    /// Degrees; `speed`: 0 to 3.
    bool RequestHead(int id, int pan, int tilt, int speed);
};

} // namespace NECKTRANS1

namespace WALKTRANS1 {

/// Its stop waits for nothing, and no walk that was asked for before it follows it.
class WALKTRANS : public MOTIONBASETRANS1::MOTIONBASETRANS {
public:
    void Enable();
    /// Stops at once, and takes no walk any more: it would begin with the next remote control.
    void Disable();

    bool RequestKick(int id, int kind);   ///< 0 to 3
    bool RequestHeader(int id, int kind); ///< 0
    bool RequestWalk(int id, int pattern, int angle, int distance);
    bool RequestApproach(int id, int pattern, int target);
    bool RequestPosture(int id, int posture); ///< 0 to 9
    bool RequestTurn(int id, int angle);
    /// False also when there is nothing to stop.
    bool RequestWalkStop();
    /// Of the oldest request that is with the robot, when that is a walk.
    bool GetWalkingPattern(int* pattern) const;

private:
    bool addTravel(MOTIONBASETRANS1::MOTION_REQUEST request);

    bool isGivenUp_ = false;
};

} // namespace WALKTRANS1
