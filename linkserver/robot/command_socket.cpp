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
    return isQueued(MovementKind::Walk) || (walks_ && !isStopping());
}

bool CCommandSocket::isStopping() const {
    return untaken_ == MovementKind::Stop || isQueued(MovementKind::Stop);
}

void CCommandSocket::seeStopOff() {
    constexpr std::chrono::milliseconds kOverdue(500), kStep(1);
    const auto self = shared_from_this();
    const auto isHeldBack = [this] {
        return isOpen() && walks_ && untaken_ != MovementKind::Stop && isQueued(MovementKind::Stop);
    };
    for (readOn(); isHeldBack() && std::chrono::steady_clock::now() < sentAt_ + kOverdue; readOn())
        std::this_thread::sleep_for(kStep);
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
        walks_ = true;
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
        walks_ = false;
    canSend_ = true;
    if (sendNext() != 0)
        events_.OnCommandSocketLost();
    return sizeof answer;
}
