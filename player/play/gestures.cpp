#include "player/play/gestures.h"

#include "player/library/datactrl.h"
#include "player/motions/motion_table.h"
#include "player/play/dancectrl.h"

void Gestures::init(const PlayServices& services) {
    services_ = services;
    motion_.Init(services);
}

void Gestures::prepare(const char16_t* text) {
    const ARRAY<KEYWORD_MATCH> matches = services_.database->MatchKeywords(text);
    waiting_.assign(matches.begin(), matches.end());
    motion_.ClearFailed(); // a failure counts for its own text alone
}

void Gestures::begin() {
    if (waiting_.empty())
        return;
    holdsDance_ = true;
    services_.dance->SetHold(true);
    const KEYWORD_MATCH next = waiting_.front();
    waiting_.pop_front();
    motion_.PlayKeys(kMotionTableTts, next.motionId, next.mw, next.inf, false);
}

void Gestures::advance() {
    if (motion_.IsHeldUpByWalk())
        stop();
    if (!motion_.IsIdle())
        return;
    if (motion_.HasFailed())
        drop();
    begin();
    releaseDanceWhenDone();
}

void Gestures::step() {
    motion_.Step();
    releaseDanceWhenDone();
}

void Gestures::stop() {
    drop();
    motion_.Stop();
    releaseDanceWhenDone();
}

void Gestures::releaseDanceWhenDone() {
    if (!holdsDance_ || !areDone())
        return;
    holdsDance_ = false;
    services_.dance->SetHold(false);
}
