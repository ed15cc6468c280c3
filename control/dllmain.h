#pragma once

#include "control/kovactrl.h"

namespace DLLMAIN1 {

/// The host's interface: each operation goes to the machine that can do it, or is answered from
/// what the robot has reported.
class KOVACTRL final : public KOVACONTROL_DLL1::KOVA_INTERFACE {
public:
    void Initialize(int patternModelCount, KOVA_HOST_CALLBACK callback, void* user) override;

    // --- the robot's state ---
    bool SetVolume(int level) override { return core_.SetVolume(level); }
    bool SetRobotObject0Mode(bool on) override { return setObjectMode(0, on); }
    bool RequestVolume() override { return core_.RequestVolume(); }
    int GetVolume() override { return reports().volume; }
    bool SensorSetSkipRate(int rate) override { return core_.SensorSetSkipRate(rate); }
    int GetSemantic2574Value() override { return reports().activityLevel; }
    void GetRobotStatus(int* status, int* detail) override;
    void GetConnectedHost(char16_t* out) override;
    int GetSemanticValue(int index) override;
    void GetSemantic3612State(bool* active, int* a, int* b) override;
    int GetSemantic2079Mode() override { return reports().holding; }
    bool GetHeadPosition(double* x, double* y) override;
    void GetHeadAngle(int* pan, int* tilt) override;
    bool GetHeadRange(int* panMin, int* panMax, int* tiltMin, int* tiltMax) override;
    int GetSwitchStates(char* out) override;
    bool GetBatteryLevel(double* level) override;

    // --- connection ---
    bool Connect(int requestCode, const char16_t* host, const char16_t* user,
                 const char16_t* password, int* error) override;
    bool Disconnect() override { return machines().Disconnect(); }
    bool IsIdle() override { return machines().IsIdle(); }
    bool StartRemoteControl(int requestCode) override {
        return machines().StartRemoteControl(requestCode);
    }
    bool StopRemoteControl() override { return remote().StopRemoteControl(); }
    bool SendCommand(int requestCode, int command, int p1, int p2, int p3, int p4) override {
        return machines().system().SendCommand(requestCode, command, p1, p2, p3, p4);
    }
    bool SetRobotObject2Mode(bool on) override { return setObjectMode(2, on); }
    bool CancelRemoteRequest() override { return remote().CancelRemoteRequest(); }
    bool RequestRobotFunction0(int requestCode) override {
        return remote().RequestRobotFunction(requestCode, 0);
    }
    bool RequestRobotFunction1(int requestCode) override {
        return remote().RequestRobotFunction(requestCode, 1);
    }
    bool IsRobotFunctionPending(int requestCode) override {
        return remote().function().IsRequestPending(requestCode);
    }
    bool SensorStart() override { return machines().sensor().Start(); }
    void SensorStop() override { machines().sensor().Stop(); }
    bool StopRobotFunction() override { return remote().StopRobotFunction(); }

    // --- camera ---
    bool ImageSetWindowHandle(HWND view, HWND second) override;
    bool GetImageFrame(void** data, int* width, int* height) override;
    bool GetImageJpeg(void** data, int* size, int* width, int* height) override;
    const char* GetRecognitionImage(int* width, int* height) override;
    const char* CopyRecognitionImage(char* out, int max) override;
    int GetMarkCount() override { return int(core_.camera().marks().size()); }
    int GetMarkEntries(MarkEntry* out, int count) override;
    void GetDetectedTarget(DetectedTarget* out) override { *out = core_.camera().target(); }
    void GetDetectedMark(DetectedMark* out) override { *out = core_.camera().markPair(); }
    void GetImageWindowHandle(HWND* view, HWND* second) override;
    bool ImageOutputCaptureData(const char16_t* path) override {
        return core_.ImageOutputCaptureData(path);
    }
    bool ImageStart(int mode) override { return image().Start(mode); }
    bool ImageStop() override { return image().Stop(); }
    bool ImageSetMode(int mode) override { return image().SetMode(mode); }
    bool IsImageActive() override { return image().IsActive(); }
    bool IsImageStarting() override { return image().IsStarting(); }
    int GetImageMode() override { return image().GetMode(); }

