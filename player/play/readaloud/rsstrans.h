#pragma once

#include "player/feeds/downloader.h"
#include "player/library/feed.h"
#include "player/library/item_id_map.h"
#include "player/library/media.h"
#include "player/play/readaloud/long_speech.h"
#include "player/play/reports.h"
#include "player/play/ttstrans.h"

namespace RSSTRANS1 {

struct FeedItem {
    MediaHandle media;
    int id = kNoItem; ///< in the library
};

/// Fetches a feed and reads it aloud from its first entry, with gestures. Every few entries it asks
/// whether to go on; a word, a pat or the owner's window answers, and silence means no. The date of
/// the newest entry that was heard is kept in the item.
class RSS_TRANS : public Transaction<RSS_TRANS, FeedItem>, private KOVACTRLMANAGER1::CK_KOVA {
public:
    RSS_TRANS();
    ~RSS_TRANS() override;
    void Init(const PlayServices& services, INTERFACECTRL* parent);

    /// Ignored unless it is idle.
    void Play(const MediaHandle& media, int item) { post(EV_START, {media->Clone(), item}); }
    void Step();
    void Stop() { post(EV_STOP); }
    void AnswerFeedQuestion(bool yes) { post(yes ? EV_YES : EV_NO); }
    WSTRING GetTitle() const;

private:
    enum State {
        IDLE,
        DOWNLOADING,
        PREPARING,
        ASKING,
        READING,
        SAYING_FAILURE,
        SAYING_YES,
        SAYING_NO,
        SAYING_NEXT
    };
    enum Event {
        EV_START,
        EV_STEP,
        EV_STOP,
        EV_DONE,
        EV_FAILED,
        EV_SENSORS,
        EV_YES,
        EV_NO,
        EV_NEXT_FEED,
        EV_NOT_ASKED
    };

    void OnKovaEvent(int event, int, int value, intptr_t, const int32_t*, const int32_t*) override;
    void onVoiceCode(int code);
    void openLinkWhenAsked();

    WSTRING textWithName(int id) const;
    void say(const WSTRING& message);
    void setSpeaking(bool on);
    void withdrawQuestion();
    const KOVAMEDIA2::RSS_MEDIA* storedItem();
    void storeNewestDate();

    void download();
    void awaitDownload();
    void cancelDownload() { downloader_.Cancel(); }
    void sayFailure();
    void beginReading();
    void prepareEntry();
    void awaitFiles() { postIf(entry_.isPrepared(), EV_DONE); }
    void beginEntry();
    void readOn();
    void endEntry();
    void stopEntry();
    void awaitAnswer();
    void sayYes();
    void sayNo();
    void goOnUnasked();
    void stopAsking();
    void awaitSpeech() { postIf(speech_.IsIdle(), EV_DONE); }
    void endAndStopAll();
    void endAndGoOn();
    void endReading();

    PlayServices services_;
    INTERFACECTRL* parent_ = nullptr;
    DOWNLOAD_RSS1::DOWNLOADER downloader_;
    bool hasStartedDownload_ = false; ///< else the downloader's run is one that was stopped
    LongSpeech entry_{"trans_"};
    Gestures gestures_;
    TTSTRANS2::TTS_TRANS speech_;

    WSTRING name_;
    RSS_FEED_RECORD settings_;
    int item_ = kNoItem, watch_ = -1;
    RSS_FEED feed_;
    int nextEntry_ = 0;
    uint64_t newestDate_ = 0;
    WSTRING link_;    ///< of the entry, until it was opened
    WSTRING message_; ///< said last
    uint32_t askedAt_ = 0;
};

} // namespace RSSTRANS1
