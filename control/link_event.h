#pragma once
// What the link client tells, as the machines see it.

#include <array>
#include <cstdint>

#include "protocol/link/link_records.h"

enum class LinkNotice : int32_t {
    Connect,
    Disconnect,
    Semantics,      ///< a report about the robot or a command
    InputSemantics, ///< something that the robot perceives
    SensorData,
    ClientUpdate, ///< this program has joined or left a shared connection
    BatteryLevel,
    MMFTPSending,
    ImageTPUpdate,
    ServerLock,
    SensorEnable,
    SensorDisable,
    RemoteNotify,
    // These two never become events of the machines.
    ProductID,
    AudioTPUpdate,
};

/// A service of the robot, and the codes of its answers.
struct RobotService {
    int number;
    int granted;
    int refused[2]; ///< when asked about, when asked to open
};
inline constexpr RobotService kSensorNetService = {1, 1280, {35, 36}};
inline constexpr RobotService kImageNetService = {2, 256, {1, 2}};
inline constexpr RobotService kMicrophoneNetService = {3, 512, {17, 18}};
inline constexpr RobotService kSpeakerNetService = {4, 1536, {21, 22}};

enum class ServiceAnswer { None, Granted, Refused };

struct KOVA_LINK_EVENT {
    static constexpr intptr_t kUnanswered = -1; ///< the robot's own words are positive

    LinkNotice notice = LinkNotice::Connect;
    uint32_t wParam = 0;
    intptr_t lParam = 0;
    int32_t code = 0; ///< of input semantics
    std::array<int32_t, 4> values{}, extra{};

    uint32_t low() const { return wParam & 0xFFFF; }
    bool isReport(int reportClass) const {
        return notice == LinkNotice::Semantics && low() == uint32_t(reportClass);
    }
    /// Both are reported of a command; a robot function is taken first and ends later.
    bool isAnswerTo(int commandNumber, int reportClass = kCommandReport) const {
        return commandNumber >= 0 && isReport(reportClass) && values[0] == commandNumber;
    }
    bool succeeded() const { return lParam == 1; }
    /// Ours, in place of one that the robot owes for too long.
    bool isUnanswered() const { return lParam == kUnanswered; }
    ServiceAnswer answerOf(const RobotService& service) const {
        const int answer = int(lParam & 0xFFFF);
        if (isReport(kServiceOpened) && answer == service.granted)
            return ServiceAnswer::Granted;
        if (isReport(kServiceRefused) &&
            (answer == service.refused[0] || answer == service.refused[1]))
            return ServiceAnswer::Refused;
        return ServiceAnswer::None;
    }
    bool linkIsUp() const {
        return notice == LinkNotice::Connect || (notice == LinkNotice::ClientUpdate && low() != 0);
    }
    bool linkIsDown() const {
        return notice == LinkNotice::Disconnect ||
               (notice == LinkNotice::ClientUpdate && low() == 0);
    }
};

/// For the machines that answer a request of the host.
struct RequestEvent {
    int32_t requestCode = -1;
    KOVA_LINK_EVENT link;
};
