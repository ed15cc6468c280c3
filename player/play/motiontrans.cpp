#include "player/play/motiontrans.h"

#include "platform/core/clock.h"
#include "player/library/media.h"
#include "player/motions/motion_table.h"
#include "player/play/play_texts.h"
#include "player/play/robot_patience.h"
#include "player/sound/streamctrl.h"

namespace MOTIONTRANS2 {
namespace {

enum RequestCode { kCodeMotion = 100, kCodePosture = 101, kCodePrepare = 103 };
constexpr int kPreparingMotion = 0x300000;
constexpr uint32_t kLongestWaitMs = 60'000; ///< after that it would be a surprise
constexpr uint32_t kUsualAnswerMs = 10'000; ///< few motions take longer

MediaHandle motionItem(int table, const MOTION_ENTRY& motion) {
    KOVAMEDIA2::MOTION_MEDIA item;
    item.SetMotion(uint32_t(table), motion.id, motion.mw, motion.inf);
    item.SetTitle(motion.title);
    return item.Clone();
}

} // namespace

MOTION_TRANS::MOTION_TRANS()
    : Transaction(this, {
                            {IDLE, EV_START, PREPARING, &MOTION_TRANS::prepare},
                            {PREPARING, EV_STEP, PREPARING, &MOTION_TRANS::awaitPreparation},
                            {PREPARING, EV_GIVE_UP, IDLE, &MOTION_TRANS::giveUp},
                            {PREPARING, EV_STOP, IDLE},
                            {PREPARING, EV_PREPARED, RUNNING, &MOTION_TRANS::begin},
                            {RUNNING, EV_STEP, RUNNING, &MOTION_TRANS::finishWhenAnswered},
                            {RUNNING, EV_GIVE_UP, IDLE, &MOTION_TRANS::giveUp},
                            {RUNNING, EV_START, RUNNING, &MOTION_TRANS::send},
                            {RUNNING, EV_STOP, IDLE, &MOTION_TRANS::stopRunning},
                            {RUNNING, EV_FINISHED, IDLE, &MOTION_TRANS::finish},
                        }) {}

void MOTION_TRANS::Init(const PlayServices& services) {
    services_ = services;
    Attach(*services.robot);
    for (const int code : {kCodeMotion, kCodePosture, kCodePrepare})
        MarkAsAutomatic(code);
}

void MOTION_TRANS::Play(const MediaHandle& item, bool isAskedFor) {
    item_ = item ? item->Clone() : MediaHandle();
    isAskedFor_ = isAskedFor;
    walksBefore_ = GetWalkCount();
    post(EV_START);
}

void MOTION_TRANS::PlayKeys(int table, uint32_t motion, uint8_t mw, uint8_t inf, bool isAskedFor) {
    Play(motionItem(table, {{}, motion, mw, inf}), isAskedFor);
}

bool MOTION_TRANS::PlayReaction(const char16_t* title) {
    const MOTION_TABLE& table = GetMotionTable(kMotionTableSystem);
    MOTION_ENTRY entry;
    if (!table.GetEntry(table.FindEntryByTitle(title), &entry.title, &entry.id, &entry.mw,
                        &entry.inf))
        return false;
    Play(motionItem(kMotionTableSystem, entry));
    return true;
}

WSTRING MOTION_TRANS::GetTitle() const {
    return item_ && !IsIdle() ? item_->GetTitle() : kNoTitle;
}

bool MOTION_TRANS::IsHeldUpByWalk() {
    return state() == PREPARING && waitingSince_ && IsOwnersWalkPending();
}

void MOTION_TRANS::OnKovaEvent(int event, int code, int value, intptr_t, const int32_t*,
                               const int32_t*) {
    if (event == kKovaMotionDone && value == 1 && services_.patience)
        services_.patience->answered();
    if (event == kKovaMotionDone && code == kCodeMotion) {
        if (inFlight_ > 0 && --inFlight_ == 0)
            hasFailed_ = value != 1;
    } else if (event == kKovaMotionDone && code == kCodePrepare) {
        postIf(!waitingSince_, EV_PREPARED); // else it is the answer to a run that was stopped
    } else if (event == kKovaRemoteOff) {
        // What still waited in the component is not answered before control is taken again.
        hasFailed_ |= std::exchange(inFlight_, 0) > 0;
        post(EV_PREPARED);
    }
}

void MOTION_TRANS::prepare() {
    wasAccepted_ = false;
    if (services_.patience && services_.patience->isOver())
        return post(EV_GIVE_UP);
    waitingSince_ = GetTickCount();
    prepareWhenFree();
}

/// The robot keeps the order of what it is asked for, and a walk gives way to what comes after it.
void MOTION_TRANS::prepareWhenFree() {
    const uint32_t waited = GetTickCount() - *waitingSince_;
    bool hasToWait = !TakesMotionAtOnce() && waited < kUsualAnswerMs;
    if (!isAskedFor_) {
        hasToWait |= IsOwnersWalkPending();
        walksBefore_ = GetWalkCount();
    }
    if (hasToWait)
        return postIf(waited >= kLongestWaitMs, EV_STOP);
    waitingSince_.reset();
    patienceMs_ = kUsualAnswerMs;
    postIf(!askToPrepare(), EV_PREPARED);
}

bool MOTION_TRANS::askToPrepare() {
    askedAt_ = GetTickCount();
    return PlayMotion(kCodePrepare, kPreparingMotion, 1, 0, 0);
}

void MOTION_TRANS::awaitPreparation() {
    if (waitingSince_)
        prepareWhenFree();
    if (hasWalkBegun()) // a later wish
        return post(EV_STOP);
    awaitRobot();
}

void MOTION_TRANS::begin() {
    waitingSince_.reset();
    speaker_.remember();
    if (!hasWalkBegun() && !services_.stream->IsPlaying())
        AudioOutStop(); // waits for the robot, and a walk may begin meanwhile
    if (inFlight_ == 0)
        hasFailed_ = false;
    if (!hasWalkBegun() && item_ && item_->GetKind() == MediaKind::Motion)
        send();
    else
        post(EV_FINISHED);
}

void MOTION_TRANS::send() {
    const auto* motion = item_ ? item_->as<KOVAMEDIA2::MOTION_MEDIA>() : nullptr;
    if (!motion)
        return;
    uint32_t id = 0;
    uint8_t mw = 0, inf = 0;
    motion->GetMotion(nullptr, &id, &mw, &inf);
    askedAt_ = GetTickCount();
    patienceMs_ = kUsualAnswerMs;
    ++inFlight_; // the answer may come within the request
    if (PlayMotion(kCodeMotion, int(id), mw, inf, 0))
        wasAccepted_ = true;
    else
        --inFlight_;
    // A motion that was accepted ends with a step, else repeating it could go on within one call.
    postIf(!wasAccepted_ && inFlight_ == 0, EV_FINISHED);
}

/// It may have lost an answer, that to one more request stands for it; or it only takes long.
void MOTION_TRANS::awaitRobot() {
    if (services_.patience && !services_.patience->waitsOn())
        return post(EV_GIVE_UP);
    if (waitingSince_ || GetTickCount() - askedAt_ < patienceMs_ || IsOwnersWalkPending())
        return;
    patienceMs_ *= 2;
    askToPrepare();
}

void MOTION_TRANS::finishWhenAnswered() {
    if (inFlight_ == 0)
        post(EV_FINISHED);
    else
        awaitRobot();
}

/// The speaker stays as it is: opening it would be one more wait for the robot.
void MOTION_TRANS::giveUp() {
    inFlight_ = 0;
    hasFailed_ = true;
}

void MOTION_TRANS::stopRunning() {
    restoreSound();
    if (inFlight_ > 0)
        RestorePosture(kCodePosture);
}

void MOTION_TRANS::finish() {
    restoreSound();
    postIf(repeats_ && wasAccepted_, EV_START);
}

} // namespace MOTIONTRANS2
