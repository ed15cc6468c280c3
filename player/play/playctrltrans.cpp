#include "player/play/playctrltrans.h"

#include "player/library/datactrl.h"
#include "player/play/dancectrl.h"
#include "player/play/filelisttrans.h"
#include "player/play/play_texts.h"
#include "player/play/reactions/scheduletrans.h"
#include "player/play/reactions/touchtrans.h"
#include "player/play/reactions/voicerecogtrans.h"
#include "player/play/reactions/vprtrans.h"
#include "player/robot/posture.h"
#include "player/sound/streamctrl.h"

namespace PLAYCTRLTRANS2 {

using Owner = PLAYCTRLTRANS2::INTERFACECTRL;
using enum PLAY_REQUEST::Kind;

struct PLAYCTRL_TRANS::Children {
    SCHEDULETRANS2::SCHEDULE_TRANS schedule;
    VPRTRANS2::VPR_TRANS card;
    VOICERECOGTRANS2::VOICERECOG_TRANS voice;
    TOUCHTRANS2::TOUCH_TRANS touch;
    SEQUENCETRANS2::SEQENCE_TRANS sequence;
    MEDIATRANS2::MEDIA_TRANS media;
    FILELISTTRANS2::FILELIST_TRANS fileList;

    template <class Call>
    void forEach(Call call) {
        call(schedule), call(card), call(voice), call(touch);
        call(sequence), call(media), call(fileList);
    }
    void stopAllBut(const void* spared) {
        forEach([spared](auto& child) {
            if (&child != spared)
                child.Stop();
        });
    }
    void stopAll() { stopAllBut(nullptr); }
};

PLAYCTRL_TRANS::PLAYCTRL_TRANS()
    : Transaction(this,
                  {
                      {IDLE, EV_PLAY, PLAYING, &PLAYCTRL_TRANS::beginPlay},
                      {IDLE, EV_REACT, REACTING, &PLAYCTRL_TRANS::beginActivity},
                      {IDLE, EV_SCHEDULE, SCHEDULED, &PLAYCTRL_TRANS::beginActivity},

                      {PLAYING, EV_STEP, PLAYING, &PLAYCTRL_TRANS::endWhenChildIsIdle},
                      {PLAYING, EV_PLAY, PLAYING, &PLAYCTRL_TRANS::replacePlay},
                      {PLAYING, EV_REACT, REACTING, &PLAYCTRL_TRANS::takeOverPlay},
                      {PLAYING, EV_SCHEDULE, SCHEDULED, &PLAYCTRL_TRANS::takeOverPlay},
                      {PLAYING, EV_NEXT, PLAYING, &PLAYCTRL_TRANS::next},
                      {PLAYING, EV_PREVIOUS, PLAYING, &PLAYCTRL_TRANS::previous},
                      {PLAYING, EV_STOP, IDLE, &PLAYCTRL_TRANS::endPlay},

                      {REACTING, EV_STEP, REACTING, &PLAYCTRL_TRANS::endWhenChildIsIdle},
                      {REACTING, EV_REACT, REACTING, &PLAYCTRL_TRANS::replaceReaction},
                      {REACTING, EV_SCHEDULE, SCHEDULED, &PLAYCTRL_TRANS::replaceReaction},
                      {REACTING, EV_NEXT, REACTING, &PLAYCTRL_TRANS::next},
                      {REACTING, EV_PREVIOUS, REACTING, &PLAYCTRL_TRANS::previous},
                      {REACTING, EV_STOP, IDLE, &PLAYCTRL_TRANS::endActivity},

                      {SCHEDULED, EV_STEP, SCHEDULED, &PLAYCTRL_TRANS::endWhenChildIsIdle},
                      {SCHEDULED, EV_NEXT, SCHEDULED, &PLAYCTRL_TRANS::next},
                      {SCHEDULED, EV_PREVIOUS, SCHEDULED, &PLAYCTRL_TRANS::previous},
                      {SCHEDULED, EV_STOP, IDLE, &PLAYCTRL_TRANS::endActivity},
                  }),
      children_(std::make_unique<Children>()) {
    services_.dance.EnsureCreated();
}

/// The sound and the dance are shared with others, and would go on without us.
PLAYCTRL_TRANS::~PLAYCTRL_TRANS() {
    owner_ = nullptr;
    Stop();
    services_.dance->ForgetOwner();
}

void PLAYCTRL_TRANS::Init(HINSTANCE instance, DATACTRL2::DataCtrlHandle& database,
                          const CK_KOVA& robot, StreamHandle& stream,
                          std::function<void(int)> countUsage, Owner* owner,
                          std::function<void()> activateMainWindow) {
    Attach(robot);
    owner_ = owner;
    database.EnsureCreated();
    stream.EnsureCreated();
    services_ = {database, this, stream, services_.dance, std::move(activateMainWindow)};

    services_.dance->Init(instance, robot, stream, this);
    children_->schedule.Init(services_, std::move(countUsage), this, this);
    children_->card.Init(services_, this, this);
    children_->voice.Init(services_, this, this);
    children_->touch.Init(services_);
    children_->sequence.Init(services_, this, SEQUENCETRANS2::Marking::AsPlaying);
    children_->media.Init(services_, this, nullptr); // it plays no feeds
    children_->fileList.Init(services_, this);
    dances_ = true;
}

// --- requests ------------------------------------------------------------------------------------

void PLAYCTRL_TRANS::request(Event event, const PLAY_REQUEST& request) {
    const bool wasRequesting = std::exchange(isRequesting_, true);
    // After the last appointment it only fetches back a robot that was lost meanwhile.
    if (event == EV_PLAY && state() == SCHEDULED && !services_.database->HasDueEntry() &&
        canPlaySequence(request.item))
        post(EV_STOP);
    post(event, request);
    isRequesting_ = wasRequesting;
}

void PLAYCTRL_TRANS::StartSchedule() {
    request(EV_SCHEDULE, {.kind = kSchedule});
}

void PLAYCTRL_TRANS::ForgetLostControl() {
    children_->schedule.ForgetLostControl();
}

void PLAYCTRL_TRANS::PlayPatternCard(bool takeControl, int sourceItem, int cardSlot) {
    request(EV_REACT,
            {.kind = kCard, .item = sourceItem, .takeControl = takeControl, .slot = cardSlot});
}

void PLAYCTRL_TRANS::PlayVoiceCommand(bool takeControl, VoiceAction action, int item,
                                      int boundary) {
    request(EV_REACT, {.kind = kVoice,
                       .item = item,
                       .first = boundary,
                       .takeControl = takeControl,
                       .action = action});
}

void PLAYCTRL_TRANS::PlayTouch() {
    request(EV_REACT, {.kind = kTouch});
}

void PLAYCTRL_TRANS::PlaySequence(int item, int firstBoundary, int secondBoundary, bool single) {
    request(EV_PLAY, {.kind = kSequence,
                      .item = item,
                      .first = firstBoundary,
                      .second = secondBoundary,
                      .single = single});
}

void PLAYCTRL_TRANS::PlayFilePath(const char16_t* path) {
    request(EV_PLAY, {.kind = kFilePath, .paths = {path}});
}

void PLAYCTRL_TRANS::PlayFileList(const STRINGLIST& paths) {
    request(EV_PLAY, {.kind = kFileList, .paths = paths});
}

void PLAYCTRL_TRANS::Record(const char16_t* path) {
    request(EV_PLAY, {.kind = kRecord, .paths = {path}});
}

void PLAYCTRL_TRANS::Step() {
    if (isHandlingEvent())
        return;
    children_->forEach([](auto& child) { child.Step(); });
    post(EV_STEP);
}

// --- questions and settings ----------------------------------------------------------------------

template <class Call>
void PLAYCTRL_TRANS::withCurrentChild(Call call) {
    switch (current_.kind) {
    case kSchedule:
        return call(children_->schedule);
    case kCard:
        return call(children_->card);
    case kVoice:
        return call(children_->voice);
    case kTouch:
        return call(children_->touch);
    case kSequence:
        return call(children_->sequence);
    case kFilePath:
    case kRecord:
        return call(children_->media);
    case kFileList:
        return call(children_->fileList);
    case kNone:
        return;
    }
}

WSTRING PLAYCTRL_TRANS::GetTitle() {
    if (isRequesting_)
        return GetMessageText(kTextRequestRuns);
    WSTRING title = kNoTitle;
    withCurrentChild([&](const auto& child) {
        if (!child.IsIdle() || state() == SCHEDULED)
            title = child.GetTitle();
    });
    return title;
}

bool PLAYCTRL_TRANS::GetPosition(double* fraction) {
    STREAMCTRL1::STREAMCTRL& stream = *services_.stream;
    if (current_.kind == kRecord) {
        *fraction = stream.GetRecordingProgress();
        return true;
    }
    int64_t duration = 0, position = 0;
    if (!stream.GetSoundDuration(&duration) || duration == 0 || !stream.GetSoundPosition(&position))
        return false;
    *fraction = std::min(double(position) / double(duration), 1.0); // the last block is filled up
    return true;
}

bool PLAYCTRL_TRANS::Seek(double fraction) {
    return services_.stream->Seek(fraction);
}

void PLAYCTRL_TRANS::SetLoop(bool on) {
    children_->sequence.SetLoop(on);
    children_->fileList.SetLoop(on);
}

void PLAYCTRL_TRANS::SetDance(bool on) {
    dances_ = on;
    if (!IsIdle())
        services_.dance->SetRunning(on);
}

void PLAYCTRL_TRANS::EnableDance(bool on) {
    services_.dance->setOwnerMoves(!on);
}

void PLAYCTRL_TRANS::AnswerFeedQuestion(bool yes) {
    withCurrentChild([yes](auto& child) {
        if constexpr (requires { child.AnswerFeedQuestion(yes); })
            child.AnswerFeedQuestion(yes);
    });
}

// --- reports -------------------------------------------------------------------------------------

void PLAYCTRL_TRANS::OnKovaEvent(int event, int, int, intptr_t, const int32_t*, const int32_t*) {
    if (event == kKovaRemoteOn || event == kKovaRemoteOff)
        isUnderRemoteControl_ = event == kKovaRemoteOn;
}

void PLAYCTRL_TRANS::report(void (Owner::*what)()) {
    if (owner_)
        (owner_->*what)();
}

void PLAYCTRL_TRANS::OnDanceEnd() {
    dances_ = false;
    report(&Owner::OnDanceEnd);
}

void PLAYCTRL_TRANS::OnItemFailed(const MediaHandle& media) {
    if (owner_)
        owner_->OnItemFailed(media);
}

void PLAYCTRL_TRANS::OnFeedQuestion(bool show, const char16_t* text) {
    if (owner_)
        owner_->OnFeedQuestion(show, text);
}

void PLAYCTRL_TRANS::OnNotice(int kind, const char16_t* text) {
    if (owner_)
        owner_->OnNotice(kind, text);
}

// --- the machine ---------------------------------------------------------------------------------

/// A motion of the library needs a robot that obeys and is not being carried about.
bool PLAYCTRL_TRANS::canPlaySequence(int item) {
    SpecialFolder top = SpecialFolder::None;
    if (!services_.database->GetTopSpecialSlot(item, &top) || top != SpecialFolder::Motion)
        return true;
    const int posture = GetPosture(*this);
    return isUnderRemoteControl_ && posture >= kPostureStanding && posture <= kPostureOnStation2;
}

/// A child that does not start is found idle by the next step.
void PLAYCTRL_TRANS::startRequest() {
    current_ = eventData();
    const PLAY_REQUEST& it = current_;
    switch (it.kind) {
    case kSchedule:
        return children_->schedule.Start();
    case kCard:
        return children_->card.Start(it.takeControl, it.item, it.slot);
    case kVoice:
        return children_->voice.Start(it.takeControl, it.action, it.item, it.first);
    case kTouch:
        return children_->touch.Start();
    case kSequence:
        if (canPlaySequence(it.item))
            children_->sequence.Play(it.item, it.first, it.second, it.single);
        return;
    case kFilePath:
        return children_->media.PlayFile(it.paths[0]);
    case kRecord:
        return children_->media.Record(it.paths[0]);
    case kFileList:
        return children_->fileList.Play(it.paths);
    case kNone:
        return;
    }
}

void PLAYCTRL_TRANS::stopPlaying() {
    children_->stopAll();
    if (current_.kind == kRecord && owner_)
        owner_->OnRecorded(current_.paths[0]);
}

void PLAYCTRL_TRANS::beginActivity() {
    report(&Owner::OnBusy);
    children_->schedule.Stop(); // it may still speak a name
    services_.dance->SetRunning(dances_);
    startRequest();
}

void PLAYCTRL_TRANS::beginPlay() {
    report(&Owner::OnBusy);
    report(&Owner::OnPlayStarted);
    children_->schedule.Stop(); // it may still speak a name
    AudioOutCancel();
    services_.dance->SetRunning(dances_);
    startRequest();
}

void PLAYCTRL_TRANS::replacePlay() {
    stopPlaying();
    startRequest();
}

void PLAYCTRL_TRANS::takeOverPlay() {
    stopPlaying();
    report(&Owner::OnPlayEnded);
    startRequest();
}

/// The card transaction knows by itself what to do with a second card.
void PLAYCTRL_TRANS::replaceReaction() {
    children_->stopAllBut(eventData().kind == kCard ? &children_->card : nullptr);
    startRequest();
}

void PLAYCTRL_TRANS::endWhenChildIsIdle() {
    withCurrentChild([this](const auto& child) { postIf(child.IsIdle(), EV_STOP); });
}

void PLAYCTRL_TRANS::next() {
    withCurrentChild([](auto& child) {
        if constexpr (requires { child.Next(); })
            child.Next();
    });
}

void PLAYCTRL_TRANS::previous() {
    withCurrentChild([](auto& child) {
        if constexpr (requires { child.Previous(); })
            child.Previous();
    });
}

void PLAYCTRL_TRANS::endActivity() {
    services_.dance->SetRunning(false);
    children_->stopAll();
    report(&Owner::OnIdle);
}

void PLAYCTRL_TRANS::endPlay() {
    services_.dance->SetRunning(false);
    stopPlaying();
    report(&Owner::OnPlayEnded);
    report(&Owner::OnIdle);
}

} // namespace PLAYCTRLTRANS2
