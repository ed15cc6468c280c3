#pragma once
// A control component in place of the real one. It keeps the real one's rules for connection,
// remote control and speaker, and answers as a test wants it to.

#include <algorithm>
#include <deque>
#include <functional>
#include <map>
#include <string>
#include <vector>

#include "player/robot/dllcontrol.h"

/// Refuses all that the script below does not care about.
class UnwillingRobot : public KOVACONTROL_DLL1::KOVA_INTERFACE {
public:
    virtual ~UnwillingRobot() = default;
    bool SetVolume(int) override { return {}; }
    bool RequestVolume() override { return {}; }
    int GetVolume() override { return {}; }
    bool SensorSetSkipRate(int) override { return {}; }
    int GetSemantic2574Value() override { return {}; }
    int GetSemanticValue(int) override { return {}; }
    void GetSemantic3612State(bool*, int*, int*) override {}
    int GetSemantic2079Mode() override { return {}; }
    bool GetHeadPosition(double*, double*) override { return {}; }
    void GetHeadAngle(int*, int*) override {}
    bool GetHeadRange(int*, int*, int*, int*) override { return {}; }
    int GetSwitchStates(char*) override { return {}; }
    bool GetBatteryLevel(double*) override { return {}; }
    bool Disconnect() override { return {}; }
    bool SendCommand(int, int, int, int, int, int) override { return {}; }
    bool SetRobotObject2Mode(bool) override { return {}; }
    bool CancelRemoteRequest() override { return {}; }
    bool RequestRobotFunction0(int) override { return {}; }
    bool RequestRobotFunction1(int) override { return {}; }
    bool IsRobotFunctionPending(int) override { return {}; }
    bool SensorStart() override { return {}; }
    void SensorStop() override {}
    bool StopRobotFunction() override { return {}; }
    bool ImageSetWindowHandle(HWND, HWND) override { return {}; }
    bool GetImageFrame(void**, int*, int*) override { return {}; }
    bool GetImageJpeg(void**, int*, int*, int*) override { return {}; }
    const char* GetRecognitionImage(int*, int*) override { return {}; }
    const char* CopyRecognitionImage(char*, int) override { return {}; }
    int GetMarkCount() override { return {}; }
    int GetMarkEntries(MarkEntry*, int) override { return {}; }
    void GetDetectedTarget(DetectedTarget*) override {}
    void GetDetectedMark(DetectedMark*) override {}
    void GetImageWindowHandle(HWND*, HWND*) override {}
    bool ImageOutputCaptureData(const char16_t*) override { return {}; }
    bool ImageStart(int) override { return {}; }
    bool ImageStop() override { return {}; }
    bool ImageSetMode(int) override { return {}; }
    bool IsImageActive() override { return {}; }
    bool IsImageStarting() override { return {}; }
    int GetImageMode() override { return {}; }
    void AudioOutSetPlayLoop(PlayLoop) override {}
    void AudioOutFlush() override {}
    void AudioOutSetMute(bool) override {}
    bool AudioOutSendData(int, const float* const*, int) override { return {}; }
    bool AudioInStart(int, int) override { return {}; }
    bool AudioInStop() override { return {}; }
    bool IsAudioInRunning() override { return {}; }
    bool StopMotion() override { return {}; }
    bool IsWalkPending(int) override { return {}; }
    bool StopWalking() override { return {}; }
    bool DoKick(int, int) override { return {}; }
    bool DoHeader(int, int) override { return {}; }
    bool DoWalking(int, int, int, int) override { return {}; }
    bool GetWalkingPattern(int*) override { return {}; }
    bool DoApproach(int, int, int) override { return {}; }
    bool TurnBody(int, int) override { return {}; }
    bool IsNeckPending(int) override { return {}; }
    bool IsOtherNeckPending(int) override { return {}; }
    bool MoveHead(int, double, double, int) override { return {}; }
    bool ChangeHeadAngle(int, int, int, int) override { return {}; }
    bool VPRTrainModel(int, int) override { return {}; }
    bool VPRRemoveModel(int, int) override { return {}; }
    bool VPRQueryModel(int) override { return {}; }
    bool VPRGetImage(int, int, char16_t*) override { return {}; }
    int GetVPRModelCount() override { return {}; }
    bool GetVPRModel(int, int*, bool*) override { return {}; }
    int GetRobotDesign() override { return {}; }
    void GetBodyInclination(float*, float*) override {}
    void GetPartArraySizes(int*, int*) override {}
    bool GetPartArrays(int*, int, float*, int) override { return {}; }
};

/// The program's component for as long as it lives.
class ScriptedRobot : public UnwillingRobot {
public:
    enum class Answer { Inside, Late, Never, Refuse };

    ScriptedRobot() {
        current_ = this;
        kovaControlDll() = std::make_shared<DLLCONTROL>(
            []() -> KOVA_INTERFACE* {
                ++current_->instances;
                return current_;
            },
            [](KOVA_INTERFACE*) { return ++current_->deletions > 0; });
    }
    ~ScriptedRobot() override { kovaControlDll() = std::make_shared<DLLCONTROL>(); }

