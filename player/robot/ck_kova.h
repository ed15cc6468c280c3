#pragma once

#include <vector>

#include "base/handle.h"
#include "base/wstring.h"
#include "control/kovacontrol.h"
#include "control/movements.h"

namespace KOVACTRLMANAGER1 {

class KOVA_CALLBACK;

/// The robot handle: base of every class that talks to the robot. The main window's handle calls
/// `Register`, every other one `Attach`, before anything else: a handle that does neither makes a
/// second control component of its own.
///
/// `code` is a small number of the caller's choice. The answer carries it, and comes to this handle
/// alone; events with a negative code come to all. See control/kovacontrol.h for the values.
/// Without a component every request answers false or 0 and leaves its outs as they are.
/// On the user-interface thread only, but for `AudioOutSendData`.
class CK_KOVA {
public:
    CK_KOVA() = default;
    virtual ~CK_KOVA();
    CK_KOVA(const CK_KOVA&) = delete;
    CK_KOVA& operator=(const CK_KOVA&) = delete;

    /// Both return the registration id.
    int Register();
    int Attach(const CK_KOVA& other);

    /// `event` is a KOVA_EVENT. It can come from inside a request of this very handle, and the
    /// queries still show the state before it: go by the event.
    virtual void OnKovaEvent(int event, int code, int value, intptr_t data, const int32_t* values,
                             const int32_t* extra) = 0;

    // --- the robot's state ---
    bool SetVolume(int level); ///< 0 to 3
    bool SetObjectMode0(bool on);
    bool RequestVolume(); ///< answered by kKovaVolume
    int GetVolume();
    bool SetSensorSkipRate(int rate); ///< 1 to 20
    int GetLastSemanticValue();       ///< of kKovaReport2574; -1 before any
    void GetPostureState(int* status, int* detail);
    void GetConnectedAddress(WSTRING* address);         ///< empty without a connection
    int GetInternalStateValue(int index);               ///< 0 to 7
    void GetPatternState(bool* active, int* a, int* b); ///< of kKovaActivity
    int GetHoldState();                                 ///< 0 nothing, 1 the toy, 2 something else
    bool GetHeadPositionNormalized(double* x, double* y);
    void GetHeadAngle(int* pan, int* tilt);
    bool GetHeadRange(int* panMin, int* panMax, int* tiltMin, int* tiltMax);
    int GetBehaviorFlags(char flags[3]); ///< the switches of kKovaSwitches
    bool GetBatteryLevel(double* level);

    // --- connection and control ---
    bool Connect(int code, const char16_t* host, const char16_t* user, const char16_t* password,
                 int* error);
    bool Disconnect();
    bool IsDisconnected(); ///< no connection, and none under way
    bool RemoteStart(int code);
    bool RemoteEnd();
    bool SendCommand(int code, int command, int p1, int p2, int p3, int p4);
    bool SetObjectMode2(bool on);
    bool RequestRelease();             ///< lets go of the robot's body
    bool SetControlExternal(int code); ///< the way to the charging station
    bool SetControlInternal(int code); ///< the other robot function
    bool IsRobotFunctionPending(int code);
    bool SensorTransferStart();
    void SensorTransferStop();
    bool StopRobotFunction();

    // --- camera ---
    bool SetImageWindow(HWND view, HWND second);
    bool GetImageData(void** data, int* width, int* height);                ///< decoded
    bool GetReceivedImage(void** data, int* size, int* width, int* height); ///< JPEG
    /// The recognised pattern, a byte for each point. Each out may be null.
    void GetRecogBitmap(SIZE* size, std::vector<char>* points);
    void GetRecogBlocks(std::vector<MarkEntry>* marks);
    void GetRecogObject(DetectedTarget* target);
    void GetRecogRegion(DetectedMark* mark);
    void GetImageWindow(HWND* view, HWND* second);
    bool OutputCaptureData(const char16_t* path);
    bool ImageStart(int mode);
    bool ImageStop();
    bool ImageChangeMode(int mode);
    bool IsImageRunning();
    bool IsImageChanging();
    int GetImageMode();

