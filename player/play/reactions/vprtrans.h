#pragma once

#include "player/play/sequencetrans.h"

namespace VPRTRANS2 {

/// The robot has seen a card: it shows that with a motion, and then the card's item plays, from a
/// copy. Of several cards the newest counts. Remote control that it took is not given back.
class VPR_TRANS : public Transaction<VPR_TRANS>, private KOVACTRLMANAGER1::CK_KOVA {
public:
    VPR_TRANS();
    void Init(const PlayServices& services, NoticeListener* owner,
              SEQUENCETRANS2::INTERFACECTRL* sequenceOwner);

    /// The card that is being served is ignored: the robot reports it for as long as it sees it.
    void Start(bool takeControl, int sourceItem, int cardSlot);
    void Step();
    void Stop() { post(EV_STOP); }
    void Next() { post(EV_NEXT); }
    void Previous() { post(EV_PREVIOUS); }
    WSTRING GetTitle() const;
    void AnswerFeedQuestion(bool yes) { sequence_.AnswerFeedQuestion(yes); }

private:
    enum State { IDLE, REACTING, PLAYING, TAKING_CONTROL };
    enum Event { EV_START, EV_CONTROL, EV_STEP, EV_STOP, EV_DONE, EV_NEXT, EV_PREVIOUS };

    void OnKovaEvent(int event, int, int, intptr_t, const int32_t*, const int32_t*) override;

    int copiesFolder();
    void goOnWithoutControl();
    void endReaction();

    void begin();
    void react();
    void awaitMotion() { postIf(motion_.IsIdle(), EV_DONE); }
    void stopReaction();
    void playNewestCopy();
    void awaitItem() { postIf(sequence_.IsIdle(), EV_DONE); }
    void next() { sequence_.Next(); }
    void previous() { sequence_.Previous(); }
    void stopChildren();
    void cancel();
    void end();

    PlayServices services_;
    NoticeListener* owner_ = nullptr;
    RobotSpeaker speaker_{*this, services_};
    SEQUENCETRANS2::SEQENCE_TRANS sequence_;
    MOTIONTRANS2::MOTION_TRANS motion_;
    int cardSlot_ = -1;
    bool wantsControl_ = false, isUnderControl_ = false, isSpeakerOn_ = false;
};

} // namespace VPRTRANS2
