#include "player/play/reactions/scheduletrans.h"

#include "platform/core/clock.h"
#include "player/library/datactrl.h"
#include "player/play/play_texts.h"
#include "player/speech/spoken_pieces.h"

namespace SCHEDULETRANS2 {
namespace {

enum RequestCode { kCodeConnect = 100, kCodeControl = 101 };
constexpr uint32_t kPauseMs = 10'000;
constexpr int kUsageScheduledPlay = 2;

} // namespace

SCHEDULE_TRANS::SCHEDULE_TRANS()
    : Transaction(this,
                  {
                      {IDLE, EV_START, CONNECTING, &SCHEDULE_TRANS::connect},

                      {CONNECTING, EV_STEP, CONNECTING, &SCHEDULE_TRANS::awaitLink},
                      {CONNECTING, EV_LINK, TAKING_CONTROL, &SCHEDULE_TRANS::takeControl},
                      {CONNECTING, EV_DONE, IDLE, &SCHEDULE_TRANS::entryDone},
                      {CONNECTING, EV_STOP, IDLE, &SCHEDULE_TRANS::dropEntry},

                      {TAKING_CONTROL, EV_STEP, TAKING_CONTROL, &SCHEDULE_TRANS::awaitControl},
                      {TAKING_CONTROL, EV_CONTROL, OPENING, &SCHEDULE_TRANS::openSpeaker},
                      {TAKING_CONTROL, EV_STOP, IDLE, &SCHEDULE_TRANS::dropEntry},

                      {OPENING, EV_STEP, OPENING, &SCHEDULE_TRANS::awaitSpeaker},
                      {OPENING, EV_SPEAKER, NOTICE, &SCHEDULE_TRANS::sayNotice},
                      {OPENING, EV_STOP, IDLE, &SCHEDULE_TRANS::dropEntry},

                      {NOTICE, EV_STEP, NOTICE, &SCHEDULE_TRANS::awaitSpeech},
                      {NOTICE, EV_DONE, NAMING, &SCHEDULE_TRANS::takeEntry},
                      {NOTICE, EV_STOP, IDLE, &SCHEDULE_TRANS::stopAndDrop},

                      {NAMING, EV_STEP, NAMING, &SCHEDULE_TRANS::awaitSpeech},
                      {NAMING, EV_DONE, PLAYING, &SCHEDULE_TRANS::playItem},
                      {NAMING, EV_START, NAMING, &SCHEDULE_TRANS::takeNextEntry},
                      {NAMING, EV_STOP, IDLE, &SCHEDULE_TRANS::dropEntry},

                      {PLAYING, EV_STEP, PLAYING, &SCHEDULE_TRANS::awaitItem},
                      {PLAYING, EV_PREVIOUS, PLAYING, &SCHEDULE_TRANS::previous},
                      {PLAYING, EV_NEXT, PLAYING, &SCHEDULE_TRANS::next},
                      {PLAYING, EV_DONE, PAUSING, &SCHEDULE_TRANS::beginPause},
                      {PLAYING, EV_START, NAMING, &SCHEDULE_TRANS::takeNextEntry},
                      {PLAYING, EV_STOP, IDLE, &SCHEDULE_TRANS::stopAndDrop},

                      {PAUSING, EV_STEP, PAUSING, &SCHEDULE_TRANS::awaitPause},
                      {PAUSING, EV_DONE, IDLE, &SCHEDULE_TRANS::entryDone},
                      {PAUSING, EV_STOP, IDLE, &SCHEDULE_TRANS::stopAndDrop},
                  }) {}

void SCHEDULE_TRANS::Init(const PlayServices& services, std::function<void(int)> countUsage,
                          NoticeListener* owner, SEQUENCETRANS2::INTERFACECTRL* sequenceOwner) {
    Attach(*services.robot);
    services_ = services;
    services_.patience = &patience_;
    countUsage_ = std::move(countUsage);
    owner_ = owner;
    sequence_.Init(services_, sequenceOwner);
    speech_.Init(services_);
}

void SCHEDULE_TRANS::Step() {
    patience_.step();
    sequence_.Step();
    speech_.Step();
    post(EV_STEP);
}

WSTRING SCHEDULE_TRANS::GetTitle() const {
    const WSTRING prefix = GetMessageText(kTextSchedulePrefix);
    switch (state()) {
    case CONNECTING:
        return prefix.Concat(GetMessageText(kTextScheduleConnecting));
    case TAKING_CONTROL:
        return prefix.Concat(GetMessageText(kTextScheduleTakingControl));
    case OPENING:
        return prefix.Concat(GetMessageText(kTextScheduleOpeningSpeaker));
    case NOTICE:
    case NAMING:
        return prefix.Concat(speech_.GetTitle());
    default:
        return prefix.Concat(sequence_.GetTitle());
    }
}

// --- the robot -----------------------------------------------------------------------------------

void SCHEDULE_TRANS::OnKovaEvent(int event, int, int, intptr_t, const int32_t*, const int32_t*) {
    switch (event) {
    case kKovaConnectionSetUp:
        hasLostControl_ &= !IsIdle(); // else the owner has seen that the robot is free
        return;
    case kKovaConnected:
        if (hasLostControl_ && hasLostPicture_)
            ImageStart(services_.database->GetPlayerSettings().imageMode);
        return post(EV_LINK);
    case kKovaConnectFailed:
    case kKovaDisconnected:
        return post(EV_LINK);
    case kKovaRemoteGranted:
        patience_.answered();
        return post(EV_CONTROL);
    case kKovaRemoteRefused:
        hasTakenControl_ = false;
        return goOnWithoutControl();
    case kKovaRemoteOn:
        isUnderControl_ = true;
        hasLostControl_ = false;
        return;
    case kKovaRemoteOff: {
        WSTRING address; // empty when the link has gone first
        GetConnectedAddress(&address);
        // What is taken from now on is the owner's.
        hasLostControl_ = !std::exchange(hasTakenControl_, false) && address.IsEmpty();
        hasLostPicture_ = IsImageRunning();
        isUnderControl_ = false;
        return;
    }
    case kKovaSoundOutFailed:
    case kKovaSoundOutPlaying:
        return post(EV_SPEAKER);
    }
}

void SCHEDULE_TRANS::connect() {
    int item = kNoItem;
    bool isSpoken = false;
    const bool isEntry = services_.database->GetDueHead(&item, nullptr, &isSpoken, nullptr);
    if (isEntry ? item == kNoItem && !isSpoken : !hasLostControl_)
        return post(EV_DONE);

    patience_.beginAppointment();
    const PLAYER_SETTINGS& settings = services_.database->GetPlayerSettings();
    WSTRING address, user, password;
    const bool hasLogin = settings.GetWebLogin(&user, &password);
    int error = 0;
    // A link that stands already is refused too.
    postIf(!settings.connection.GetSelectedAddress(&address) ||
               !Connect(kCodeConnect, address, hasLogin ? user.GetText() : nullptr,
                        hasLogin ? password.GetText() : nullptr, &error),
           EV_LINK);
}

void SCHEDULE_TRANS::takeControl() {
    if (isUnderControl_)
        return post(EV_CONTROL);
    hasTakenControl_ = !hasLostControl_; // first: the answer may come within the request
    if (!RemoteStart(kCodeControl)) {
        hasTakenControl_ = false;
        goOnWithoutControl();
    }
}

void SCHEDULE_TRANS::awaitControl() {
    if (!patience_.waitsOn())
        goOnWithoutControl();
}

void SCHEDULE_TRANS::goOnWithoutControl() {
    if (owner_ && services_.database->HasDueEntry())
        owner_->OnNotice(kNoticeFailure, GetMessageText(kTextScheduleNoControl));
    post(EV_CONTROL);
}

// --- the entry -----------------------------------------------------------------------------------

void SCHEDULE_TRANS::sayNotice() {
    if (services_.database->HasDueEntry())
        speech_.Speak(GetMessageText(kTextScheduleNotice));
    else
        post(EV_STOP); // the robot was only asked for the owner
}

void SCHEDULE_TRANS::takeEntry() {
    WSTRING name;
    bool isSpoken = false, isRecurring = false;
    if (!services_.database->GetDueHead(&item_, &name, &isSpoken, &isRecurring))
        return post(EV_STOP);
    if (!isRecurring && countUsage_)
        countUsage_(kUsageScheduledPlay);
    if (isSpoken)
        speech_.Speak(withoutSpeechCommands(name).Concat(GetMessageText(kTextScheduleAfterName)));
    else
        post(EV_DONE);
}

void SCHEDULE_TRANS::takeNextEntry() {
    dropHead();
    takeEntry();
}

void SCHEDULE_TRANS::beginPause() {
    pauseBegan_ = GetTickCount();
}

void SCHEDULE_TRANS::awaitPause() {
    postIf(GetTickCount() - pauseBegan_ >= kPauseMs, EV_DONE);
}

void SCHEDULE_TRANS::entryDone() {
    dropHead();
    if (services_.database->HasDueEntry() || hasLostControl_)
        post(EV_START);
    else if (std::exchange(hasTakenControl_, false))
        RemoteEnd();
}

void SCHEDULE_TRANS::dropEntry() {
    hasTakenControl_ = false;
    dropHead();
}

void SCHEDULE_TRANS::stopAndDrop() {
    speech_.Stop();
    sequence_.Stop();
    dropEntry();
}

void SCHEDULE_TRANS::dropHead() {
    const DATACTRL2::ChangeBatch change(*services_.database, kChangeDueDropped);
    services_.database->DropDueHead();
}

} // namespace SCHEDULETRANS2
