// The link, the robot's state and its sensors.

#include "linkclient/lumex.h"

#include <algorithm>
#include <cstring>

#include "linkclient/client_window.h"
#include "protocol/link/link_settings.h"
#include "protocol/link/robot_commands.h"

namespace {

constexpr size_t kMostRanges = 256;

/// A bool method's answer.
bool isDone(int wait, int answer) {
    if (wait == 1)
        return answer == 0;
    return wait == 0 ? answer >= 0 : answer != kLumexNoServer;
}

} // namespace

CLUMEX::CLUMEX(HWND observer) : window_(std::make_shared<CLUMEXClientWnd>(observer)) {
    SetLimitMwcID(0, 0);
}

CLUMEX::~CLUMEX() = default;
CLUMEX::CLUMEX(const CLUMEX&) = default;
CLUMEX& CLUMEX::operator=(const CLUMEX&) = default;

// --- link --------------------------------------------------------------------------------------

int CLUMEX::Connect(const char* host, const char* user, const char* password) {
    return window_->connect(host, user, password);
}

int CLUMEX::Disconnect() {
    return window_->disconnect();
}

int CLUMEX::SetLock(int on) {
    const int answer = window_->request(kLockRequest, {on});
    return answer == kLumexNoServer ? answer : 0;
}

int CLUMEX::IsConnect() {
    return window_->isConnected();
}

int CLUMEX::IsLock() {
    const auto* own = window_->record();
    return own ? own->lock : 0;
}

int CLUMEX::IsControlReady() {
    const auto* own = window_->record();
    return own && own->lock == 0;
}

int CLUMEX::IsRemote() {
    const auto* own = window_->record();
    return own ? own->remote : 0;
}

int CLUMEX::IsFTPOpen() {
    const auto* own = window_->record();
    return own ? own->uploadOpen : 0;
}

int CLUMEX::GetLastCmdID() {
    return window_->lastCommand;
}

int CLUMEX::GetStatus() {
    const auto* own = window_->record();
    return own ? own->status : 0;
}

unsigned short CLUMEX::GetPosture() {
    const auto* own = window_->record();
    return own ? own->posture : 0;
}

int CLUMEX::GetBatteryLevel() {
    const auto* own = window_->record();
    return own ? own->battery : 0;
}

void CLUMEX::GetProductID(ProductInfo* out) {
    if (const auto* own = window_->record())
        memcpy(out->words, own->product, sizeof out->words);
}

void CLUMEX::GetRemoteMACAddress(MACAddressInfo* out) {
    if (const auto* own = window_->record())
        memcpy(out->text, own->mac, sizeof out->text);
}

void CLUMEX::GetLocalIPAddress(char* out) {
    if (window_->record())
        memcpy(out, window_->state()->localAddress, sizeof window_->state()->localAddress);
}

int CLUMEX::GetRobotDesign() {
    return 1;
}

E_ROBOTOBJECTMODE CLUMEX::GetRobotObjectMode(E_ROBOTOBJECT object) {
    const auto* own = window_->record();
    const bool known = object >= 0 && object < kRobotObjects;
    return E_ROBOTOBJECTMODE(own && known ? own->objectModes[object] : 1);
}

bool CLUMEX::GetProtocolVersion(int channel, int out[4]) {
    if (channel < 0 || channel >= int(std::size(window_->versions)))
        return false;
    std::ranges::copy(window_->versions[channel], out);
    return true;
}

int CLUMEX::GetSemInfo(int* out) {
    std::ranges::copy(window_->lastValues, out);
    return 0;
}

void CLUMEX::GetInputSemantics(int* code, int* values, int* extra) {
    *code = window_->lastCode;
    std::ranges::copy(window_->lastValues, values);
    if (extra)
        std::ranges::copy(window_->lastExtra, extra);
}

void CLUMEX::SetObserverWnd(HWND second) {
    window_->setSecondObserver(second);
}

int CLUMEX::RequestNetService(int service) {
    return window_->askService(service);
}

int CLUMEX::SetClock(int32_t time, int32_t date, int wait) {
    const int answer = window_->request(kClockRequest, {time, date, wait});
    window_->expect(Pending::Clock, wait, answer);
    return answer;
}

void CLUMEX::SetBatteryLevelNotify(int on, int seconds) {
    window_->setBatteryTimer(on != 0, seconds);
}

bool CLUMEX::ChangeDisconnectMode(int mode) {
    return (mode == 1 || mode == 3 || mode == 4) &&
           SendCmd(lumex::kSetDisconnectMode, lumex::kWait, mode) == 0;
}

bool CLUMEX::SetVolume(int level) {
    return level >= 0 && level <= 3 && SendCmd(lumex::kSetVolume, lumex::kWait, level) == 0;
}

bool CLUMEX::RequestVolume() {
    return SendCmd(lumex::kAskForVolume, lumex::kWait) == 0;
}

