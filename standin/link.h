#pragma once
// The robot's side of one connection to a link server: session, base channels and services.

#include <array>
#include <deque>
#include <memory>
#include <optional>

#include "standin/body.h"
#include "standin/robot.h"
#include "standin/sound.h"

namespace standin {

class SensorStream;
class UploadStream;

/// What all parts of the robot share; only touched on the loop's thread.
struct Common {
    explicit Common(Options wanted) : options(std::move(wanted)), body(loop, options.pace) {}

    Options options;
    Script script;
    Loop loop;
    Body body;
    Robot::Seen seen;
    int battery = 87;
    std::map<int, bool> touched;
    int datagrams = 0;

    /// A datagram that the script may lose or double.
    void send(int descriptor, uint32_t address, uint16_t port, Bytes bytes);
};

/// Packets of one record, each sent after the server's "RDY ".
template <class Record>
class ReportChannel {
public:
    ReportChannel(Common& common, const char (&tag)[5], int descriptor)
        : stream_(common.loop, descriptor, common.script.pacing), tag_(tagOf(tag)) {
        stream_.onBytes = [this](Bytes bytes) -> size_t {
            if (bytes.size() < 8)
                return 0;
            ready_ = true;
            next();
            return 8;
        };
    }
    void report(const Record& record) {
        waiting_.push_back(record);
        next();
    }

private:
    void next() {
        if (!ready_ || waiting_.empty())
            return;
        ready_ = false;
        stream_.send(ByteWriter().u32(tag_).u32(1).put(waiting_.front()).data());
        waiting_.pop_front();
    }

    Stream stream_;
    uint32_t tag_;
    bool ready_ = false;
    std::deque<Record> waiting_;
};

class Link {
public:
    Link(Common& common, int session);
    ~Link();

    std::function<void()> onClosed;

    void message(uint32_t code, uint32_t w1 = 0, uint32_t w2 = 0, uint32_t w3 = 0, uint32_t w4 = 0);
    void semantics(const SEMANTICS_RECORD& record);
    void completed(uint32_t number);
    void reportStatus();
    void reportBattery();
    void sendRaw(Bytes bytes) { session_.send(bytes); }
    void say(Bytes sound);

private:
    // session
    size_t frame(Bytes bytes);
    void challenge(Bytes userId);
    void judge(Bytes answer);
    void answerQuery(ByteReader in, uint32_t count);
    void answerOpen(ByteReader in, uint32_t count);
    void openService(const SERVICE_OPEN_RECORD& service);
    void keepAlive();
    // base channels
    void baseOpened();
    size_t command(Bytes bytes);
    void obey(const ROBOT_COMMAND_RECORD& record);
    bool obeySystem(const ROBOT_COMMAND_RECORD& record);
    void obeyControl(const ROBOT_COMMAND_RECORD& record);
    void answerQuestion(uint32_t semanticsCode);
    void endFunction();
    void setRemote(bool on);
    void obeySpeaker(const ROBOT_COMMAND_RECORD& record);
    void endSaying();
    void listenForSilence();
    void reportSurroundings();
    // camera and microphone
    void nextPicture();
    void nextSound();
    void later(Milliseconds delay, void (Link::*work)());

    Common& common_;
    std::shared_ptr<bool> alive_ = std::make_shared<bool>(true);
    Stream session_;
    std::array<uint8_t, 48> challenge_{};
    std::unique_ptr<Stream> commands_;
    std::unique_ptr<ReportChannel<MESSAGE_RECORD>> messages_;
    std::unique_ptr<ReportChannel<SEMANTICS_RECORD>> semantics_;
    std::unique_ptr<SensorStream> sensors_;
    std::unique_ptr<UploadStream> upload_;

    bool up_ = false;
    bool remote_ = false;
    std::optional<uint32_t> function_; ///< number of the robot function that runs
    std::optional<uint32_t> saying_;   ///< number of the speaker playback that runs
    bool sayingOnce_ = false;
    SoundFormat voice_;
    std::vector<uint8_t> said_;
    Time lastSaid_{};
    std::map<int, std::array<uint32_t, 2>> surroundings_; ///< as last reported
    int volume_ = 2;

    int datagrams_ = -1;
    SERVICE_OPEN_RECORD camera_{}, microphone_{};
    bool cameraOn_ = false, cameraMode_ = false, cameraRuns_ = false;
    bool microphoneOn_ = false, microphoneRuns_ = false;
    Hearing hearing_;
};

} // namespace standin
