#include "linkserver/robot/command_socket.h"

int CCommandSocket::Push(const ROBOT_COMMAND_RECORD& record) {
    queue_.push_back(record);
    return sendNext();
}

int CCommandSocket::sendNext() {
    if (!canSend_ || queue_.empty())
        return 0;
    canSend_ = false;
    const ROBOT_COMMAND_RECORD record = queue_.front();
    queue_.pop_front();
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
    canSend_ = true;
    if (sendNext() != 0)
        events_.OnCommandSocketLost();
    return sizeof answer;
}
