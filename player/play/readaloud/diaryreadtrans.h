#pragma once

#include "player/play/readaloud/long_speech.h"
#include "player/play/transaction.h"

namespace DIARYREADTRANS1 {

/// Reads one day of the robot's diary aloud: its date, its text and the owner's comment.
class DIARYREAD_TRANS : public Transaction<DIARYREAD_TRANS> {
public:
    DIARYREAD_TRANS();
    ~DIARYREAD_TRANS() { Stop(); }
    void Init(const PlayServices& services) { speech_.init(services); }

    /// yyyymmdd. Ignored unless it is idle.
    void Start(int day) { post(EV_START, day); }
    void Step() { post(EV_STEP); }
    void Stop() { post(EV_STOP); }
    WSTRING GetTitle() const;

private:
    enum State { IDLE, PREPARING, READING };
    enum Event { EV_START, EV_STEP, EV_STOP, EV_PREPARED };

    void prepare();
    void awaitFiles() { postIf(speech_.isPrepared(), EV_PREPARED); }
    void cancel() { speech_.cancelPreparing(); }
    void readOn() { postIf(!speech_.playOn(), EV_STOP); }
    void stopSound() {
        speech_.stopSound();
        cancel();
    }

    LongSpeech speech_{"diaryread_"};
    WSTRING title_;
};

} // namespace DIARYREADTRANS1
