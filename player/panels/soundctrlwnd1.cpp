#include "player/panels/soundctrlwnd1.h"

#include "player/robot/posture.h"

namespace SOUNDCTRLWND1 {
namespace {

constexpr int kInfoId = 100, kPlayerId = 101, kModelId = 102, kModelTabId = 103, kRadarTabId = 104,
              kRadarId = 105;
constexpr int kTextNeedsALook = 220000, kTextAlarm = 220005, kTextModelTab = 220012,
              kTextRadarTab = 220013;
constexpr COLORREF kPlain = RGB(50, 50, 50), kAlarm = RGB(255, 0, 0);
constexpr int kCodeAlarm = 102, kMotionAfterAlarm = 0x300100;

struct PostureText {
    int posture, text;
    COLORREF color;
};
constexpr PostureText kPostureTexts[] = {
    {kPostureStanding, 220006, kPlain},  {kPostureSitting, 220007, kPlain},
    {kPostureLying, 220008, kPlain},     {kPostureCrouching, 220009, kPlain},
    {kPostureOnStation, 220010, kPlain}, {kPostureResting, 220001, kPlain},
    {kPostureTrouble1, 220002, kAlarm},  {kPostureTrouble2, 220003, kAlarm},
    {kPostureTrouble3, 220004, kAlarm},  {kPostureOccupied, 220011, kPlain},
};

} // namespace

XS_SOUNDCTRLWND::XS_SOUNDCTRLWND() {
    AddCallback(WM_CREATE, &XS_SOUNDCTRLWND::onCreate);
    AddCommandCallback(kModelTabId, kButtonChecked, &XS_SOUNDCTRLWND::onTab);
    AddCommandCallback(kRadarTabId, kButtonChecked, &XS_SOUNDCTRLWND::onTab);
}

void XS_SOUNDCTRLWND::Register(HINSTANCE instance, PanelServices& services,
                               SOUNDCTRLWND1::INTERFACECTRL* owner) {
    owner_ = owner;
    modelTab_.LoadSkin(u"KOVA3DTAB_SOUNDCTRLWND1");
    radarTab_.LoadSkin(u"LADERTAB_SOUNDCTRLWND1");
    Attach(services.robot);
    MarkAsAutomatic(kCodeAlarm);
    info_.Register(instance);
    player_.Register(instance, services, owner);
    model_.Register(instance, services.robot, services.database, this);
    radar_.Register(instance, services.robot);
    RegisterClass(instance, u"SoundCtrlWnd1");
}

void XS_SOUNDCTRLWND::onCreate() {
    constexpr int kLeft = 3, kTabHeight = 14;
    SIZE info, view;
    info_.Create(0, kShownChild, 0, 0, this, kInfoId);
    info_.GetWindowSize(&info);
    const int top = info.cy + kTabHeight;
    model_.Create(0, kShownChild, kLeft, top, this, kModelId);
    radar_.Create(0, WS_CHILD, kLeft, top, this, kRadarId);
    model_.GetWindowSize(&view);
    player_.Create(0, kShownChild, 0, top + view.cy, this, kPlayerId);
    modelTab_.Create(this, ImageButtonKind::StaysDown, GetMessageText(kTextModelTab), kLeft,
                     info.cy, kModelTabId);
    radarTab_.Create(this, ImageButtonKind::StaysDown, GetMessageText(kTextRadarTab),
                     kLeft + modelTab_.GetRect().width(), info.cy, kRadarTabId);
    modelTab_.SetCheck(true);
}

void XS_SOUNDCTRLWND::onTab() {
    const bool isRadar = LOWORD(GetWParam()) == kRadarTabId;
    (isRadar ? modelTab_ : radarTab_).SetCheck(false);
    model_.Show(!isRadar);
    radar_.Show(isRadar);
}

void XS_SOUNDCTRLWND::OnKovaEvent(int event, int, int value, intptr_t, const int32_t*,
                                  const int32_t*) {
    switch (event) {
    case kKovaRemoteOn:
    case kKovaRemoteOff:
        isRemote_ = event == kKovaRemoteOn;
        break;
    case kKovaStatus:
        showPosture();
        break;
    case kKovaReport3608:
        showTrouble(value == 1);
        break;
    case kKovaReport2309:
        info_.SetText(GetMessageText(kTextAlarm), kAlarm);
        PlayMotion(kCodeAlarm, kMotionAfterAlarm, 1, 0, 0);
        break;
    }
}

void XS_SOUNDCTRLWND::showPosture() {
    const int posture = GetPosture(*this);
    if (posture == kPostureCrouching && (isRemote_ || IsDisconnected()))
        return;
    for (const PostureText& row : kPostureTexts)
        if (row.posture == posture)
            info_.SetText(GetMessageText(row.text), row.color);
}

void XS_SOUNDCTRLWND::showTrouble(bool isOver) {
    const WSTRING text = GetMessageText(kTextNeedsALook);
    if (isOver && info_.GetText() == text)
        info_.SetText(u"", kAlarm);
    else if (!isOver && !NeedsALook(GetPosture(*this))) // those postures have a text of their own
        info_.SetText(text, kAlarm);
}

} // namespace SOUNDCTRLWND1
