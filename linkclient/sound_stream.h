#pragma once
// Sends a sound to the robot's speaker at the speed at which it plays, from a thread of its own.

#include <atomic>
#include <functional>
#include <optional>
#include <string>
#include <thread>

/// A WAVE file that the speaker can play.
struct RobotSound {
    int mode; ///< the robot's sound mode
    std::string samples;
};
std::optional<RobotSound> readRobotSound(const std::string& path);

class SoundStream {
public:
    static constexpr int kChunk = 1024;

    SoundStream() = default;
    ~SoundStream() { stop(); }

    /// `send` gets each piece and `ended` comes once behind the last, both on the new thread.
    /// False when the thread cannot start.
    bool start(RobotSound sound, std::function<void(const char* data, int size)> send,
               std::function<void()> ended);
    /// Serves what is sent to this thread until the other has ended: it may wait for the server,
    /// which may wait for us.
    void stop();

private:
    void run(const RobotSound& sound, const std::function<void(const char*, int)>& send);

    std::thread thread_;
    std::atomic<bool> stopping_{false};
    int endEvent_ = -1;
};
