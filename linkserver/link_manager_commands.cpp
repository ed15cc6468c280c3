// Commands to the robot and what it reports of them and of itself.

#include <algorithm>
#include <utility>

#include "linkserver/link_manager.h"
#include "platform/core/clock.h"
#include "protocol/link/robot_commands.h"

namespace {

constexpr uint32_t kLastNumber = 0x7FFFFFFF;
constexpr int kDeepest = 8; // a client that asks again inside each answer has to stop somewhere

// The robot wants these after its posture or control changed under remote control.
constexpr uint32_t kSettleMotion = 0x01001600;
constexpr uint32_t kGetUpMotion = 0x01001300;
constexpr uint16_t kFallen = 7;

int64_t nowMs() {
    return platform::clock().steadyMicros() / 1000;
}

bool isKnownStatus(uint32_t value) {
    return value >= 1 && value <= 5;
}

} // namespace

// --- sending -----------------------------------------------------------------------------------

int CLinkManager::BuildCommandRecord(int id, bool wait, uint32_t p1, uint32_t p2, uint32_t p3,
                                     uint32_t p4) {
    if (closing_)
        return kNoConnection;
    if (!session_)
        return kNoSession;
    return SendCommandRecord(commandRecord({id, p1, p2, p3, p4, local().address, imagePort_}),
                             wait);
}

int CLinkManager::PlayMotion(uint32_t code, bool secondForm, bool wait, bool reportsStart,
                             uint32_t word84) {
    record().status = 4;
    const int result =
        SendCommandRecord(playMotionRecord(code, secondForm, reportsStart, word84), wait);
    if (wait)
        record().status = 1;
    return result;
}

int CLinkManager::SendCommandRecord(ROBOT_COMMAND_RECORD command, bool wait) {
    if (closing_ || !commands_)
        return kNoConnection;
    Wait answer{command.number = nextCommand_};
    if (commands_->Push(command) != 0) {
        closeAll();
        return kNoConnection;
    }
    record().lastCommand = int32_t(command.number);
    nextCommand_ = command.number == kLastNumber ? 0 : command.number + 1;
    if (!wait)
        return int(command.number);
    if (isSilent_ || !messages_) // on which the answer would come
        return kNoAnswer;
    if (telling_ > 0 && (telling_ > kDeepest || !messages_->canReadOn()))
        return kInsideNotice;

    const bool wasRemote = record().remote != 0;
    const bool changesControl = (command.code == kTakeControl && !wasRemote) ||
                                (command.code == kGiveControlBack && wasRemote);
    const int control = command.code == kTakeControl;
    const uint32_t connection = connection_;
    const auto isAnswered = [&] {
        return changesControl
                   ? answer.status == 2 || (answer.status > 0 && answer.control == control)
                   : answer.status != -1;
    };
    const auto hasEnded = [&] { return !standsSince(connection) || record().windowCount == 0; };
    answer.end = endOfNewWait();
    waits_.push_back(&answer);
    const bool isInTime =
        pumpForAnswer([&] { return hasEnded() || !messages_ || isAnswered(); }, answer.end);
    std::erase(waits_, &answer);
    if (!isInTime && standsSince(connection))
        isSilent_ = confirmedAt_ <= answer.end - lumex::kAnswerLimitMs;

    if (disconnectRequested_)
        return kNoConnection;
    if (hasEnded() || !isAnswered())
        return kNoAnswer;
    const int result = resultOf(answer);
    if (result == 0 && (command.code == kTakeControl || command.code == kGiveControlBack))
        record().remote = control;
    return result;
}

/// A wait cannot return before one that began inside it, so that one ends with it.
int64_t CLinkManager::endOfNewWait() const {
    const auto open = std::ranges::find(waits_, -1, &Wait::status);
    return open != waits_.end() ? (*open)->end : nowMs() + lumex::kAnswerLimitMs;
}

