#pragma once

#include "base/transmachine.h"
#include "player/robot/ck_kova.h"
#include "ui/window/versionimagedlg2.h"

namespace DATACTRL2 {
class XS_DATACTRL;
}

namespace REBOOTDLG1 {

/// Shown while the robot restarts: waits until the link is down, gives the robot three minutes,
/// and connects again, as often as it takes. `Setup`, then `DoModal`, once.
class XS_REBOOTDLG : public VERSIONIMAGEDLG2::XS_VERSIONIMAGEDLG, public KOVACTRLMANAGER1::CK_KOVA {
public:
    XS_REBOOTDLG();
    ~XS_REBOOTDLG() override;

    /// `wantsRemote`: remote control is asked for once the robot is back.
    void Setup(bool wantsRemote, HANDLE_handle2<DATACTRL2::XS_DATACTRL>& database,
               const CK_KOVA& robot);
    /// False when the owner has stopped waiting.
    bool DoModal(HINSTANCE instance, const WndParent& parent);

    void OnKovaEvent(int event, int code, int value, intptr_t data, const int32_t* values,
                     const int32_t* extra) override;

private:
    void onInit();
    void onTimer();
    void checkLink();
    void waitAgain();
    void beginWaiting();
    void checkWaiting();
    void reconnect();
    void askForRemote();
    void succeed() { Close(true); }

    HANDLE_handle2<DATACTRL2::XS_DATACTRL> database_;
    bool wantsRemote_ = false;
    uint32_t waitingSince_ = 0;
    TRANS_MACHINE<XS_REBOOTDLG> machine_{this};
};

} // namespace REBOOTDLG1
