#pragma once

#include "player/play/readaloud/diaryreadtrans.h"
#include "player/play/ttstrans.h"

namespace VOICERECOGDIARYREADTRANS1 {

/// "Read the diary": the newest day between an opening and a closing sentence, or a word that there
/// is none.
class DIARYREAD_TRANS : public Transaction<DIARYREAD_TRANS> {
public:
    DIARYREAD_TRANS();
    ~DIARYREAD_TRANS() { Stop(); }
    void Init(const PlayServices& services);

    void Start() { post(EV_START); }
    void Step();
    void Stop() { post(EV_STOP); }
    WSTRING GetTitle() const;

private:
    enum State { IDLE, ANNOUNCING, READING, CLOSING };
    enum Event { EV_START, EV_STEP, EV_STOP, EV_DONE, EV_NO_DIARY };

    void say(int textId);

    void announce();
    void sayNoDiary();
    void awaitSpeech() { postIf(speech_.IsIdle(), EV_DONE); }
    void stopSpeech() { speech_.Stop(); }
    void read() { diary_.Start(day_); }
    void awaitDiary() { postIf(diary_.IsIdle(), EV_DONE); }
    void stopDiary() { diary_.Stop(); }
    void close();

    TTSTRANS2::TTS_TRANS speech_;
    DIARYREADTRANS1::DIARYREAD_TRANS diary_;
    int day_ = 0;
    WSTRING sentence_; ///< said last
};

} // namespace VOICERECOGDIARYREADTRANS1
