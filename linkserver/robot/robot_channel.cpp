#include "linkserver/robot/robot_channel.h"

void RobotChannel::attach(std::unique_ptr<platform::TcpSocket> socket) {
    const std::weak_ptr<RobotChannel> weak = weak_from_this();
    socket->onBytes = [weak](Bytes bytes) {
        const auto self = weak.lock();
        return self ? self->receive(bytes) : 0;
    };
    socket->onClosed = [weak](int error) {
        if (const auto self = weak.lock())
            self->lost(error);
    };
    socket->onConnected = [weak](int error) {
        if (const auto self = weak.lock())
            self->connected(error);
    };
    socket_ = std::move(socket);
}

void RobotChannel::readOn() {
    const auto self = shared_from_this();
    if (socket_)
        socket_->readNow();
}

void RobotChannel::close() {
    if (socket_)
        socket_->close();
}

int RobotChannel::send(Bytes bytes) {
    return socket_ ? socket_->send(bytes) : platform::kConnectionReset;
}
