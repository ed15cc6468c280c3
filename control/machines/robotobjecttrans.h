#pragma once

#include "control/machines/link_trans.h"

namespace ROBOTOBJECTTRANS1 {

/// Readies the robot for remote control, and for its own again: a fixed sequence of object modes
/// and motions. A step that cannot be sent is skipped.
class ROBOTOBJECTTRANS : public LinkTrans<ROBOTOBJECTTRANS> {
public:
    ROBOTOBJECTTRANS();
    void Run() { machine_.PostEvent(EV_RUN); }
    bool IsIdle() const { return state() == DISABLED || state() == IDLE; }
    /// The end of one of its motions, however it went.
    void OnMotionDone() { machine_.PostEvent(EV_MOTION); }

private:
    enum State {
        DISABLED,
        IDLE,
        MODE_1,
        MODE_2,
        MODE_3,
        MOTION_1,
        MOTION_2,
        MODE_4,
        LEAVING,
        STATES
    };
    enum Event { EV_RUN = EV_OWN, EV_STEP, EV_MOTION };

    void setMode();
    void playFirst();
    void playSecond();
    void play(int motion);
    void awaitMode();
    void forget();

    int number_ = -1; ///< of the mode command that runs
};

} // namespace ROBOTOBJECTTRANS1
