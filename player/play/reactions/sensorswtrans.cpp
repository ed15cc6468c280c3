#include "player/play/reactions/sensorswtrans.h"

#include "platform/core/clock.h"

namespace SENSORSWTRANS1 {

/// Times how long one pattern is held.
class SWITCH_TRANS : public Transaction<SWITCH_TRANS> {
public:
    explicit SWITCH_TRANS(int holdMs)
        : Transaction(this,
                      {
                          {IDLE, EV_PRESS, PRESSED, &SWITCH_TRANS::beginTiming},
                          {PRESSED, EV_PRESS, PRESSED, &SWITCH_TRANS::checkTime},
                          {PRESSED, EV_RELEASE, IDLE},
                          {PRESSED, EV_MISMATCH, IDLE},
                          {PRESSED, EV_HELD, ON},
                          {ON, EV_RELEASE, IDLE},
                          {ON, EV_MISMATCH, SPENT},
                          {SPENT, EV_RELEASE, IDLE},
                      }),
          holdMs_(holdMs) {}

    /// True when the pattern fires with this press.
    bool Press() {
        const bool wasOn = state() == ON;
        post(EV_PRESS);
        return !wasOn && state() == ON;
    }
    void Release() { post(EV_RELEASE); }
    void Mismatch() { post(EV_MISMATCH); }

private:
    enum State { IDLE, PRESSED, ON, SPENT };
    enum Event { EV_PRESS, EV_RELEASE, EV_MISMATCH, EV_HELD };

    void beginTiming() {
        pressedAt_ = GetTickCount();
        checkTime();
    }
    void checkTime() { postIf(int32_t(GetTickCount() - pressedAt_) >= holdMs_, EV_HELD); }

    const int holdMs_;
    uint32_t pressedAt_ = 0;
};

MAIN_TRANS::MAIN_TRANS(int switchCount)
    : Transaction(this,
                  {
                      {STOPPED, EV_START, NORMAL_WAITING, &MAIN_TRANS::resetPatterns},

                      {NORMAL_WAITING, EV_SWITCHES, NORMAL_WAITING, &MAIN_TRANS::awaitRelease},
                      {NORMAL_WAITING, EV_RELEASED, NORMAL_MATCHING},
                      {NORMAL_WAITING, EV_REMOTE_ON, REMOTE_WAITING},
                      {NORMAL_WAITING, EV_STOP, STOPPED},

                      {NORMAL_MATCHING, EV_SWITCHES, NORMAL_MATCHING, &MAIN_TRANS::matchPatterns},
                      {NORMAL_MATCHING, EV_REMOTE_ON, REMOTE_WAITING, &MAIN_TRANS::resetPatterns},
                      {NORMAL_MATCHING, EV_STOP, STOPPED},

                      {REMOTE_WAITING, EV_SWITCHES, REMOTE_WAITING, &MAIN_TRANS::awaitRelease},
                      {REMOTE_WAITING, EV_RELEASED, REMOTE_MATCHING},
                      {REMOTE_WAITING, EV_REMOTE_OFF, NORMAL_WAITING},
                      {REMOTE_WAITING, EV_STOP, STOPPED},

                      {REMOTE_MATCHING, EV_SWITCHES, REMOTE_MATCHING, &MAIN_TRANS::matchPatterns},
                      {REMOTE_MATCHING, EV_REMOTE_OFF, NORMAL_WAITING, &MAIN_TRANS::resetPatterns},
                      {REMOTE_MATCHING, EV_STOP, STOPPED},
                  }),
      switches_(size_t(switchCount)) {}

MAIN_TRANS::~MAIN_TRANS() = default;

int MAIN_TRANS::AddPattern(Switches switches, Group group, int holdMs) {
    if (switches.size() != switches_.size())
        return kNone;
    patterns_.push_back(
        {{switches.begin(), switches.end()}, group, std::make_unique<SWITCH_TRANS>(holdMs)});
    return int(patterns_.size()) - 1;
}

int MAIN_TRANS::Match(Switches switches) {
    if (switches.size() != switches_.size())
        return kNone;
    std::ranges::copy(switches, switches_.begin());
    fired_ = kNone;
    post(EV_SWITCHES);
    return fired_;
}

bool MAIN_TRANS::areAllReleased() const {
    return std::ranges::count(switches_, 1) == 0;
}

void MAIN_TRANS::resetPatterns() {
    for (Pattern& pattern : patterns_)
        pattern.timing->Release();
}

/// The patterns of the other group are idle all the while.
void MAIN_TRANS::matchPatterns() {
    if (areAllReleased())
        return resetPatterns();

    const Group group = state() == REMOTE_MATCHING ? Group::Remote : Group::Normal;
    const auto held = std::ranges::find_if(patterns_, [&](const Pattern& pattern) {
        return pattern.group == group && pattern.switches == switches_;
    });
    bool hasAnotherFired = false;
    for (auto other = patterns_.begin(); other != patterns_.end(); ++other) {
        if (other == held)
            continue;
        other->timing->Mismatch();
        hasAnotherFired |= !other->timing->IsIdle();
    }
    if (held != patterns_.end() && !hasAnotherFired && held->timing->Press())
        fired_ = int(held - patterns_.begin());
}

} // namespace SENSORSWTRANS1
