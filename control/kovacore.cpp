#include "control/kovacore.h"

#include <algorithm>
#include <utility>

#include "base/astring.h"
#include "control/movements.h"
#include "platform/core/clock.h"

namespace KOVACORE1 {

KOVACORE::~KOVACORE() {
    beginClosing();
    lumex_.reset(); // says goodbye to the link server, while the observer still exists
    if (window_.IsCreated())
        window_.DestroyWindow();
}

bool KOVACORE::CreateNotifyWindow(HINSTANCE module) {
    window_.Register(module, this);
    return window_.Create();
}

void KOVACORE::OnNotice(LinkNotice notice, WPARAM wParam, LPARAM lParam) {
    constexpr int kBatterySeconds = 60;
    const bool own = int(wParam >> 16) == slot_;
    // The robot can be there before its slot is known to us.
    if (closing_ || (notice != LinkNotice::Connect && !own))
        return;
    if (notice == LinkNotice::ProductID)
        return; // nobody asks for it
    if (notice == LinkNotice::AudioTPUpdate) {
        PostAudioBlock(int(lParam));
        return;
    }
    const KOVA_LINK_EVENT event{notice, uint32_t(wParam), lParam};
    if (notice == LinkNotice::BatteryLevel)
        battery_ = int(lParam);
    if (event.linkIsDown()) {
        battery_ = slot_ = -1;
        limited_.clear();
        if (lumex_) // it would go on asking a robot that others still use
            lumex_->SetBatteryLevelNotify(0, kBatterySeconds);
    }
    if (event.isReport(kCommandReport))
        onAnswer(event.succeeded());
    PostLinkEvent(notice, event.wParam, lParam);
    if (event.linkIsUp() && lumex_)
        lumex_->SetBatteryLevelNotify(1, kBatterySeconds);
}

// --- connection --------------------------------------------------------------------------------

bool KOVACORE::ConnectClient(const char16_t* host, const char16_t* user, const char16_t* password,
                             int* error) {
    if (!lumex_)
        lumex_ = std::make_unique<CLUMEX>(window_.GetHwnd());
    requestedHost_ = host;
    const ASTRING narrowHost = ASTRING::ConstructFromWide(host);
    const ASTRING narrowUser = ASTRING::ConstructFromWide(user);
    const ASTRING narrowPassword = ASTRING::ConstructFromWide(password);
    const int answer = lumex_->Connect(narrowHost.GetText(), user ? narrowUser.GetText() : nullptr,
                                       password ? narrowPassword.GetText() : nullptr);
    if (answer < 0) {
        if (error)
            *error = answer;
        return false;
    }
    slot_ = answer;
    return true;
}

bool KOVACORE::Disconnect() {
    return lumex_ && lumex_->Disconnect() == 0;
}

bool KOVACORE::SetLock(bool on) {
    return lumex_ && lumex_->SetLock(on) == 0;
}

bool KOVACORE::RequestNetService(const RobotService& service) {
    return lumex_ && lumex_->RequestNetService(service.number) != 0;
}

bool KOVACORE::GetNotifiedBatteryLevel(int* level) const {
    if (battery_ == -1)
        return false;
    *level = battery_;
    return true;
}

bool KOVACORE::GetInputSemantics(int32_t* code, int32_t* values, int32_t* extra) {
    if (lumex_)
        lumex_->GetInputSemantics(code, values, extra);
    return lumex_ != nullptr;
}

bool KOVACORE::GetSemInfo(int32_t* words) {
    return lumex_ && lumex_->GetSemInfo(words) == 0;
}

// --- commands and motions ----------------------------------------------------------------------

/// Command numbers begin at 0; what is below is a refusal.
bool KOVACORE::take(int answer, int* number, uint32_t limitMs) {
    if (answer < 0)
        return false;
    *number = answer;
    if (limitMs != kNoLimit)
        limited_.push_back({answer, GetTickCount(), limitMs});
    return true;
}

/// For operations that answer only whether they were sent.
bool KOVACORE::takeLast(bool sent, int* number) {
    return take(sent ? lumex_->GetLastCmdID() : -1, number);
}

/// The robot carries out one after the other, so the time of the next begins with its answer.
bool KOVACORE::takeMovement(int answer, int* number, uint32_t limitMs, int answers) {
    if (!take(answer, number, limitMs))
        return false;
    limited_.back().answersToMovement = answers;
    return true;
}

void KOVACORE::onAnswer(bool succeeded) {
    int32_t words[4] = {};
    GetSemInfo(words);
    const auto found = std::ranges::find_if(limited_, [&words](const Command& command) {
        return command.answersToMovement > 0 && command.number == words[0];
    });
    for (auto each = found; each != limited_.end(); ++each)
        if (each->answersToMovement > 0)
            each->since = GetTickCount();
    if (found != limited_.end() && (--found->answersToMovement == 0 || !succeeded))
        limited_.erase(found);
}

/// Most commands have had their answer by then, and nobody heeds a second one.
void KOVACORE::OnTick() {
    constexpr uint32_t kStandstillMs = 1000;
    const uint32_t now = GetTickCount();
    if (now - std::exchange(lastTick_, now) >= kStandstillMs)
        return; // what the robot has said meanwhile is still to be read
    std::vector<int> overdue;
    bool isMoving = false;
    std::erase_if(limited_, [&](const Command& command) {
        const bool isMovement = command.answersToMovement > 0;
        if (now - command.since < command.limitMs || (isMovement && isMoving)) {
            isMoving |= isMovement;
            return false;
        }
        overdue.push_back(command.number);
        return true;
    });
    for (const int number : overdue)
        PostNoAnswer(number);
}

bool KOVACORE::SendCmd(int command, int p1, int p2, int p3, int p4, int* number) {
    return lumex_ && take(lumex_->SendCmd(command, 0, p1, p2, p3, p4), number);
}

bool KOVACORE::ExternalControl(int* number) {
    return takeLast(lumex_ && lumex_->ExternalControl(0), number);
}

bool KOVACORE::InternalControl(int* number) {
    return takeLast(lumex_ && lumex_->InternalControl(0), number);
}

bool KOVACORE::IsRemote() {
    return lumex_ && lumex_->IsRemote() != 0;
}

bool KOVACORE::SetRobotObjectMode(int* number, int object, int mode) {
    return takeLast(
        lumex_ && lumex_->SetRobotObjectMode(E_ROBOTOBJECT(object), E_ROBOTOBJECTMODE(mode), 0),
        number);
}

bool KOVACORE::DoRobotFunction(int function, int* number) {
    return lumex_ && take(lumex_->DoRobotFunction(E_ROBOTFUNCTION(function), 0), number, kNoLimit);
}

bool KOVACORE::StopRobotFunction(int number) {
    if (!lumex_ || !lumex_->StopRobotFunction())
        return false;
    take(number, &number); // from now on its end has a limit
    return true;
}

bool KOVACORE::PlayMotion(int* number, int code, bool flag1, bool flag2, int target) {
    return lumex_ && takeMovement(lumex_->PlayMotion(code, flag1, 0, flag2, unsigned(target)),
                                  number, kMotionMs, flag2 ? 2 : 1);
}

bool KOVACORE::DoKick(int* number, int kind) {
    return lumex_ && takeMovement(lumex_->DoKick(kind, 0), number);
}

bool KOVACORE::DoHeader(int* number, int kind) {
    return lumex_ && takeMovement(lumex_->DoHeader(kind, 0), number);
}

/// Only the stop and a measured walk end by themselves.
bool KOVACORE::DoWalking(int* number, int pattern, int angle, int distance) {
    constexpr uint32_t kMsForACentimetre = 1000; // it takes much less
    const int answer = lumex_ ? lumex_->DoWalking(pattern, angle, distance, 0) : -1;
    if (pattern != gait::kStop && angle == 0 && distance > 0)
        return takeMovement(answer, number, kAnswerMs + uint32_t(distance) * kMsForACentimetre);
    return take(answer, number, pattern == gait::kStop ? kAnswerMs : kNoLimit);
}

bool KOVACORE::DoApproach(int* number, int pattern, int target) {
    return lumex_ && take(lumex_->DoApproach(pattern, unsigned(target), 0), number, kNoLimit);
}

bool KOVACORE::SetPosture(int* number, int posture) {
    return lumex_ && takeMovement(lumex_->SetPosture(uint16_t(posture), 0), number);
}

bool KOVACORE::ChangeHeadAngle(int* number, int pan, int tilt, int speed) {
    return lumex_ && takeMovement(lumex_->ChangeHeadAngle(pan, tilt, speed, 0), number);
}

bool KOVACORE::TurnBody(int* number, int angle) {
    return lumex_ && takeMovement(lumex_->TurnBody(angle, 0), number);
}

bool KOVACORE::SetVolume(int level) {
    return lumex_ && level >= 0 && level <= 3 && lumex_->SetVolume(level);
}

bool KOVACORE::RequestVolume() {
    return lumex_ && lumex_->RequestVolume();
}

// --- sensors -----------------------------------------------------------------------------------

bool KOVACORE::GetStateSensorTP(int* state) {
    if (lumex_)
        *state = lumex_->GetStateSensorTP();
    return lumex_ != nullptr;
}

bool KOVACORE::SensorTransferStart() {
    const int answer = lumex_ ? lumex_->SensorTransferStart() : int(kLumexSensorState);
    return answer == 0 || answer == kLumexSensorAlready;
}

bool KOVACORE::SensorTransferStop() {
    return lumex_ && lumex_->SensorTransferStop() == 0;
}

bool KOVACORE::SensorSetSkipRate(int rate) {
    if (!lumex_ || rate < 1 || rate > 20)
        return false;
    lumex_->SensorSetSkipRate(rate);
    return true;
}

// --- camera and patterns -----------------------------------------------------------------------

bool KOVACORE::GetStateImageTP(int* state) {
    if (lumex_)
        *state = lumex_->GetStateImageTP();
    return lumex_ != nullptr;
}

bool KOVACORE::ImageInit() {
    return lumex_ && lumex_->ImageInit() == 0;
}

bool KOVACORE::ImageOpen() {
    return lumex_ && lumex_->ImageOpen() == 0;
}

bool KOVACORE::ImagePause() {
    return lumex_ && lumex_->ImagePause() == 0;
}

bool KOVACORE::ImageResume() {
    return lumex_ && lumex_->ImageResume() == 0;
}

bool KOVACORE::ImageGetData(uint8_t* buffer, int size) {
    return lumex_ && lumex_->ImageGetData(buffer, size) == 0;
}

bool KOVACORE::ImageGetInfo(int32_t* stamp, int* value, int* count, int* size) {
    return lumex_ && lumex_->ImageGetInfo(stamp, value, count, size) == 0;
}

bool KOVACORE::ImageGetRecogData(BlockInfo* info, uint8_t* buffer, int size) {
    return lumex_ && lumex_->ImageGetRecogData(info, buffer, size) == 0;
}

bool KOVACORE::ImageSetWindowHandle(HWND view, HWND second) {
    if (lumex_)
        lumex_->ImageSetWindowHandle(view, second);
    return lumex_ != nullptr;
}

bool KOVACORE::ImageOutputCaptureData(const char16_t* path) {
    const ASTRING narrow = ASTRING::ConstructFromWide(path);
    return lumex_ && lumex_->ImageOutputCaptureData(path ? narrow.GetText() : nullptr) == 0;
}

bool KOVACORE::CameraSetModeAEAWB() {
    return lumex_ && lumex_->CameraSetModeAEAWB();
}

bool KOVACORE::VPRTrainModel(int model, int id, int policy) {
    return lumex_ && lumex_->VPRTrainModel(model, id, EVPRPOLICY(policy));
}

bool KOVACORE::VPRRemoveModel(int model, int id) {
    return lumex_ && lumex_->VPRRemoveModel(model, id);
}

bool KOVACORE::VPRQueryModel(int model) {
    return lumex_ && lumex_->VPRQueryModel(model);
}

bool KOVACORE::VPRGetImage(int model, int id, WSTRING* path) {
    char narrow[260] = {};
    if (!lumex_ || !lumex_->VPRGetImage(model, id, narrow))
        return false;
    narrow[sizeof narrow - 1] = 0;
    path->SetAnsiText(narrow);
    return true;
}

// --- sound -------------------------------------------------------------------------------------

bool KOVACORE::GetStateAudioTP(int* state) {
    if (lumex_)
        *state = lumex_->GetStateAudioTP();
    return lumex_ != nullptr;
}

bool KOVACORE::GetStateNetAudio(int* state) {
    if (lumex_)
        *state = lumex_->GetStateNetAudio();
    return lumex_ != nullptr;
}

bool KOVACORE::AudioInit() {
    return lumex_ && lumex_->AudioInit() == 0;
}

bool KOVACORE::AudioGetOpen(int mode) {
    return lumex_ && lumex_->AudioGetOpen(mode) == 0;
}

bool KOVACORE::AudioGetData(uint8_t* buffer, int size) {
    return lumex_ && lumex_->AudioGetData(buffer, size) == 0;
}

bool KOVACORE::AudioSendOpen(int mode) {
    return lumex_ && lumex_->AudioSendOpen(mode) == 0;
}

bool KOVACORE::AudioSendSetMode(int mode) {
    return lumex_ && lumex_->AudioSendSetMode(mode) == 0;
}

bool KOVACORE::AudioSendPlay(bool loop) {
    return lumex_ && lumex_->AudioSendPlay(loop) >= 0;
}

bool KOVACORE::AudioSendStop() {
    return lumex_ && lumex_->AudioSendStop() >= 0;
}

bool KOVACORE::AudioSendData(uint8_t* data, int size) {
    return lumex_ && !closing_ && lumex_->AudioSendData(reinterpret_cast<char*>(data), size) == 0;
}

bool KOVACORE::AudioClose() {
    return lumex_ && lumex_->AudioClose() == 0;
}

} // namespace KOVACORE1