    // --- sound ---
    void AudioOutSetPlayLoop(PlayLoop loop) override { speaker().SetLoop(bool(loop)); }
    bool AudioOutStart(int format, PlayLoop loop, int inputRate) override {
        return speaker().Start(format, bool(loop), inputRate);
    }
    bool AudioOutStop() override { return speaker().Stop(); }
    bool IsAudioOutPlaying() override { return speaker().IsPlaying(); }
    void AudioOutFlush() override { speaker().Flush(); }
    void AudioOutSetMute(bool on) override { speaker().SetMute(on); }
    bool AudioOutSendData(int channels, const float* const* samples, int count) override;
    bool AudioInStart(int format, int outputRate) override {
        return machines().microphone().Start(format, outputRate);
    }
    bool AudioInStop() override { return machines().microphone().Stop(); }
    bool IsAudioInRunning() override { return machines().microphone().IsRunning(); }

    // --- motions ---
    bool IsMotionPending(int requestCode) override {
        return remote().motion().IsPending(requestCode);
    }
    bool IsOtherMotionPending(int requestCode) override {
        return remote().motion().IsOtherPending(requestCode);
    }
    bool PlayMotion(int requestCode, int motion, int flag1, int flag2, int target) override {
        return mayMove() &&
               remote().motion().RequestMotion(requestCode, motion, flag1 == 1, flag2 == 1, target);
    }
    bool StopMotion() override { return remote().motion().RequestMotionStop(); }

    // --- walking ---
    bool IsWalkPending(int requestCode) override { return remote().walk().IsPending(requestCode); }
    bool IsOtherWalkPending(int requestCode) override {
        return remote().walk().IsOtherPending(requestCode);
    }
    bool StopWalking() override { return remote().walk().RequestWalkStop(); }
    bool DoKick(int requestCode, int kind) override {
        return mayMove() && remote().walk().RequestKick(requestCode, kind);
    }
    bool DoHeader(int requestCode, int kind) override {
        return mayMove() && remote().walk().RequestHeader(requestCode, kind);
    }
    bool DoWalking(int requestCode, int pattern, int angle, int distance) override {
        return mayMove() && remote().walk().RequestWalk(requestCode, pattern, angle, distance);
    }
    bool GetWalkingPattern(int* pattern) override {
        return remote().walk().GetWalkingPattern(pattern);
    }
    bool DoApproach(int requestCode, int pattern, int target) override {
        return mayMove() && remote().walk().RequestApproach(requestCode, pattern, target);
    }
    bool SetPosture(int requestCode, int posture) override {
        return mayMove() && remote().walk().RequestPosture(requestCode, posture);
    }
    bool SetPostureDefault(int requestCode) override;
    bool TurnBody(int requestCode, int angle) override {
        return mayMove() && remote().walk().RequestTurn(requestCode, angle);
    }

    // --- head ---
    bool IsNeckPending(int requestCode) override { return remote().neck().IsPending(requestCode); }
    bool IsOtherNeckPending(int requestCode) override {
        return remote().neck().IsOtherPending(requestCode);
    }
    bool MoveHead(int requestCode, double x, double y, int speed) override;
    bool ChangeHeadAngle(int requestCode, int pan, int tilt, int speed) override {
        return mayMove() && remote().neck().RequestHead(requestCode, pan, tilt, speed);
    }

    // --- pattern cards ---
    bool VPRTrainModel(int model, int id) override;
    bool VPRRemoveModel(int model, int id) override;
    bool VPRQueryModel(int model) override {
        return findModel(model) && core_.VPRQueryModel(model);
    }
    bool VPRGetImage(int model, int id, char16_t* path) override;
    int GetVPRModelCount() override { return int(reports().models.size()); }
    bool GetVPRModel(int index, int* id, bool* used) override;

    // --- joints and sensors ---
    int GetSensorValue(int sensorId) override { return core_.parts().GetKindValue(sensorId); }
    int GetRobotDesign() override { return core_.parts().GetRobotDesign(); }
    void GetBodyInclination(float* pitch, float* roll) override {
        core_.parts().GetBodyInclination(pitch, roll);
    }
    void GetPartArraySizes(int* jointCount, int* angleCount) override;
    bool GetPartArrays(int* joints, int jointCount, float* angles, int angleCount) override;

private:
    KOVATRANS1::KOVATRANS& machines() { return core_.machines(); }
    REMOTETRANS1::REMOTETRANS& remote() { return machines().remote(); }
    AUDIOOUTTRANS1::AUDIOOUTTRANS& speaker() { return remote().speaker(); }
    IMAGETRANS1::IMAGETRANS& image() { return machines().image(); }
    RobotReports& reports() { return core_.reports(); }
    bool mayMove() { return !remote().IsFunctionRunning(); }
    bool setObjectMode(int object, bool on);
    PatternModel* findModel(int index);

    KOVACTRL1::KOVACTRL core_;
    HWND view_ = 0, secondView_ = 0;
};

} // namespace DLLMAIN1
