#pragma once

#include <optional>

#include "player/play/play_services.h"
#include "player/play/robot_speaker.h"
#include "player/play/transaction.h"
#include "player/robot/ck_kova.h"

namespace MOTIONTRANS2 {

/// Plays motions on the robot, with its speaker closed meanwhile unless the computer plays
/// something. It ends at the first step after the robot has answered them all.
///
/// The owner's last wish wins. A motion that he asks for ends the walk that is under way, and a
/// walk that he asks for before it has begun takes its place. One that nobody has just asked for
/// waits for the end of a walk, but not long.
class MOTION_TRANS : public Transaction<MOTION_TRANS>, private KOVACTRLMANAGER1::CK_KOVA {
public:
    MOTION_TRANS();
    /// It needs no dance control.
    void Init(const PlayServices& services);

    // While one runs, the next queues up in the robot.
    /// Anything but a motion item moves nothing.
    void Play(const HEAPHANDLE_handle2<KOVAMEDIA2::MEDIA>& item, bool isAskedFor = true);
    /// A motion that the table does not know is sent as motion 0.
    void PlayKeys(int table, uint32_t motion, uint8_t mw, uint8_t inf, bool isAskedFor = true);
    /// The entry of that title in the table of reactions. False, and nothing plays, without one.
    bool PlayReaction(const char16_t* title);

    void Step() { post(EV_STEP); }
    void Stop() { post(EV_STOP); }
    void SetRepeat(bool on) { repeats_ = on; }
    WSTRING GetTitle() const;
    /// The robot did not carry out the last one.
    bool HasFailed() const { return hasFailed_; }
    void ClearFailed() { hasFailed_ = false; }
    /// It has yet to begin, since somebody lets the robot walk.
    bool IsHeldUpByWalk();

private:
    enum State { IDLE, PREPARING, RUNNING };
    enum Event { EV_START, EV_STEP, EV_STOP, EV_FINISHED, EV_PREPARED, EV_GIVE_UP };

    void OnKovaEvent(int event, int code, int value, intptr_t, const int32_t*,
                     const int32_t*) override;

    void prepare();
    void prepareWhenFree();
    bool askToPrepare();
    void awaitPreparation();
    bool hasWalkBegun() { return GetWalkCount() != walksBefore_; }
    void begin();
    void send();
    void awaitRobot();
    void finishWhenAnswered();
    void giveUp();
    void restoreSound() { speaker_.restore(); }
    void stopRunning();
    void finish();

    PlayServices services_;
    RobotSpeaker speaker_{*this, services_};
    HEAPHANDLE_handle2<KOVAMEDIA2::MEDIA> item_;
    int inFlight_ = 0;                     ///< also those of a run that was stopped
    std::optional<uint32_t> waitingSince_; ///< until the robot is asked to prepare
    uint32_t askedAt_ = 0;                 ///< the robot, for whatever
    uint32_t patienceMs_ = 0;              ///< from then on
    int walksBefore_ = 0;                  ///< those that it may end, or has waited for
    bool isAskedFor_ = false;
    bool hasFailed_ = false, repeats_ = false, wasAccepted_ = false;
};

} // namespace MOTIONTRANS2
