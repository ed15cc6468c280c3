#pragma once

#include "audio/pcm/resampler_channel.h"
#include "control/machines/link_trans.h"
#include "control/sound_format.h"

namespace AUDIOINTRANS1 {

/// Brings the sound of the robot's microphones to the host.
class AUDIOINTRANS : public LinkTrans<AUDIOINTRANS> {
public:
    AUDIOINTRANS();
    bool Start(int format, int outputRate);
    bool Stop() { return machine_.PostEvent(EV_STOP); }
    bool IsRunning() const { return state() == RUNNING; }
    /// The end of one of its own commands.
    void OnCommandDone(bool ok);
    void OnAudioData(int byteCount);

private:
    enum State {
        DISABLED,
        CLOSED,
        OPENING,
        OPENING_LOST,
        OPEN,
        SETTING_FORMAT,
        STARTING,
        RUNNING,
        SETTING_FORMAT_LOST,
        STOPPING,
        STARTING_LOST,
        STOPPING_LOST,
        STATES
    };
    enum Event { EV_RESULT = EV_OWN, EV_DONE, EV_FAILED, EV_START, EV_STOP };

    struct Wish {
        int format = 7;
        int rate = 44100;
    };

    bool postStart(const Wish& wish);
    void answerLateStart();
    void takeWish();
    void open();
    bool openTransport(int* transport);
    void goOn();
    void sendFormat();
    void sendStart();
    void sendStop();
    void stopRunning();
    void stopStarting();
    void markStopped();
    void checkResult();
    void done();
    void reportEnd();
    bool send(int command, int p1 = 0);

    bool commandOk_ = false;
    Wish wish_;
    const RobotSoundFormat* format_ = soundFormat(7);
    RESAMPLER_CHANNEL converters_[2];
    KOVA_EVENT ending_ = kKovaSoundInEnded; ///< what the last step down reports
};

} // namespace AUDIOINTRANS1
