#pragma once

#include <deque>

#include "player/motions/keyword_table.h"
#include "player/play/motiontrans.h"

/// The motions that go with the keywords of a spoken text, one after the other. The dance is held
/// while they play; one that fails drops the rest, and so does a walk, which they would end.
class Gestures {
public:
    void init(const PlayServices& services);

    /// Takes the place of those that still wait. Nothing plays before `begin`.
    void prepare(const char16_t* text);
    void begin();
    /// Plays the next one when it is its turn.
    void advance();
    /// With every step of the owner, also when it no longer speaks.
    void step();
    /// The one that runs plays to its end.
    void drop() { waiting_.clear(); }
    void stop();
    bool areDone() const { return waiting_.empty() && motion_.IsIdle(); }

private:
    void releaseDanceWhenDone();

    PlayServices services_;
    MOTIONTRANS2::MOTION_TRANS motion_;
    std::deque<KEYWORD_MATCH> waiting_;
    bool holdsDance_ = false;
};
