#pragma once

#include "player/panels/input_panel.h"
#include "player/play/motiontrans.h"
#include "ui/controls/basiccontrols.h"

namespace MOTIONPANEL1 {

using INTERFACECTRL = InputFocusListener;

/// The motions that suit what the robot has in its mouth.
class XS_MOTIONPANEL : public InputPanel, private KOVACTRLMANAGER1::CK_KOVA {
public:
    XS_MOTIONPANEL();
    void Init(HINSTANCE instance, PanelServices& services, INTERFACECTRL* owner);

private:
    void onCreate();
    void OnPlay();
    void onStop() { motion_.Stop(); }
    void OnTimer();
    void OnKovaEvent(int event, int, int, intptr_t, const int32_t*, const int32_t*) override;

    void FillList();
    int shownGroup() const;
    void UpdatePlayButton();

    XS_LISTWND_listwnd1 list_;
    MOTIONTRANS2::MOTION_TRANS motion_;
    int holdState_ = 0; ///< for which the list was filled
    bool isRemote_ = false, isRobotBusy_ = false;
};

} // namespace MOTIONPANEL1
