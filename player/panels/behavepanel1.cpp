#include "player/panels/behavepanel1.h"

#include "player/motions/motion_table.h"
#include "player/paths/limits.h"
#include "player/robot/posture.h"

namespace BEHAVEPANEL1 {
namespace {

constexpr int kFirstId = 300;
constexpr int kTextFirstTip = 200500, kTextHoldAsked = 200507, kTextHoldEnded = 200508;

enum Code : int {
    CODE_TRICK = 104,
    CODE_APPROACH,
    CODE_KICK_LEFT,
    CODE_HEADER,
    CODE_KICK_RIGHT,
    CODE_HOLD,
    CODE_DANCE,
    CODE_LET_GO,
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
constexpr BEHAVE_BUTTON_ENTRY kButtons[XS_BEHAVEPANEL::BUTTON_COUNT] = {
    {ImageButtonKind::Push, 2, {19, 15}},  {ImageButtonKind::Push, 4, {66, 15}},
    {ImageButtonKind::Push, 2, {132, 37}}, {ImageButtonKind::Push, 2, {173, 37}},
    {ImageButtonKind::Push, 2, {214, 37}}, {ImageButtonKind::Toggle, 2, {153, 1}},
    {ImageButtonKind::Push, 2, {193, 1}},
};

} // namespace

XS_BEHAVEPANEL::XS_BEHAVEPANEL() {
    AddCallback(WM_CREATE, &XS_BEHAVEPANEL::onCreate);
    for (int i = 0; i < BUTTON_COUNT; ++i)
        AddCommandCallback(kFirstId + i, IBN_CHECKED, &XS_BEHAVEPANEL::onClick);
    AddCommandCallback(kFirstId + HOLD, IBN_UNCHECKED, &XS_BEHAVEPANEL::OnHoldOff);
}

void XS_BEHAVEPANEL::Init(HINSTANCE instance, PanelServices& services, INTERFACECTRL* owner) {
    LoadSkin();
    owner_ = owner;
    database_ = services.database;
    later_.Register(
        instance, [](void* self) { static_cast<XS_BEHAVEPANEL*>(self)->RestoreAudioOutMode(); },
        this);
    later_.Create();
    for (int i = 0; i < BUTTON_COUNT; ++i)
        buttons_[i].Register(instance, kButtons[i].mode);
    Attach(services.robot);
    RegisterClass(instance, u"BehavePanel1");
}

bool XS_BEHAVEPANEL::LoadSkin() {
    if (!loadGround(u"BASE_BEHAVEPANEL1"))
        return false;
    for (int i = 0; i < BUTTON_COUNT; ++i) {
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
    for (int i = 0; i < BUTTON_COUNT; ++i)
        buttons_[i].CreateWnd(0, kShownChild, kButtons[i].place.x, kButtons[i].place.y, this,
                              kFirstId + i);
    UpdateButtons();
}

void XS_BEHAVEPANEL::onClick() {
    switch (commandId() - kFirstId) {
    case TRICK:
        PlayMotion(CODE_TRICK, kMotionTrick, 1, 0, 1);
        break;
    case APPROACH:
        DoApproach(CODE_APPROACH, gait::kForward, kApproachTarget);
        break;
    case KICK_LEFT:
        DoKick(CODE_KICK_LEFT, kKickLeft);
        break;
    case HEADER:
        DoHeader(CODE_HEADER, kPlainHeader);
        break;
    case KICK_RIGHT:
        DoKick(CODE_KICK_RIGHT, kKickRight);
        break;
    case HOLD:
        OnHoldOn();
        break;
    case DANCE:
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
        if (SetControlInternal(CODE_HOLD))
            return owner_->note(kTextHoldAsked);
    } else { // it cannot see the bone in its own mouth
        const MOTION_TABLE& table = GetMotionTable(MOTION_TABLE_SYSTEM);
        uint32_t motion;
        uint8_t mw, inf;
        if (table.GetEntryKeys(table.FindEntryByTitle(u"HOLD"), &motion, &mw, &inf))
            PlayMotion(CODE_LET_GO, int(motion), mw, inf, 0);
    }
    buttons_[HOLD].SetCheck(false);
}

void XS_BEHAVEPANEL::OnHoldOff() {
    if (!StopRobotFunction())
        buttons_[HOLD].SetCheck(true);
}

/// The dance has a tune of its own, for which the robot needs its speaker.
void XS_BEHAVEPANEL::playDance() {
    SetAudioOutMode(false);
    if (!PlayMotion(CODE_DANCE, kMotionDance, 0, 0, 0))
        RestoreAudioOutMode();
}

void XS_BEHAVEPANEL::RestoreAudioOutMode() {
    SetAudioOutMode(database_->GetPlayerSettings().soundOutFlag);
}

void XS_BEHAVEPANEL::OnKovaEvent(int event, int code, int, intptr_t, const int32_t*,
                                 const int32_t*) {
    switch (event) {
    case KOVA_CONNECTION_SET_UP:
    case KOVA_DISCONNECTED:
    case KOVA_REMOTE_OFF:
        return setUsable(Usable::Nothing);
    case KOVA_REMOTE_ON:
    case KOVA_FUNCTION_OFF:
        return setUsable(Usable::All);
    case KOVA_FUNCTION_ON:
        return setUsable(IsRobotFunctionPending(CODE_HOLD) ? Usable::HoldAlone : Usable::Nothing);
    case KOVA_FUNCTION_DONE:
        if (code == CODE_HOLD) {
            setUsable(Usable::Nothing);
            buttons_[HOLD].SetCheck(false);
            owner_->note(kTextHoldEnded);
        }
        return;
    case KOVA_MOTION_DONE:
        if (code == CODE_DANCE)
            later_.Post();
        return;
    case KOVA_SWITCHES:
        return UpdateApproachButton();
    case KOVA_STATUS: {
        const int posture = GetPosture(*this);
        isBlocked_ = IsOnStation(posture) || posture == POSTURE_RESTING;
        return UpdateButtons();
    }
    }
}

void XS_BEHAVEPANEL::setUsable(Usable usable) {
    usable_ = usable;
    UpdateButtons();
}

void XS_BEHAVEPANEL::UpdateButtons() {
    for (int i = 0; i < BUTTON_COUNT; ++i)
        if (i != APPROACH)
            buttons_[i].Enable(!isBlocked_ && (usable_ == Usable::All ||
                                               (usable_ == Usable::HoldAlone && i == HOLD)));
    UpdateApproachButton();
}

void XS_BEHAVEPANEL::UpdateApproachButton() {
    const Sight seen = sight();
    const bool isUsable =
        usable_ == Usable::All && !isBlocked_ && (seen.bone || seen.ball || seen.boneByColor);
    if (isUsable)
        buttons_[APPROACH].SetState(seen.bone   ? kLookBone
                                    : seen.ball ? kLookBall
                                                : kLookBoneByColor);
    buttons_[APPROACH].Enable(isUsable);
}

} // namespace BEHAVEPANEL1
