#pragma once

#include <atomic>

#include "control/machines/audioouttrans.h"
#include "control/machines/motiontrans.h"
#include "control/machines/releasetrans.h"
#include "control/machines/robotobjecttrans.h"
#include "control/machines/robottrans.h"
#include "control/machines/systemtrans.h"

namespace REMOTETRANS1 {

/// Takes the robot under remote control and gives it back. Owns all machines that need its body or
/// its speaker; they work only meanwhile.
class REMOTETRANS {
public:
    REMOTETRANS();
    void SetLinks(HINSTANCE module, KOVACORE1::KOVACORE* core,
                  KOVACTRLUNIT1::MESSAGE_INTERFACE* sink);

    // --- from the connection ---
    void OnConnected();
    void OnDisconnected();
    void OnLinkEvent(const KOVA_LINK_EVENT& event);
    void OnStatus(int status);
    void OnInternalResult(int requestCode, bool ok);
    void OnTick() { machine_.PostEvent(EV_TICK); }

    // --- from the host ---
    bool StartRemoteControl(int requestCode) {
        return machine_.PostRequest(EV_START, {requestCode, {}}, &REMOTETRANS::refuseLate);
    }
    bool StopRemoteControl() { return machine_.PostEvent(EV_STOP); }
    bool CancelRemoteRequest() { return !function_.IsBusy() && release_.BeginRelease(); }
    bool RequestRobotFunction(int requestCode, int function);
    bool StopRobotFunction() { return state() == FUNCTION_RUNS && function_.StopRobotFunction(); }
    /// While it does, nobody else may move the robot, and it plays no sound.
    bool IsFunctionRunning() const { return functionRuns_; }

    const ROBOTTRANS1::ROBOTTRANS& function() const { return function_; }
    AUDIOOUTTRANS1::AUDIOOUTTRANS& speaker() { return speaker_; }
    MOTIONTRANS1::MOTIONTRANS& motion() { return motion_; }
    NECKTRANS1::NECKTRANS& neck() { return neck_; }
    WALKTRANS1::WALKTRANS& walk() { return walk_; }

private:
    enum State {
        IDLE,
        REQUESTING,
        PREPARING,
        REMOTE,
        STOPPING,
        RELEASING,
        RESTORING,
        FUNCTION_RUNS,
        FUNCTION_ENDS,
        STATES
    };
    enum Event {
        EV_START,
        EV_LINK_DOWN,
        EV_LEFT,    ///< the robot has taken control back
        EV_ENTERED, ///< it is under remote control
        EV_FAILED,
        EV_LINK,
        EV_GO_ON,
        EV_STOP,
        EV_TICK,
        EV_FUNCTION,
    };

    int state() const { return machine_.GetState(); }
    void report(KOVA_EVENT event, int code = -1);
    template <class Call>
    void forAll(Call call);
    void resetAll();

    void request();
    void awaitTaken();
    void refuse();
    void refuseLate();
    void refuseAndReset();
    void prepare();
    void prepareAgain();
    void goOnWhenPrepared();
    void begin();
    void lose();
    void disableAll();
    void goOnWhenStopped();
    void giveBack();
    void awaitGivenBack();
    void end();
    void restore();
    void beginFunction();
    void startFunction();
    void goOnWhenFunctionEnded();
    void loseInFunction();
    void endFunction();
    void setUpCamera();

    SYSTEMREMOTETRANS1::SYSTEMREMOTETRANS system_;
    ROBOTTRANS1::ROBOTTRANS function_;
    AUDIOOUTTRANS1::AUDIOOUTTRANS speaker_;
    MOTIONTRANS1::MOTIONTRANS motion_;
    RELEASETRANS1::RELEASETRANS release_;
    NECKTRANS1::NECKTRANS neck_;
    WALKTRANS1::WALKTRANS walk_;
    ROBOTOBJECTTRANS1::ROBOTOBJECTTRANS robotObject_;

    std::atomic<bool> functionRuns_ = false; ///< the host's sound thread asks too
    int requestCode_ = -1;
    int preparingTicks_ = 0;
    uint32_t stoppingSince_ = 0;
    int number_ = -1;           ///< of the command that takes control or gives it back
    bool isBeingFreed_ = false; ///< it has taken control back, and will yet say so
    int functionCode_ = -1, functionNumber_ = 0;
    bool functionTaken_ = false;
    TRANS_MACHINE<REMOTETRANS, RequestEvent> machine_{this};
    KOVACORE1::KOVACORE* core_ = nullptr;
    KOVACTRLUNIT1::MESSAGE_INTERFACE* sink_ = nullptr;
};

} // namespace REMOTETRANS1
