#pragma once

#include "base/wstring.h"
#include "control/machines/audiointrans.h"
#include "control/machines/imagetrans.h"
#include "control/machines/remotetrans.h"
#include "control/machines/sensortrans.h"
#include "control/machines/systemtrans.h"
#include "ui/core/timerwnd1.h"

namespace KOVATRANS1 {

/// Connects and disconnects, and owns all other machines.
class KOVATRANS {
public:
    KOVATRANS();
    void Init(HINSTANCE module, KOVACORE1::KOVACORE* core, KOVACTRLUNIT1::MESSAGE_INTERFACE* sink);

    /// `error` receives the link client's negative code, 0 when the state takes no connection.
    bool Connect(int requestCode, const char16_t* host, const char16_t* user,
                 const char16_t* password, int* error);
    bool Disconnect() { return machine_.PostEvent(EV_DISCONNECT); }
    bool IsIdle() const { return machine_.GetState() == IDLE; }
    bool StartRemoteControl(int requestCode) {
        return connected_ && remote_.StartRemoteControl(requestCode);
    }

    void OnLinkEvent(const KOVA_LINK_EVENT& event);
    /// The end of a command that one of the machines has sent.
    void OnCommandResult(int requestCode, bool ok);

    SENSORTRANS1::SENSORTRANS& sensor() { return sensor_; }
    SYSTEMTRANS1::SYSTEMTRANS& system() { return system_; }
    AUDIOINTRANS1::AUDIOINTRANS& microphone() { return microphone_; }
    IMAGETRANS1::IMAGETRANS& image() { return image_; }
    REMOTETRANS1::REMOTETRANS& remote() { return remote_; }

private:
    enum State { IDLE, CONNECTING, LINKED, CANCELLED, CONNECTED, DISCONNECTING, STATES };
    enum Event { EV_CONNECT, EV_LINK, EV_DISCONNECT, EV_GO_ON, EV_FAILED, EV_TICK, EV_CLOSED };

    void tick();
    void connect();
    void refuse();
    void cancel();
    void awaitUp();
    void fail();
    void linkUp();
    void goOnWhenSensorsSettled();
    void beginConnected();
    void giveUp();
    void failLinked();
    void disconnect();
    void lose();
    void awaitNewsOfEnd();
    void end();
    void resetAndClose(KOVA_EVENT reason);
    void resetForLoss();
    void report(KOVA_EVENT event, int code = -1);

    WSTRING host_, user_, password_;
    bool userGiven_ = false, passwordGiven_ = false;
    bool connected_ = false, hasEnded_ = false;
    int error_ = 0;
    int waitedTicks_ = 0;
    KOVA_EVENT endReason_ = kKovaDisconnected;
    int requestCode_ = -1;
    KOVACORE1::KOVACORE* core_ = nullptr;
    KOVACTRLUNIT1::MESSAGE_INTERFACE* sink_ = nullptr;
    SENSORTRANS1::SENSORTRANS sensor_;
    SYSTEMTRANS1::SYSTEMTRANS system_;
    AUDIOINTRANS1::AUDIOINTRANS microphone_;
    IMAGETRANS1::IMAGETRANS image_;
    REMOTETRANS1::REMOTETRANS remote_;
    TRANS_MACHINE<KOVATRANS, RequestEvent> machine_{this};
    XS_TIMERWND_timerwnd1 timer_; // last, so that no tick meets a machine that is gone
};

} // namespace KOVATRANS1
