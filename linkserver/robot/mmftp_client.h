#pragma once
// Sends files to the robot in its dialect of FTP: the server is the client, but the robot opens
// both connections.

#include <cstdio>
#include <string>

#include "linkserver/robot/robot_channel.h"

class CMMFTPClient : public RobotChannel {
public:
    class Events {
    public:
        virtual void OnUploadGreeting() = 0;
        virtual void OnUploadLoggedIn() = 0;
        /// A transfer has ended: 0, the robot's reply code, or an error.
        virtual void OnTransferResult(int code) = 0;
        virtual void OnProgress(int bytes) = 0;
        /// The robot has said goodbye.
        virtual void OnUploadGoodbye() = 0;
        /// It broke or made no sense, with no transfer to blame it on.
        virtual void OnUploadLost() = 0;

    protected:
        ~Events() = default;
    };

    enum Error : int {
        kNoFile = -1,
        kShortFile = -2,
        kNoDataPort = -3,
        kWrongReply = -4,
        kBadName = -6,
        kBusy = -34, ///< another file is under way
    };

    /// Which dialect the robot shall speak from the login on.
    enum Mode : int { PlainFtp = 0, MultiMedia = 1 };

    CMMFTPClient(Events& events, uint16_t dataPort) : events_(events), dataPort_(dataPort) {}
    ~CMMFTPClient() override;

    int Login(const std::string& account, int mode);
    /// 0 when the transfer has begun; its end comes as an event.
    int Store(const std::string& remoteName, const std::string& localPath);
    int Extract(const std::string& name);
    int MakeFolder(const std::string& name);
    int ReplaceOn();
    void Quit();

    size_t receive(Bytes bytes) override;

private:
    enum class State {
        Closed = 0,
        Connected = 1,
        Idle = 2,
        TypeSent = 3,
        PortSent = 4,
        Transferring = 5,
        FolderSent = 8,
        ReplaceSent = 9,
    };
    void lost(int error) override;
    void reply(int code);
    int sendLine(const std::string& line);
    int sendPort();
    void sendMore();
    void fail(int error);
    void endData();
    int prepareData();

    Events& events_;
    uint16_t dataPort_;
    std::string account_;
    int mode_ = MultiMedia;
    State state_ = State::Connected;
    bool typeSet_ = false;
    bool mayBegin_ = false; ///< the robot has said that it waits for the file
    std::string remoteName_, portArgument_;
    std::FILE* file_ = nullptr;
    int64_t left_ = 0; ///< bytes not read yet
    platform::TcpListener listener_;
    std::unique_ptr<platform::TcpSocket> data_;
};
