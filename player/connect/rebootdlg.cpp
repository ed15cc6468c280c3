#include "player/connect/rebootdlg.h"

#include "components/commonctrl/kovacommonctrlmanager1.h"
#include "platform/core/clock.h"
#include "player/library/datactrl.h"

namespace REBOOTDLG1 {

namespace {

enum State { GOING_DOWN, CONNECTING, WAITING, TAKING_CONTROL, CLOSED, STATE_COUNT };
enum Event { EV_WAIT_OVER, EV_LINK_DOWN, EV_CONNECTED, EV_WAIT, EV_TICK, EV_CONTROL_ANSWERED };

constexpr int kTimer = 101, kTickMs = 200, kFadeSteps = 10;
constexpr uint32_t kRestartMs = 180'000;
constexpr int kConnectRequest = 500, kRemoteRequest = 501;
constexpr POINT kCloseButtonAt = {159, 33};

} // namespace

XS_REBOOTDLG::XS_REBOOTDLG() {
    using Self = XS_REBOOTDLG;
    AddCallback(WM_INITDIALOG, &Self::onInit);
    AddCallback(WM_TIMER, &Self::onTimer);

    machine_.SetStateCount(STATE_COUNT);
    machine_.AddRows(GOING_DOWN, {{EV_TICK, GOING_DOWN, &Self::checkLink},
                                  {EV_LINK_DOWN, CONNECTING, &Self::waitAgain}});
    machine_.AddRows(CONNECTING, {{EV_WAIT, WAITING, &Self::beginWaiting},
                                  {EV_CONNECTED, TAKING_CONTROL, &Self::askForRemote}});
    machine_.AddRows(WAITING, {{EV_TICK, WAITING, &Self::checkWaiting},
                               {EV_WAIT_OVER, CONNECTING, &Self::reconnect}});
    machine_.AddRows(TAKING_CONTROL, {{EV_CONTROL_ANSWERED, CLOSED, &Self::succeed}});
}

XS_REBOOTDLG::~XS_REBOOTDLG() = default;

void XS_REBOOTDLG::Setup(bool wantsRemote, HANDLE_handle2<DATACTRL2::XS_DATACTRL>& database,
                         const CK_KOVA& robot) {
    wantsRemote_ = wantsRemote;
    database.EnsureCreated();
    database_ = database;
    Attach(robot);
}

bool XS_REBOOTDLG::DoModal(HINSTANCE instance, const WndParent& parent) {
    SetBackImage(LoadSkinImage(u"BASE_REBOOTDLG1").ref());
    for (int state = 0; state < ui::ImageButton::kStates; ++state) {
        const std::string key = "CLOSE_" + std::to_string(state) + "_REBOOTDLG1";
        SetCloseButtonImage(state, LoadSkinImage(WSTRING::ConstructFromAnsi(key.c_str())).ref());
    }
    SetCloseButtonPosition(kCloseButtonAt);
    SetFadeSteps(kFadeSteps);
    return XS_VERSIONIMAGEDLG::DoModal(instance, parent);
}

void XS_REBOOTDLG::OnKovaEvent(int event, int, int value, intptr_t, const int32_t*,
                               const int32_t*) {
    if (event == kKovaDisconnected)
        machine_.PostEvent(EV_LINK_DOWN);
    else if (event == kKovaConnected)
        machine_.PostEvent(EV_CONNECTED);
    else if (event == kKovaConnectFailed && value != 0)
        Close(false); // the login would fail again
    else if (event == kKovaConnectFailed)
        machine_.PostEvent(EV_WAIT);
    else if (event == kKovaRemoteGranted || event == kKovaRemoteRefused)
        machine_.PostEvent(EV_CONTROL_ANSWERED);
}

void XS_REBOOTDLG::onInit() {
    SetTimer(GetHwnd(), kTimer, kTickMs);
}

void XS_REBOOTDLG::onTimer() {
    machine_.PostEvent(EV_TICK);
}

/// It may have gone down before the dialog was there to hear of it.
void XS_REBOOTDLG::checkLink() {
    if (IsDisconnected())
        machine_.PostEvent(EV_LINK_DOWN);
}

void XS_REBOOTDLG::waitAgain() {
    machine_.PostEvent(EV_WAIT);
}

void XS_REBOOTDLG::beginWaiting() {
    waitingSince_ = GetTickCount();
}

void XS_REBOOTDLG::checkWaiting() {
    if (GetTickCount() - waitingSince_ >= kRestartMs)
        machine_.PostEvent(EV_WAIT_OVER);
}

void XS_REBOOTDLG::reconnect() {
    const PLAYER_SETTINGS settings = database_->GetPlayerSettings();
    WSTRING address, user, password;
    if (!settings.connection.GetSelectedAddress(&address)) {
        machine_.PostEvent(EV_CONNECTED);
        return;
    }
    const bool hasLogin = settings.GetWebLogin(&user, &password);
    int error = 0;
    if (!Connect(kConnectRequest, address, hasLogin ? user.GetText() : nullptr,
                 hasLogin ? password.GetText() : nullptr, &error))
        waitAgain();
}

void XS_REBOOTDLG::askForRemote() {
    if (!wantsRemote_ || !RemoteStart(kRemoteRequest))
        machine_.PostEvent(EV_CONTROL_ANSWERED);
}

} // namespace REBOOTDLG1
