#include "player/play/reactions/vprtrans.h"

#include "player/library/datactrl.h"
#include "player/motions/motion_table.h"
#include "player/play/dancectrl.h"
#include "player/play/play_texts.h"

namespace VPRTRANS2 {

using DATACTRL2::ChangeBatch;

constexpr int kCodeControl = 100;

VPR_TRANS::VPR_TRANS()
    : Transaction(this, {
                            {IDLE, EV_START, TAKING_CONTROL, &VPR_TRANS::begin},

                            {TAKING_CONTROL, EV_CONTROL, REACTING, &VPR_TRANS::react},
                            {TAKING_CONTROL, EV_STOP, IDLE, &VPR_TRANS::cancel},

                            {REACTING, EV_STEP, REACTING, &VPR_TRANS::awaitMotion},
                            {REACTING, EV_DONE, PLAYING, &VPR_TRANS::playNewestCopy},
                            {REACTING, EV_STOP, IDLE, &VPR_TRANS::stopReaction},

                            {PLAYING, EV_STEP, PLAYING, &VPR_TRANS::awaitItem},
                            {PLAYING, EV_NEXT, PLAYING, &VPR_TRANS::next},
                            {PLAYING, EV_PREVIOUS, PLAYING, &VPR_TRANS::previous},
                            // Another card gets no motion of its own.
                            {PLAYING, EV_START, REACTING, &VPR_TRANS::stopChildren},
                            {PLAYING, EV_DONE, IDLE, &VPR_TRANS::end},
                            {PLAYING, EV_STOP, IDLE, &VPR_TRANS::end},
                        }) {}

void VPR_TRANS::Init(const PlayServices& services, NoticeListener* owner,
                     SEQUENCETRANS2::INTERFACECTRL* sequenceOwner) {
    Attach(*services.robot);
    services_ = services;
    owner_ = owner;
    sequence_.Init(services, sequenceOwner);
    motion_.Init(services);
}

int VPR_TRANS::copiesFolder() {
    return services_.database->GetSpecialFolder(SpecialFolder::CardPlay);
}

void VPR_TRANS::Start(bool takeControl, int sourceItem, int cardSlot) {
    if (cardSlot == cardSlot_)
        return;
    cardSlot_ = cardSlot;
    wantsControl_ = takeControl;
    {
        const ChangeBatch change(*services_.database, kChangeItemsAdded);
        services_.database->CopyItemTree(copiesFolder(), kAtEnd, sourceItem);
    }
    post(EV_START);
}

void VPR_TRANS::Step() {
    sequence_.Step();
    motion_.Step();
    post(EV_STEP);
}

WSTRING VPR_TRANS::GetTitle() const {
    if (state() == REACTING)
        return GetMessageText(kTextCardSeen);
    return GetMessageText(kTextCardPrefix).Concat(sequence_.GetTitle());
}

void VPR_TRANS::OnKovaEvent(int event, int, int, intptr_t, const int32_t*, const int32_t*) {
    if (event == kKovaRemoteGranted)
        post(EV_CONTROL);
    else if (event == kKovaRemoteRefused)
        goOnWithoutControl();
    else if (event == kKovaRemoteOn || event == kKovaRemoteOff)
        isUnderControl_ = event == kKovaRemoteOn;
    else if (event >= kKovaSoundOutFailed && event <= kKovaSoundOutEnded)
        isSpeakerOn_ = event == kKovaSoundOutPlaying;
}

void VPR_TRANS::begin() {
    speaker_.setWanted(isSpeakerOn_);
    if (!wantsControl_ || isUnderControl_)
        post(EV_CONTROL);
    else if (RemoteStart(kCodeControl))
        speaker_.setWanted(true);
    else
        goOnWithoutControl();
}

void VPR_TRANS::goOnWithoutControl() {
    if (owner_)
        owner_->OnNotice(kNoticeFailure, GetMessageText(kTextCardNoControl));
    post(EV_CONTROL);
}

void VPR_TRANS::react() {
    services_.dance->SetYield(false);
    if (!motion_.PlayReaction(u"VPR"))
        motion_.PlayKeys(kMotionTableSystem, 0, 0, 0);
}

void VPR_TRANS::endReaction() {
    services_.dance->SetYield(true);
    speaker_.restore();
}

void VPR_TRANS::stopReaction() {
    endReaction();
    end();
}

void VPR_TRANS::playNewestCopy() {
    endReaction();
    DATACTRL2::XS_DATACTRL& database = *services_.database;
    {
        const ChangeBatch change(database, kChangeItemsRemoved);
        while (database.GetChildCount(copiesFolder()) > 1)
            database.RemoveItem(database.GetChild(copiesFolder(), 0));
    }
    sequence_.PlayOnly(database.GetChild(copiesFolder(), 0));
}

void VPR_TRANS::stopChildren() {
    motion_.Stop();
    sequence_.Stop();
}

/// The card stays the one that is served, and so ignored, until another comes.
void VPR_TRANS::cancel() {
    stopChildren();
    const ChangeBatch change(*services_.database, kChangeItemsRemoved);
    services_.database->DeleteChildren(copiesFolder());
}

void VPR_TRANS::end() {
    cardSlot_ = -1;
    cancel();
}

} // namespace VPRTRANS2
