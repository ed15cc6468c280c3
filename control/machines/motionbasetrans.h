#pragma once

#include <deque>
#include <functional>

#include "control/machines/link_trans.h"

namespace MOTIONBASETRANS1 {

struct MOTION_REQUEST {
    int id = -1; ///< request code; the machine's own requests have none and are not reported
    std::function<bool(KOVACORE1::KOVACORE& core, int* number)> send;
    int outstanding = 1;  ///< how many answers the robot will give
    int pattern = -1;     ///< of a walk
    bool travels = false; ///< a walk, an approach or a turn
    bool stops = false;   ///< ends all that travels
    bool queues = false;  ///< begins when all that was sent before it is over
    int number = -1;
    bool succeeded = false;
};

/// Brings requests for the robot's body into order: two of them are with the robot at most, the
/// others wait. Of motions a third one is sent when the robot has been silent about two.
class MOTIONBASETRANS : public LinkTrans<MOTIONBASETRANS> {
public:
    virtual ~MOTIONBASETRANS() = default;

    bool IsPending(int id) const;
    /// Any other request of the host.
    bool IsOtherPending(int id) const;

protected:
    MOTIONBASETRANS();

    /// Ends whatever the body does, when the computer lets go of it. Sends nothing by default.
    virtual MOTION_REQUEST stopRequest() const { return {}; }

    /// False while the machine takes none.
    bool add(MOTION_REQUEST request);
    /// Sends it now, whatever is with the robot; what waits and `travels` ends unsent. False while
    /// the machine takes no request.
    bool interrupt(MOTION_REQUEST stop);
    bool isEmpty() const { return sent_.empty() && waiting_.empty() && !isSending_; }
    const MOTION_REQUEST* oldestSent() const { return sent_.empty() ? nullptr : &sent_.front(); }

private:
    enum State { DISABLED, IDLE, BUSY, STOP_SENT, STOP_WAITING, STATES };
    enum Event { EV_REQUEST = EV_OWN, EV_INTERRUPT, EV_DONE };

    bool takesRequests() const;
    bool hasRoom() const;
    void resume();
    void sendNext();
    void sendInterruption();
    void onAnswer();
    void onAnswerBeforeStop();
    void onAnswerAfterStop();
    void beginStop();
    void sendStop();
    void endSent();
    void endWaiting();
    void endAll();
    bool takeAnswer();
    void finish(const MOTION_REQUEST& request);

    std::deque<MOTION_REQUEST> sent_, waiting_; ///< oldest first
    uint32_t sentAt_ = 0;                       ///< the last of them
    MOTION_REQUEST interruption_;
    bool isSending_ = false; ///< a request that is in neither list meanwhile
    bool isEnding_ = false;
};

} // namespace MOTIONBASETRANS1
