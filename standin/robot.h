#pragma once
// A robot made of software. It answers on its own loopback address as the real one does on the
// home network, from a thread of its own, and can be told to misbehave.

#include <functional>
#include <map>
#include <memory>
#include <string>
#include <vector>

#include "partinfo/figure.h"
#include "protocol/wire/robot_protocol.h"
#include "protocol/wire/robot_values.h"
#include "standin/loop.h"
#include "standin/posture.h"
#include "standin/room.h"

namespace standin {

struct Options {
    /// An address of this machine of its own; empty: any that no other stand-in uses.
    std::string address = "127.0.0.2";
    uint16_t webPort = 0; ///< 0: one that the system chooses
    std::string name = "KOVA";
    std::string userId; ///< empty: every owner may log in, to the web pages too
    std::string password;
    RobotValues values;
    double pace = 1; ///< how many times faster than a real robot it moves
    int picturesPerSecond = 15;
    bool reportsSurroundings = true;
    bool lives = false; ///< left to itself it plays and rests, and its battery runs down
    bool answersSearch = false;

    uint32_t seed = 1; ///< of its life and of its diary
    int startDay = 0;  ///< of its diary, yyyymmdd; 0: six weeks before today
    int today = 0;     ///< 0: the calendar's
    int owners = 3;    ///< 0 to 3

    std::string speakerFile; ///< what it is told to say is saved here as a WAVE file
    std::string logFile;     ///< a line for all that it does; README.md lists them
    bool keepsRecord = true; ///< fills the lists of `Robot::Seen`, which grow without end
    std::function<void(const std::string& title)> onMotion; ///< for one that was asked for
};

/// What the web server does instead of sending a page.
struct PageFault {
    int status = 0;    ///< this one, without the page
    bool cut = false;  ///< only half of the page comes
    bool held = false; ///< no answer until a script without this comes
    std::string body;  ///< in place of the page's own
};

/// Misbehaviour. Set it before or while a connection stands.
struct Script {
    Pacing pacing;                            ///< of everything that goes over TCP
    int loginResult = -1;                     ///< "ATRS" with this code; -1: judge the digest
    std::map<uint32_t, uint32_t> queryStatus; ///< service kind to the answer when asked about it
    std::map<uint32_t, uint32_t> openStatus;  ///< likewise when it shall open
    int completionStatus = 1;
    bool completes = true;        ///< reports the end of commands
    bool completesMotions = true; ///< likewise, for what moves the body
    bool answersQuestions = true; ///< for its volume, battery, mood and cards
    bool keepsAlive = true;
    int loseEvery = 0;                      ///< every n-th datagram is lost
    int doubleEvery = 0;                    ///< every n-th is sent twice
    std::map<std::string, PageFault> pages; ///< by path; "*" for all others
};

/// Sensors that a hand can touch.
enum TouchSensor { kHead = 6, kChin = 8, kBackFront = 26, kBackMiddle = 38, kBackRear = 39 };

class Robot {
public:
    explicit Robot(Options options = {});
    ~Robot();

    /// False when the address cannot be had, for example because another stand-in uses it.
    bool start();
    void stop();
    const std::string& address() const;
    uint16_t webPort() const;

    Script script() const;
    void setScript(const Script& script);
    /// The connection breaks, as when the robot leaves the network's reach.
    void dropConnection();
    /// Only the channel on which it reports completions and its state.
    void dropMessages();
    /// Announces it, drops the connection a second later, and stays away for a while.
    void restart(double secondsAway = 20);
    void setToday(int date);

    // What happens to it. `obey` in orders.h takes the same as a line of text.
    void touch(int sensorId, bool on);
    /// Touches them together, and lets go after half a second.
    void pat(const std::vector<int>& sensorIds);
    /// A spoken command.
    void hear(int code, int degreesToTheLeft = 0);
    void hearNoise(int level);   ///< 1 to 5
    void seeMovement(int level); ///< 1 to 5
    /// Puts one of many different cards on the easel; 0 takes it away.
    void showCard(int design);
    /// Takes a thing out of the room, or brings it back.
    void setThere(Thing::Kind thing, bool isThere);
    void setBattery(int level);
    void lift();
    void fall();
    void putDown();
    /// Any status, also one that has no name.
    void setPosture(Posture posture);
    void setPlace(Place place);
    void seeCliff();
    void bump();
    void holdBone(bool holds);
    /// Numbers of control/robot_activity.h.
    void setMood(int mood);
    void setActivity(int kind, int pastime = 0);
    /// Each 0 to 3: how movement and sound shall trigger the recording.
    void askForRecording(int movement, int sound);
    void endRecording();
    /// Tells that camera and sound rest, or go on.
    void pauseMedia(bool paused);

    // Raw reports, sent when the server is ready for them.
    void report(uint16_t code, std::array<int32_t, 4> values, int flag = 1, int level = 0);
    void sendMessage(uint32_t code, uint32_t w1 = 0, uint32_t w2 = 0, uint32_t w3 = 0,
                     uint32_t w4 = 0);
    /// Any bytes, as they are, on the session.
    void sendSession(const std::vector<uint8_t>& bytes);
    /// A line of the caller's own in the log.
    void note(const std::string& line);

    struct Seen {
        std::vector<ROBOT_COMMAND_RECORD> commands;
        std::map<std::string, std::vector<uint8_t>> files; ///< uploaded, by remote name
        std::vector<uint8_t> sound;                        ///< to the speaker
        std::vector<size_t> soundPackets;                  ///< sizes of its datagrams
        std::vector<std::string> requests;                 ///< paths asked of the web server
        std::vector<std::string> log;                      ///< its lines, without their times
        int logins = 0;
        int keepAlives = 0;
        int pictures = 0;
        bool connected = false; ///< the three base channels stand

        // How it is at this moment.
        Place place;
        Posture posture = Standing;
        partinfo::Pose pose;
        double headPan = 0, headTilt = 0; ///< degrees: to the left, above the horizon
        bool walking = false;
        bool busy = false; ///< with a walk, a motion or a change of posture
        bool remote = false;
        bool holding = false;
        int volume = 0;
        int battery = 0;
        Room room;
    };
    Seen seen() const;
    /// Waits until it has seen what the caller expects; false after the limit.
    bool waitFor(const std::function<bool(const Seen&)>& expected, int limitMs = 5000) const;

private:
    struct Parts;
    std::unique_ptr<Parts> parts_;
};

} // namespace standin
