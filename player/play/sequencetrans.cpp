#include "player/play/sequencetrans.h"

#include "platform/core/clock.h"
#include "player/library/datactrl.h"
#include "player/play/play_texts.h"

namespace SEQUENCETRANS2 {

using DATACTRL2::ChangeBatch;

namespace {
/// Else Repeat would call a server that is down many times a second.
constexpr uint32_t kShortestRoundWithFailureMs = 5000;
} // namespace

SEQENCE_TRANS::SEQENCE_TRANS()
    : Transaction(this, {
                            {IDLE, EV_START, SETTLING, &SEQENCE_TRANS::settle},

                            {SETTLING, EV_STEP, SETTLING, &SEQENCE_TRANS::settle},
                            {SETTLING, EV_READY, PLAYING, &SEQENCE_TRANS::playCurrent},
                            {SETTLING, EV_STOP, IDLE},

                            {PLAYING, EV_STEP, PLAYING, &SEQENCE_TRANS::awaitItemEnd},
                            {PLAYING, EV_PREVIOUS, GOING_BACK, &SEQENCE_TRANS::goBack},
                            {PLAYING, EV_NEXT, GOING_ON, &SEQENCE_TRANS::goOn},
                            {PLAYING, EV_ITEM_ENDED, BETWEEN, &SEQENCE_TRANS::itemEnded},
                            {PLAYING, EV_START, SETTLING, &SEQENCE_TRANS::stopChildren},
                            {PLAYING, EV_STOP, IDLE, &SEQENCE_TRANS::stopChildren},

                            {GOING_BACK, EV_STEP, GOING_BACK, &SEQENCE_TRANS::goBack},
                            {GOING_BACK, EV_READY, PLAYING},
                            {GOING_BACK, EV_START, SETTLING, &SEQENCE_TRANS::stopChildren},
                            {GOING_BACK, EV_STOP, IDLE, &SEQENCE_TRANS::stopChildren},

                            {GOING_ON, EV_STEP, GOING_ON, &SEQENCE_TRANS::goOn},
                            {GOING_ON, EV_READY, PLAYING},
                            {GOING_ON, EV_START, SETTLING, &SEQENCE_TRANS::stopChildren},
                            {GOING_ON, EV_STOP, IDLE, &SEQENCE_TRANS::stopChildren},

                            {BETWEEN, EV_STEP, BETWEEN, &SEQENCE_TRANS::moveOn},
                            {BETWEEN, EV_READY, PLAYING, &SEQENCE_TRANS::playNext},
                            {BETWEEN, EV_START, SETTLING, &SEQENCE_TRANS::stopChildren},
                            {BETWEEN, EV_STOP, IDLE, &SEQENCE_TRANS::stopChildren},
                        }) {}

SEQENCE_TRANS::~SEQENCE_TRANS() {
    releaseCursor();
}

void SEQENCE_TRANS::Init(const PlayServices& services, SEQUENCETRANS2::INTERFACECTRL* owner,
                         Marking marking) {
    releaseCursor();
    database_ = services.database;
    owner_ = owner;
    speech_.Init(services);
    media_.Init(services, this, this);
    const ChangeBatch change(*database_, kChangeCursorCreated);
    cursor_ = database_->NewPlayCursor(marking == Marking::AsPlaying);
}

void SEQENCE_TRANS::releaseCursor() {
    if (cursor_ == -1)
        return;
    const ChangeBatch change(*database_, kChangeCursorReleased);
    database_->ReleasePlayCursor(std::exchange(cursor_, -1));
}

void SEQENCE_TRANS::Play(int item, int firstBoundary, int secondBoundary, bool single) {
    if (!database_->IsValidItem(item))
        return;
    database_->RetryFill(item);
    media_.SetAskedFor();
    begin(item, firstBoundary, secondBoundary, single);
}

void SEQENCE_TRANS::begin(int item, int firstBoundary, int secondBoundary, bool single) {
    const int folder =
        isFolderKind(database_->GetItemKind(item)) ? item : database_->GetParent(item);
    awaitedFolder_ = kNoItem;
    roundBegan_ = GetTickCount();
    hasFailureInRound_ = false;
    moveCursor([&](Boundary) {
        return database_->SetPlayCursor(cursor_, item, firstBoundary, secondBoundary, folder);
    });
    isSingle_ = single;
    post(EV_START);
}

void SEQENCE_TRANS::Step() {
    media_.Step();
    speech_.Step();
    post(EV_STEP);
}

WSTRING SEQENCE_TRANS::GetTitle() const {
    if (IsIdle())
        return kNoTitle;
    if (state() == PLAYING)
        return media_.GetTitle();
    return speech_.IsIdle() ? GetMessageText(kTextFindingItem) : speech_.GetTitle();
}

void SEQENCE_TRANS::OnItemFailed(const MediaHandle& media) {
    hasFailureInRound_ = true;
    if (owner_)
        owner_->OnItemFailed(media);
}

void SEQENCE_TRANS::OnFeedQuestion(bool show, const char16_t* text) {
    if (owner_)
        owner_->OnFeedQuestion(show, text);
}

// --- the cursor ----------------------------------------------------------------------------------

int SEQENCE_TRANS::currentItem() {
    return database_->GetCursorItem(cursor_);
}

bool SEQENCE_TRANS::isFeed(int item) {
    SpecialFolder top = SpecialFolder::None;
    return database_->GetItemKind(item) == MediaKind::Rss &&
           database_->GetTopSpecialSlot(item, &top) && top == SpecialFolder::Feeds;
}

/// A move answers false while a folder on its way is being filled.
template <class Move>
bool SEQENCE_TRANS::moveCursor(Move move) {
    const ChangeBatch change(*database_, kChangeCursorMoved);
    if (database_->GetFillState(awaitedFolder_) == FillState::Failed)
        OnItemFailed(database_->GetItemMedia(awaitedFolder_));
    const bool hasMoved = move(loops_ ? Boundary::Second : Boundary::First);
    awaitedFolder_ = hasMoved ? kNoItem : currentItem();
    return hasMoved;
}

bool SEQENCE_TRANS::stepForward() {
    return moveCursor([&](Boundary boundary) {
        return database_->StepPlayCursor(cursor_, boundary, false, nullptr);
    });
}

void SEQENCE_TRANS::settle() {
    postIf(moveCursor(
               [&](Boundary boundary) { return database_->SettlePlayCursor(cursor_, boundary); }),
           EV_READY);
}

void SEQENCE_TRANS::skip(bool isForward) {
    const auto step = isForward ? &ITEMTREE::StepPlayCursor : &ITEMTREE::StepPlayCursorBack;
    bool isAtEnd = false;
    if (!moveCursor([&](Boundary boundary) {
            return (*database_.*step)(cursor_, boundary, true, &isAtEnd);
        }))
        return;
    post(EV_READY);
    if (isAtEnd)
        return;
    media_.SetAskedFor();
    playCurrent();
}

// --- the items -----------------------------------------------------------------------------------

/// Without an item nothing starts, and the next step takes that for its end.
void SEQENCE_TRANS::playCurrent() {
    const int item = currentItem();
    playsFeed_ = isFeed(item);
    if (const MediaHandle media = database_->GetItemMedia(item))
        media_.Play(media, item);
}

void SEQENCE_TRANS::itemEnded() {
    if (endsAfterOne())
        return post(EV_READY);
    hasStepped_ = stepForward();
    if (playsFeed_ && !(hasStepped_ && isFeed(currentItem())))
        speech_.Speak(GetMessageText(kTextEndOfFeeds));
}

bool SEQENCE_TRANS::isNextRoundTooEarly() {
    return loops_ && hasFailureInRound_ && currentItem() == kNoItem &&
           GetTickCount() - roundBegan_ < kShortestRoundWithFailureMs;
}

void SEQENCE_TRANS::moveOn() {
    if (!speech_.IsIdle())
        return;
    hasStepped_ = hasStepped_ || stepForward();
    postIf(hasStepped_ && !isNextRoundTooEarly(), EV_READY);
}

void SEQENCE_TRANS::playNext() {
    const int folder = database_->GetCursorOwner(cursor_);
    if (endsAfterOne())
        post(EV_STOP);
    else if (currentItem() != kNoItem)
        playCurrent();
    else if (loops_ && database_->IsValidItem(folder))
        begin(folder, database_->GetCursorFirstBoundary(cursor_),
              database_->GetCursorSecondBoundary(cursor_), isSingle_);
    else
        post(EV_STOP);
}

void SEQENCE_TRANS::stopChildren() {
    speech_.Stop();
    media_.Stop();
}

} // namespace SEQUENCETRANS2
