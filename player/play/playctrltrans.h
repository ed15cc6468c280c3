#pragma once

#include <memory>

#include "base/array.h"
#include "player/library/item_id_map.h"
#include "player/play/play_services.h"
#include "player/play/reports.h"
#include "player/play/transaction.h"
#include "player/robot/ck_kova.h"

namespace PLAYCTRLTRANS2 {

/// What the hub tells its owner. A report may come from within any call into the hub.
class INTERFACECTRL {
public:
    /// By itself; there is no more dancing until `SetDance(true)`.
    virtual void OnDanceEnd() = 0;
    // Around what the owner asked for: a sequence, files or a recording.
    virtual void OnPlayStarted() = 0;
    virtual void OnPlayEnded() = 0;
    /// Once for each `Record`, also when no file could be written.
    virtual void OnRecorded(const char16_t* path) = 0;
    /// This item cannot be played.
    virtual void OnItemFailed(const HEAPHANDLE_handle2<KOVAMEDIA2::MEDIA>& media) = 0;
    // Around everything; they alternate.
    virtual void OnBusy() = 0;
    virtual void OnIdle() = 0;
    /// For the information line; `kind` is a NoticeKind.
    virtual void OnNotice(int kind, const char16_t* text) = 0;
    /// Whether to go on reading a feed; see `AnswerFeedQuestion`. Withdrawn, it has no text (null).
    virtual void OnFeedQuestion(bool show, const char16_t* text) = 0;

protected:
    ~INTERFACECTRL() = default;
};

struct PLAY_REQUEST {
    enum Kind {
        kNone = -1,
        kSchedule,
        kCard,
        kVoice,
        kTouch,
        kSequence,
        kFilePath,
        kRecord,
        kFileList
    };

    Kind kind = kNone;
    int item = kNoItem, first = kNoItem, second = kNoItem;
    bool single = false, takeControl = false;
    VoiceAction action = kVoiceNone;
    int slot = -1;
    STRINGLIST paths = {}; ///< one for a file and a recording
};

/// The hub: the one object through which anything is played. A calendar entry takes over from
/// everything else, a reaction of the robot from what the owner plays; what was taken over does not
/// go on later, and a request of lower rank is dropped. Nothing moves without `Step`.
class PLAYCTRL_TRANS : private Transaction<PLAYCTRL_TRANS, PLAY_REQUEST>,
                       private KOVACTRLMANAGER1::CK_KOVA,
                       private DANCECTRL1::INTERFACECTRL,
                       private SEQUENCETRANS2::INTERFACECTRL,
                       private NoticeListener {
public:
    static constexpr int kStepMs = 30;

    PLAYCTRL_TRANS();
    ~PLAYCTRL_TRANS() override;

    /// Before anything else; empty handles get their objects. `countUsage` is that of the diary,
    /// `activateMainWindow` is called after a page was opened. Both, and the owner, may be empty.
    void Init(HINSTANCE instance, HANDLE_handle2<DATACTRL2::XS_DATACTRL>& database,
              const CK_KOVA& robot, HANDLE_handle2<STREAMCTRL1::STREAMCTRL>& stream,
              std::function<void(int kind)> countUsage, PLAYCTRLTRANS2::INTERFACECTRL* owner,
              std::function<void()> activateMainWindow = {});

    /// Plays the database's queue of due entries until it is empty.
    void StartSchedule();
    /// The owner has ended the link, or the attempt to connect: no appointment brings back the
    /// control that he lost with an earlier one.
    void ForgetLostControl();
    // Reactions. With `takeControl` they ask for remote control first.
    void PlayPatternCard(bool takeControl, int sourceItem, int cardSlot);
    /// `item` and `boundary` are for kVoicePlayItem alone.
    void PlayVoiceCommand(bool takeControl, VoiceAction action, int item = kNoItem,
                          int boundary = kNoItem);
    void PlayTouch();
    /// From `item` on, up to the first boundary, or the second one while it repeats.
    void PlaySequence(int item, int firstBoundary, int secondBoundary, bool single);
    void PlayFilePath(const char16_t* path);
    void PlayFileList(const STRINGLIST& paths);
    void Record(const char16_t* path);

    void Stop() { post(EV_STOP); }
    void Next() { post(EV_NEXT); }
    void Previous() { post(EV_PREVIOUS); }
    /// Every kStepMs, but not from within a report.
    void Step();

    using Transaction::IsIdle;
    bool IsRecording() const { return !IsIdle() && current_.kind == PLAY_REQUEST::kRecord; }
    WSTRING GetTitle();
    /// Of the sound or the last recording, from 0 to 1; false for what has no known length.
    bool GetPosition(double* fraction);
    bool Seek(double fraction);

    void SetLoop(bool on);
    /// Whether the robot dances to what is played; on after `Init`.
    void SetDance(bool on);
    /// Off while the caller moves the robot itself, which would otherwise end the dance.
    void EnableDance(bool on);
    DanceHandle GetDanceControl() const { return services_.dance; }
    void AnswerFeedQuestion(bool yes);

private:
    enum State { IDLE, PLAYING, REACTING, SCHEDULED };
    enum Event { EV_STEP, EV_STOP, EV_PLAY, EV_REACT, EV_SCHEDULE, EV_NEXT, EV_PREVIOUS };
    struct Children;

    void OnKovaEvent(int event, int, int, intptr_t, const int32_t*, const int32_t*) override;
    void OnDanceEnd() override;
    void OnItemFailed(const HEAPHANDLE_handle2<KOVAMEDIA2::MEDIA>& media) override;
    void OnFeedQuestion(bool show, const char16_t* text) override;
    void OnNotice(int kind, const char16_t* text) override;

    void request(Event event, const PLAY_REQUEST& request);
    void report(void (PLAYCTRLTRANS2::INTERFACECTRL::*what)());
    template <class Call>
    void withCurrentChild(Call call);
    void stopPlaying();
    void startRequest();
    bool canPlaySequence(int item);

    void beginActivity();
    void beginPlay();
    void replaceReaction();
    void replacePlay();
    void takeOverPlay();
    void endWhenChildIsIdle();
    void next();
    void previous();
    void endActivity();
    void endPlay();

    PlayServices services_;
    PLAYCTRLTRANS2::INTERFACECTRL* owner_ = nullptr;
    std::unique_ptr<Children> children_;
    PLAY_REQUEST current_; ///< stays when it has ended
    bool isRequesting_ = false, isUnderRemoteControl_ = false, dances_ = false;
};

} // namespace PLAYCTRLTRANS2
