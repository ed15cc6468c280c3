#pragma once

#include "player/camera/audioinctrl.h"
#include "player/camera/videoctrl.h"
#include "player/library/player_settings.h"
#include "ui/core/timerwnd1.h"

namespace VIDEOPLAYCTRL1 {

enum RecordState : int {
    kRecordOpening = 0, ///< with 1 when the robot has asked for it
    kRecordFailed = 1,  ///< with a reason; kRecordStopped follows
    kRecordStarted = 2,
    kRecordStopped = 3,
    kRecordTimeLapse = 4,
    kRecordContinuous = 5,
    kRecordBurst = 6, ///< something has stirred: full rate
    kRecordRequestedTimeLapse = 7,
    kRecordRequestedBurst = 8,
    /// All that there is of a stopped recording lies in its folder. With the first failure, if any.
    kRecordFinished = 9,
};

using VIDEOCTRL1::RecordFailure;
using enum VIDEOCTRL1::RecordFailure;

class INTERFACECTRL {
public:
    /// A `RecordState`; `reason` is a `RecordFailure` or 0 unless the state says otherwise. It may
    /// come from within a robot event. What is asked of the control meanwhile happens afterwards.
    virtual void OnRecordState(int state, int reason) = 0;

protected:
    ~INTERFACECTRL() = default;
};

/// What changes a time-lapse to full rate. Levels go from 0, the most sensitive, to 2.
struct RecordTriggers {
    bool onMovement = false, onSound = false;
    int movementLevel = 1, soundLevel = 1;
};

/// Enough to take a recording up again after the robot's restart.
struct RecordingState {
    enum Kind { kNone, kByOwner, kByRobot } kind = kNone;
    RecordTriggers triggers; ///< of kByRobot
};

/// The program's one recorder: decides how a recording runs, gives it camera and microphone, and
/// ends it when it fails. `Init`, then `Prepare`.
class VIDEOPLAYCTRL : public KOVACTRLMANAGER1::CK_KOVA, public AUDIOINCTRL1::CK_AUDIOINCTRL {
public:
    VIDEOPLAYCTRL();
    ~VIDEOPLAYCTRL() override;

    void Init(HINSTANCE instance, HANDLE_handle2<DATACTRL2::XS_DATACTRL>& database,
              const CK_KOVA& robot, AudioInHandle& audioIn, INTERFACECTRL* owner);
    /// Reads the settings: once after each `Reset`, and during a recording for the next one.
    void Prepare();
    /// Ends a recording too.
    void Reset();

    /// Continuous or triggered, as the settings say. False when it cannot even begin; whether the
    /// disk takes it is told later.
    bool StartRecording();
    /// Of any kind.
    void StopRecording();
    bool IsRecording() const;
    /// For those who would switch the camera off.
    static bool IsAnyRecording() { return isAnyRecording_; }
    /// Waits for recordings that are stopped, but not for a disk that stands still.
    void FinishRecordings();

    /// False unless it is prepared and idle.
    bool StartRobotRequested(bool onMovement, bool onSound, int movementLevel, int soundLevel);
    /// Leaves a recording of the owner alone.
    void StopRobotRequested();

    void GetRecordingState(RecordingState* out) const;
    /// The robot's own recording is taken up only while it sits on its station.
    void RestoreRecordingState(const RecordingState& state);

    void SetOverlayOption(bool on) { video_.SetOverlayOption(on); }

    void OnKovaEvent(int event, int code, int value, intptr_t data, const int32_t* values,
                     const int32_t* extra) override;
    void OnAudioInEvent(int) override {}

private:
    bool isRequested() const;
    void tell(RecordState state, int reason = 0);
    void fail(RecordFailure reason);
    bool startCamera();
    void start(RecordState mode);

    void loadSettings();
    void startContinuous() { start(kRecordContinuous); }
    void startTriggered() { start(kRecordTimeLapse); }
    void startRequested() { start(kRecordRequestedTimeLapse); }
    void checkFilm();
    void tellMode();
    void tellFinished();
    void beginBurst();
    void renewBurst();
    void checkBurst();
    void endBurst();
    void release(int failure = 0);
    void stop();
    void stopFailed();

    XS_TIMERWND_timerwnd1 timer_;
    VIDEOCTRL1::VIDEOCTRL video_;
    HANDLE_handle2<DATACTRL2::XS_DATACTRL> database_;
    PLAYER_SETTINGS settings_;
    INTERFACECTRL* owner_ = nullptr;
    RecordTriggers triggers_; ///< of the running recording
    uint32_t lastTrigger_ = 0;
    bool isOpenTold_ = false;
    static inline bool isAnyRecording_ = false;
    TRANS_MACHINE<VIDEOPLAYCTRL> machine_{this};
};

} // namespace VIDEOPLAYCTRL1

using RecorderHandle = HANDLE_handle2<VIDEOPLAYCTRL1::VIDEOPLAYCTRL>;
