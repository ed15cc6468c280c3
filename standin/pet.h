#pragma once
// The one model of room, body and mind, which connections, web pages and orders all share. It is
// only touched on the loop's thread.

#include <fstream>
#include <set>

#include "standin/body.h"
#include "standin/mind.h"
#include "standin/robot.h"
#include "standin/senses.h"
#include "standin/sound.h"

namespace standin {

class Link;

struct Pet : private Body::Listener {
    explicit Pet(Options wanted);
    virtual ~Pet();

    /// Lets its time run, from now on.
    void wake();
    /// Seconds since it was made, by the real clock.
    double age() const;
    /// Runs it at that age; at once when that is past.
    void postAt(double age, std::function<void()> work);

    bool isRemote() const { return remote_; }
    void setRemote(bool on);
    /// A record that moves the body.
    void play(const ROBOT_COMMAND_RECORD& record);

    /// A line of its log.
    void note(const std::string& line);
    // Without a connection these are lost.
    void message(uint32_t code, uint32_t w1 = 0, uint32_t w2 = 0, uint32_t w3 = 0, uint32_t w4 = 0);
    void report(Report code, const Values& values = {}, int flag = kBegins, int level = 0);
    void reportStatus();
    void reportBattery();
    void bumped() override;
    /// A datagram that the script may lose or double.
    void send(int descriptor, uint32_t address, uint16_t port, Bytes bytes);

    Options options;
    Script script;
    Loop loop;
    Room room;
    Body body{room, *this};
    Senses senses{*this};
    Mind mind{*this};
    RoomSound sound;
    SpeakerFile speakerFile;
    std::set<int> touched;
    int volume = 2;
    Robot::Seen seen;
    std::unique_ptr<Link> link;

private:
    void completed(uint32_t command) override;
    void postureChanged() override;
    void motionBegan(const Move& move) override;
    void tick();
    Move moveOf(const ROBOT_COMMAND_RECORD& record);
    Move walkOf(const ROBOT_COMMAND_RECORD& record);
    Move postureOf(const ROBOT_COMMAND_RECORD& record);

    Time born_ = std::chrono::steady_clock::now();
    double lived_ = 0, lookedAt_ = 0, surveyedAt_ = 0; ///< ages
    bool remote_ = false;
    int datagrams_ = 0;
    std::ofstream log_;
};

/// Rounded, for the log.
std::string whole(double number);

} // namespace standin
