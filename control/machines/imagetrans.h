#pragma once

#include <deque>

#include "control/machines/link_trans.h"
#include "ui/core/postmessagewnd1.h"

namespace IMAGETRANS1 {

/// Switches the camera on and off and changes its mode.
class IMAGETRANS : public LinkTrans<IMAGETRANS> {
public:
    IMAGETRANS();
    void Init(HINSTANCE module);

    bool Start(int mode);
    bool Stop() { return machine_.PostEvent(EV_STOP); }
    /// While the camera is off the mode waits for the next start, and the answer is false.
    bool SetMode(int mode);
    bool IsActive() const { return state() == ON; }
    bool IsStarting() const {
        return state() == REQUESTING || state() == SERVICE_ON || state() == SETTING_MODE;
    }
    int GetMode() const { return mode_; }
    /// The end of one of its own commands.
    void OnCommandResult(bool ok);

private:
    enum State {
        OFFLINE,
        READY,
        REQUESTING,
        REQUESTING_LOST,
        SERVICE_ON, ///< switching the camera on
        SERVICE_ON_LOST,
        ON,
        PAUSED, ///< nobody asks for it yet
        STOPPING,
        STOPPING_LOST,
        SETTING_MODE,
        SETTING_MODE_LOST,
        STATES
    };
    enum Event {
        EV_START = EV_OWN,
        EV_FAILED,
        EV_DONE,
        EV_RESULT,
        EV_PAUSE,
        EV_STOP,
        EV_MODE,
        EV_RESUME,
    };

    bool isStartUnderWay() const;
    void answerLateStart();
    void bringUp();
    bool openTransport();
    void switchOn();
    void checkResult();
    void done();
    void setFirstMode();
    void changeMode();
    void sendMode();
    void switchOff();
    void pause();
    void resume();
    void announceMode();
    void endMode();
    void endModeOfLost();
    void finishLost();
    bool send(int command, int p1 = 0, int p2 = 0);
    static void deliver(void* self);
    void deliverNext();
    void tell(KOVA_EVENT event);
    template <KOVA_EVENT event>
    void tell() {
        tell(event);
    }

    XS_POSTMESSAGEWND_postmessagewnd1 postWindow_;
    std::deque<KOVA_EVENT> later_; ///< for the host, once the call that caused them has returned
    bool commandOk_ = false;
    int mode_ = 0;
    KOVA_EVENT announcement_ = kKovaImageOn; ///< what the mode command completes
};

} // namespace IMAGETRANS1
