#pragma once

#include "player/camera/audioinctrl.h"
#include "player/camera/videoctrl.h"
#include "player/library/player_settings.h"
#include "ui/core/timerwnd1.h"

namespace VIDEOPLAYCTRL1 {

enum RecordState : int {
    RECORD_OPENING = 0,
    RECORD_FAILED = 1, ///< with a reason; RECORD_STOPPED follows
    RECORD_STARTED = 2,
    RECORD_STOPPED = 3,
    RECORD_TIME_LAPSE = 4,
    RECORD_CONTINUOUS = 5,
    RECORD_BURST = 6, ///< something has stirred: full rate
    RECORD_REQUESTED_TIME_LAPSE = 7,
    RECORD_REQUESTED_BURST = 8,
};

enum RecordFailure : int {
    RECORD_CANNOT_OPEN = 1,
    RECORD_DISK_FULL = 2,
    RECORD_NO_FOLDER = 3,
    RECORD_CAMERA_FAILED = 4,
    RECORD_CANNOT_WRITE = 5,
    RECORD_CAMERA_STOPPED = 6, ///< also when the robot is gone
};

class INTERFACECTRL {
public:
    /// A `RecordState`; `reason` is a `RecordFailure` with RECORD_FAILED, else 0. It may come from
    /// within a robot event. What is asked of the control meanwhile happens afterwards.
    virtual void OnRecordState(int state, int reason) = 0;

protected:
    ~INTERFACECTRL() = default;
};

/// What changes a time-lapse to full rate. Levels go from 0, the most sensitive, to 2.
struct RECORD_TRIGGERS {
    bool onMovement = false, onSound = false;
    int movementLevel = 1, soundLevel = 1;
};

/// Enough to take a recording up again after the robot's restart.
struct RECORDING_STATE {
    enum Kind { NONE, BY_OWNER, BY_ROBOT } kind = NONE;
    RECORD_TRIGGERS triggers; ///< of BY_ROBOT
};

/// The program's one recorder: decides how a recording runs, gives it camera, microphone and a
/// folder, and ends it when it fails. `Init`, then `Prepare`.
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

    /// Continuous or triggered, as the settings say.
    bool StartRecording();
    /// Of any kind.
    void StopRecording();
    bool IsRecording() const;

    /// False unless it is prepared and idle.
    bool StartRobotRequested(bool onMovement, bool onSound, int movementLevel, int soundLevel);
    /// Leaves a recording of the owner alone.
    void StopRobotRequested();

    void GetRecordingState(RECORDING_STATE* out) const;
    /// The robot's own recording is taken up only while it sits on its station.
    void RestoreRecordingState(const RECORDING_STATE& state);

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
    void startContinuous() { start(RECORD_CONTINUOUS); }
    void startTriggered() { start(RECORD_TIME_LAPSE); }
    void startRequested() { start(RECORD_REQUESTED_TIME_LAPSE); }
    void checkWriting();
    void beginBurst();
    void renewBurst();
    void checkBurst();
    void endBurst();
    void release();
    void stop();
    void stopFailed();

    XS_TIMERWND_timerwnd1 timer_;
    VIDEOCTRL1::VIDEOCTRL video_;
    HANDLE_handle2<DATACTRL2::XS_DATACTRL> database_;
    PLAYER_SETTINGS settings_;
    INTERFACECTRL* owner_ = nullptr;
    RECORD_TRIGGERS triggers_; ///< of the running recording
    uint32_t lastTrigger_ = 0;
    TRANS_MACHINE<VIDEOPLAYCTRL> machine_{this};
};

} // namespace VIDEOPLAYCTRL1

using RecorderHandle = HANDLE_handle2<VIDEOPLAYCTRL1::VIDEOPLAYCTRL>;
