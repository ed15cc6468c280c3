#pragma once

#include <deque>

#include "control/machines/link_trans.h"

namespace SYSTEMTRANS1 {

/// Sends raw commands, one at a time and in their order.
class SYSTEMTRANS : public LinkTrans<SYSTEMTRANS> {
public:
    SYSTEMTRANS();
    bool SendCommand(int requestCode, int command, int p1, int p2, int p3, int p4);

private:
    enum State { OFFLINE, READY, WAITING, LOST, STATES };
    enum Event { EV_SEND = EV_OWN, EV_FAILED, EV_DONE };

    struct Command {
        int requestCode;
        int command, p1, p2, p3, p4;
        int number = -1;
        bool succeeded = false;
        bool isLate = false; ///< nobody waits for its answer any more
    };

    void send();
    void awaitDone();
    void endFirst();
    void endAll();

    std::deque<Command> commands_;
    bool isEnding_ = false;
};

} // namespace SYSTEMTRANS1

namespace SYSTEMREMOTETRANS1 {

/// Follows remote control, for commands that are only allowed then. There are none so far.
class SYSTEMREMOTETRANS : public LinkTrans<SYSTEMREMOTETRANS> {
public:
    SYSTEMREMOTETRANS();

private:
    enum State { OFFLINE, READY, STATES };
};

} // namespace SYSTEMREMOTETRANS1
