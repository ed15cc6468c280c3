#include "linkserver/link_manager.h"

#include <algorithm>
#include <cstring>
#include <utility>

#include "platform/files/log.h"

namespace {

constexpr int kMostMissedAlives = 5;
constexpr SERVICE_ID kBaseIds[3] = {kSemanticsInService, kCommandService, kMessageService};

/// What the clients are told of an optional service.
struct ServiceFacts {
    SERVICE_ID id;
    int32_t ClientRecord::*open;
    int32_t queryRefused, openRefused, opened;
};
const ServiceFacts& factsOf(ServiceClass service) {
    static constexpr ServiceFacts kFacts[kServiceClasses] = {
        {},
        {kUploadService, &ClientRecord::uploadOpen, 33, 34, 1024},
        {kSensorService, &ClientRecord::sensorOpen, 35, 36, 1280},
        {kImageService, &ClientRecord::imageOpen, 1, 2, 256},
        {kMicrophoneService, &ClientRecord::microphoneOpen, 17, 18, 512},
        {kSpeakerService, &ClientRecord::speakerOpen, 21, 22, 1536},
    };
    return kFacts[service];
}

bool isGranted(uint32_t status) {
    return status == 0 || status == 3;
}

bool isRefusal(int code) {
    return code == kLoginRefused || code == kWrongAddress || code == kWrongLogin ||
           code == kUnknownUser;
}

} // namespace

CLinkManager::CLinkManager(ServerContext& server, int slot)
    : server_(server),
      slot_(slot),
      imagePort_(uint16_t(server.ports.image + slot)),
      microphonePort_(uint16_t(server.ports.microphone + slot)) {}

CLinkManager::~CLinkManager() = default;

// --- life of a connection ----------------------------------------------------------------------

int CLinkManager::Connect(uint32_t address) {
    robot_ = {address, kSessionPort};
    ++connection_;
    disconnectRequested_ = isSilent_ = false;
    server_.limitConnecting(slot_, true);
    session_ = std::make_shared<CSessionSocket>(*this, server_.values);
    if (session_->ConnectToRobot(robot_) == 0)
        return 0;
    closeAll();
    return kConnectFailed;
}

int CLinkManager::Disconnect() {
    disconnectRequested_ = true;
    if (!closing_)
        closeAll();
    return 0;
}

void CLinkManager::closeAll(DisconnectReason reason) {
    if (std::exchange(closing_, true))
        return;
    platform::logLine("link", "slot %d: connection closed", slot_);
    server_.startKeepAlive(slot_, false);
    server_.limitConnecting(slot_, false);
    server_.dialogs->dropLogin(slot_);
    for (platform::TcpListener* listener :
         {&commandListener_, &messageListener_, &semanticsListener_, &sensorListener_,
          &uploadListener_})
        listener->close();
    if (upload_ && uploadReady_)
        upload_->Quit();
    closeUpload();
    closeSensors();
    const std::shared_ptr<RobotChannel> channels[] = {
        std::exchange(semantics_, nullptr), std::exchange(commands_, nullptr),
        std::exchange(messages_, nullptr), std::exchange(session_, nullptr)};
    for (const auto& channel : channels)
        if (channel)
            channel->close();
    std::ranges::fill(services_, Service{});
    aliveSeen_ = false;
    alivesMissed_ = 0;

    ClientRecord& slot = record();
    slot.uploadOpen = slot.imageOpen = slot.microphoneOpen = slot.audioCreated = slot.sensorOpen =
        slot.speakerOpen = slot.mediaHold = 0;
    server_.releaseSlot(slot_, reason);
    closing_ = false;
}

void CLinkManager::OnSessionLost() {
    closeAll();
}

void CLinkManager::keepAlive() {
    if (!session_ || alivesMissed_ >= kMostMissedAlives)
        return; // the robot ends a session that it hears nothing from
    alivesMissed_ = std::exchange(aliveSeen_, false) ? 0 : alivesMissed_ + 1;
    if (alivesMissed_ < kMostMissedAlives)
        session_->SendKeepAlive(kKeepAliveSeconds);
}

void CLinkManager::OnKeepAlive(uint32_t value) {
    if (value == 0)
        aliveSeen_ = true;
    else
        closeAll();
}

void CLinkManager::OnConnected(int error) {
    if (error || session_->SendKeepAlive(kKeepAliveSeconds) != 0) {
        closeAll();
        return;
    }
    server_.startKeepAlive(slot_, true);
    const std::string address = platform::addressText(local().address);
    strncpy(server_.state.block().localAddress, address.c_str(),
            sizeof server_.state.block().localAddress - 1);
}

