#pragma once

#include "player/connect/robot_dialog.h"
#include "player/library/datactrl.h"

namespace KOVACLOSEDLG1 {

/// Ends the link and the library's downloads before the program closes. It shows only when there is
/// something to wait for.
class XS_CLOSEDLG : public RobotDialog {
public:
    XS_CLOSEDLG();

    void Init(DATACTRL2::DataCtrlHandle& database, const CK_KOVA& robot, bool mayBeConnected);
    /// True when it did not have to show.
    bool Run(HINSTANCE instance, const WndParent& owner);

private:
    static constexpr int kPollTimer = kFirstOwnTimer, kPatienceTimer = kFirstOwnTimer + 1;

    void begin() override;
    void timeIsUp() override { finish(); }
    void OnKovaEvent(int, int, int, intptr_t, const int32_t*, const int32_t*) override {}
    void onInit();
    void onTimer();
    bool isLinkDone() { return !mayBeConnected_ || IsDisconnected(); }

    DATACTRL2::CK_DATACTRL database_;
    bool mayBeConnected_ = true;
};

} // namespace KOVACLOSEDLG1
