#pragma once
// Base of every TCP connection with the robot. A channel is owned through a shared pointer, and
// its calls hold one too: an owner may close and forget it inside any event, for example while a
// notice that the event sends is answered by a client's request.

#include <memory>

#include "platform/net/socket.h"
#include "protocol/wire/robot_protocol.h"

class RobotChannel : public std::enable_shared_from_this<RobotChannel> {
public:
    virtual ~RobotChannel() = default;
    RobotChannel(const RobotChannel&) = delete;
    RobotChannel& operator=(const RobotChannel&) = delete;

    /// Takes over an accepted or connecting socket.
    void attach(std::unique_ptr<platform::TcpSocket> socket);
    /// Whatever has arrived and is not used up yet, any bytes at all. Answers how many are now;
    /// 0: wait for more.
    virtual size_t receive(Bytes bytes) = 0;

    /// Handles what has arrived, without the message loop.
    void readOn();
    void close();
    bool isOpen() const { return socket_ && socket_->isOpen(); }
    platform::Endpoint local() const { return socket_ ? socket_->local() : platform::Endpoint{}; }
    platform::Endpoint peer() const { return socket_ ? socket_->peer() : platform::Endpoint{}; }

protected:
    RobotChannel() = default;
    /// 0 or an error of the connection.
    int send(Bytes bytes);
    /// The robot ended the connection (0) or it broke.
    virtual void lost(int error) = 0;
    virtual void connected(int error) {}

    std::unique_ptr<platform::TcpSocket> socket_;
};
