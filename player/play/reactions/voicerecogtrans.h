#pragma once

#include "player/play/readaloud/readplaytrans.h"
#include "player/play/readaloud/voicerecogdiaryreadtrans.h"
#include "player/play/readaloud/voicerecogrsstrans.h"

namespace VOICERECOGTRANS2 {

/// The robot has understood a command: it shows that with a motion, and then the action runs.
/// Remote control that it took is given back eight seconds after the action, unless it is stopped.
class VOICERECOG_TRANS : public Transaction<VOICERECOG_TRANS>, private KOVACTRLMANAGER1::CK_KOVA {
public:
    VOICERECOG_TRANS();
    void Init(const PlayServices& services, NoticeListener* owner,
              SEQUENCETRANS2::INTERFACECTRL* sequenceOwner);

    /// Until the motion has ended, another command only takes the place of this one.
    void Start(bool takeControl, VoiceAction action, int item, int boundary);
    void Step();
    void Stop() { post(EV_STOP); }
    void Next();
    void Previous();
    WSTRING GetTitle() const;
    void AnswerFeedQuestion(bool yes);

private:
    enum State { IDLE, REACTING, ACTING, TAKING_CONTROL, GIVING_BACK, HOLDING };
    enum Event { EV_START, EV_CONTROL, EV_STEP, EV_STOP, EV_DONE, EV_GIVEN_BACK };

    void OnKovaEvent(int event, int, int, intptr_t, const int32_t*, const int32_t*) override;

    /// Choosing a feed is a dialogue, which needs the robot's ears and voice.
    bool needsControl() const { return wantsControl_ && action_ == kVoiceReadFeeds; }
    void goOnWithoutControl();
    void endReaction();
    WSTRING actionTitle() const;

    void begin();
    void react();
    void reactAgain();
    void awaitMotion() { postIf(motion_.IsIdle(), EV_DONE); }
    void stopReaction();
    void act();
    void awaitAction();
    void beginHolding();
    void awaitHolding();
    void giveControlBack();
    void stopChildren();

    PlayServices services_;
    NoticeListener* owner_ = nullptr;
    RobotSpeaker speaker_{*this, services_};
    MOTIONTRANS2::MOTION_TRANS motion_;
    READPLAYTRANS2::READPLAY_TRANS plans_;
    SEQUENCETRANS2::SEQENCE_TRANS sequence_;
    VOICERECOGRSSTRANS1::RSS_TRANS feeds_;
    VOICERECOGDIARYREADTRANS1::DIARYREAD_TRANS diary_;

    VoiceAction action_ = kVoiceNone;
    int item_ = kNoItem, boundary_ = kNoItem;
    bool wantsControl_ = false, isUnderControl_ = false, hasTakenControl_ = false;
    uint32_t holdingBegan_ = 0;
};

} // namespace VOICERECOGTRANS2
