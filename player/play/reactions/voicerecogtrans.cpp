#include "player/play/reactions/voicerecogtrans.h"

#include "platform/core/clock.h"
#include "player/motions/motion_table.h"
#include "player/play/dancectrl.h"
#include "player/play/play_texts.h"

namespace VOICERECOGTRANS2 {

constexpr int kCodeControl = 100;
constexpr uint32_t kHoldingMs = 8000;

VOICERECOG_TRANS::VOICERECOG_TRANS()
    : Transaction(this, {
                            {IDLE, EV_START, TAKING_CONTROL, &VOICERECOG_TRANS::begin},

                            {TAKING_CONTROL, EV_CONTROL, REACTING, &VOICERECOG_TRANS::react},
                            {TAKING_CONTROL, EV_STOP, IDLE},

                            {REACTING, EV_STEP, REACTING, &VOICERECOG_TRANS::awaitMotion},
                            {REACTING, EV_DONE, ACTING, &VOICERECOG_TRANS::act},
                            {REACTING, EV_STOP, IDLE, &VOICERECOG_TRANS::stopReaction},

                            {ACTING, EV_STEP, ACTING, &VOICERECOG_TRANS::awaitAction},
                            {ACTING, EV_DONE, HOLDING, &VOICERECOG_TRANS::beginHolding},
                            {ACTING, EV_START, REACTING, &VOICERECOG_TRANS::reactAgain},
                            {ACTING, EV_STOP, IDLE, &VOICERECOG_TRANS::stopChildren},

                            {HOLDING, EV_STEP, HOLDING, &VOICERECOG_TRANS::awaitHolding},
                            {HOLDING, EV_DONE, GIVING_BACK, &VOICERECOG_TRANS::giveControlBack},
                            {HOLDING, EV_START, REACTING, &VOICERECOG_TRANS::reactAgain},
                            {HOLDING, EV_STOP, IDLE},

                            {GIVING_BACK, EV_GIVEN_BACK, IDLE},
                            {GIVING_BACK, EV_STOP, IDLE},
                        }) {}

void VOICERECOG_TRANS::Init(const PlayServices& services, NoticeListener* owner,
                            SEQUENCETRANS2::INTERFACECTRL* sequenceOwner) {
    Attach(*services.robot);
    services_ = services;
    owner_ = owner;
    plans_.Init(services);
    sequence_.Init(services, sequenceOwner);
    feeds_.Init(services, sequenceOwner);
    diary_.Init(services);
    motion_.Init(services);
}

void VOICERECOG_TRANS::Start(bool takeControl, VoiceAction action, int item, int boundary) {
    wantsControl_ = takeControl;
    action_ = action;
    item_ = item;
    boundary_ = boundary;
    post(EV_START);
}

void VOICERECOG_TRANS::Step() {
    plans_.Step();
    motion_.Step();
    sequence_.Step();
    feeds_.Step();
    diary_.Step();
    post(EV_STEP);
}

void VOICERECOG_TRANS::Next() {
    sequence_.Next();
    feeds_.Next();
}

void VOICERECOG_TRANS::Previous() {
    sequence_.Previous();
    feeds_.Previous();
}

void VOICERECOG_TRANS::AnswerFeedQuestion(bool yes) {
    sequence_.AnswerFeedQuestion(yes);
    feeds_.AnswerFeedQuestion(yes);
}

WSTRING VOICERECOG_TRANS::GetTitle() const {
    if (state() == REACTING)
        return GetMessageText(kTextVoiceHeard);
    return GetMessageText(kTextVoicePrefix).Concat(actionTitle());
}

WSTRING VOICERECOG_TRANS::actionTitle() const {
    switch (action_) {
    case kVoicePlayItem:
        return sequence_.GetTitle();
    case kVoiceReadSchedule:
        return plans_.GetTitle();
    case kVoiceReadFeeds:
        return feeds_.GetTitle();
    case kVoiceReadDiary:
        return diary_.GetTitle();
    default:
        return kNoTitle;
    }
}

void VOICERECOG_TRANS::OnKovaEvent(int event, int, int, intptr_t, const int32_t*, const int32_t*) {
    switch (event) {
    case kKovaRemoteGranted:
        return post(EV_CONTROL);
    case kKovaRemoteRefused:
        return goOnWithoutControl();
    case kKovaRemoteKept:
        return post(EV_GIVEN_BACK);
    case kKovaRemoteOn:
        isUnderControl_ = true;
        return;
    case kKovaRemoteOff:
        isUnderControl_ = false;
        post(EV_GIVEN_BACK);
        return postIf(needsControl(), EV_STOP);
    }
}

void VOICERECOG_TRANS::begin() {
    speaker_.remember();
    hasTakenControl_ = false;
    if (!wantsControl_ || isUnderControl_)
        return post(EV_CONTROL);
    if (!RemoteStart(kCodeControl))
        return goOnWithoutControl();
    hasTakenControl_ = true;
    speaker_.setWanted(true);
}

void VOICERECOG_TRANS::goOnWithoutControl() {
    if (owner_)
        owner_->OnNotice(kNoticeFailure, GetMessageText(kTextVoiceNoControl));
    post(needsControl() ? EV_STOP : EV_CONTROL);
}

void VOICERECOG_TRANS::react() {
    services_.dance->SetYield(false);
    if (!motion_.PlayReaction(u"VoiceRecognition"))
        motion_.PlayKeys(kMotionTableSystem, 0, 0, 0);
}

void VOICERECOG_TRANS::reactAgain() {
    stopChildren();
    react();
}

void VOICERECOG_TRANS::endReaction() {
    services_.dance->SetYield(true);
    speaker_.restore();
}

void VOICERECOG_TRANS::stopReaction() {
    endReaction();
    stopChildren();
}

void VOICERECOG_TRANS::act() {
    endReaction();
    switch (action_) {
    case kVoicePlayItem:
        return sequence_.Play(item_, boundary_, boundary_, false);
    case kVoiceReadSchedule:
        return plans_.Start();
    case kVoiceReadFeeds:
        return feeds_.Start();
    case kVoiceReadDiary:
        return diary_.Start();
    default:
        return;
    }
}

void VOICERECOG_TRANS::awaitAction() {
    postIf(plans_.IsIdle() && sequence_.IsIdle() && feeds_.IsIdle() && diary_.IsIdle(), EV_DONE);
}

void VOICERECOG_TRANS::beginHolding() {
    holdingBegan_ = GetTickCount();
    postIf(!hasTakenControl_, EV_DONE);
}

void VOICERECOG_TRANS::awaitHolding() {
    postIf(GetTickCount() - holdingBegan_ >= kHoldingMs, EV_DONE);
}

void VOICERECOG_TRANS::giveControlBack() {
    postIf(!hasTakenControl_ || !RemoteEnd(), EV_GIVEN_BACK);
}

void VOICERECOG_TRANS::stopChildren() {
    motion_.Stop();
    plans_.Stop();
    sequence_.Stop();
    feeds_.Stop();
    diary_.Stop();
}

} // namespace VOICERECOGTRANS2
