#pragma once
// Sends a sound to the robot's speaker at the speed at which it plays, from a thread of its own.

#include <atomic>
#include <functional>
#include <thread>

#include "protocol/link/robot_sound.h"

class SoundStream {
public:
    SoundStream() = default;
    ~SoundStream() { stop(); }

    /// `send` gets each piece and `ended` comes once behind the last, both on the new thread.
    /// False when the thread cannot start.
    bool start(lumex::RobotSound sound, std::function<void(const char* data, int size)> send,
               std::function<void()> ended);
    /// Serves what is sent to this thread until the other has ended: it may wait for the server,
    /// which may wait for us.
    void stop();

private:
    void run(const lumex::RobotSound& sound, const std::function<void(const char*, int)>& send);

    std::thread thread_;
    std::atomic<bool> stopping_{false};
    int endEvent_ = -1;
};
