#include "player/camera/videoplayctrl.h"

#include "platform/core/clock.h"
#include "player/library/datactrl.h"
#include "player/robot/posture.h"

namespace VIDEOPLAYCTRL1 {

namespace {

enum State {
    UNPREPARED,
    READY,
    CONTINUOUS,
    TIME_LAPSE,
    BURST,
    REQUESTED_TIME_LAPSE,
    REQUESTED_BURST,
    STATE_COUNT
};
enum Event {
    EV_PREPARE,
    EV_RESET,
    EV_START_CONTINUOUS,
    EV_START_TRIGGERED,
    EV_START_REQUESTED,
    EV_STOP,
    EV_STOP_REQUESTED,
    EV_TRIGGER,
    EV_TIMER,
    EV_BURST_OVER,
    EV_ERROR, ///< carries the reason
};

constexpr int kTimerMs = 100;
constexpr uint32_t kBurstMs = 4000;

/// The least strength that counts, by level.
using Thresholds = std::array<int, 3>;
constexpr Thresholds kMovement = {1, 3, 4}, kSound = {2, 3, 4};

bool reaches(int strength, const Thresholds& thresholds, int level) {
    return size_t(level) < thresholds.size() && strength >= thresholds[size_t(level)];
}

} // namespace

VIDEOPLAYCTRL::VIDEOPLAYCTRL() {
    using Self = VIDEOPLAYCTRL;
    machine_.SetStateCount(STATE_COUNT);
    machine_.AddRows(UNPREPARED, {{EV_PREPARE, READY, &Self::loadSettings}});
    machine_.AddRows(READY, {{EV_RESET, UNPREPARED},
                             {EV_START_CONTINUOUS, CONTINUOUS, &Self::startContinuous},
                             {EV_START_TRIGGERED, TIME_LAPSE, &Self::startTriggered},
                             {EV_START_REQUESTED, REQUESTED_TIME_LAPSE, &Self::startRequested}});
    for (int state = CONTINUOUS; state < STATE_COUNT; ++state)
        machine_.AddRows(state, {{EV_TIMER, state, &Self::checkFilm},
                                 {EV_PREPARE, state, &Self::loadSettings},
                                 {EV_STOP, READY, &Self::stop},
                                 {EV_RESET, UNPREPARED, &Self::stop},
                                 {EV_ERROR, READY, &Self::stopFailed}});
    for (const auto& [slow, fast] :
         {std::pair{TIME_LAPSE, BURST}, {REQUESTED_TIME_LAPSE, REQUESTED_BURST}}) {
        machine_.AddRows(slow, {{EV_TRIGGER, fast, &Self::beginBurst}});
        machine_.AddRows(fast, {{EV_TRIGGER, fast, &Self::renewBurst},
                                {EV_TIMER, fast, &Self::checkBurst},
                                {EV_BURST_OVER, slow, &Self::endBurst}});
    }
    for (const State state : {REQUESTED_TIME_LAPSE, REQUESTED_BURST})
        machine_.AddRow(state, EV_STOP_REQUESTED, READY, &Self::stop);
}

VIDEOPLAYCTRL::~VIDEOPLAYCTRL() {
    isAnyRecording_ = false;
}

void VIDEOPLAYCTRL::Init(HINSTANCE instance, HANDLE_handle2<DATACTRL2::XS_DATACTRL>& database,
                         const CK_KOVA& robot, AudioInHandle& audioIn, INTERFACECTRL* owner) {
    const auto onTimer = [](void* self) {
        auto& control = *static_cast<VIDEOPLAYCTRL*>(self);
        if (control.machine_.IsBusy()) // ticks would pile up while the owner shows a message
            return;
        control.machine_.PostEvent(EV_TIMER);
        control.tellFinished();
    };
    timer_.Register(instance, kTimerMs, onTimer, this, true);
    timer_.Create();
    owner_ = owner;
    CK_KOVA::Attach(robot);
    CK_AUDIOINCTRL::Attach(audioIn);
    database.EnsureCreated();
    database_ = database;
    video_.Init(robot);
}

// --- requests ----------------------------------------------------------------------------------

void VIDEOPLAYCTRL::Prepare() {
    machine_.PostEvent(EV_PREPARE);
}

void VIDEOPLAYCTRL::Reset() {
    machine_.PostEvent(EV_RESET);
}

bool VIDEOPLAYCTRL::StartRecording() {
    machine_.PostEvent(settings_.recValue1 != 0 ? EV_START_TRIGGERED : EV_START_CONTINUOUS);
    return IsRecording() && !isRequested();
}

void VIDEOPLAYCTRL::StopRecording() {
    machine_.PostEvent(EV_STOP);
}

bool VIDEOPLAYCTRL::IsRecording() const {
    return machine_.GetState() >= CONTINUOUS;
}

void VIDEOPLAYCTRL::FinishRecordings() {
    video_.Finish();
    tellFinished();
}

bool VIDEOPLAYCTRL::isRequested() const {
    return machine_.GetState() >= REQUESTED_TIME_LAPSE;
}

bool VIDEOPLAYCTRL::StartRobotRequested(bool onMovement, bool onSound, int movementLevel,
                                        int soundLevel) {
    if (machine_.GetState() != READY)
        return false;
    triggers_ = {onMovement, onSound, movementLevel, soundLevel};
    machine_.PostEvent(EV_START_REQUESTED);
    return isRequested();
}

void VIDEOPLAYCTRL::StopRobotRequested() {
    machine_.PostEvent(EV_STOP_REQUESTED);
}

void VIDEOPLAYCTRL::GetRecordingState(RecordingState* out) const {
    if (!out)
        return;
    if (isRequested())
        *out = {RecordingState::kByRobot, triggers_};
    else
        out->kind = IsRecording() ? RecordingState::kByOwner : RecordingState::kNone;
}

void VIDEOPLAYCTRL::RestoreRecordingState(const RecordingState& state) {
    if (state.kind == RecordingState::kByOwner)
        StartRecording();
    if (state.kind != RecordingState::kByRobot)
        return;
    int posture = -1, detail = 0;
    GetPostureState(&posture, &detail);
    const auto [onMovement, onSound, movementLevel, soundLevel] = state.triggers;
    if (IsOnStation(posture))
        StartRobotRequested(onMovement, onSound, movementLevel, soundLevel);
}

void VIDEOPLAYCTRL::OnKovaEvent(int event, int, int value, intptr_t, const int32_t*,
                                const int32_t*) {
    switch (event) {
    case kKovaImageFailed:
        return fail(kRecordCameraFailed);
    case kKovaImageOff:
        return fail(kRecordCameraStopped);
    case kKovaReport519:
        if (triggers_.onMovement && reaches(value, kMovement, triggers_.movementLevel))
            machine_.PostEvent(EV_TRIGGER);
        return;
    case kKovaSoundHeard2:
    case kKovaReport1793:
        if (triggers_.onSound && reaches(value, kSound, triggers_.soundLevel))
            machine_.PostEvent(EV_TRIGGER);
        return;
    }
}

// --- the machine's steps -----------------------------------------------------------------------

void VIDEOPLAYCTRL::tell(RecordState state, int reason) {
    if (owner_)
        owner_->OnRecordState(state, reason);
}

void VIDEOPLAYCTRL::fail(RecordFailure reason) {
    machine_.PostEvent(EV_ERROR, reason);
}

void VIDEOPLAYCTRL::loadSettings() {
    settings_ = database_->GetPlayerSettings();
}

/// A camera that runs in another size would give a film without pictures.
bool VIDEOPLAYCTRL::startCamera() {
    if (!IsImageRunning())
        return ImageStart(settings_.imageMode);
    return GetImageMode() == settings_.imageMode || ImageChangeMode(settings_.imageMode);
}

void VIDEOPLAYCTRL::start(RecordState mode) {
    const PLAYER_SETTINGS& set = settings_;
    const bool isByRobot = mode == kRecordRequestedTimeLapse;
    if (!isByRobot)
        triggers_ = {set.autoRec1On, set.autoRec2On, set.autoRec1Value, set.autoRec2Value};

    isAnyRecording_ = true;
    isOpenTold_ = false;
    tell(kRecordOpening, isByRobot);
    if (!startCamera())
        return fail(kRecordCameraFailed);
    if (set.recFlag)
        CK_AUDIOINCTRL::Start(); // the films are worth having without it
    if (!video_.StartPreset(CK_AUDIOINCTRL::GetFormat(), set.imageMode,
                            {.isWmv = set.recWithSound != 0,
                             .segmentSeconds = set.recSegmentMinutes * int64_t(60),
                             .intervalSeconds = set.recValue2,
                             .hasMarker = set.recMarker,
                             .isSilent = !set.recFlag,
                             .isTimeLapse = mode != kRecordContinuous,
                             .recordings = GetRecordingsFolder(set),
                             .info = {isByRobot ? 1 : uint32_t(set.recValue1),
                                      uint32_t(set.recValue2), set.autoRec2On, set.autoRec1On}}))
        fail(kRecordCannotWrite);
}

void VIDEOPLAYCTRL::checkFilm() {
    if (const int failure = video_.GetFailure())
        return fail(RecordFailure(failure));
    if (!video_.IsOpen() || std::exchange(isOpenTold_, true))
        return;
    tell(kRecordStarted);
    tellMode();
}

void VIDEOPLAYCTRL::tellMode() {
    constexpr RecordState kModes[STATE_COUNT] = {{},
                                                 {},
                                                 kRecordContinuous,
                                                 kRecordTimeLapse,
                                                 kRecordBurst,
                                                 kRecordRequestedTimeLapse,
                                                 kRecordRequestedBurst};
    tell(kModes[machine_.GetState()]);
}

void VIDEOPLAYCTRL::tellFinished() {
    while (const auto failure = video_.TakeFinished())
        tell(kRecordFinished, *failure);
}

void VIDEOPLAYCTRL::beginBurst() {
    renewBurst();
    video_.SetIntervalMode(false);
    tell(isRequested() ? kRecordRequestedBurst : kRecordBurst);
}

void VIDEOPLAYCTRL::renewBurst() {
    lastTrigger_ = GetTickCount();
}

void VIDEOPLAYCTRL::checkBurst() {
    if (GetTickCount() - lastTrigger_ > kBurstMs)
        machine_.PostEvent(EV_BURST_OVER);
}

void VIDEOPLAYCTRL::endBurst() {
    video_.SetIntervalMode(true);
    tell(isRequested() ? kRecordRequestedTimeLapse : kRecordTimeLapse);
}

void VIDEOPLAYCTRL::release(int failure) {
    video_.Stop(failure);
    isAnyRecording_ = false;
    CK_AUDIOINCTRL::Stop();
}

void VIDEOPLAYCTRL::stop() {
    release();
    tell(kRecordStopped);
}

void VIDEOPLAYCTRL::stopFailed() {
    const int reason = machine_.GetData();
    release(reason);
    tell(kRecordFailed, reason);
    tell(kRecordStopped);
}

} // namespace VIDEOPLAYCTRL1
