#pragma once

#include "control/machines/link_trans.h"

namespace RELEASETRANS1 {

/// Lets go of the robot's body: it relaxes, and nobody may move it until it reports its next
/// status.
class RELEASETRANS : public LinkTrans<RELEASETRANS> {
public:
    RELEASETRANS();
    bool BeginRelease() {
        return machine_.PostRequest(EV_BEGIN, {}, &RELEASETRANS::report<kKovaReleaseRefused>);
    }
    void OnStatus(int status);
    /// The end of the relaxing motion.
    void OnMotionDone(bool ok);

private:
    enum State { DISABLED, READY, RELEASED, STATES };
    enum Event { EV_BEGIN = EV_OWN, EV_END, EV_STATUS, EV_MOTION, EV_REFUSED };

    void begin();
    void end();
    void endEarly();
    void onStatus();
    void onMotion();

    int status_ = 11;
    bool motionOk_ = true;
    bool hasBegun_ = false, endsWell_ = false;
};

} // namespace RELEASETRANS1
