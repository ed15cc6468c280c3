#include "player/panels/motionpanel1.h"

#include "player/motions/motion_table.h"

namespace MOTIONPANEL1 {
namespace {

constexpr int kTextFace = 200200, kTextPlay = 200201;
constexpr int kStepMs = 500;

const MOTION_TABLE& table() {
    return GetMotionTable(kMotionTableAction);
}

} // namespace

XS_MOTIONPANEL::XS_MOTIONPANEL() : InputPanel(list_, LBN_SETFOCUS, LBN_KILLFOCUS) {
    using Self = XS_MOTIONPANEL;
    AddCallback(WM_CREATE, &Self::onCreate);
    AddCallback(WM_TIMER, &Self::OnTimer);
    AddCommandCallback(kBoxId, LBN_SELCHANGE, &Self::UpdatePlayButton);
    AddCommandCallback(kToggleId, kButtonChecked, &Self::OnPlay);
    AddCommandCallback(kToggleId, kButtonUnchecked, &Self::onStop);
}

void XS_MOTIONPANEL::Init(HINSTANCE instance, PanelServices& services, INTERFACECTRL* owner) {
    init(u"PLAY_BUTTON_MOTIONPANEL1", kTextFace, owner);
    motion_.Init({services.database, &services.robot, services.stream, {}});
    Attach(services.robot);
    list_.Register(instance);
    RegisterClass(instance, u"MotionPanel1");
}

void XS_MOTIONPANEL::onCreate() {
    const RECT place = boxPlace();
    list_.Create(WS_EX_CLIENTEDGE, kShownChild | WS_VSCROLL | LBS_NOINTEGRALHEIGHT | LBS_NOTIFY,
                 place.left, place.top, place.width(), place.height(), this, kBoxId);
    createToggle(kTextPlay);
    FillList();
    UpdatePlayButton();
}

int XS_MOTIONPANEL::shownGroup() const {
    return table().FindGroup(holdState_ != 0 ? u"HOLD_KOVANE" : u"NORMAL_MOTION");
}

void XS_MOTIONPANEL::FillList() {
    list_.ResetContent();
    holdState_ = GetHoldState();
    const int group = shownGroup();
    for (int i = 0; i < table().GetGroupEntryCount(group); ++i)
        list_.AddString(table().GetEntryTitle(table().GetGroupEntry(group, i)));
}

void XS_MOTIONPANEL::UpdatePlayButton() {
    toggle_.Enable(list_.GetCurSel() >= 0 && isRemote_ && !isRobotBusy_);
}

void XS_MOTIONPANEL::OnPlay() {
    if (GetHoldState() != holdState_)
        FillList(); // the chosen row was one of the other list, and goes with it
    uint32_t motion;
    uint8_t mw, inf;
    if (!table().GetEntryKeys(table().GetGroupEntry(shownGroup(), list_.GetCurSel()), &motion, &mw,
                              &inf))
        return toggle_.SetCheck(false);
    motion_.PlayKeys(kMotionTableAction, motion, mw, inf);
    SetTimer(GetHwnd(), kTimer, kStepMs);
}

void XS_MOTIONPANEL::OnTimer() {
    motion_.Step();
    if (!motion_.IsIdle())
        return;
    toggle_.SetCheck(false);
    KillTimer(GetHwnd(), kTimer);
}

void XS_MOTIONPANEL::OnKovaEvent(int event, int, int, intptr_t, const int32_t*, const int32_t*) {
    switch (event) {
    case kKovaDisconnected:
    case kKovaRemoteOff:
        isRobotBusy_ = false; // a robot function does not outlast remote control
        [[fallthrough]];
    case kKovaRemoteOn:
        isRemote_ = event == kKovaRemoteOn;
        return UpdatePlayButton();
    case kKovaFunctionOn:
    case kKovaFunctionOff:
        isRobotBusy_ = event == kKovaFunctionOn;
        return UpdatePlayButton();
    case kKovaSensorData:
        if (GetHoldState() != holdState_)
            FillList();
        return;
    }
}

} // namespace MOTIONPANEL1
