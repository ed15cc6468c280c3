#pragma once
// A robot made of software. It answers on its own loopback address as the real one does on the
// home network, from a thread of its own, and can be told to misbehave.

#include <functional>
#include <map>
#include <memory>
#include <string>
#include <vector>

#include "protocol/wire/robot_protocol.h"
#include "protocol/wire/robot_values.h"
#include "standin/loop.h"

namespace standin {

struct Options {
    /// An address of this machine of its own; empty: any that no other stand-in uses.
    std::string address = "127.0.0.2";
    uint16_t webPort = 0; ///< 0: one that the system chooses
    std::string name = "KOVA";
    std::string userId; ///< empty: every owner may log in
    std::string password;
    RobotValues values;
    double pace = 1; ///< how many times faster than a real robot it moves
    int picturesPerSecond = 15;
    std::string speakerFile; ///< what it is told to say is saved here as a WAVE file
    bool reportsSurroundings = true;
};

/// Misbehaviour. Set it before or while a connection stands.
struct Script {
    Pacing pacing;                            ///< of everything that goes over TCP
    int loginResult = -1;                     ///< "ATRS" with this code; -1: judge the digest
    std::map<uint32_t, uint32_t> queryStatus; ///< service kind to the answer when asked about it
    std::map<uint32_t, uint32_t> openStatus;  ///< likewise when it shall open
    int completionStatus = 1;
    bool completes = true; ///< reports the end of commands
    bool keepsAlive = true;
    int loseEvery = 0;   ///< every n-th datagram is lost
    int doubleEvery = 0; ///< every n-th is sent twice
};

class Robot {
public:
    explicit Robot(Options options = {});
    ~Robot();

    /// False when the address cannot be had, for example because another stand-in uses it.
    bool start();
    void stop();
    const std::string& address() const;
    uint16_t webPort() const;

    void setScript(const Script& script);
    /// The connection breaks, as when the robot leaves the network's reach.
    void dropConnection();

    void touch(int sensorId, bool on);
    void setBattery(int level);
    /// Raw reports, sent when the server is ready for them.
    void sendMessage(uint32_t code, uint32_t w1 = 0, uint32_t w2 = 0, uint32_t w3 = 0,
                     uint32_t w4 = 0);
    void sendSemantics(const SEMANTICS_RECORD& record);
    /// Any bytes, as they are, on the session.
    void sendSession(const std::vector<uint8_t>& bytes);

    struct Seen {
        std::vector<ROBOT_COMMAND_RECORD> commands;
        std::map<std::string, std::vector<uint8_t>> files; ///< uploaded, by remote name
        std::vector<uint8_t> sound;                        ///< to the speaker
        std::vector<size_t> soundPackets;                  ///< sizes of its datagrams
        int logins = 0;
        int keepAlives = 0;
        int pictures = 0;
        bool connected = false; ///< the three base channels stand
    };
    Seen seen() const;
    /// Waits until it has seen what the caller expects; false after the limit.
    bool waitFor(const std::function<bool(const Seen&)>& expected, int limitMs = 5000) const;

private:
    struct Parts;
    std::unique_ptr<Parts> parts_;
};

} // namespace standin
