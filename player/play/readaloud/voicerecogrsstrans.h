#pragma once

#include "base/random.h"
#include "player/play/sequencetrans.h"

namespace VOICERECOGRSSTRANS1 {

/// "Read the news": asks for a category and reads its feeds. Without an answer it asks once more,
/// now also for a pat, and then gives up.
class RSS_TRANS : public Transaction<RSS_TRANS>, private KOVACTRLMANAGER1::CK_KOVA {
public:
    RSS_TRANS();
    void Init(const PlayServices& services, SEQUENCETRANS2::INTERFACECTRL* sequenceOwner);

    void Start() { post(EV_START); }
    void Step();
    void Stop() { post(EV_STOP); }
    void Next() { sequence_.Next(); }
    void Previous() { sequence_.Previous(); }
    void AnswerFeedQuestion(bool yes) { sequence_.AnswerFeedQuestion(yes); }
    WSTRING GetTitle() const;
    void SetRandomSeed(uint32_t seed) { random_.setSeed(seed); }

private:
    enum State { IDLE, ASKING, ASKING_AGAIN, ANNOUNCING, PLAYING, DECLINING };
    enum Event { EV_START, EV_STEP, EV_STOP, EV_DONE, EV_NO_FEEDS, EV_NO_ANSWER };
    static constexpr int kNoCategory = -1;

    void OnKovaEvent(int event, int, int value, intptr_t, const int32_t*, const int32_t*) override;

    int categoryFolder();
    void say(int textId);
    void ask(int textId);
    void awaitCategory(uint32_t limitMs);

    void askFirst();
    void awaitFirstAnswer();
    void askAgain();
    void awaitSecondAnswer();
    void announce();
    void sayNoFeeds();
    void giveUp();
    void awaitSpeech() { postIf(speech_.IsIdle(), EV_DONE); }
    void playCategory();
    void awaitFeeds() { postIf(sequence_.IsIdle(), EV_DONE); }
    void stopChildren();

    HANDLE_handle2<DATACTRL2::XS_DATACTRL> database_;
    TTSTRANS2::TTS_TRANS speech_;
    SEQUENCETRANS2::SEQENCE_TRANS sequence_;
    RandomDraw random_;
    int category_ = kNoCategory; ///< it changes only while a question is open
    uint32_t askedAt_ = 0;
    WSTRING sentence_; ///< said last
};

} // namespace VOICERECOGRSSTRANS1