    // --- speaker and microphones; the formats are those of control/sound_format.h ---
    void SetAudioOutMode(bool isLooping);
    bool AudioOutStart(int format, int sampleRate, bool isLooping);
    bool AudioOutStop();
    bool IsAudioOutPlaying();
    void AudioOutCancel(); ///< drops the sound that is on its way
    void SetAudioOutFlag(bool isMuted);
    /// From any thread. It waits for the link server: hold no lock across it.
    bool AudioOutSendData(int channels, const float* const* samples, int count);
    bool AudioInStart(int format, int sampleRate);
    bool AudioInStop();
    bool IsAudioInRunning();

    // --- motions; each request is answered by kKovaMotionDone ---
    /// After `Attach`: what this code asks for is the program's own idea and nobody's wish.
    void MarkAsAutomatic(int code);
    /// Any such request of the program is unanswered, but for those of this code and handle.
    bool IsOtherAutomaticPending(int code);
    /// Likewise a walk, a kick or a posture that is none of those.
    bool IsOwnersWalkPending();
    /// Whether the robot would get a motion now. It has two at most: the next one comes late, and
    /// would end a walk that was begun meanwhile.
    bool TakesMotionAtOnce();
    bool IsMotionPending(int code);
    bool IsOtherMotionPending(int code); ///< of another code or handle
    bool PlayMotion(int code, int motion, int flag1, int flag2, int target);
    bool StopMotion();
    bool IsWalkPending(int code);
    bool IsOtherWalkPending(int code);
    int GetWalkCount(); ///< how often anybody has asked for a walk, an approach or a turn
    bool StopWalking();
    bool DoKick(int code, int kind);
    bool DoHeader(int code, int kind);
    bool DoWalking(int code, int pattern, int angle, int distance);
    bool GetWalkingPattern(int* pattern);
    bool DoApproach(int code, int pattern, int target);
    bool SetPosture(int code, int posture);
    /// The one that suits its status. Not while another's walk is under way, which it would end.
    bool RestorePosture(int code);
    bool TurnBody(int code, int angle);
    bool IsNeckPending(int code);
    bool IsOtherNeckPending(int code);
    bool ChangeHeadAngleNormalized(int code, double x, double y, int speed);
    bool ChangeHeadAngle(int code, int pan, int tilt, int speed);

    // --- pattern cards ---
    bool VprTrainModel(int model, int id);
    bool VprRemoveModel(int model, int id);
    bool VprQueryModel(int model);
    bool VprGetImage(int model, int id, WSTRING* path); ///< `path` stays when it fails
    int GetVprModelCount();
    bool GetVprModelInfo(int index, int* id, bool* used);

    // --- joints and sensors ---
    int GetJointValue(int sensorId);                  ///< reads a sensor, 0 to 42
    int GetPartInfoCount();                           ///< the robot's design
    void GetHeadDirection(float* pitch, float* roll); ///< of the body, in degrees
    void GetJointSensorCounts(int* jointCount, int* angleCount);
    bool GetJointSensorArrays(int* joints, int jointCount, float* angles, int angleCount);

private:
    using Slots = KOVACONTROL_DLL1::KOVA_INTERFACE;
    static constexpr int kUnregistered = -1;

    static void EventTrampoline(int event, int code, int value, intptr_t data,
                                const int32_t* values, const int32_t* extra, void* self);
    void unregister();
    int stamped(int code) const;
    template <class Result, class... Parameters, class... Arguments>
    Result ask(Result (Slots::*slot)(Parameters...), Arguments... arguments);

    mutable HANDLE_handle2<KOVA_CALLBACK> shared_;
    int id_ = kUnregistered;
};

/// A handle for those who only ask, and want no events.
class SilentKova : public CK_KOVA {
public:
    void OnKovaEvent(int, int, int, intptr_t, const int32_t*, const int32_t*) override {}
};

} // namespace KOVACTRLMANAGER1
