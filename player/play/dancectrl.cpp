#include "player/play/dancectrl.h"

#include "platform/core/clock.h"
#include "player/motions/motion_table.h"
#include "player/robot/posture.h"
#include "player/sound/streamctrl.h"

namespace DANCECTRL1 {
namespace {

constexpr int kCode = 100;
constexpr int kDanceStepMs = 100, kPostureStepMs = 90'000;
constexpr uint32_t kUsualAnswerMs = 10'000;

/// A draw from 0 to 99 lies down up to the first number, stands up to the second, else sits.
constexpr struct Stage {
    uint32_t untilMs;
    int lieUpTo, standUpTo;
} kStages[] = {{300'000, 20, 60}, {600'000, 40, 70}, {1'200'000, 80, 90}, {1'800'000, 100, 100}};

} // namespace

void DANCECTRL::Init(HINSTANCE instance, const CK_KOVA& robot, const StreamHandle& stream,
                     INTERFACECTRL* owner) {
    owner_ = owner;
    Attach(robot);
    MarkAsAutomatic(kCode);
    stream_ = stream;
    danceTimer_.Register(
        instance, kDanceStepMs, [](void* self) { static_cast<DANCECTRL*>(self)->danceStep(); },
        this, false);
    danceTimer_.Create();
    postureTimer_.Register(
        instance, kPostureStepMs, [](void* self) { static_cast<DANCECTRL*>(self)->postureStep(); },
        this, false);
    postureTimer_.Create();
}

void DANCECTRL::SetRunning(bool on) {
    if (on) {
        startedAt_ = turnAt_ = GetTickCount();
        patienceMs_ = kUsualAnswerMs;
        danceTimer_.Start();
        postureTimer_.Start();
        return;
    }
    halt();
    if (IsMotionPending(kCode))
        RestorePosture(kCode);
}

void DANCECTRL::halt() {
    startedAt_.reset();
    danceTimer_.Stop();
    postureTimer_.Stop();
}

void DANCECTRL::endByItself() {
    halt();
    if (owner_)
        owner_->OnDanceEnd();
}

void DANCECTRL::OnKovaEvent(int event, int, int, intptr_t, const int32_t*, const int32_t*) {
    if (event == kKovaFunctionOn || event == kKovaFunctionOff)
        isRobotBusy_ = event == kKovaFunctionOn;
}

bool DANCECTRL::hasToYield() {
    return yields_ && !ownerMoves_ && !isHeld_ && !IsOtherAutomaticPending(kCode) &&
           (IsOtherMotionPending(kCode) || IsOtherWalkPending(kCode) || IsOtherNeckPending(kCode));
}

/// The robot has one step at a time. It may not have told the end of a motion, that of one more
/// stands for it; or it only takes long.
bool DANCECTRL::takeTurn() {
    const bool isFree = !IsMotionPending(kCode) && !IsOtherMotionPending(kCode);
    if (!isFree && GetTickCount() - turnAt_ < patienceMs_)
        return false;
    patienceMs_ = isFree ? kUsualAnswerMs : 2 * patienceMs_;
    turnAt_ = GetTickCount();
    return true;
}

void DANCECTRL::danceStep() {
    if (!startedAt_ || isRobotBusy_ || isHeld_)
        return;
    if (hasToYield())
        return endByItself();
    if (IsOwnersWalkPending())
        return;

    const SoundAnalysis sound = stream_->GetAnalysis();
    const MOTION_TABLE& table =
        GetMotionTable(usesSpeechTable_ ? kMotionTableTtsPlayer : kMotionTablePlayer);
    uint32_t motion = 0;
    uint8_t mw = 0, inf = 0;
    if (table.PickDance(sound.beat, sound.level, &motion, &mw, &inf) && takeTurn())
        PlayMotion(kCode, int(motion), mw, inf, 0);
}

void DANCECTRL::postureStep() {
    if (!startedAt_ || isRobotBusy_)
        return;
    if (hasToYield())
        return endByItself();

    const uint32_t elapsed = GetTickCount() - *startedAt_;
    const Stage* stage = std::ranges::lower_bound(kStages, elapsed, {}, &Stage::untilMs);
    if (stage == std::end(kStages)) {
        RestorePosture(kCode);
        return endByItself();
    }
    if (GetPosture(*this) == kPostureOnStation || IsOtherWalkPending(kCode))
        return;
    const int draw = random_.below(100);
    SetPosture(kCode, draw <= stage->lieUpTo     ? kOrderLie
                      : draw <= stage->standUpTo ? kOrderStand
                                                 : kOrderSit);
}

} // namespace DANCECTRL1
