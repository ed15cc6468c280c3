#include "player/robot/ck_kova.h"

#include "player/robot/kova_callback.h"

namespace KOVACTRLMANAGER1 {

CK_KOVA::~CK_KOVA() {
    unregister();
}

int CK_KOVA::Register() {
    return Attach(*this);
}

int CK_KOVA::Attach(const CK_KOVA& other) {
    unregister();
    other.shared_.EnsureCreated();
    shared_ = other.shared_;
    id_ = shared_->Register(EventTrampoline, this);
    return id_;
}

void CK_KOVA::unregister() {
    if (id_ != kUnregistered)
        shared_->Unregister(id_);
    id_ = kUnregistered;
}

void CK_KOVA::EventTrampoline(int event, int code, int value, intptr_t data, const int32_t* values,
                              const int32_t* extra, void* self) {
    static_cast<CK_KOVA*>(self)->OnKovaEvent(event, code, value, data, values, extra);
}

int CK_KOVA::stamped(int code) const {
    return packRequestCode(id_, code);
}

template <class Result, class... Parameters, class... Arguments>
Result CK_KOVA::ask(Result (Slots::*slot)(Parameters...), Arguments... arguments) {
    Slots* component = shared_->GetInterface();
    return component ? (component->*slot)(arguments...) : Result();
}

// --- the robot's state ---------------------------------------------------------------------------

bool CK_KOVA::SetVolume(int level) {
    return ask(&Slots::SetVolume, level);
}

bool CK_KOVA::SetObjectMode0(bool on) {
    return ask(&Slots::SetRobotObject0Mode, on);
}

bool CK_KOVA::RequestVolume() {
    return ask(&Slots::RequestVolume);
}

int CK_KOVA::GetVolume() {
    return ask(&Slots::GetVolume);
}

bool CK_KOVA::SetSensorSkipRate(int rate) {
    return ask(&Slots::SensorSetSkipRate, rate);
}

int CK_KOVA::GetLastSemanticValue() {
    return ask(&Slots::GetSemantic2574Value);
}

void CK_KOVA::GetPostureState(int* status, int* detail) {
    ask(&Slots::GetRobotStatus, status, detail);
}

void CK_KOVA::GetConnectedAddress(WSTRING* address) {
    char16_t text[kHostTextSize] = {};
    ask(&Slots::GetConnectedHost, text);
    if (address)
        *address = text;
}

int CK_KOVA::GetInternalStateValue(int index) {
    return ask(&Slots::GetSemanticValue, index);
}

void CK_KOVA::GetPatternState(bool* active, int* a, int* b) {
    ask(&Slots::GetSemantic3612State, active, a, b);
}

int CK_KOVA::GetHoldState() {
    return ask(&Slots::GetSemantic2079Mode);
}

bool CK_KOVA::GetHeadPositionNormalized(double* x, double* y) {
    return ask(&Slots::GetHeadPosition, x, y);
}

void CK_KOVA::GetHeadAngle(int* pan, int* tilt) {
    ask(&Slots::GetHeadAngle, pan, tilt);
}

bool CK_KOVA::GetHeadRange(int* panMin, int* panMax, int* tiltMin, int* tiltMax) {
    return ask(&Slots::GetHeadRange, panMin, panMax, tiltMin, tiltMax);
}

int CK_KOVA::GetBehaviorFlags(char flags[3]) {
    return ask(&Slots::GetSwitchStates, flags);
}

bool CK_KOVA::GetBatteryLevel(double* level) {
    return ask(&Slots::GetBatteryLevel, level);
}

// --- connection and control ----------------------------------------------------------------------

bool CK_KOVA::Connect(int code, const char16_t* host, const char16_t* user,
                      const char16_t* password, int* error) {
    return ask(&Slots::Connect, stamped(code), host, user, password, error);
}

bool CK_KOVA::Disconnect() {
    return ask(&Slots::Disconnect);
}

bool CK_KOVA::IsDisconnected() {
    return ask(&Slots::IsIdle);
}

bool CK_KOVA::RemoteStart(int code) {
    return ask(&Slots::StartRemoteControl, stamped(code));
}

bool CK_KOVA::RemoteEnd() {
    return ask(&Slots::StopRemoteControl);
}

bool CK_KOVA::SendCommand(int code, int command, int p1, int p2, int p3, int p4) {
    return ask(&Slots::SendCommand, stamped(code), command, p1, p2, p3, p4);
}

bool CK_KOVA::SetObjectMode2(bool on) {
    return ask(&Slots::SetRobotObject2Mode, on);
}

bool CK_KOVA::RequestRelease() {
    return ask(&Slots::CancelRemoteRequest);
}

bool CK_KOVA::SetControlExternal(int code) {
    return ask(&Slots::RequestRobotFunction0, stamped(code));
}

bool CK_KOVA::SetControlInternal(int code) {
    return ask(&Slots::RequestRobotFunction1, stamped(code));
}

bool CK_KOVA::IsRobotFunctionPending(int code) {
    return ask(&Slots::IsRobotFunctionPending, stamped(code));
}

bool CK_KOVA::SensorTransferStart() {
    return ask(&Slots::SensorStart);
}

void CK_KOVA::SensorTransferStop() {
    ask(&Slots::SensorStop);
}

bool CK_KOVA::StopRobotFunction() {
    return ask(&Slots::StopRobotFunction);
}

// --- camera --------------------------------------------------------------------------------------

bool CK_KOVA::SetImageWindow(HWND view, HWND second) {
    return ask(&Slots::ImageSetWindowHandle, view, second);
}

bool CK_KOVA::GetImageData(void** data, int* width, int* height) {
    return ask(&Slots::GetImageFrame, data, width, height);
}

bool CK_KOVA::GetReceivedImage(void** data, int* size, int* width, int* height) {
    return ask(&Slots::GetImageJpeg, data, size, width, height);
}

void CK_KOVA::GetRecogBitmap(SIZE* size, std::vector<char>* points) {
    int width = 0, height = 0;
    ask(&Slots::GetRecognitionImage, &width, &height);
    if (points) {
        points->resize(size_t(width * height));
        if (!points->empty())
            ask(&Slots::CopyRecognitionImage, points->data(), int(points->size()));
    }
    if (size)
        *size = {width, height};
}

void CK_KOVA::GetRecogBlocks(std::vector<MarkEntry>* marks) {
    marks->resize(size_t(ask(&Slots::GetMarkCount)));
    if (!marks->empty())
        ask(&Slots::GetMarkEntries, marks->data(), int(marks->size()));
}

void CK_KOVA::GetRecogObject(DetectedTarget* target) {
    ask(&Slots::GetDetectedTarget, target);
}

void CK_KOVA::GetRecogRegion(DetectedMark* mark) {
    ask(&Slots::GetDetectedMark, mark);
}

void CK_KOVA::GetImageWindow(HWND* view, HWND* second) {
    ask(&Slots::GetImageWindowHandle, view, second);
}

bool CK_KOVA::OutputCaptureData(const char16_t* path) {
    return ask(&Slots::ImageOutputCaptureData, path);
}

bool CK_KOVA::ImageStart(int mode) {
    return ask(&Slots::ImageStart, mode);
}

bool CK_KOVA::ImageStop() {
    return ask(&Slots::ImageStop);
}

bool CK_KOVA::ImageChangeMode(int mode) {
    return ask(&Slots::ImageSetMode, mode);
}

bool CK_KOVA::IsImageRunning() {
    return ask(&Slots::IsImageActive);
}

bool CK_KOVA::IsImageChanging() {
    return ask(&Slots::IsImageStarting);
}

int CK_KOVA::GetImageMode() {
    return ask(&Slots::GetImageMode);
}

// --- speaker and microphones ---------------------------------------------------------------------

void CK_KOVA::SetAudioOutMode(bool isLooping) {
    ask(&Slots::AudioOutSetPlayLoop, PlayLoop(isLooping));
}

bool CK_KOVA::AudioOutStart(int format, int sampleRate, bool isLooping) {
    return ask(&Slots::AudioOutStart, format, PlayLoop(isLooping), sampleRate);
}

bool CK_KOVA::AudioOutStop() {
    return ask(&Slots::AudioOutStop);
}

bool CK_KOVA::IsAudioOutPlaying() {
    return ask(&Slots::IsAudioOutPlaying);
}

void CK_KOVA::AudioOutCancel() {
    ask(&Slots::AudioOutFlush);
}

void CK_KOVA::SetAudioOutFlag(bool isMuted) {
    ask(&Slots::AudioOutSetMute, isMuted);
}

bool CK_KOVA::AudioOutSendData(int channels, const float* const* samples, int count) {
    // The component belongs to the thread that makes it, and that must not be the sound's.
    return !shared_.IsEmpty() && ask(&Slots::AudioOutSendData, channels, samples, count);
}

bool CK_KOVA::AudioInStart(int format, int sampleRate) {
    return ask(&Slots::AudioInStart, format, sampleRate);
}

bool CK_KOVA::AudioInStop() {
    return ask(&Slots::AudioInStop);
}

bool CK_KOVA::IsAudioInRunning() {
    return ask(&Slots::IsAudioInRunning);
}

// --- motions -------------------------------------------------------------------------------------

void CK_KOVA::MarkAsAutomatic(int code) {
    shared_->MarkAsAutomatic(stamped(code));
}

bool CK_KOVA::IsOtherAutomaticPending(int code) {
    return shared_->IsOtherAutomaticPending(stamped(code));
}

bool CK_KOVA::IsOwnersWalkPending() {
    return shared_->IsOwnersWalkPending();
}

bool CK_KOVA::TakesMotionAtOnce() {
    return shared_->TakesMotionAtOnce();
}

bool CK_KOVA::IsMotionPending(int code) {
    return ask(&Slots::IsMotionPending, stamped(code));
}

bool CK_KOVA::IsOtherMotionPending(int code) {
    return ask(&Slots::IsOtherMotionPending, stamped(code));
}

bool CK_KOVA::PlayMotion(int code, int motion, int flag1, int flag2, int target) {
    return ask(&Slots::PlayMotion, stamped(code), motion, flag1, flag2, target);
}

bool CK_KOVA::StopMotion() {
    return ask(&Slots::StopMotion);
}

bool CK_KOVA::IsWalkPending(int code) {
    return ask(&Slots::IsWalkPending, stamped(code));
}

bool CK_KOVA::IsOtherWalkPending(int code) {
    return ask(&Slots::IsOtherWalkPending, stamped(code));
}

int CK_KOVA::GetWalkCount() {
    return shared_->GetWalkCount();
}

bool CK_KOVA::StopWalking() {
    return ask(&Slots::StopWalking);
}

bool CK_KOVA::DoKick(int code, int kind) {
    return ask(&Slots::DoKick, stamped(code), kind);
}

bool CK_KOVA::DoHeader(int code, int kind) {
    return ask(&Slots::DoHeader, stamped(code), kind);
}

bool CK_KOVA::DoWalking(int code, int pattern, int angle, int distance) {
    shared_->NoteWalk();
    return ask(&Slots::DoWalking, stamped(code), pattern, angle, distance);
}

bool CK_KOVA::GetWalkingPattern(int* pattern) {
    return ask(&Slots::GetWalkingPattern, pattern);
}

bool CK_KOVA::DoApproach(int code, int pattern, int target) {
    shared_->NoteWalk();
    return ask(&Slots::DoApproach, stamped(code), pattern, target);
}

bool CK_KOVA::SetPosture(int code, int posture) {
    return ask(&Slots::SetPosture, stamped(code), posture);
}

bool CK_KOVA::RestorePosture(int code) {
    return !IsOtherWalkPending(code) && ask(&Slots::SetPostureDefault, stamped(code));
}

bool CK_KOVA::TurnBody(int code, int angle) {
    shared_->NoteWalk();
    return ask(&Slots::TurnBody, stamped(code), angle);
}

bool CK_KOVA::IsNeckPending(int code) {
    return ask(&Slots::IsNeckPending, stamped(code));
}

bool CK_KOVA::IsOtherNeckPending(int code) {
    return ask(&Slots::IsOtherNeckPending, stamped(code));
}

bool CK_KOVA::ChangeHeadAngleNormalized(int code, double x, double y, int speed) {
    return ask(&Slots::MoveHead, stamped(code), x, y, speed);
}

bool CK_KOVA::ChangeHeadAngle(int code, int pan, int tilt, int speed) {
    return ask(&Slots::ChangeHeadAngle, stamped(code), pan, tilt, speed);
}

// --- pattern cards -------------------------------------------------------------------------------

bool CK_KOVA::VprTrainModel(int model, int id) {
    return ask(&Slots::VPRTrainModel, model, id);
}

bool CK_KOVA::VprRemoveModel(int model, int id) {
    return ask(&Slots::VPRRemoveModel, model, id);
}

bool CK_KOVA::VprQueryModel(int model) {
    return ask(&Slots::VPRQueryModel, model);
}

bool CK_KOVA::VprGetImage(int model, int id, WSTRING* path) {
    char16_t text[kPathTextSize] = {};
    if (!ask(&Slots::VPRGetImage, model, id, text))
        return false;
    if (path)
        *path = text;
    return true;
}

int CK_KOVA::GetVprModelCount() {
    return ask(&Slots::GetVPRModelCount);
}

bool CK_KOVA::GetVprModelInfo(int index, int* id, bool* used) {
    return ask(&Slots::GetVPRModel, index, id, used);
}

// --- joints and sensors --------------------------------------------------------------------------

int CK_KOVA::GetJointValue(int sensorId) {
    return ask(&Slots::GetSensorValue, sensorId);
}

int CK_KOVA::GetPartInfoCount() {
    return ask(&Slots::GetRobotDesign);
}

void CK_KOVA::GetHeadDirection(float* pitch, float* roll) {
    ask(&Slots::GetBodyInclination, pitch, roll);
}

void CK_KOVA::GetJointSensorCounts(int* jointCount, int* angleCount) {
    ask(&Slots::GetPartArraySizes, jointCount, angleCount);
}

bool CK_KOVA::GetJointSensorArrays(int* joints, int jointCount, float* angles, int angleCount) {
    return ask(&Slots::GetPartArrays, joints, jointCount, angles, angleCount);
}

} // namespace KOVACTRLMANAGER1
