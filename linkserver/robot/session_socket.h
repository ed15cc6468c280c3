#pragma once
// The first connection to a robot: login, product information, which services it offers and where
// it shall open them, and the signs of life.

#include <array>
#include <string_view>
#include <vector>

#include "linkserver/robot/robot_channel.h"
#include "protocol/wire/robot_values.h"

/// The owner's per-service state is kept by these numbers.
enum ServiceClass : int {
    kBaseServices = 0,
    kUpload = 1,
    kSensors = 2,
    kImage = 3,
    kMicrophone = 4,
    kSpeaker = 5,
    kServiceClasses = 6,
    kUnknownService = -1,
};
ServiceClass serviceClassOf(const SERVICE_ID& id);

/// Errors besides those of the connection.
enum SessionError : int {
    kPeerClosed = -1,
    kBadFrame = -2,
    kLoginRefused = -3,
    kWrongAddress = -4,
    kWrongLogin = -5,
    kUnknownUser = -6,
};

class CSessionSocket : public RobotChannel {
public:
    /// Every error is 0 or the reason why the session cannot go on. The receiver may close the
    /// session inside any of them.
    class Events {
    public:
        virtual void OnConnected(int error) = 0;
        virtual void OnOwnerInfoRequest(int error) = 0;
        virtual void OnLoginResult(int code) = 0;
        virtual void OnServiceStatus(int error, int serviceClass) = 0;
        virtual void OnServiceOpenResult(int error, int serviceClass) = 0;
        virtual void OnKeepAlive(uint32_t value) = 0;
        virtual void OnProductInfo(const uint8_t info[16], const uint8_t mac[17]) = 0;
        virtual void OnSessionLost() = 0;

    protected:
        ~Events() = default;
    };

    CSessionSocket(Events& events, const RobotValues& values);

    int ConnectToRobot(const platform::Endpoint& robot);
    /// Texts of up to 8 characters count.
    int SendOwnerInfo(std::string_view userId, std::string_view password);
    /// The records stay with the caller, as long as the session lives; their status word becomes
    /// 1 (pending), then the robot's answer.
    int ListServices(SERVICE_QUERY_RECORD* records, size_t count);
    enum class Request { Open, Close };
    int RequestServices(Request request, SERVICE_OPEN_RECORD* records, size_t count);
    int SendKeepAlive(uint32_t seconds);

    size_t receive(Bytes bytes) override;

private:
    enum class State { Idle, Login, Query, Open, Close };
    static constexpr uint32_t kPending = 1;

    /// Records that one call asks about. More than 16 go out in several frames.
    template <class Record>
    struct List {
        Record* records;
        size_t count;
        size_t sent;
    };

    void connected(int error) override;
    void lost(int error) override;
    int dispatch(uint32_t tag, uint32_t count, Bytes payload);
    int answerChallenge(Bytes payload);
    void reportError(int error);
    template <class Record>
    int sendBatch(List<Record>& list, uint32_t tag, size_t recordSize);
    int sendQueries();
    int sendRequests();
    int serviceStatus(uint32_t count, Bytes payload);
    int serviceOpened(uint32_t count, Bytes payload);

    Events& events_;
    RobotValues values_;
    State state_ = State::Idle;
    bool ownerInfoSent_ = false;
    std::array<uint8_t, 8> userId_{}, password_{};
    std::vector<List<SERVICE_QUERY_RECORD>> queries_;
    std::vector<List<SERVICE_OPEN_RECORD>> requests_;
};
