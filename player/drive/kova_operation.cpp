#include "player/drive/kova_operation.h"

#include <cmath>
#include <utility>

#include "platform/core/clock.h"
#include "player/robot/posture.h"

namespace KOVAOPERATIONCTRL1 {
namespace {

using namespace gait;
using Walk = KOVA_OPERATION::Walk;

constexpr int kTickMs = 60;
constexpr uint32_t kRestAfterMs = 10'000;

enum RequestCode { kCodeWalk = 100, kCodeHead, kCodeRest, kCodeButton };
enum Button {
    kButtonPhoto,
    kButtonHeader,
    kButtonKickLeft,
    kButtonKickRight,
    kButtonPosture,
    kButtonRecord,
    kButtonPlay,
    kButtonCount
};
constexpr double kRadiansPerHatStep = 3.14 / 18000;

// Places in GAMEPAD.
constexpr int kAxisX = 0, kAxisY = 1, kAxisSlider = 3, kRotationZ = 2;

/// Turning on the spot, from fast to the left to fast to the right.
constexpr struct {
    double below;
    int pattern;
} kTurns[] = {{-0.8, kTurnLeftFast}, {-0.6, kTurnLeft}, {-0.4, kTurnLeftSlow}, {0.4, kStop},
              {0.6, kTurnRightSlow}, {0.8, kTurnRight}, {2, kTurnRightFast}};

/// Stick to the left, in the middle, to the right; each slow, medium, fast.
constexpr int kStick[3][3] = {{kCurveLeftSlow, kCurveLeft, kCurveLeftFast},
                              {kForwardSlow, kForward, kForwardFast},
                              {kCurveRightSlow, kCurveRight, kCurveRightFast}};

PostureOrder postureAfter(int status) {
    return status == kPostureStanding  ? kOrderSit
           : status == kPostureSitting ? kOrderLie
                                       : kOrderStand;
}

int stickZone(double value) {
    return value < -0.5 ? 0 : value <= 0.5 ? 1 : 2;
}

} // namespace

Walk KOVA_OPERATION::walkFor(double x, double y, double throttle, double twist) {
    const auto turn = std::ranges::find_if(kTurns, [&](auto zone) { return twist < zone.below; });
    if (turn != std::end(kTurns) && turn->pattern != kStop)
        return {turn->pattern, 0};
    if (stickZone(y) == 2)
        return {kBack, 0};
    const int speed = throttle >= 0.3 ? 0 : throttle >= -0.3 ? 1 : 2;
    const int pattern = kStick[stickZone(x)][speed];
    const bool isForward = stickZone(y) == 0;
    if (stickZone(x) == 1)
        return isForward ? Walk{pattern, 0} : Walk{};
    return {pattern, isForward ? kGentleCurve : kSharpCurve};
}

void KOVA_OPERATION::Create(HINSTANCE instance, HWND window, const CK_KOVA& robot,
                            INTERFACECTRL* owner) {
    owner_ = owner;
    Attach(robot);
    MarkAsAutomatic(kCodeRest);
    last_.reset();
    std::u16string name;
    GUID id;
    if (!pad_.Enumerate(instance) || !pad_.GetDeviceInfo(0, &name, &id) ||
        !pad_.Open(instance, window, id))
        return;
    timer_.Register(
        instance, kTickMs, [](void* self) { static_cast<KOVA_OPERATION*>(self)->tick(); }, this,
        true);
    timer_.Create();
}

void KOVA_OPERATION::OnKovaEvent(int event, int, int, intptr_t, const int32_t*, const int32_t*) {
    if (event == kKovaRemoteOn || event == kKovaFunctionOff)
        isEnabled_ = true;
    else if (event == kKovaDisconnected || event == kKovaRemoteOff || event == kKovaFunctionOn)
        isEnabled_ = isWalking_ = false;
}

void KOVA_OPERATION::tick() {
    restAfterWalking();
    if (!pad_.Poll()) {
        // Nobody could stop the robot any more.
        if (isWalking_)
            walk(last_->walk = {});
        return;
    }
    const std::optional<Reading> now = read();
    if (!now)
        return;
    const Reading before = std::exchange(last_, now).value_or(*now);
    if (isEnabled_ && now->walk != before.walk)
        walk(now->walk);
    if (isEnabled_ && now->hat != before.hat)
        turnHead(now->hat);
    for (int button = 0; button < kButtonCount; ++button) {
        bool hasChanged = false, isPressed = false;
        if (pad_.GetButton(button, &hasChanged, &isPressed) && hasChanged && isPressed)
            pressButton(button);
    }
}

std::optional<KOVA_OPERATION::Reading> KOVA_OPERATION::read() const {
    bool changed = false;
    double x = 0, y = 0, throttle = 0, twist = 0;
    int hat = kHatCentred;
    if (!pad_.GetAxis(kAxisX, &changed, &x) || !pad_.GetAxis(kAxisY, &changed, &y) ||
        !pad_.GetAxis(kAxisSlider, &changed, &throttle) ||
        !pad_.GetRotation(kRotationZ, &changed, &twist) || !pad_.GetPov(0, &changed, &hat))
        return {};
    return Reading{walkFor(x, y, throttle, twist), hat};
}

void KOVA_OPERATION::restAfterWalking() {
    if (!stoppedAt_ || GetTickCount() - *stoppedAt_ < kRestAfterMs)
        return;
    stoppedAt_.reset();
    if (isEnabled_ && GetPosture(*this) == kPostureCrouching)
        SetPosture(kCodeRest, kOrderStand);
}

void KOVA_OPERATION::walk(const Walk& walk) {
    isWalking_ = walk.pattern != kStop;
    if (isWalking_) {
        stoppedAt_.reset();
        DoWalking(kCodeWalk, walk.pattern, walk.angle, 0);
    } else {
        stoppedAt_ = GetTickCount();
        StopWalking();
    }
}

void KOVA_OPERATION::turnHead(int hat) {
    const double reach = hat == kHatCentred ? 0 : 1, angle = hat * kRadiansPerHatStep;
    ChangeHeadAngleNormalized(kCodeHead, reach * std::sin(angle), reach * std::cos(angle),
                              kHeadSpeed);
}

void KOVA_OPERATION::pressButton(int button) {
    if (owner_ && button == kButtonPhoto)
        owner_->TakePhoto();
    else if (owner_ && button == kButtonRecord)
        owner_->ToggleRecording();
    else if (owner_ && button == kButtonPlay)
        owner_->PlayOrStop();
    else if (isEnabled_ && button == kButtonHeader)
        DoHeader(kCodeButton, kPlainHeader);
    else if (isEnabled_ && (button == kButtonKickLeft || button == kButtonKickRight))
        DoKick(kCodeButton, button == kButtonKickLeft ? kKickLeft : kKickRight);
    else if (isEnabled_ && button == kButtonPosture)
        SetPosture(kCodeButton, postureAfter(GetPosture(*this)));
}

} // namespace KOVAOPERATIONCTRL1