/// While a report is being told the loop does not read the channel on which the answer comes: that
/// call has not returned. It happens to clients that ask inside their notice, and by chance to any.
bool CLinkManager::pumpForAnswer(const std::function<bool()>& done, int64_t end) {
    constexpr int kStepMs = 2;
    const auto isOver = [&] { return done() || nowMs() >= end; };
    if (telling_ == 0) {
        platform::pumpUntil(isOver, int(std::max<int64_t>(end - nowMs(), 0)));
        return done();
    }
    while (!platform::pumpUntil(isOver, kStepMs))
        if (const auto messages = messages_)
            messages->readOn();
    return done();
}

int CLinkManager::resultOf(const Wait& wait) const {
    if (wait.status < 0)
        return kRobotError;
    if (wait.status >= 2 && wait.status <= 4)
        return kNoConnection;
    return wait.status == 5 ? kRobotBusy : 0;
}

void CLinkManager::OnCommandSocketLost() {
    closeAll();
}

// --- stopping ----------------------------------------------------------------------------------

void CLinkManager::stopWalk() {
    constexpr MotionRecord kStop = {.type = 0x08, .subtype = 3, .pattern = 0x81, .speed = 0xFF};
    static_assert(movementKind(kStop.type, kStop.subtype) == MovementKind::Stop);
    if (needsStop() && record().remote)
        SendCommandRecord(motionRecord(kStop, MotionForm::First), false);
}

void CLinkManager::seeStopOff() {
    if (commands_)
        commands_->seeStopOff();
}

bool CLinkManager::isStopUnderWay() {
    if (commands_ && commands_->isStopping())
        commands_->readOn();
    return commands_ && commands_->isStopping();
}

/// Told as the robot tells what it has cut short, when the client knows the number.
void CLinkManager::OnCommandDropped(uint32_t number) {
    constexpr uint32_t kCutShort = 2;
    server_.later([this, number, connection = connection_] {
        if (!standsSince(connection))
            return;
        if (const auto wait = std::ranges::find(waits_, number, &Wait::number);
            wait != waits_.end())
            (*wait)->status = kCutShort;
        reportRecord(kCommandReport, {kCommandCompleted, {number, kCutShort}});
    });
}

// --- messages ----------------------------------------------------------------------------------

void CLinkManager::completed(uint32_t number, int status) {
    isSilent_ = false;
    confirmedAt_ = nowMs();
    if (commands_)
        commands_->onReported(number);
    for (Wait* wait : waits_)
        if (wait->number == number && wait->status == -1)
            wait->status = status;
    if (uint16_t& robot = record().status; robot == 4 || robot == 5)
        robot = 1; // no longer busy
}

void CLinkManager::tell(const LINK_NOTICE& notice) {
    ++telling_;
    server_.notifier.notice(slot_, kReportNotice, notice);
    --telling_;
}

void CLinkManager::reportRecord(ReportClass kind, const MESSAGE_RECORD& message) {
    LINK_NOTICE notice{slot_, kind, int32_t(message.words[1] & 0xFFFF), {}, {}, {}};
    std::ranges::copy(message.words, notice.values);
    tell(notice);
}

void CLinkManager::OnMessage(const MESSAGE_RECORD& message) {
    const uint32_t value = message.words[1];
    ClientRecord& slot = record();
    switch (message.code) {
    case kCommandCompleted:
        completed(message.words[0], int(value));
        reportRecord(kCommandReport, message);
        return;
    case kRobotStatus:
        onStatus(message);
        return;
    case kBatteryLevel:
        slot.battery = int32_t(value);
        server_.notifier.post(slot_, kLinkBatteryLevel, slotWord(), LPARAM(int32_t(value)));
        return;
    case kRobotUp:
        server_.limitConnecting(slot_, false);
        slot.status = 1;
        server_.notifier.post(slot_, kLinkConnect, slotWord(), 0);
        server_.slotReady(slot_);
        server_.dialogs->robotConnected(slot_);
        return;
    case kControlMode:
        onControlMode(value);
        return;
    case kMovementMode:
        slot.movementMode = value;
        return;
    case kFunctionCompleted:
        if (commands_)
            commands_->onFunctionDone(message.words[0]);
        completed(message.words[0], int(value));
        PlayMotion(kSettleMotion, false, false, true, 0);
        slot.remote = 1;
        slot.remoteChanging = 0;
        server_.notifier.post(slot_, kLinkRemoteNotify, slotWord(), 1);
        reportRecord(kStateReport, message);
        return;
    }
}

