#pragma once
// The robot's side of one connection to a link server: session, base channels and services.

#include <array>
#include <deque>
#include <memory>
#include <optional>

#include "standin/pet.h"

namespace standin {

class SensorStream;
class UploadStream;

/// Packets of one record, each sent after the server's "RDY ".
template <class Record>
class ReportChannel {
public:
    ReportChannel(Pet& pet, const char (&tag)[5], int descriptor)
        : stream_(pet.loop, descriptor, pet.script.pacing), tag_(tagOf(tag)) {
        stream_.onBytes = [this](Bytes bytes) -> size_t {
            if (bytes.size() < 8)
                return 0;
            ready_ = true;
            next();
            return 8;
        };
    }
    void report(const Record& record) {
        constexpr size_t kMostWaiting = 10'000; // for a server that has stopped listening
        if (waiting_.size() < kMostWaiting)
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
    Link(Pet& pet, int session);
    ~Link();

    std::function<void()> onClosed;

    void message(const MESSAGE_RECORD& record);
    void semantics(const SEMANTICS_RECORD& record);
    void completed(uint32_t number);
    /// Ends the robot function that runs, if any.
    void endFunction(bool succeeded);
    void sendRaw(Bytes bytes) { session_.send(bytes); }
    void say(Bytes sound);
    void dropMessages() { messages_.reset(); }

private:
    // session
    size_t frame(Bytes bytes);
    void challenge(Bytes userId);
    void judge(Bytes answer);
    void answerQuery(ByteReader in, uint32_t count);
    void answerOpen(ByteReader in, uint32_t count);
    void openService(const SERVICE_OPEN_RECORD& service);
    void keepAlive();
    void baseOpened();
    // commands, in link_commands.cpp like all that follows
    size_t command(Bytes bytes);
    void obey(const ROBOT_COMMAND_RECORD& record);
    bool obeySystem(const ROBOT_COMMAND_RECORD& record);
    void obeyControl(const ROBOT_COMMAND_RECORD& record);
    void answerQuestion(const ROBOT_COMMAND_RECORD& record);
    void teachCard(const ROBOT_COMMAND_RECORD& record);
    // speaker, camera and microphone
    void obeySpeaker(const ROBOT_COMMAND_RECORD& record);
    void endSaying();
    void listenForSilence();
    void obeyCamera(const ROBOT_COMMAND_RECORD& record);
    void nextPicture();
    void nextSound();
    /// Unless the connection has ended by that age of the robot.
    void at(double age, void (Link::*work)());

    Pet& pet_;
    std::shared_ptr<bool> alive_ = std::make_shared<bool>(true);
    Stream session_;
    std::array<uint8_t, 48> challenge_{};
    std::unique_ptr<Stream> commands_;
    std::unique_ptr<ReportChannel<MESSAGE_RECORD>> messages_;
    std::unique_ptr<ReportChannel<SEMANTICS_RECORD>> semantics_;
    std::unique_ptr<SensorStream> sensors_;
    std::unique_ptr<UploadStream> upload_;

    bool up_ = false;
    std::optional<uint32_t> function_; ///< number of the robot function that runs
    std::optional<uint32_t> saying_;   ///< number of the speaker playback that runs
    bool sayingOnce_ = false;
    SoundFormat voice_;
    std::optional<double> lastSaid_;

    int datagrams_ = -1;
    SERVICE_OPEN_RECORD screen_{}, microphone_{}; ///< where pictures and sound go
    Camera camera_;
    std::optional<SizeCode> pictureSize_;
    bool cameraOn_ = false, cameraRuns_ = false;
    bool microphoneOn_ = false, microphoneRuns_ = false;
    SoundFormat hearing_;
    double pictureDue_ = 0, heardUntil_ = 0; ///< ages of the robot
};

} // namespace standin
