#include "player/settings/kovasearchdlg.h"

#include "base/program.h"
#include "platform/window/controls.h"

namespace {

constexpr int kProgressBar = 1036;
constexpr int kStepTimer = 1, kStepMs = 200, kSteps = 20;

} // namespace

XS_KOVASEARCHDLG_kovasearchdlg1::XS_KOVASEARCHDLG_kovasearchdlg1() {
    AddCallback(WM_INITDIALOG, &XS_KOVASEARCHDLG_kovasearchdlg1::onInit);
    AddCallback(WM_TIMER, &XS_KOVASEARCHDLG_kovasearchdlg1::onTimer);
}

bool XS_KOVASEARCHDLG_kovasearchdlg1::DoModal(const WndParent& parent) {
    const int result =
        XS_WNDDIALOG_wnddlg1::DoModal(GetLanguageModule(), u"IDD_KOVASEARCHDLG1", parent);
    search_.Wait(); // the end of the program closes the dialog early
    return result == IDOK;
}

void XS_KOVASEARCHDLG_kovasearchdlg1::onInit() {
    SendDlgItemMessage(GetHwnd(), kProgressBar, PBM_SETRANGE32, 0, kSteps);
    SendDlgItemMessage(GetHwnd(), kProgressBar, PBM_SETSTEP, 1, 0);
    search_.hasWorked = false;
    search_.Start();
    SetTimer(GetHwnd(), kStepTimer, kStepMs);
}

void XS_KOVASEARCHDLG_kovasearchdlg1::onTimer() {
    SendDlgItemMessage(GetHwnd(), kProgressBar, PBM_STEPIT, 0, 0);
    if (!search_.IsFinished())
        return;
    KillTimer(GetHwnd(), kStepTimer);
    End(search_.hasWorked ? IDOK : 0);
}
