#pragma once
// The connection on which command records go to the robot, one at a time: the next leaves when the
// robot has said that it is ready.

#include <deque>

#include "linkserver/robot/robot_channel.h"

class CCommandSocket : public RobotChannel {
public:
    class Events {
    public:
        /// The robot has closed it, it broke, or what came is no answer.
        virtual void OnCommandSocketLost() = 0;

    protected:
        ~Events() = default;
    };

    explicit CCommandSocket(Events& events) : events_(events) {}

    /// Keeps a copy until its turn. 0 or an error of the connection.
    int Push(const ROBOT_COMMAND_RECORD& record);

    size_t receive(Bytes bytes) override;

private:
    void lost(int error) override { events_.OnCommandSocketLost(); }
    int sendNext();

    Events& events_;
    std::deque<ROBOT_COMMAND_RECORD> queue_;
    bool canSend_ = false;
};
