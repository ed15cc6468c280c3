#pragma once

#include "player/play/mediatrans.h"

namespace SEQUENCETRANS2 {

/// Whether lists mark the item of a sequence as the one that plays.
enum class Marking { None, AsPlaying };

/// Plays items of the library one after the other, in the order of the tree. It waits for a radio
/// folder that is being filled, passes over what cannot be played, and says so when a run of feeds
/// has ended.
class SEQENCE_TRANS : public Transaction<SEQENCE_TRANS>,
                      private FILETRANS2::INTERFACECTRL,
                      private RSSTRANS1::INTERFACECTRL {
public:
    SEQENCE_TRANS();
    ~SEQENCE_TRANS();
    void Init(const PlayServices& services, SEQUENCETRANS2::INTERFACECTRL* owner,
              Marking marking = Marking::None);

    /// From `item` up to the first boundary; while it loops up to the second, and then again from
    /// the item's folder. `single` plays one item, unless it loops. A radio folder that has failed
    /// gets another try.
    void Play(int item, int firstBoundary, int secondBoundary, bool single);
    /// An item, or all that is in a folder.
    void PlayOnly(int item) { Play(item, item, item, false); }
    void Step();
    void Stop() { post(EV_STOP); }
    // Beyond the first and the last item nothing changes.
    void Next() { post(EV_NEXT); }
    void Previous() { post(EV_PREVIOUS); }
    void SetLoop(bool on) { loops_ = on; }
    WSTRING GetTitle() const;
    void AnswerFeedQuestion(bool yes) { media_.AnswerFeedQuestion(yes); }

private:
    enum State { IDLE, SETTLING, PLAYING, GOING_BACK, GOING_ON, BETWEEN };
    enum Event { EV_START, EV_STEP, EV_STOP, EV_READY, EV_PREVIOUS, EV_NEXT, EV_ITEM_ENDED };

    void OnItemFailed(const MediaHandle& media) override;
    void OnReadStopped() override { Stop(); }
    void OnReadNext() override { Next(); }
    void OnFeedQuestion(bool show, const char16_t* text) override;

    void begin(int item, int firstBoundary, int secondBoundary, bool single);
    void releaseCursor();
    int currentItem();
    bool isFeed(int item);
    bool endsAfterOne() const { return isSingle_ && !loops_; }
    bool isNextRoundTooEarly();
    template <class Move>
    bool moveCursor(Move move);
    bool stepForward();
    void skip(bool isForward);

    void settle();
    void playCurrent();
    void awaitItemEnd() { postIf(media_.IsIdle(), EV_ITEM_ENDED); }
    void goBack() { skip(false); }
    void goOn() { skip(true); }
    void itemEnded();
    void moveOn();
    void playNext();
    void stopChildren();

    HANDLE_handle2<DATACTRL2::XS_DATACTRL> database_;
    SEQUENCETRANS2::INTERFACECTRL* owner_ = nullptr;
    MEDIATRANS2::MEDIA_TRANS media_;
    TTSTRANS2::TTS_TRANS speech_;
    int cursor_ = -1;
    int awaitedFolder_ = kNoItem; ///< at which the cursor stands while it is being filled
    bool loops_ = false, isSingle_ = false;
    bool playsFeed_ = false;
    bool hasStepped_ = false; ///< beyond the item that ended
    uint32_t roundBegan_ = 0; ///< a tick count
    bool hasFailureInRound_ = false;
};

} // namespace SEQUENCETRANS2
