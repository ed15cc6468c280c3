#pragma once
// The connection on which command records go to the robot, one at a time: the next leaves when the
// robot has said that it is ready. A stop goes first, and takes the place of the walks that wait.

#include <chrono>
#include <deque>
#include <vector>

#include "linkserver/robot/robot_channel.h"
#include "protocol/link/movement_kind.h"

class CCommandSocket : public RobotChannel {
public:
    class Events {
    public:
        /// The robot has closed it, it broke, or what came is no answer.
        virtual void OnCommandSocketLost() = 0;
        /// A walk is never sent. From inside `Push`.
        virtual void OnCommandDropped(uint32_t number) = 0;

    protected:
        ~Events() = default;
    };

    explicit CCommandSocket(Events& events) : events_(events) {}

    /// Keeps a copy until its turn. 0 or an error of the connection.
    int Push(const ROBOT_COMMAND_RECORD& record);

    /// A walk waits, or the robot has one that it was not told to end. A posture ends it too, but
    /// only once the robot has taken that.
    bool needsStop() const;
    /// That one waits, or the robot has not told its end.
    bool isWalk(uint32_t number) const;
    /// A stop waits, or the robot has not said yet that it has taken it.
    bool isStopping() const;
    /// Reads on until the stop for a robot that walks has left, or the robot's answer is overdue.
    void seeStopOff();
    /// The robot reports the start or the end of a command.
    void onReported(uint32_t number);
    /// It has carried out a function, with which it began after all earlier walks.
    void onFunctionDone(uint32_t number);

    size_t receive(Bytes bytes) override;

private:
    void lost(int error) override { events_.OnCommandSocketLost(); }
    int sendNext();
    bool isQueued(MovementKind kind) const;

    Events& events_;
    std::deque<ROBOT_COMMAND_RECORD> queue_;
    bool canSend_ = false;
    MovementKind untaken_ = MovementKind::Other;   ///< of the record that is on its way
    std::chrono::steady_clock::time_point sentAt_; ///< likewise
    std::vector<uint32_t> walks_;                  ///< sent; each as often as reports are due
};
