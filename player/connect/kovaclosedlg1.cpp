#include "player/connect/kovaclosedlg1.h"

namespace KOVACLOSEDLG1 {
namespace {
constexpr int kPollMs = 60, kPatienceMs = 10'000;
}

XS_CLOSEDLG::XS_CLOSEDLG() {
    AddCallback(WM_INITDIALOG, &XS_CLOSEDLG::onInit);
    AddCallback(WM_TIMER, &XS_CLOSEDLG::onTimer);
}

void XS_CLOSEDLG::Init(DATACTRL2::DataCtrlHandle& database, const CK_KOVA& robot,
                       bool mayBeConnected) {
    mayBeConnected_ = mayBeConnected;
    database_.Attach(database);
    Attach(robot);
}

bool XS_CLOSEDLG::Run(HINSTANCE instance, const WndParent& owner) {
    if (isLinkDone() && database_->IsFillIdle())
        return true;
    StopAnyWalk(*this); // not only after the fade
    show(u"BASE_KOVACLOSEDLG1", instance, owner);
    return false;
}

void XS_CLOSEDLG::onInit() {
    database_->CancelFills();
    SetTimer(GetHwnd(), kPollTimer, kPollMs);
    SetTimer(GetHwnd(), kPatienceTimer, kPatienceMs);
    waitAtMost(kStepLimitMs);
}

void XS_CLOSEDLG::begin() {
    if (!isLinkDone())
        StopAndDisconnect(*this);
}

void XS_CLOSEDLG::onTimer() {
    if (GetWParam() == kPatienceTimer) {
        KillTimer(GetHwnd(), kPatienceTimer);
        database_->StopFills();
    } else if (GetWParam() == kPollTimer && isAtWork() && isLinkDone() && database_->IsFillIdle()) {
        finish();
    }
}

} // namespace KOVACLOSEDLG1
