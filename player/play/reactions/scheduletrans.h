#pragma once

#include "player/play/robot_patience.h"
#include "player/play/sequencetrans.h"

namespace SCHEDULETRANS2 {

/// Plays the calendar entries that are due, until none is left. For each it connects, takes remote
/// control, opens the robot's speaker, says a notice and the entry's name, plays its item and
/// pauses. Whatever the robot refuses or does not answer in time is skipped, so the entry is at
/// least heard on the computer. Who drove the robot when the link was lost drives again at the end,
/// if he plays nothing before.
class SCHEDULE_TRANS : public Transaction<SCHEDULE_TRANS>, private KOVACTRLMANAGER1::CK_KOVA {
public:
    SCHEDULE_TRANS();
    void Init(const PlayServices& services, std::function<void(int kind)> countUsage,
              NoticeListener* owner, SEQUENCETRANS2::INTERFACECTRL* sequenceOwner);

    void Start() { post(EV_START); }
    void Step();
    /// Drops the entry that plays and leaves the others. Remote control is not given back. A name
    /// is spoken to its end, or to the next stop.
    void Stop() {
        if (IsIdle())
            speech_.Stop();
        post(EV_STOP);
    }
    /// The owner wants no link any more.
    void ForgetLostControl() { hasLostControl_ = false; }
    // Within the entry's item.
    void Next() { post(EV_NEXT); }
    void Previous() { post(EV_PREVIOUS); }
    WSTRING GetTitle() const;
    void AnswerFeedQuestion(bool yes) { sequence_.AnswerFeedQuestion(yes); }

private:
    enum State { IDLE, NAMING, PLAYING, CONNECTING, TAKING_CONTROL, OPENING, NOTICE, PAUSING };
    enum Event {
        EV_START,
        EV_STEP,
        EV_STOP,
        EV_DONE,
        // The robot has answered, one way or the other.
        EV_LINK,
        EV_CONTROL,
        EV_SPEAKER,
        EV_PREVIOUS,
        EV_NEXT
    };

    void OnKovaEvent(int event, int, int, intptr_t, const int32_t*, const int32_t*) override;

    void goOnWithoutControl();
    void dropHead();

    void connect();
    void awaitLink() { postIf(!patience_.waitsOn(), EV_LINK); }
    void takeControl();
    void awaitControl();
    void openSpeaker() { postIf(!speaker_.open(), EV_SPEAKER); }
    void awaitSpeaker() { postIf(!patience_.waitsOn(), EV_SPEAKER); }
    void sayNotice();
    void awaitSpeech() { postIf(speech_.IsIdle(), EV_DONE); }
    void takeEntry();
    void takeNextEntry();
    void playItem() { sequence_.PlayOnly(item_); }
    void awaitItem() { postIf(sequence_.IsIdle(), EV_DONE); }
    void next() { sequence_.Next(); }
    void previous() { sequence_.Previous(); }
    void beginPause();
    void awaitPause();
    void entryDone();
    void dropEntry();
    void stopAndDrop();

    RobotPatience patience_;
    PlayServices services_;
    std::function<void(int)> countUsage_;
    NoticeListener* owner_ = nullptr;
    RobotSpeaker speaker_{*this, services_};
    SEQUENCETRANS2::SEQENCE_TRANS sequence_;
    TTSTRANS2::TTS_TRANS speech_;
    int item_ = kNoItem;
    bool isUnderControl_ = false;  ///< whoever asked for it
    bool hasTakenControl_ = false; ///< so it gives it back
    bool hasLostControl_ = false;  ///< the owner's, with the link
    bool hasLostPicture_ = false;  ///< with that control
    uint32_t pauseBegan_ = 0;
};

} // namespace SCHEDULETRANS2
