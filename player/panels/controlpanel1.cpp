#include "player/panels/controlpanel1.h"

#include "player/robot/posture.h"

#include <span>

namespace CONTROLPANEL1 {
namespace {

// The first of each group; a speed and a posture have a button and a key.
constexpr int kSpeedKey = 200, kPostureKey = 203;
constexpr int kSpeedButton = 300, kPostureButton = 303, kDirectionButton = 306;
constexpr int kTextSpeed = 155000, kTextPosture = 155003, kTextDirection = 155008;
constexpr int kCodePosture = 7;

constexpr POINT kSpeedPlaces[] = {{11, 15}, {42, 2}, {110, 15}};
constexpr POINT kPosturePlaces[] = {{11, 91}, {42, 123}, {110, 91}};
constexpr POINT kDirectionPlaces[] = {{61, 25}, {90, 29}, {34, 30}, {102, 58},
                                      {30, 60}, {55, 96}, {62, 57}};

constexpr PostureOrder kPostures[] = {kOrderLie, kOrderSit, kOrderStand};

struct Gait {
    int patterns[3]; ///< the robot's, by speed
    int angle;
};
/// In the order of `Direction`.
constexpr Gait kGaits[kStop] = {
    {{gait::kForwardSlow, gait::kForward, gait::kForwardFast}, 0},
    {{gait::kCurveRightSlow, gait::kCurveRight, gait::kCurveRightFast}, kGentleCurve},
    {{gait::kCurveLeftSlow, gait::kCurveLeft, gait::kCurveLeftFast}, kGentleCurve},
    {{gait::kTurnRightSlow, gait::kTurnRight, gait::kTurnRightFast}, 0},
    {{gait::kTurnLeftSlow, gait::kTurnLeft, gait::kTurnLeftFast}, 0},
    {{gait::kBack, gait::kBack, gait::kBack}, 0},
};

using KOVACOMMONCTRLMANAGER1::BUTTON;

bool loadGroup(std::span<BUTTON> buttons, const char16_t* pattern) {
    for (int index = 0; BUTTON & button : buttons)
        if (!button.LoadSkin(SkinKey(pattern, index++), BUTTON::Sheet::TwoColumnsShaped))
            return false;
    return true;
}

} // namespace

XS_CONTROLPANEL::XS_CONTROLPANEL() {
    using Self = XS_CONTROLPANEL;
    takeFocusOnClicks();
    AddCallback(WM_CREATE, &Self::onCreate);
    for (int i = 0; i < 3; ++i) {
        AddCommandCallback(kSpeedButton + i, kButtonChecked, &Self::onSpeed);
        AddCommandCallback(kSpeedKey + i, kAnyCode, &Self::onSpeed);
        AddCommandCallback(kPostureButton + i, kButtonChecked, &Self::onPosture);
        AddCommandCallback(kPostureKey + i, kAnyCode, &Self::onPosture);
    }
    for (int i = 0; i < kDirectionCount; ++i)
        AddCommandCallback(kDirectionButton + i, kButtonChecked, &Self::onDirection);
}

void XS_CONTROLPANEL::Register(HINSTANCE instance, PanelServices& services, INTERFACECTRL* owner) {
    LoadSkin();
    owner_ = owner;
    diary_ = services.diary;
    Attach(services.robot);
    RegisterClass(instance, u"ControlPanel1");
}

bool XS_CONTROLPANEL::LoadSkin() {
    return loadGround(u"BASE_CONTROLPANEL1") &&
           loadGroup(speeds_, u"SPEED_%d_BUTTON_CONTROLPANEL1") &&
           loadGroup(postures_, u"MODE_%d_BUTTON_CONTROLPANEL1") &&
           loadGroup(directions_, u"DIR_%d_BUTTON_CONTROLPANEL1");
}

void XS_CONTROLPANEL::onCreate() {
    keys_.set(GetHwnd(), {{0, FunctionKey(1), kSpeedKey},
                          {0, FunctionKey(2), kSpeedKey + 1},
                          {0, FunctionKey(3), kSpeedKey + 2},
                          {0, FunctionKey(4), kPostureKey},
                          {0, FunctionKey(5), kPostureKey + 1},
                          {0, FunctionKey(6), kPostureKey + 2}});
    const auto create = [&](std::span<BUTTON> buttons, const POINT* places, int id, int text) {
        for (int i = 0; i < std::ssize(buttons); ++i) {
            const bool isStop = &buttons[i] == &directions_[kStop];
            buttons[i].Create(this, isStop ? ImageButtonKind::Push : ImageButtonKind::StaysDown,
                              GetMessageText(text + i), places[i].x, places[i].y, id + i);
        }
    };
    create(speeds_, kSpeedPlaces, kSpeedButton, kTextSpeed);
    create(postures_, kPosturePlaces, kPostureButton, kTextPosture);
    create(directions_, kDirectionPlaces, kDirectionButton, kTextDirection);
    speeds_[speed_].SetCheck(true);
    enableAll(false);
}

void XS_CONTROLPANEL::enableAll(bool enable) {
    for (const std::span<BUTTON> group : {std::span<BUTTON>(speeds_), {postures_}, {directions_}})
        for (BUTTON& button : group)
            button.Enable(enable);
}

void XS_CONTROLPANEL::onSpeed() {
    const int speed = commandId() - (commandId() >= kSpeedButton ? kSpeedButton : kSpeedKey);
    if (!speeds_[speed].IsEnabled())
        return;
    speed_ = speed;
    for (int i = 0; i < std::ssize(speeds_); ++i)
        speeds_[i].SetCheck(i == speed);
    if (direction_ != kStop && directions_[direction_].GetCheck())
        requestWalk(direction_);
}

void XS_CONTROLPANEL::onPosture() {
    const int index = commandId() - (commandId() >= kPostureButton ? kPostureButton : kPostureKey);
    if (!postures_[index].IsEnabled())
        return;
    postures_[index].SetCheck(true);
    if (!SetPosture(kCodePosture + index, kPostures[index]))
        postures_[index].SetCheck(false);
}

void XS_CONTROLPANEL::onDirection() {
    Walk(commandId() - kDirectionButton);
}

void XS_CONTROLPANEL::PressWalkButton(int direction) {
    if (direction < 0 || direction >= kDirectionCount || !directions_[direction].IsEnabled())
        return;
    directions_[direction].SetCheck(true);
    Walk(direction);
}

bool XS_CONTROLPANEL::requestWalk(int direction) {
    const Gait& way = kGaits[direction];
    return DoWalking(direction, way.patterns[speed_], way.angle, 0);
}

void XS_CONTROLPANEL::Walk(int direction) {
    if (direction == kStop) {
        StopWalking();
        for (BUTTON& button : directions_) // the next click is a new walk
            button.SetCheck(false);
    } else {
        if (!requestWalk(direction))
            directions_[direction].SetCheck(false);
        diary_->CountUsage(kUsageNavigator);
    }
    direction_ = direction;
    owner_->note(kTextDirection + direction);
}

void XS_CONTROLPANEL::OnKovaEvent(int event, int code, int, intptr_t, const int32_t*,
                                  const int32_t*) {
    switch (event) {
    case kKovaDisconnected:
    case kKovaRemoteOff:
    case kKovaFunctionOn:
        return enableAll(false);
    case kKovaRemoteOn:
    case kKovaFunctionOff:
        return enableAll(true);
    case kKovaMotionDone:
        return onDone(code);
    }
}

void XS_CONTROLPANEL::onDone(int code) {
    if (code >= 0 && code < kStop && !IsWalkPending(code))
        directions_[code].SetCheck(false);
    else if (code >= kCodePosture && code < kCodePosture + std::ssize(postures_))
        postures_[code - kCodePosture].SetCheck(false);
}

} // namespace CONTROLPANEL1
