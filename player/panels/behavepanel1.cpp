#include "player/panels/behavepanel1.h"

#include "player/motions/motion_table.h"
#include "player/paths/limits.h"
#include "player/robot/posture.h"

namespace BEHAVEPANEL1 {
namespace {

constexpr int kFirstId = 300;
constexpr int kTextFirstTip = 200500, kTextHoldAsked = 200507, kTextHoldEnded = 200508;

enum Code : int {
    kCodeTrick = 104,
    kCodeApproach,
    kCodeKickLeft,
    kCodeHeader,
    kCodeKickRight,
    kCodeHold,
    kCodeDance,
    kCodeLetGo,
};

constexpr int kMotionTrick = 0x19002306, kMotionDance = 0x14108900;
constexpr int kApproachTarget = 1;

// Columns of the pictures.
constexpr int kDisabledLook = 1;
constexpr int kLookBone = 0, kLookBall = 2, kLookBoneByColor = 3;

struct BEHAVE_BUTTON_ENTRY {
    ImageButtonKind mode;
    int looks;
    POINT place;
};
constexpr BEHAVE_BUTTON_ENTRY kButtons[XS_BEHAVEPANEL::kButtonCount] = {
    {ImageButtonKind::Push, 2, {19, 15}},  {ImageButtonKind::Push, 4, {66, 15}},
    {ImageButtonKind::Push, 2, {132, 37}}, {ImageButtonKind::Push, 2, {173, 37}},
    {ImageButtonKind::Push, 2, {214, 37}}, {ImageButtonKind::Toggle, 2, {153, 1}},
    {ImageButtonKind::Push, 2, {193, 1}},
};

} // namespace

XS_BEHAVEPANEL::XS_BEHAVEPANEL() {
    AddCallback(WM_CREATE, &XS_BEHAVEPANEL::onCreate);
    for (int i = 0; i < kButtonCount; ++i)
        AddCommandCallback(kFirstId + i, kButtonChecked, &XS_BEHAVEPANEL::onClick);
    AddCommandCallback(kFirstId + kHoldButton, kButtonUnchecked, &XS_BEHAVEPANEL::OnHoldOff);
}

void XS_BEHAVEPANEL::Init(HINSTANCE instance, PanelServices& services, INTERFACECTRL* owner) {
    LoadSkin();
    owner_ = owner;
    database_ = services.database;
    later_.Register(
        instance, [](void* self) { static_cast<XS_BEHAVEPANEL*>(self)->RestoreAudioOutMode(); },
        this);
    later_.Create();
    for (int i = 0; i < kButtonCount; ++i)
        buttons_[i].Register(instance, kButtons[i].mode);
    Attach(services.robot);
    RegisterClass(instance, u"BehavePanel1");
}

bool XS_BEHAVEPANEL::LoadSkin() {
    if (!loadGround(u"BASE_BEHAVEPANEL1"))
        return false;
    for (int i = 0; i < kButtonCount; ++i) {
        const ui::Image sheet = LoadSkinImage(SkinKey(u"BUTTON_%d_BEHAVEPANEL1", i));
        if (sheet.empty())
            return false;
        XS_IMAGEBUTTON_imagebutton3& button = buttons_[i];
        button.SetFade(GetPanelTimerDefaults().intervalMs, GetPanelTimerDefaults().steps);
        button.SetStateCount(kButtons[i].looks);
        button.SetDisabledState(kDisabledLook);
        button.SetStateImage(sheet.ref(), true);
        button.SetToolTipText(GetMessageText(kTextFirstTip + i));
    }
    return true;
}

void XS_BEHAVEPANEL::onCreate() {
    for (int i = 0; i < kButtonCount; ++i)
        buttons_[i].CreateWnd(0, kShownChild, kButtons[i].place.x, kButtons[i].place.y, this,
                              kFirstId + i);
    UpdateButtons();
}

void XS_BEHAVEPANEL::onClick() {
    switch (commandId() - kFirstId) {
    case kTrickButton:
        PlayMotion(kCodeTrick, kMotionTrick, 1, 0, 1);
        break;
    case kApproachButton:
        DoApproach(kCodeApproach, gait::kForward, kApproachTarget);
        break;
    case kKickLeftButton:
        DoKick(kCodeKickLeft, kKickLeft);
        break;
    case kHeaderButton:
        DoHeader(kCodeHeader, kPlainHeader);
        break;
    case kKickRightButton:
        DoKick(kCodeKickRight, kKickRight);
        break;
    case kHoldButton:
        OnHoldOn();
        break;
    case kDanceButton:
        playDance();
        break;
    }
}

XS_BEHAVEPANEL::Sight XS_BEHAVEPANEL::sight() {
    char flags[3] = {};
    GetBehaviorFlags(flags);
    return {flags[0] != 0, flags[1] != 0, flags[2] != 0};
}

void XS_BEHAVEPANEL::OnHoldOn() {
    if (const Sight seen = sight(); seen.bone || seen.boneByColor) {
        if (SetControlInternal(kCodeHold))
            return owner_->note(kTextHoldAsked);
    } else { // it cannot see the bone in its own mouth
        const MOTION_TABLE& table = GetMotionTable(kMotionTableSystem);
        uint32_t motion;
        uint8_t mw, inf;
        if (table.GetEntryKeys(table.FindEntryByTitle(u"HOLD"), &motion, &mw, &inf))
            PlayMotion(kCodeLetGo, int(motion), mw, inf, 0);
    }
    buttons_[kHoldButton].SetCheck(false);
}

void XS_BEHAVEPANEL::OnHoldOff() {
    if (!StopRobotFunction())
        buttons_[kHoldButton].SetCheck(true);
}

/// The dance has a tune of its own, for which the robot needs its speaker.
void XS_BEHAVEPANEL::playDance() {
    SetAudioOutMode(false);
    if (!PlayMotion(kCodeDance, kMotionDance, 0, 0, 0))
        RestoreAudioOutMode();
}

void XS_BEHAVEPANEL::RestoreAudioOutMode() {
    SetAudioOutMode(database_->GetPlayerSettings().soundOutFlag);
}

void XS_BEHAVEPANEL::OnKovaEvent(int event, int code, int, intptr_t, const int32_t*,
                                 const int32_t*) {
    switch (event) {
    case kKovaConnectionSetUp:
    case kKovaDisconnected:
    case kKovaRemoteOff:
        return setUsable(Usable::Nothing);
    case kKovaRemoteOn:
    case kKovaFunctionOff:
        return setUsable(Usable::All);
    case kKovaFunctionOn:
        return setUsable(IsRobotFunctionPending(kCodeHold) ? Usable::HoldAlone : Usable::Nothing);
    case kKovaFunctionDone:
        if (code == kCodeHold && !IsRobotFunctionPending(kCodeHold)) {
            setUsable(Usable::Nothing);
            buttons_[kHoldButton].SetCheck(false);
            owner_->note(kTextHoldEnded);
        }
        return;
    case kKovaMotionDone:
        if (code == kCodeDance)
            later_.Post();
        return;
    case kKovaSwitches:
        return UpdateApproachButton();
    case kKovaStatus: {
        const int posture = GetPosture(*this);
        isBlocked_ = IsOnStation(posture) || posture == kPostureResting;
        return UpdateButtons();
    }
    }
}

void XS_BEHAVEPANEL::setUsable(Usable usable) {
    usable_ = usable;
    UpdateButtons();
}

void XS_BEHAVEPANEL::UpdateButtons() {
    for (int i = 0; i < kButtonCount; ++i)
        if (i != kApproachButton)
            buttons_[i].Enable(!isBlocked_ && (usable_ == Usable::All ||
                                               (usable_ == Usable::HoldAlone && i == kHoldButton)));
    UpdateApproachButton();
}

void XS_BEHAVEPANEL::UpdateApproachButton() {
    const Sight seen = sight();
    const bool isUsable =
        usable_ == Usable::All && !isBlocked_ && (seen.bone || seen.ball || seen.boneByColor);
    if (isUsable)
        buttons_[kApproachButton].SetState(seen.bone   ? kLookBone
                                           : seen.ball ? kLookBall
                                                       : kLookBoneByColor);
    buttons_[kApproachButton].Enable(isUsable);
}

} // namespace BEHAVEPANEL1
