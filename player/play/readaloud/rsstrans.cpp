#include "player/play/readaloud/rsstrans.h"

#include "platform/core/clock.h"
#include "player/library/datactrl.h"
#include "player/play/dancectrl.h"
#include "player/play/play_texts.h"
#include "player/play/readaloud/answers.h"
#include "player/speech/spoken_pieces.h"

namespace RSSTRANS1 {
namespace {

using DATACTRL2::ChangeBatch;
using KOVAMEDIA2::RSS_MEDIA;

constexpr int kAnswerMs = 15'000;

// What the robot has understood.
constexpr int kWordsForYes[] = {107, 59, 524, 520}, kWordsForNo[] = {108, 43, 526};
constexpr int kWordForNext = 525;

int millisecondsLeft(uint32_t askedAt) {
    return kAnswerMs - int(GetTickCount() - askedAt);
}

} // namespace

RSS_TRANS::RSS_TRANS()
    : Transaction(this, {
                            {IDLE, EV_START, DOWNLOADING, &RSS_TRANS::download},

                            {DOWNLOADING, EV_STEP, DOWNLOADING, &RSS_TRANS::awaitDownload},
                            {DOWNLOADING, EV_DONE, PREPARING, &RSS_TRANS::beginReading},
                            {DOWNLOADING, EV_FAILED, SAYING_FAILURE, &RSS_TRANS::sayFailure},
                            {DOWNLOADING, EV_STOP, IDLE, &RSS_TRANS::cancelDownload},

                            {SAYING_FAILURE, EV_STEP, SAYING_FAILURE, &RSS_TRANS::awaitSpeech},
                            {SAYING_FAILURE, EV_DONE, IDLE},
                            {SAYING_FAILURE, EV_STOP, IDLE, &RSS_TRANS::endReading},

                            {PREPARING, EV_STEP, PREPARING, &RSS_TRANS::awaitFiles},
                            {PREPARING, EV_DONE, READING, &RSS_TRANS::beginEntry},
                            {PREPARING, EV_STOP, IDLE, &RSS_TRANS::endReading},

                            {READING, EV_STEP, READING, &RSS_TRANS::readOn},
                            {READING, EV_DONE, ASKING, &RSS_TRANS::endEntry},
                            {READING, EV_STOP, IDLE, &RSS_TRANS::stopEntry},

                            {ASKING, EV_STEP, ASKING, &RSS_TRANS::awaitAnswer},
                            {ASKING, EV_SENSORS, ASKING, &RSS_TRANS::awaitAnswer},
                            {ASKING, EV_NOT_ASKED, PREPARING, &RSS_TRANS::goOnUnasked},
                            {ASKING, EV_YES, SAYING_YES, &RSS_TRANS::sayYes},
                            {ASKING, EV_NO, SAYING_NO, &RSS_TRANS::sayNo},
                            {ASKING, EV_NEXT_FEED, SAYING_NEXT, &RSS_TRANS::sayYes},
                            {ASKING, EV_STOP, IDLE, &RSS_TRANS::stopAsking},

                            {SAYING_YES, EV_STEP, SAYING_YES, &RSS_TRANS::awaitSpeech},
                            {SAYING_YES, EV_DONE, PREPARING, &RSS_TRANS::prepareEntry},
                            {SAYING_YES, EV_STOP, IDLE, &RSS_TRANS::endReading},

                            {SAYING_NO, EV_STEP, SAYING_NO, &RSS_TRANS::awaitSpeech},
                            {SAYING_NO, EV_DONE, IDLE, &RSS_TRANS::endAndStopAll},
                            {SAYING_NO, EV_STOP, IDLE, &RSS_TRANS::endReading},

                            {SAYING_NEXT, EV_STEP, SAYING_NEXT, &RSS_TRANS::awaitSpeech},
                            {SAYING_NEXT, EV_DONE, IDLE, &RSS_TRANS::endAndGoOn},
                            {SAYING_NEXT, EV_STOP, IDLE, &RSS_TRANS::endReading},
                        }) {}

RSS_TRANS::~RSS_TRANS() {
    parent_ = nullptr; // it is on its way out too
    Stop();
}

void RSS_TRANS::Init(const PlayServices& services, INTERFACECTRL* parent) {
    Attach(*services.robot);
    services_ = services;
    parent_ = parent;
    entry_.init(services);
    gestures_.init(services);
    speech_.Init(services);
}

void RSS_TRANS::Step() {
    gestures_.step();
    speech_.Step();
    post(EV_STEP);
}

WSTRING RSS_TRANS::GetTitle() const {
    switch (state()) {
    case IDLE:
        return {};
    case DOWNLOADING:
        return GetMessageText(kTextFeedDownloading);
    case PREPARING:
        return GetMessageText(kTextFeedPreparing);
    case READING:
        return settings_.writtenItemText(nextEntry_ - 1, feed_);
    case ASKING: {
        const std::string seconds = std::to_string(std::max(millisecondsLeft(askedAt_), 0) / 1000);
        return GetMessageText(kTextFeedSecondsLeft)
            .Replace(u"[TIME]", WSTRING::ConstructFromAnsi(seconds.c_str()));
    }
    default:
        return message_;
    }
}

// --- the robot -----------------------------------------------------------------------------------

void RSS_TRANS::OnKovaEvent(int event, int, int value, intptr_t, const int32_t*, const int32_t*) {
    if (event == kKovaSensorData) {
        post(EV_SENSORS);
        openLinkWhenAsked();
    } else if (event == kKovaSoundHeard) {
        onVoiceCode(value);
    }
}

void RSS_TRANS::onVoiceCode(int code) {
    if (std::ranges::count(kWordsForYes, code) > 0)
        post(EV_YES);
    else if (std::ranges::count(kWordsForNo, code) > 0)
        post(EV_NO);
    else if (code == kWordForNext)
        post(EV_NEXT_FEED);
}

void RSS_TRANS::openLinkWhenAsked() {
    if (!link_.IsEmpty() && GetJointValue(kSensorBackFront) > 0 &&
        GetJointValue(kSensorBackMiddle) > 0)
        services_.openPage(std::exchange(link_, {}));
}

void RSS_TRANS::setSpeaking(bool on) {
    SetObjectMode0(!on);
    services_.dance->SetSpeechTable(on);
}

WSTRING RSS_TRANS::textWithName(int id) const {
    return GetMessageText(id).Replace(u"[RSS_NAME]", withoutSpeechCommands(name_));
}

void RSS_TRANS::say(const WSTRING& message) {
    message_ = message;
    speech_.Speak(message);
}

// --- fetching ------------------------------------------------------------------------------------

void RSS_TRANS::download() {
    const auto& [media, id] = eventData();
    const auto* feed = media->as<RSS_MEDIA>();
    settings_ = feed ? feed->GetFeed() : RSS_FEED_RECORD();
    settings_.Clamp();
    name_ = media->GetTitle();
    item_ = id;
    hasStartedDownload_ = false;
    awaitDownload();
}

void RSS_TRANS::awaitDownload() {
    if (!downloader_.IsFinished())
        return;
    if (!std::exchange(hasStartedDownload_, true))
        downloader_.Start(settings_.xmlUrl);
    else
        post(downloader_.GetResult(&feed_) == FeedStatus::Done ? EV_DONE : EV_FAILED);
}

void RSS_TRANS::sayFailure() {
    say(textWithName(kTextFeedFailed));
}

// --- the entries ---------------------------------------------------------------------------------

void RSS_TRANS::beginReading() {
    {
        const ChangeBatch change(*services_.database, kChangeWatchCreated);
        watch_ = services_.database->NewItemWatch(item_);
    }
    const RSS_MEDIA* stored = storedItem();
    newestDate_ = stored ? stored->GetReadDate() : 0;
    nextEntry_ = 0;
    prepareEntry();
}

void RSS_TRANS::prepareEntry() {
    if (nextEntry_ >= feed_.GetItemCount()) {
        entry_.stopSound();
        return post(EV_STOP);
    }
    WSTRING text;
    if (nextEntry_ == 0 && settings_.isOn(RSS_FEED_RECORD::announceName))
        text = textWithName(kTextFeedAnnouncement).Concat(kBreath);
    text.Append(settings_.ComposeItemText(nextEntry_++, feed_));
    text.Append(GetMessageText(kTextFeedEntryEnd));
    if (entry_.prepare(text, settings_.engine))
        gestures_.prepare(text);
    else
        post(EV_STOP);
}

void RSS_TRANS::beginEntry() {
    const RSS_FEED_ITEM& entry = feed_.items[size_t(nextEntry_ - 1)];
    newestDate_ = std::max(newestDate_, entry.date);
    link_ = entry.link;
    setSpeaking(true);
}

void RSS_TRANS::readOn() {
    if (entry_.playOn())
        gestures_.advance();
    else
        post(EV_DONE);
}

void RSS_TRANS::endEntry() {
    setSpeaking(false);
    if (settings_.NoItemField())
        return post(EV_STOP);
    if (!settings_.askToContinue || nextEntry_ % settings_.askEvery != 0 || IsDisconnected())
        return post(EV_NOT_ASKED);
    const WSTRING question = GetMessageText(kTextFeedQuestion);
    askedAt_ = GetTickCount();
    speech_.Speak(question);
    if (parent_)
        parent_->OnFeedQuestion(true, question);
}

void RSS_TRANS::stopEntry() {
    setSpeaking(false);
    entry_.stopSound();
    endReading();
}

// --- the question --------------------------------------------------------------------------------

void RSS_TRANS::awaitAnswer() {
    if (IsDisconnected() || GetJointValue(kSensorHead) > 0)
        post(EV_YES);
    else if (GetJointValue(kSensorChin) > 0 || millisecondsLeft(askedAt_) <= 0)
        post(EV_NO);
}

void RSS_TRANS::withdrawQuestion() {
    if (parent_)
        parent_->OnFeedQuestion(false, nullptr);
}

void RSS_TRANS::sayYes() {
    say(GetMessageText(kTextFeedYes));
    withdrawQuestion();
}

void RSS_TRANS::sayNo() {
    say(GetMessageText(kTextFeedNo));
    withdrawQuestion();
}

void RSS_TRANS::goOnUnasked() {
    prepareEntry();
    withdrawQuestion();
}

void RSS_TRANS::stopAsking() {
    withdrawQuestion();
    endReading();
}

// --- the end -------------------------------------------------------------------------------------

void RSS_TRANS::endAndStopAll() {
    endReading();
    if (parent_)
        parent_->OnReadStopped();
}

void RSS_TRANS::endAndGoOn() {
    endReading();
    if (parent_)
        parent_->OnReadNext();
}

/// Every way out leads through here.
void RSS_TRANS::endReading() {
    link_ = {};
    entry_.cancelPreparing();
    speech_.Stop();
    gestures_.drop();
    if (watch_ == -1)
        return;
    storeNewestDate();
    const ChangeBatch change(*services_.database, kChangeWatchReleased);
    services_.database->ReleaseItemWatch(std::exchange(watch_, -1));
}

/// Null when it was removed. Its id may have gone to another feed even before it was watched.
const RSS_MEDIA* RSS_TRANS::storedItem() {
    const KOVAMEDIA2::MEDIA* media = services_.database->peekItemMedia(item_);
    const RSS_MEDIA* feed = media ? media->as<RSS_MEDIA>() : nullptr;
    const bool isOurs = feed && !services_.database->IsWatchCleared(watch_) &&
                        feed->GetFeed().xmlUrl == settings_.xmlUrl;
    return isOurs ? feed : nullptr;
}

void RSS_TRANS::storeNewestDate() {
    const RSS_MEDIA* stored = storedItem();
    if (!stored || newestDate_ == 0)
        return;
    RSS_MEDIA feed = *stored;
    feed.SetReadDate(newestDate_);
    const ChangeBatch change(*services_.database, kChangeItemsEdited);
    services_.database->SetItemMedia(item_, feed);
}

} // namespace RSSTRANS1
