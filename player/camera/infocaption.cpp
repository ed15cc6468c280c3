#include "player/camera/infocaption.h"

#include "base/program.h"
#include "control/robot_activity.h"

#include <algorithm>

using namespace robot_activity;

namespace {

enum State { HIDDEN, SLIDING_IN, HOLDING, SLIDING_OUT, PAUSING, PASSING, STATE_COUNT };
enum Event { EV_NEW_TEXT, EV_PHASE_OVER, EV_TICK, EV_HIDE };

constexpr int kTicks[STATE_COUNT] = {0, 20, 75, 60, 300, 151};
constexpr int kTop = 3;

constexpr int kTextGoingHome = 301901, kTextCharging = 301902, kTextWatching = 301903,
              kTextLookingAround = 301904, kTextWalking = 301909, kTextPlayingBall = 301914,
              kTextSeekingBall = 301919, kTextSeekingBone = 301921, kTextPlayingBone = 301923,
              kTextResting = 301928, kTextSleeping = 301933, kTextStroked = 301935,
              kTextDancing = 301936;

struct KindText {
    int kind, text;
};
constexpr KindText kKindTexts[] = {
    {kGoingHome, kTextGoingHome},
    {kCharging, kTextCharging},
    {kWatchingTheHouse, kTextWatching},
    {kDancing, kTextDancing},
};

/// The plain text is followed by those that show a mood: one for each of `kMoods`, one for all of
/// them, or none.
struct PastimeTexts {
    int pastime, plain, moodTexts;

    int inMood(int index) const { return plain + std::min(index + 1, moodTexts); }
};
constexpr int kOneEach = std::size(kMoods), kOneForAll = 1, kNoMore = 0;
constexpr PastimeTexts kPastimeTexts[] = {
    {kLookingAround, kTextLookingAround, kOneEach},
    {kWalking, kTextWalking, kOneEach},
    {kPlayingBall, kTextPlayingBall, kOneEach},
    {kSeekingBall, kTextSeekingBall, kOneForAll},
    {kSeekingBone, kTextSeekingBone, kOneForAll},
    {kPlayingBone, kTextPlayingBone, kOneEach},
    {kResting, kTextResting, kOneEach},
    {kSleeping, kTextSleeping, kOneForAll},
    {kBeingStroked, kTextStroked, kNoMore},
};

} // namespace

INFOCAPTION::INFOCAPTION() {
    constexpr State kNext[STATE_COUNT] = {HIDDEN, HOLDING, SLIDING_OUT, PAUSING, PASSING, PAUSING};
    machine_.SetStateCount(STATE_COUNT);
    for (int state = HIDDEN; state < STATE_COUNT; ++state) {
        if (state != SLIDING_IN) // a text that is on its way in is not taken back
            machine_.AddRow(state, EV_NEW_TEXT, SLIDING_IN, &INFOCAPTION::begin);
        if (state != HIDDEN)
            machine_.AddRows(state, {{EV_TICK, state, &INFOCAPTION::count},
                                     {EV_PHASE_OVER, kNext[state], &INFOCAPTION::nextPhase},
                                     {EV_HIDE, HIDDEN}});
    }
}

void INFOCAPTION::Reset() {
    kind_ = kNoKind;
    param_ = kNoParam;
    text_ = {};
    Hide();
}

void INFOCAPTION::SetValue(int value) {
    if (std::exchange(value_, value) != value)
        machine_.PostEvent(EV_NEW_TEXT);
}

void INFOCAPTION::SetKind(int kind) {
    if (std::exchange(kind_, kind) == kind)
        return;
    param_ = kNoParam;
    machine_.PostEvent(kind == kOnItsOwn ? EV_HIDE : EV_NEW_TEXT);
}

void INFOCAPTION::SetParam(int param) {
    if (std::exchange(param_, param) != param)
        machine_.PostEvent(EV_NEW_TEXT);
}

void INFOCAPTION::Tick() {
    machine_.PostEvent(EV_TICK);
}

void INFOCAPTION::Hide() {
    machine_.PostEvent(EV_HIDE);
}

WSTRING INFOCAPTION::GetText() const {
    return machine_.GetState() == HIDDEN ? WSTRING() : text_;
}

void INFOCAPTION::Draw(XS_VIDEO_video3& surface) const {
    const int state = machine_.GetState();
    if (state == HIDDEN || state == PAUSING || text_.IsEmpty())
        return;
    const OutlinedForm& form = OverlaySkin::Get(style_).caption;
    SIZE view, text;
    surface.GetSize(&view);
    XS_VIDEO_video3::MeasureText(&text, text_, form.outline);
    const int width = text.cx + 2, center = (view.cx - width) / 2;

    const int from = state == SLIDING_IN || state == PASSING ? view.cx : center;
    const int to = state == SLIDING_OUT || state == PASSING ? -width : center;
    form.Draw(surface, {from + (to - from) * ticks_ / kTicks[state], kTop}, text_, TextAlign::Left);
}

WSTRING INFOCAPTION::LookupText() {
    if (kind_ != kOnItsOwn) {
        const auto* row = std::ranges::find(kKindTexts, kind_, &KindText::kind);
        return row == std::end(kKindTexts) ? WSTRING() : GetMessageText(row->text);
    }
    const auto* row = std::ranges::find(kPastimeTexts, param_, &PastimeTexts::pastime);
    const auto* mood = std::ranges::find(kMoods, value_, &Name::number);
    if (row == std::end(kPastimeTexts) || mood == std::end(kMoods))
        return {};
    return GetMessageText(random_.below(2) == 0 ? row->plain : row->inMood(int(mood - kMoods)));
}

void INFOCAPTION::begin() {
    text_ = LookupText();
    ticks_ = 0;
}

void INFOCAPTION::count() {
    if (++ticks_ >= kTicks[machine_.GetState()])
        machine_.PostEvent(EV_PHASE_OVER);
}
