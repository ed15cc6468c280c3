#pragma once

#include "player/play/readaloud/readplaytrans.h"

namespace TOUCHTRANS2 {

/// The robot was patted: it shows that with a motion, and then reads out the plans.
class TOUCH_TRANS : public Transaction<TOUCH_TRANS> {
public:
    TOUCH_TRANS();
    void Init(const PlayServices& services);

    /// Ignored during the motion.
    void Start() { post(EV_START); }
    void Step();
    void Stop() { post(EV_STOP); }
    WSTRING GetTitle() const;

private:
    enum State { IDLE, REACTING, READING };
    enum Event { EV_START, EV_STEP, EV_STOP, EV_DONE };

    void react();
    void reactAgain();
    void awaitMotion() { postIf(motion_.IsIdle(), EV_DONE); }
    void stopReaction();
    void read();
    void awaitReading() { postIf(plans_.IsIdle(), EV_DONE); }
    void stopReading() { plans_.Stop(); }

    PlayServices services_;
    READPLAYTRANS2::READPLAY_TRANS plans_;
    MOTIONTRANS2::MOTION_TRANS motion_;
};

} // namespace TOUCHTRANS2