// --- login -------------------------------------------------------------------------------------

void CLinkManager::OnOwnerInfoRequest(int error) {
    if (error) {
        closeAll();
        return;
    }
    if (const auto* given = server_.ownerLogin(slot_)) {
        logIn(*given);
        return;
    }
    server_.limitConnecting(slot_, false); // the time in the dialog has no limit
    lumex::RobotLogin stored = lumex::readRobotLogin();
    if (!stored.store)
        stored = {};
    const auto answer = [this, connection = connection_](const auto& login) {
        if (!standsSince(connection))
            return;
        if (!login) {
            closeAll(kLoginFailed);
            return;
        }
        lumex::saveRobotLogin(login->store ? *login : lumex::RobotLogin{});
        logIn(*login);
    };
    server_.dialogs->askLogin(slot_, stored, answer);
}

void CLinkManager::logIn(const lumex::RobotLogin& login) {
    server_.limitConnecting(slot_, true);
    if (session_->SendOwnerInfo(login.user, login.password) != 0)
        closeAll();
}

void CLinkManager::OnLoginResult(int code) {
    if (code == 0)
        return;
    if (!isRefusal(code)) { // the link broke, which says nothing about the login
        closeAll();
        return;
    }
    if (code != kWrongAddress && code != kUnknownUser && !server_.ownerLogin(slot_))
        lumex::saveRobotLogin({}); // what is stored does not fit this robot
    closeAll(kLoginFailed);
    server_.dialogs->showError(code == kWrongAddress ? "Error:IP Address"
                               : code == kWrongLogin ? "ID, PWD error"
                                                     : "Error:User ID or Password");
}

void CLinkManager::OnProductInfo(const uint8_t info[16], const uint8_t mac[17]) {
    const uint32_t connection = connection_;
    memcpy(record().product, info, sizeof record().product);
    memcpy(record().mac, mac, 17);
    record().mac[17] = 0;
    server_.notifier.send(slot_, kLinkProductId, slotWord(), 0, IfHung::Wait);
    if (!standsSince(connection))
        return;
    for (size_t i = 0; i < std::size(kBaseIds); ++i)
        baseQueries_[i].id = kBaseIds[i];
    services_[kBaseServices].state = Service::Querying;
    if (session_->ListServices(baseQueries_, std::size(baseQueries_)) != 0)
        closeAll();
}

// --- services ----------------------------------------------------------------------------------

/// A port that another slot holds is replaced by any free one: the robot is told which.
int CLinkManager::listenAt(platform::TcpListener& listener, uint16_t port,
                           SERVICE_OPEN_RECORD& announced) {
    const uint32_t address = local().address;
    int error = listener.listen({address, port});
    if (error == platform::kAddressInUse)
        error = listener.listen({address, 0});
    announced.address = address;
    announced.port = listener.port();
    return error;
}

template <class Channel>
void CLinkManager::acceptInto(platform::TcpListener& listener, std::shared_ptr<Channel>& channel,
                              std::function<std::shared_ptr<Channel>()> make,
                              std::function<void()> ready) {
    listener.onAccepted = [this, &listener, &channel, make,
                           ready](std::unique_ptr<platform::TcpSocket> socket) {
        if (socket->peer().address != robot_.address)
            return; // not our robot
        if (channel)
            channel->close();
        channel = make();
        channel->attach(std::move(socket));
        listener.close();
        if (ready)
            ready();
    };
}

bool CLinkManager::createBaseChannels() {
    const uint16_t ports[] = {server_.ports.semantics, server_.ports.commands,
                              server_.ports.messages};
    platform::TcpListener* const listeners[] = {&semanticsListener_, &commandListener_,
                                                &messageListener_};
    for (size_t i = 0; i < std::size(kBaseIds); ++i) {
        baseRequests_[i] = {};
        baseRequests_[i].id = kBaseIds[i];
        if (listenAt(*listeners[i], ports[i], baseRequests_[i]) != 0)
            return false;
    }
    acceptInto<CSemanticsInSocket>(
        semanticsListener_, semantics_,
        [this] { return std::make_shared<CSemanticsInSocket>(*this); },
        [this] { semantics_->SendReady(); });
    acceptInto<CCommandSocket>(commandListener_, commands_,
                               [this] { return std::make_shared<CCommandSocket>(*this); });
    acceptInto<CMessageSocket>(
        messageListener_, messages_, [this] { return std::make_shared<CMessageSocket>(*this); },
        [this] { messages_->SendReady(); });
    return true;
}

