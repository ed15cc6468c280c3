#include "player/play/readaloud/voicerecogrsstrans.h"

#include "platform/core/clock.h"
#include "player/library/datactrl.h"
#include "player/play/play_texts.h"
#include "player/play/readaloud/answers.h"

namespace VOICERECOGRSSTRANS1 {
namespace {

constexpr uint32_t kFirstAnswerMs = 10'000, kSecondAnswerMs = 15'000;
constexpr int kAnnouncements = 3;

/// What the robot has understood.
constexpr struct CategoryWord {
    int code, category;
} kCategoryWords[] = {{518, 0}, {1, 1}, {520, 1}, {521, 3}, {522, 2}, {523, 4}};

} // namespace

RSS_TRANS::RSS_TRANS()
    : Transaction(this, {
                            {IDLE, EV_START, ASKING, &RSS_TRANS::askFirst},

                            {ASKING, EV_STEP, ASKING, &RSS_TRANS::awaitFirstAnswer},
                            {ASKING, EV_DONE, ANNOUNCING, &RSS_TRANS::announce},
                            {ASKING, EV_NO_FEEDS, DECLINING, &RSS_TRANS::sayNoFeeds},
                            {ASKING, EV_NO_ANSWER, ASKING_AGAIN, &RSS_TRANS::askAgain},
                            {ASKING, EV_STOP, IDLE, &RSS_TRANS::stopChildren},

                            {ASKING_AGAIN, EV_STEP, ASKING_AGAIN, &RSS_TRANS::awaitSecondAnswer},
                            {ASKING_AGAIN, EV_DONE, ANNOUNCING, &RSS_TRANS::announce},
                            {ASKING_AGAIN, EV_NO_FEEDS, DECLINING, &RSS_TRANS::sayNoFeeds},
                            {ASKING_AGAIN, EV_NO_ANSWER, DECLINING, &RSS_TRANS::giveUp},
                            {ASKING_AGAIN, EV_STOP, IDLE, &RSS_TRANS::stopChildren},

                            {ANNOUNCING, EV_STEP, ANNOUNCING, &RSS_TRANS::awaitSpeech},
                            {ANNOUNCING, EV_DONE, PLAYING, &RSS_TRANS::playCategory},
                            {ANNOUNCING, EV_STOP, IDLE, &RSS_TRANS::stopChildren},

                            {PLAYING, EV_STEP, PLAYING, &RSS_TRANS::awaitFeeds},
                            {PLAYING, EV_DONE, IDLE},
                            {PLAYING, EV_STOP, IDLE, &RSS_TRANS::stopChildren},

                            {DECLINING, EV_STEP, DECLINING, &RSS_TRANS::awaitSpeech},
                            {DECLINING, EV_DONE, IDLE},
                            {DECLINING, EV_STOP, IDLE, &RSS_TRANS::stopChildren},
                        }) {}

void RSS_TRANS::Init(const PlayServices& services, SEQUENCETRANS2::INTERFACECTRL* sequenceOwner) {
    Attach(*services.robot);
    database_ = services.database;
    speech_.Init(services);
    sequence_.Init(services, sequenceOwner);
}

void RSS_TRANS::Step() {
    speech_.Step();
    sequence_.Step();
    post(EV_STEP);
}

WSTRING RSS_TRANS::GetTitle() const {
    return IsIdle() ? WSTRING() : state() == PLAYING ? sequence_.GetTitle() : sentence_;
}

void RSS_TRANS::OnKovaEvent(int event, int, int value, intptr_t, const int32_t*, const int32_t*) {
    if (event == kKovaSensorData && state() == ASKING_AGAIN) {
        if (GetJointValue(kSensorHead) > 0)
            category_ = 0;
        postIf(GetJointValue(kSensorChin) > 0, EV_NO_ANSWER);
    }
    // The second question names a category, and the robot would take its own words for the answer.
    const bool isListening = state() == ASKING || (state() == ASKING_AGAIN && speech_.IsIdle());
    if (event == kKovaSoundHeard && isListening) {
        const auto word = std::ranges::find(kCategoryWords, value, &CategoryWord::code);
        if (word != std::end(kCategoryWords))
            category_ = word->category;
    }
}

int RSS_TRANS::categoryFolder() {
    return database_->GetChild(database_->GetSpecialFolder(SpecialFolder::Feeds),
                               MapFeedSortKey(category_));
}

void RSS_TRANS::say(int textId) {
    const WSTRING category = category_ == kNoCategory
                                 ? GetMessageText(kTextCategoryNone)
                                 : GetFeedSortKeyText(MapFeedSortKey(category_));
    sentence_ = GetMessageText(textId).Replace(u"[CATEGORY]", category);
    speech_.Speak(sentence_);
}

void RSS_TRANS::ask(int textId) {
    category_ = kNoCategory;
    askedAt_ = GetTickCount();
    say(textId);
}

void RSS_TRANS::awaitCategory(uint32_t limitMs) {
    if (GetTickCount() - askedAt_ >= limitMs)
        post(EV_NO_ANSWER);
    else if (category_ != kNoCategory)
        post(database_->GetChildCount(categoryFolder()) > 0 ? EV_DONE : EV_NO_FEEDS);
}

void RSS_TRANS::askFirst() {
    ask(kTextCategoryQuestion);
}

void RSS_TRANS::awaitFirstAnswer() {
    awaitCategory(kFirstAnswerMs);
}

void RSS_TRANS::askAgain() {
    ask(kTextCategorySecondQuestion);
}

void RSS_TRANS::awaitSecondAnswer() {
    awaitCategory(kSecondAnswerMs);
}

void RSS_TRANS::announce() {
    say(kTextCategoryFirstAnnouncement + random_.below(kAnnouncements));
}

void RSS_TRANS::sayNoFeeds() {
    say(kTextCategoryEmpty);
}

void RSS_TRANS::giveUp() {
    say(kTextCategoryGiveUp);
}

void RSS_TRANS::playCategory() {
    const int folder = categoryFolder();
    int end = database_->GetNextSibling(folder);
    if (end == kNoItem)
        end = database_->GetNextSibling(database_->GetParent(folder));
    sequence_.Play(folder, end, end, false);
}

void RSS_TRANS::stopChildren() {
    speech_.Stop();
    sequence_.Stop();
}

} // namespace VOICERECOGRSSTRANS1
