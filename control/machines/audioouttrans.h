#pragma once

#include <mutex>
#include <vector>

#include "audio/pcm/resampler_channel.h"
#include "control/machines/link_trans.h"
#include "control/sound_format.h"
#include "ui/core/postmessagewnd1.h"
#include "ui/core/timerwnd1.h"

namespace AUDIOOUTTRANS1 {

/// Plays the host's sound through the robot's speaker. When sending fails it tries again until it
/// plays once more; the host hears nothing of that.
class AUDIOOUTTRANS : public LinkTrans<AUDIOOUTTRANS> {
public:
    AUDIOOUTTRANS();
    void Init(HINSTANCE module);

    bool Start(int format, bool loop, int inputRate);
    bool Stop() { return machine_.PostEvent(EV_STOP); }
    void SetLoop(bool loop);
    bool IsPlaying() const { return state() == PLAYING; }
    void OnRobotStatus(int status);

    // From any thread.
    void Flush(); ///< some silence goes before the next sound
    void SetMute(bool on);
    /// Drops the sound while nothing plays.
    void SendData(int channels, const float* const* samples, int count);

private:
    enum State {
        OFFLINE,
        READY,
        REQUESTING,
        REQUESTING_LOST,
        GRANTED,
        PLAYING,
        RETRYING, ///< sending has failed
        STATES
    };
    enum Event {
        EV_START = EV_OWN,
        EV_STOP,
        EV_FAILED,
        EV_GO_ON,
        EV_SEND_FAILED,
        EV_TICK,
        EV_LOOP
    };

    void answerLateStart();
    void bringUp();
    bool openTransport(int* transport);
    void startPlaying();
    void play();
    bool setFormat();
    void stop();
    void endHere();
    void applyLoop();
    void onSendFailed();
    void startRetrying();
    void retry();
    void stopRetrying();
    void endRetrying();
    void stopWhileRetrying();
    bool silence();
    std::vector<uint8_t> convert(int channels, const float* const* samples, int count);
    bool send(std::vector<uint8_t>& sound);

    XS_POSTMESSAGEWND_postmessagewnd1 postWindow_;
    XS_TIMERWND_timerwnd1 retryTimer_;
    bool loop_ = false;

    // All below is guarded: sound comes from a thread of the host's.
    std::mutex mutex_;
    const RobotSoundFormat* format_ = soundFormat(7);
    RESAMPLER_CHANNEL converters_[2];
    int status_ = 0;
    int run_ = 0; ///< counts the starts, so that a late failure hits nobody else
    bool playing_ = false;
    bool sendFailed_ = false;
    bool mute_ = false;
    bool flush_ = false;
};

} // namespace AUDIOOUTTRANS1
