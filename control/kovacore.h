#pragma once

#include <atomic>
#include <memory>
#include <vector>

#include "base/wstring.h"
#include "control/kovasemanticswnd.h"
#include "linkclient/lumex.h"
#include "protocol/link/robot_commands.h"

namespace KOVACORE1 {

/// The link client as the machines use it: true for success, false also as long as there is no
/// link client. It exists from the first connect request on. Where a command is sent, `number`
/// receives what its answer will carry.
class KOVACORE : protected KOVASEMANTICSWND1::INTERFACECTRL {
public:
    KOVACORE() = default;
    KOVACORE(const KOVACORE&) = delete;
    KOVACORE& operator=(const KOVACORE&) = delete;
    virtual ~KOVACORE();

    // --- connection ---
    /// `error` receives the link client's negative code.
    bool ConnectClient(const char16_t* host, const char16_t* user, const char16_t* password,
                       int* error);
    bool Disconnect();
    bool SetLock(bool on);
    bool RequestNetService(const RobotService& service);
    bool GetNotifiedBatteryLevel(int* level) const;

    // --- commands and motions; each is answered in the end, if not by the robot ---
    void OnTick(); ///< several times a second
    bool SendCmd(int command, int p1, int p2, int p3, int p4, int* number);
    bool ExternalControl(int* number);
    bool InternalControl(int* number);
    bool IsRemote();
    bool SetRobotObjectMode(int* number, int object, int mode);
    bool DoRobotFunction(int function, int* number);
    bool StopRobotFunction(int number);
    bool PlayMotion(int* number, int code, bool flag1, bool flag2, int target);
    bool DoKick(int* number, int kind);
    bool DoHeader(int* number, int kind);
    bool DoWalking(int* number, int pattern, int angle, int distance);
    bool DoApproach(int* number, int pattern, int target);
    bool SetPosture(int* number, int posture);
    bool ChangeHeadAngle(int* number, int pan, int tilt, int speed);
    bool TurnBody(int* number, int angle);
    bool SetVolume(int level);
    bool RequestVolume();

    // --- sensors ---
    bool GetStateSensorTP(int* state);
    bool SensorTransferStart();
    bool SensorTransferStop();
    bool SensorSetSkipRate(int rate);

    // --- camera and patterns ---
    bool GetStateImageTP(int* state);
    bool ImageInit();
    bool ImageOpen();
    bool ImagePause();
    bool ImageResume();
    bool ImageGetData(uint8_t* buffer, int size);
    bool ImageGetInfo(int32_t* stamp, int* value, int* count, int* size);
    bool ImageGetRecogData(BlockInfo* info, uint8_t* buffer, int size);
    bool ImageSetWindowHandle(HWND view, HWND second);
    bool ImageOutputCaptureData(const char16_t* path);
    bool CameraSetModeAEAWB();
    bool VPRTrainModel(int model, int id, int policy);
    bool VPRRemoveModel(int model, int id);
    bool VPRQueryModel(int model);
    bool VPRGetImage(int model, int id, WSTRING* path);

    // --- sound ---
    bool GetStateAudioTP(int* state);
    bool GetStateNetAudio(int* state);
    bool AudioInit();
    bool AudioGetOpen(int mode);
    bool AudioGetData(uint8_t* buffer, int size);
    bool AudioSendOpen(int mode);
    bool AudioSendSetMode(int mode);
    bool AudioSendPlay(bool loop);
    bool AudioSendStop();
    bool AudioSendData(uint8_t* data, int size); ///< from any thread
    bool AudioClose();

protected:
    bool CreateNotifyWindow(HINSTANCE module);
    /// From now on no notice is heard and no sound is sent.
    void beginClosing() { closing_ = true; }

    virtual void PostLinkEvent(LinkNotice notice, uint32_t wParam, intptr_t lParam) = 0;
    virtual void PostAudioBlock(int size) = 0;
    /// Whoever still waits for the answer to this command gets none.
    virtual void PostNoAnswer(int number) = 0;

    bool GetInputSemantics(int32_t* code, int32_t* values, int32_t* extra);
    bool GetSemInfo(int32_t* words);

    WSTRING requestedHost_; ///< of the last attempt to connect

private:
    void OnNotice(LinkNotice notice, WPARAM wParam, LPARAM lParam) override;
    // How long the robot may take.
    static constexpr uint32_t kAnswerMs = lumex::kAnswerLimitMs;
    static constexpr uint32_t kMotionMs = 300'000; ///< it may be a dance
    static constexpr uint32_t kNoLimit = 0;
    struct Command {
        int number;
        uint32_t since, limitMs;
        int answersToMovement = 0; ///< still to come; of anything else none is counted
    };

    bool take(int answer, int* number, uint32_t limitMs = kAnswerMs);
    bool takeLast(bool sent, int* number);
    bool takeMovement(int answer, int* number, uint32_t limitMs = kAnswerMs, int answers = 1);
    void onAnswer(bool succeeded);

    KOVASEMANTICSWND1::XS_KOVASEMANTICSWND window_;
    std::unique_ptr<CLUMEX> lumex_;
    int slot_ = -1;
    std::atomic<bool> closing_ = false;
    int battery_ = -1;             ///< percent; -1 while unknown
    std::vector<Command> limited_; ///< oldest first
    uint32_t lastTick_ = 0;
};

} // namespace KOVACORE1