void CLUMEX::SetUserIdPwd(const char* user, const char* password) {
    lumex::saveRobotLogin({user, password, true});
}

void CLUMEX::GetUserIdPwd(char* user, char* password) {
    const lumex::RobotLogin login = lumex::readRobotLogin();
    strcpy(user, login.user.c_str()); // no longer than lumex::kLongestLogin
    strcpy(password, login.password.c_str());
}

// --- commands ----------------------------------------------------------------------------------

int CLUMEX::SendCmd(int id, int wait, int p1, int p2, int p3, int p4) {
    constexpr int kQuietCommand = 2; // its number is of no use to callers
    if (!window_->hasServer())
        return kLumexNoServer;
    if (!IsConnect())
        return kLumexNotConnected;
    const int answer = window_->command(id, wait, p1, p2, p3, p4);
    window_->expect(id == kQuietCommand ? Pending::Command2 : Pending::Command, wait, answer);
    return id == kQuietCommand && wait == 0 && answer > 0 ? 0 : answer;
}

bool CLUMEX::ExternalControl(int wait) {
    constexpr int kStopFunction = 65535;
    const auto* own = window_->record();
    return own && own->externalControl &&
           isDone(wait, SendCmd(lumex::kTakeRemoteControl, wait, kStopFunction));
}

bool CLUMEX::InternalControl(int wait) {
    return isDone(wait, SendCmd(lumex::kEndRemoteControl, wait));
}

int CLUMEX::DoRobotFunction(E_ROBOTFUNCTION function, int wait) {
    if (function != 0 && function != 1)
        return wait == 1 ? 0 : kLumexNoConnection;
    const int answer = SendCmd(lumex::kTakeRemoteControl, wait, function);
    return wait == 1 ? answer == 0 : answer;
}

bool CLUMEX::StopRobotFunction() {
    return ExternalControl(1);
}

bool CLUMEX::SetRobotObjectMode(E_ROBOTOBJECT object, E_ROBOTOBJECTMODE mode, int wait) {
    using namespace lumex;
    constexpr int kOffCommands[kRobotObjects] = {
        kObject0Off, kObject1Off, kObject2Off, kObject3Off, kObject4Off, 0, 0, kObject7Off};
    constexpr int kPink = 5, kMotion = 6;
    constexpr int kPinkSelector = 0x2010B;
    if (object < 0 || object >= kRobotObjects || (mode != 0 && mode != 1))
        return false;
    if (object == kPink)
        return isDone(wait, SendCmd(kSwitchObject5, wait, 0, mode == 0, kPinkSelector, 0));
    if (object == kMotion)
        return switchObject6(mode, wait);
    return isDone(wait, SendCmd(kOffCommands[object] + mode, wait));
}

int CLUMEX::PlayContents(int id, int p) {
    const bool refused = std::ranges::any_of(
        refused_, [id](const ContentsRange& range) { return id >= range.low && id <= range.high; });
    return refused ? int(kLumexRefusedContents) : window_->request(kContentsRequest, {id, p});
}

int CLUMEX::UpdateContents() {
    constexpr uint32_t kReload = 0xFFF10000;
    return window_->request(kContentsRequest, {int(kReload), 0});
}

int CLUMEX::SetLimitMwcID(int low, int high) {
    if (low > high || low < 0 || refused_.size() == kMostRanges)
        return -1;
    refused_.push_back({low, high});
    return int(refused_.size());
}

// --- sensors -----------------------------------------------------------------------------------

int CLUMEX::GetStateSensorTP() {
    return window_->sensors;
}

int CLUMEX::SensorTransferStart() {
    const int state = window_->sensors;
    if (state == kSensorTransferring)
        return kLumexSensorAlready;
    if (state != kSensorGranted && state != kSensorStopped)
        return kLumexSensorState;
    const int answer = window_->request(kSensorStartRequest);
    if (answer == 0)
        window_->sensors = kSensorTransferring;
    return answer;
}

int CLUMEX::SensorTransferStop() {
    const int state = window_->sensors;
    if (state == kSensorGranted || state == kSensorStopped)
        return kLumexSensorAlready;
    if (state != kSensorTransferring)
        return kLumexSensorState;
    const int answer = window_->request(kSensorStopRequest);
    if (answer == 0)
        window_->sensors = kSensorStopped;
    return answer;
}

void CLUMEX::SensorGetData(int count, SensorRec* out) {
    const auto* own = window_->record();
    if (!own || window_->sensors == kSensorIdle)
        return;
    const int most = std::clamp(count, 0, kSensorRecords);
    memcpy(out, own->sensors, size_t(most) * sizeof *out);
}

int CLUMEX::SensorGetSkipRate() {
    const auto* own = window_->record();
    return own ? own->sensorSkipRate : 0;
}

void CLUMEX::SensorSetSkipRate(int rate) {
    if (window_->sensors != kSensorIdle)
        window_->request(kSkipRateRequest, {rate});
}