    // The script.
    Answer answer = Answer::Late;
    bool grantsControl = true, motionsSucceed = true, othersWalk = false;
    int status = 0;
    std::map<int, int> sensors;

    // What has become of it.
    bool isConnected = false, isRemote = false, isSpeakerOn = false, isObject0On = true;
    int instances = 0, deletions = 0;
    std::vector<std::string> requests; ///< those for link, control and speaker that it took
    std::vector<int> motions, postures;
    int lastCode = 0; ///< of a motion

    void raise(int event, int code = -1, int value = 0) {
        callback_(event, code, value, 0, nullptr, nullptr, user_);
    }
    /// Gives the answers that were to come late.
    void answerLate() {
        for (size_t count = late_.size(); count > 0 && !late_.empty(); --count) {
            const Pending next = std::move(late_.front());
            late_.pop_front();
            next.give();
        }
    }
    void beUnderControl() {
        isConnected = isRemote = isSpeakerOn = true;
        for (const int event : {kKovaRemoteOn, kKovaSoundOutPlaying})
            raise(event);
    }
    void dropLink() {
        const bool wasConnected = std::exchange(isConnected, false);
        const bool wasRemote = std::exchange(isRemote, false);
        for (const Pending& lost : std::exchange(late_, {}))
            if (lost.failure >= 0)
                raise(lost.failure, lost.code);
        AudioOutStop();
        if (wasRemote)
            raise(kKovaRemoteOff);
        if (wasConnected)
            raise(kKovaDisconnected);
    }

    void Initialize(int, KOVA_HOST_CALLBACK callback, void* user) override {
        callback_ = callback;
        user_ = user;
    }
    bool IsIdle() override { return !isConnected; }
    void GetConnectedHost(char16_t* out) override {
        out[0] = isConnected ? u'r' : u'\0';
        out[1] = 0;
    }
    bool Connect(int code, const char16_t*, const char16_t*, const char16_t*, int*) override {
        return !isConnected && take("connect", code, kKovaConnectFailed, [=, this] {
            isConnected = true;
            raise(kKovaConnected, code);
            raise(kKovaConnectionSetUp);
        });
    }
    bool StartRemoteControl(int code) override {
        return isConnected && !isRemote && take("control", code, kKovaRemoteRefused, [=, this] {
                   isRemote = grantsControl;
                   raise(isRemote ? kKovaRemoteGranted : kKovaRemoteRefused, code);
                   if (isRemote)
                       raise(kKovaRemoteOn);
               });
    }
    bool StopRemoteControl() override {
        return isRemote && take("give back", -1, -1, [this] {
                   AudioOutStop();
                   isRemote = false;
                   raise(kKovaRemoteOff);
               });
    }

    bool AudioOutStart(int, PlayLoop, int) override {
        return isRemote && !isSpeakerOn && take("speaker on", -1, kKovaSoundOutFailed, [this] {
                   raise(kKovaSoundOutPlaying);
                   isSpeakerOn = true;
               });
    }
    bool AudioOutStop() override {
        if (!isSpeakerOn)
            return false;
        requests.push_back("speaker off");
        isSpeakerOn = false;
        raise(kKovaSoundOutEnded);
        return true;
    }
    bool IsAudioOutPlaying() override { return isSpeakerOn; }

    bool PlayMotion(int code, int motion, int, int, int) override {
        if (!isRemote || answer == Answer::Refuse)
            return false;
        motions.push_back(motion);
        lastCode = code;
        return take("", code, kKovaMotionDone,
                    [=, this] { raise(kKovaMotionDone, code, motionsSucceed); });
    }
    bool IsMotionPending(int code) override {
        return std::ranges::any_of(late_, [=](const Pending& it) {
            return it.failure == kKovaMotionDone && it.code == code;
        });
    }
    bool IsOtherMotionPending(int code) override {
        return std::ranges::any_of(late_, [=](const Pending& it) {
            return it.failure == kKovaMotionDone && it.code != code;
        });
    }
    bool IsOtherWalkPending(int) override { return othersWalk; }
    /// The one that suits its status is noted as -1.
    bool SetPostureDefault(int code) override { return SetPosture(code, -1); }
    bool SetPosture(int, int posture) override {
        postures.push_back(posture);
        return isRemote;
    }
    bool SetRobotObject0Mode(bool on) override { return isObject0On = on, true; }
    void GetRobotStatus(int* now, int*) override { *now = status; }
    int GetSensorValue(int id) override { return sensors[id]; }

private:
    struct Pending {
        int code, failure; ///< the event that ends it when the link is lost
        std::function<void()> give;
    };

    bool take(const std::string& name, int code, int failure, std::function<void()> give) {
        if (answer == Answer::Refuse)
            return false;
        if (!name.empty())
            requests.push_back(name);
        if (answer == Answer::Inside)
            give();
        else
            late_.push_back({code, failure, std::move(give)});
        return true;
    }

    static inline ScriptedRobot* current_ = nullptr;
    KOVA_HOST_CALLBACK callback_ = nullptr;
    void* user_ = nullptr;
    std::deque<Pending> late_;
};