int CLinkManager::OpenService(ServiceClass service) {
    if (closing_ || !session_)
        return 0;
    Service& wanted = services_[service];
    const bool stands = (service == kSensors && sensors_ && sensors_->isOpen()) ||
                        (service == kUpload && upload_ && upload_->isOpen());
    if (stands) { // another client has it already; the robot would tear it down to open it anew
        server_.later([this, service, connection = connection_] {
            if (standsSince(connection))
                reportService(kServiceOpened, factsOf(service).opened, factsOf(service).id);
        });
        return 1;
    }

    wanted.query.id = wanted.open.id = factsOf(service).id;
    wanted.open.address = local().address;
    const int slot = slot_;
    switch (service) {
    case kUpload: {
        if (listenAt(uploadListener_, 0, wanted.open) != 0)
            return 0;
        const uint16_t dataPort = uint16_t(server_.ports.uploadData + slot);
        acceptInto<CMMFTPClient>(uploadListener_, upload_, [this, dataPort] {
            return std::make_shared<CMMFTPClient>(*this, dataPort);
        });
        break;
    }
    case kSensors:
        if (listenAt(sensorListener_, uint16_t(server_.ports.sensors + slot), wanted.open) != 0)
            return 0;
        acceptInto<CSensorSocket>(
            sensorListener_, sensors_, [this] { return std::make_shared<CSensorSocket>(*this); },
            [this] {
                if (std::exchange(sensorsWanted_, false))
                    EnableSensors();
            });
        break;
    case kImage:
        wanted.open.port = imagePort_;
        break;
    case kMicrophone:
        wanted.open.port = microphonePort_;
        break;
    case kSpeaker:
        wanted.open.port = kSpeakerPort;
        break;
    default:
        return 0;
    }
    wanted.state = Service::Querying;
    if (session_->ListServices(&wanted.query, 1) == 0)
        return 1;
    closeAll();
    return 0;
}

void CLinkManager::OnServiceStatus(int error, int serviceClass) {
    if (error) {
        closeAll();
        return;
    }
    if (serviceClass == kBaseServices)
        baseQueried();
    else if (serviceClass != kUnknownService)
        serviceQueried(ServiceClass(serviceClass));
}

void CLinkManager::baseQueried() {
    Service& base = services_[kBaseServices];
    if (base.state != Service::Querying)
        return;
    const bool all = std::ranges::all_of(baseQueries_, [](const auto& q) { return q.status == 0; });
    base.state = Service::Opening;
    if (!all || !createBaseChannels() ||
        session_->RequestServices(CSessionSocket::Request::Open, baseRequests_,
                                  std::size(baseRequests_)) != 0)
        closeAll();
}

void CLinkManager::serviceQueried(ServiceClass service) {
    Service& asked = services_[service];
    if (asked.state != Service::Querying)
        return;
    if (!isGranted(asked.query.status)) {
        asked.state = Service::Idle;
        reportService(kServiceRefused, factsOf(service).queryRefused, asked.query.id);
        return;
    }
    asked.state = Service::Opening;
    if (session_->RequestServices(CSessionSocket::Request::Open, &asked.open, 1) != 0)
        closeAll();
}

void CLinkManager::OnServiceOpenResult(int error, int serviceClass) {
    if (error) {
        closeAll();
        return;
    }
    if (serviceClass == kBaseServices)
        baseOpened();
    else if (serviceClass != kUnknownService)
        serviceOpened(ServiceClass(serviceClass));
}

void CLinkManager::baseOpened() {
    Service& base = services_[kBaseServices];
    if (base.state == Service::Closing) {
        closeAll();
    } else if (base.state == Service::Opening) {
        if (std::ranges::all_of(baseRequests_, [](const auto& r) { return r.status == 0; })) {
            base.state = Service::Open;
            return;
        }
        base.state = Service::Closing;
        if (session_->RequestServices(CSessionSocket::Request::Close, baseRequests_,
                                      std::size(baseRequests_)) != 0)
            closeAll();
    }
}

void CLinkManager::serviceOpened(ServiceClass service) {
    Service& asked = services_[service];
    if (asked.state != Service::Opening)
        return;
    const ServiceFacts& facts = factsOf(service);
    if (isGranted(asked.open.status)) {
        asked.state = Service::Open;
        record().*facts.open = 1;
        reportService(kServiceOpened, facts.opened, asked.open.id);
    } else {
        asked.state = Service::Idle;
        reportService(kServiceRefused, facts.openRefused, asked.open.id);
    }
}

void CLinkManager::reportService(ReportClass kind, int32_t code, const SERVICE_ID& id) {
    LINK_NOTICE notice{slot_, kind, code, {}, {}, {}};
    memcpy(notice.values, &id, sizeof notice.values);
    server_.notifier.notice(slot_, kReportNotice, notice);
}
