#include "linkserver/robot/command_socket.h"

#include <algorithm>
#include <thread>
#include <utility>

namespace {

MovementKind kindOf(const ROBOT_COMMAND_RECORD& record) {
    return movementKind(record.type, record.subtype);
}

} // namespace

int CCommandSocket::Push(const ROBOT_COMMAND_RECORD& record) {
    if (kindOf(record) != MovementKind::Stop) {
        queue_.push_back(record);
        return sendNext();
    }
    for (const ROBOT_COMMAND_RECORD& waiting : std::exchange(queue_, {record})) {
        if (kindOf(waiting) == MovementKind::Walk)
            events_.OnCommandDropped(waiting.number);
        else
            queue_.push_back(waiting);
    }
    return sendNext();
}

bool CCommandSocket::isQueued(MovementKind kind) const {
    return std::ranges::find(queue_, kind, kindOf) != queue_.end();
}

bool CCommandSocket::needsStop() const {
    return isQueued(MovementKind::Walk) || (!walks_.empty() && !isStopping());
}

bool CCommandSocket::isWalk(uint32_t number) const {
    const auto isIt = [number](const ROBOT_COMMAND_RECORD& waiting) {
        return waiting.number == number && kindOf(waiting) == MovementKind::Walk;
    };
    return std::ranges::count(walks_, number) > 0 || std::ranges::any_of(queue_, isIt);
}

bool CCommandSocket::isStopping() const {
    return untaken_ == MovementKind::Stop || isQueued(MovementKind::Stop);
}

void CCommandSocket::seeStopOff() {
    constexpr std::chrono::milliseconds kOverdue(500), kStep(1);
    const auto self = shared_from_this();
    const auto isHeldBack = [this] {
        return isOpen() && !walks_.empty() && untaken_ != MovementKind::Stop &&
               isQueued(MovementKind::Stop);
    };
    for (readOn(); isHeldBack() && std::chrono::steady_clock::now() < sentAt_ + kOverdue; readOn())
        std::this_thread::sleep_for(kStep);
}

void CCommandSocket::onReported(uint32_t number) {
    if (const auto walk = std::ranges::find(walks_, number); walk != walks_.end())
        walks_.erase(walk);
}

void CCommandSocket::onFunctionDone(uint32_t number) {
    std::erase_if(walks_, [number](uint32_t walk) { return walk < number; });
}

int CCommandSocket::sendNext() {
    if (!canSend_ || queue_.empty())
        return 0;
    canSend_ = false;
    const ROBOT_COMMAND_RECORD record = queue_.front();
    queue_.pop_front();
    untaken_ = kindOf(record);
    sentAt_ = std::chrono::steady_clock::now();
    if (untaken_ == MovementKind::Walk)
        walks_.insert(walks_.end(), record.b21, record.number);
    return send(ByteWriter().tag("CMDP").u32(1).put(record).data());
}

size_t CCommandSocket::receive(Bytes bytes) {
    ByteReader in(bytes);
    const auto answer = in.value<SESSION_FRAME_HEADER>();
    if (!in.ok())
        return 0;
    if (answer.tag != tagOf("RDY ")) {
        events_.OnCommandSocketLost();
        return bytes.size();
    }
    const MovementKind taken = std::exchange(untaken_, MovementKind::Other);
    if (taken == MovementKind::Stop || taken == MovementKind::Posture)
        walks_.clear();
    canSend_ = true;
    if (sendNext() != 0)
        events_.OnCommandSocketLost();
    return sizeof answer;
}
