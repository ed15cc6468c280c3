#pragma once

#include "control/machines/link_trans.h"

namespace SENSORTRANS1 {

/// Starts and stops the stream of sensor data.
class SENSORTRANS : public LinkTrans<SENSORTRANS> {
public:
    SENSORTRANS();
    bool Start() { return machine_.PostEvent(EV_START); }
    void Stop() { machine_.PostEvent(EV_STOP); }
    /// Waits for the robot's answer.
    bool IsRequesting() const { return state() == REQUESTING || state() == LOST; }

private:
    enum State { OFFLINE, READY, REQUESTING, GRANTED, RUNNING, LOST, STATES };
    enum Event { EV_START = EV_OWN, EV_STOP, EV_FAILED, EV_GRANTED };

    void request();
    void startTransfer();
    void beginTransfer();
    void endTransfer();
    void passData();
};

} // namespace SENSORTRANS1
