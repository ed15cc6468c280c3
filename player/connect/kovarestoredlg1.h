#pragma once

#include "player/robot/ck_kova.h"
#include "ui/window/versionimagedlg2.h"

namespace KOVARESTOREDLG1 {

/// A picture that asks the owner to put the robot back on its feet. The main program never opens
/// it; the gallery shows it.
class XS_KOVARESTOREDLG : public VERSIONIMAGEDLG2::XS_VERSIONIMAGEDLG,
                          public KOVACTRLMANAGER1::SilentKova {
public:
    XS_KOVARESTOREDLG();
    /// Its button and Esc both end it with false.
    bool Run(HINSTANCE instance, const WndParent& owner);

private:
    void onInit() { Register(); }
};

} // namespace KOVARESTOREDLG1
