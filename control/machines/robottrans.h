#pragma once

#include <deque>

#include "control/machines/link_trans.h"

namespace ROBOTTRANS1 {

/// Runs the robot's own functions, one at a time. A new request stops the one that runs; of those
/// that wait meanwhile only the newest starts.
class ROBOTTRANS : public LinkTrans<ROBOTTRANS> {
public:
    ROBOTTRANS();
    /// Function 0 or 1. False also when the running function cannot be stopped.
    bool DoRobotFunction(int requestCode, int function);
    bool StopRobotFunction();
    bool IsRequestPending(int requestCode) const;
    bool IsBusy() const { return state() != OFFLINE && state() != READY; }

private:
    enum State { OFFLINE, READY, RUNNING, STOPPING, LOST, STATES };
    enum Event { EV_REQUEST = EV_OWN, EV_NEXT, EV_ENDED, EV_FAILED };
    static constexpr int kStopMarker = -1; ///< in place of a function: stop, and start nothing

    struct Request {
        int requestCode;
        int function;
        int serial;
        int number = -1;
        bool succeeded = false;
    };

    bool request(int requestCode, int function);
    void goOn();
    void start();
    void stop();
    void stopAndForget();
    void awaitEnd();
    void endFirst();
    void endAll();
    void reportEnd(const Request& ended);

    std::deque<Request> requests_; ///< the first one runs
    int lastSerial_ = 0;
    int failedStops_ = 0;
    bool isEnding_ = false, isSorting_ = false;
};

} // namespace ROBOTTRANS1
