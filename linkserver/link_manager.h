#pragma once
// One connection to a robot: login, the channels that the robot opens, commands and their answers,
// and what the robot reports.

#include <functional>
#include <string>
#include <vector>

#include "linkserver/robot/command_records.h"
#include "linkserver/robot/command_socket.h"
#include "linkserver/robot/mmftp_client.h"
#include "linkserver/robot/report_socket.h"
#include "linkserver/robot/sensor_socket.h"
#include "linkserver/robot/session_socket.h"
#include "linkserver/server_context.h"

/// Results of commands and requests to the robot.
enum ManagerResult : int {
    kNoSession = -20,
    kConnectFailed = -21,
    kNoAnswer = -30,
    kNoConnection = -31,
    kRobotBusy = -34,
    kRobotError = -35,
    kInsideNotice = -38,
    kNoFolderName = -42,
};

class CLinkManager : public CSessionSocket::Events,
                     public CCommandSocket::Events,
                     public CMessageSocket::Events,
                     public CSemanticsInSocket::Events,
                     public CSensorSocket::Events,
                     public CMMFTPClient::Events {
public:
    CLinkManager(ServerContext& server, int slot);
    virtual ~CLinkManager();

    /// 0: under way. The outcome reaches the clients as "Connect" or "Disconnect".
    int Connect(uint32_t address);
    int Disconnect();
    bool isConnected() const { return session_ != nullptr; }
    platform::Endpoint local() const { return session_ ? session_->local() : platform::Endpoint{}; }
    uint32_t robotAddress() const { return robot_.address; }

    /// By code. The slot's status word shows that a motion was asked for.
    int PlayMotion(uint32_t code, bool secondForm, bool wait, bool reportsStart, uint32_t word84);
    int BuildCommandRecord(int id, bool wait, uint32_t p1, uint32_t p2, uint32_t p3, uint32_t p4);
    /// Without `wait` the command's number, with it 0 for success; else a negative result.
    int SendCommandRecord(ROBOT_COMMAND_RECORD record, bool wait);

    /// The number of the next one.
    uint32_t nextCommand() const { return nextCommand_; }

    /// That command makes the robot walk, or will.
    bool isWalk(uint32_t number) const { return commands_ && commands_->isWalk(number); }
    /// The robot walks, or is about to, and no stop is under way.
    bool needsStop() const { return commands_ && commands_->needsStop(); }
    /// Sends one then. Does not wait.
    void stopWalk();
    /// Leaves no stop in the queue: the next notice to a busy client would keep it there.
    void seeStopOff();
    /// The robot has not taken a stop yet. Reads its answer without the message loop.
    bool isStopUnderWay();

    /// 1 when the robot was asked; whether it agrees is reported later.
    int OpenService(ServiceClass service);

    /// Sensors are known by the ids of the part table.
    int EnableSensors();
    int DisableSensor(int kind);

    int SendPlayFile(const std::string& path);
    /// Refused while the upload speaks the mode `except`.
    int SendFileToFolder(const std::string& path, const std::string& folder, int except);
    int UploadExtract(const std::string& name);
    int UploadMakeDir(const std::string& name);
    int UploadReplaceOn();
    void SetUploadMode(int mode) { uploadMode_ = mode; }

    /// Where pictures and sound shall go; the settings say it until a channel is open.
    void setImagePort(uint16_t port) { imagePort_ = port; }
    void setMicrophonePort(uint16_t port) { microphonePort_ = port; }

    /// From a timer, every 10 s while the session stands.
    void keepAlive();

private:
    struct Wait {
        uint32_t number;
        int status = -1;
        int control = -1; ///< last control mode that the robot reported
        int64_t end = 0;  ///< of the clock, in ms
    };
    struct Service {
        SERVICE_QUERY_RECORD query{};
        SERVICE_OPEN_RECORD open{};
        enum { Idle, Querying, Opening, Open, Closing } state = Idle;
    };

    // session
    void OnConnected(int error) override;
    void OnOwnerInfoRequest(int error) override;
    void OnLoginResult(int code) override;
    void OnServiceStatus(int error, int serviceClass) override;
    void OnServiceOpenResult(int error, int serviceClass) override;
    void OnKeepAlive(uint32_t value) override;
    void OnProductInfo(const uint8_t info[16], const uint8_t mac[17]) override;
    void OnSessionLost() override;
    // channels
    void OnCommandSocketLost() override;
    void OnCommandDropped(uint32_t number) override;
    void OnMessage(const MESSAGE_RECORD& record) override;
    void OnMessageSocketLost() override;
    void OnSemantics(const SEMANTICS_RECORD& record) override;
    void OnSemanticsSocketLost() override;
    void OnSensorReport(uint32_t mode, const std::vector<uint32_t>& ids) override;
    void OnSensorData(const std::vector<SENSOR_DATA_RECORD>& records) override;
    void OnStructure(const std::vector<int>& words) override;
    void OnSensorError(int error) override;
    void OnSensorSocketClosed() override;
    void OnUploadGreeting() override;
    void OnUploadLoggedIn() override;
    void OnTransferResult(int code) override;
    void OnProgress(int bytes) override;
    void OnUploadGoodbye() override;
    void OnUploadLost() override;

    void closeAll(DisconnectReason reason = kLinkEnded);
    void logIn(const lumex::RobotLogin& login);
    bool standsSince(uint32_t connection) const { return session_ && connection == connection_; }
    bool createBaseChannels();
    void baseQueried();
    void baseOpened();
    void serviceQueried(ServiceClass service);
    void serviceOpened(ServiceClass service);
    void reportService(ReportClass kind, int32_t code, const SERVICE_ID& id);
    int listenAt(platform::TcpListener& listener, uint16_t port, SERVICE_OPEN_RECORD& announced);
    /// The robot's next connection at the listener becomes what `make` returns.
    template <class Channel>
    void acceptInto(platform::TcpListener& listener, std::shared_ptr<Channel>& channel,
                    std::function<std::shared_ptr<Channel>()> make,
                    std::function<void()> ready = {});

    void completed(uint32_t number, int status);
    int resultOf(const Wait& wait) const;
    int64_t endOfNewWait() const;
    bool pumpForAnswer(const std::function<bool()>& done, int64_t end);
    void holdMedia(uint16_t posture);
    void onStatus(const MESSAGE_RECORD& message);
    void onControlMode(uint32_t mode);
    void reportRecord(ReportClass kind, const MESSAGE_RECORD& record);
    void tell(const LINK_NOTICE& notice);
    void tellSensors(std::function<void()> tell, bool wantsMore);
    void closeSensors();
    void closeUpload();
    int store(const std::string& path, const std::string& folder);
    ClientRecord& record() { return server_.state.slot(slot_); }
    WPARAM slotWord() const { return WPARAM(slot_) << 16; }

    ServerContext& server_;
    const int slot_;
    platform::Endpoint robot_;
    uint32_t connection_ = 0; ///< counts connections, to tell a new one from one that has gone
    bool closing_ = false;
    bool disconnectRequested_ = false;

    std::shared_ptr<CSessionSocket> session_;
    std::shared_ptr<CCommandSocket> commands_;
    std::shared_ptr<CMessageSocket> messages_;
    std::shared_ptr<CSemanticsInSocket> semantics_;
    std::shared_ptr<CSensorSocket> sensors_;
    std::shared_ptr<CMMFTPClient> upload_;
    platform::TcpListener commandListener_, messageListener_, semanticsListener_, sensorListener_,
        uploadListener_;

    SERVICE_QUERY_RECORD baseQueries_[3]{};
    SERVICE_OPEN_RECORD baseRequests_[3]{};
    Service services_[kServiceClasses];

    uint16_t imagePort_, microphonePort_;

    bool aliveSeen_ = false;
    int alivesMissed_ = 0;

    uint32_t nextCommand_ = 0;
    std::vector<Wait*> waits_;
    /// A wait was in vain, and no command has been confirmed since it began. Commands are still
    /// sent, but nobody waits for them: a client stands still meanwhile.
    bool isSilent_ = false;
    int64_t confirmedAt_ = 0; ///< the latest command; of the clock, in ms
    int telling_ = 0; ///< reports of the message channel that are being told, one inside the other

    int robotDesign_ = 1;
    bool sensorsWanted_ = false; ///< asked for before the robot has opened the channel
    std::vector<int> sensorKinds_;
    std::vector<uint32_t> sensorIds_; ///< the robot's names, in the same order
    int sensorAnswersDue_ = 0;        ///< packets of wanted sensors that it has not named yet
    bool sensorStopping_ = false;

    int uploadMode_ = CMMFTPClient::MultiMedia;
    bool uploadReady_ = false;
};