void CLinkManager::holdMedia(uint16_t posture) {
    record().mediaHold = isKnownStatus(posture) ? 0 : 1;
}

void CLinkManager::onStatus(const MESSAGE_RECORD& message) {
    constexpr uint16_t kQuietPostures[] = {0x2000, 0x3000};
    const uint32_t value = message.words[1];
    const uint16_t posture = uint16_t(value >> 16), status = uint16_t(value);
    ClientRecord& slot = record();
    for (Wait* wait : waits_)
        if (wait->number == message.words[0])
            wait->status = 1;
    slot.posture = posture;
    if (isKnownStatus(posture))
        slot.status = status;
    const uint16_t told = slot.status;
    if (slot.remote == 1) {
        if (posture == kFallen)
            PlayMotion(kGetUpMotion, false, false, true, 0);
        else if (std::ranges::find(kQuietPostures, posture) == std::end(kQuietPostures))
            PlayMotion(kSettleMotion, false, false, true, 0);
        holdMedia(posture);
    }
    const LINK_NOTICE notice{slot_, kStatusReport, int32_t(uint32_t(posture) << 16 | told), {}, {},
                             {}};
    tell(notice);
}

void CLinkManager::onControlMode(uint32_t mode) {
    ClientRecord& slot = record();
    if (mode == 1) {
        PlayMotion(slot.posture == kFallen ? kGetUpMotion : kSettleMotion, false, false, true, 0);
        holdMedia(slot.posture);
    }
    for (Wait* wait : waits_)
        wait->control = mode != 0;
    slot.remote = int32_t(mode);
    if (mode == 0)
        slot.remoteChanging = 0;
    server_.notifier.post(slot_, kLinkRemoteNotify, slotWord(), LPARAM(mode));
}

void CLinkManager::OnMessageSocketLost() {
    if (const auto lost = std::exchange(messages_, nullptr))
        lost->close();
}

// --- input semantics ---------------------------------------------------------------------------

void CLinkManager::OnSemantics(const SEMANTICS_RECORD& semantics) {
    enum Code { Battery = 2052, MediaPause = 3608, ControlPermission = 3612 };
    ClientRecord& slot = record();
    switch (semantics.code) {
    case Battery:
        slot.battery = int32_t(semantics.values[1]);
        server_.notifier.post(slot_, kLinkBatteryLevel, slotWord(), LPARAM(slot.battery));
        break;
    case MediaPause:
        slot.mediaHold = semantics.flag == 1 ? 0 : 1;
        break;
    case ControlPermission:
        if (semantics.values[0] == 4 || semantics.values[0] == 5)
            slot.externalControl = semantics.values[0] == 5;
        break;
    }
    LINK_NOTICE notice{};
    notice.slot = slot_;
    notice.code = int32_t(uint32_t(semantics.codeHigh) << 16 | semantics.code);
    std::ranges::copy(semantics.values, notice.values);
    notice.further[0] = semantics.flag;
    notice.further[1] = semantics.further1;
    notice.further[2] = semantics.further2;
    notice.further[3] = int32_t(semantics.further3);
    server_.notifier.notice(slot_, kInputSemanticsNotice, notice);
}

void CLinkManager::OnSemanticsSocketLost() {
    if (const auto lost = std::exchange(semantics_, nullptr))
        lost->close();
}
