#pragma once
// The interface of the plug-in KovaControl, for both sides. The host makes one object, gives it a
// callback with `Initialize` and from then on drives the robot with it alone.
//
// Everything happens on the thread that made the object, which has to run a message loop; only
// `AudioOutSendData` may come from another one. The host may call any operation from within its
// callback. An operation that starts something takes a request code first: it comes back with the
// event that answers the request. Codes of -100 and below are taken.
//
// Each out may be null unless it says otherwise. What lies behind a pointer given out holds until
// the next call or message.

#include <cstdint>

#include "platform/core/types.h"

/// What the host is told. Where nothing else is said the code is -1 and the other values are 0.
enum KOVA_EVENT : int {
    kKovaConnected = 0,     ///< code
    kKovaConnectFailed = 1, ///< code; also when lost or given up; value 1 for a failed login
    kKovaConnectionSetUp = 2,
    kKovaDisconnected = 3, ///< a link that stood has ended

    kKovaRemoteGranted = 4, ///< code, -1 when the robot went under remote control by itself
    kKovaRemoteRefused = 5, ///< code
    kKovaRemoteKept = 6,    ///< the robot did not take control back
    kKovaRemoteOn = 7,
    kKovaRemoteOff = 8,

    kKovaCommandDone = 9,   ///< code; value 1 for success
    kKovaFunctionDone = 10, ///< code; value 1 for success

    kKovaImageFailed = 11,
    kKovaImageOn = 12,
    kKovaImageOff = 13,
    kKovaImageModeChanged = 14, ///< or cut short; kKovaImageOff follows then
    kKovaImageFrame = 15,       ///< `GetImageFrame` and the recognition have news

    kKovaSoundOutFailed = 16,
    kKovaSoundOutPlaying = 17,
    kKovaSoundOutEnded = 18,

    kKovaSoundInFailed = 19,
    kKovaSoundInRunning = 20,
    kKovaSoundInEnded = 21,
    kKovaSoundInBlock = 22, ///< data: AUDIO_IN_BLOCK, valid during the call

    kKovaMotionDone = 23, ///< code; value 1 for success. Motions, walks, kicks, head, posture

    kKovaSensorsOn = 24,
    kKovaSensorsFailed = 25,
    kKovaSensorData = 26,
    kKovaSensorsOff = 27,

    // Reports of the robot from here on, unless said otherwise: `values` and `extra` point to four
    // numbers each, valid during the call. The number in brackets is that of the report.
    kKovaSwitches = 28,     ///< [257, 266, 267] see `GetSwitchStates`
    kKovaPatternKnown = 29, ///< [5713] value: model
    kKovaPatternUsed = 30,  ///< [5697] value: model
    kKovaSoundHeard = 31,   ///< [769]
    kKovaHolding = 32,      ///< [2079] value 1 when it holds something
    kKovaStatus = 33,       ///< see `GetRobotStatus`
    kKovaFunctionOn = 34,   ///< no report: a robot function runs and refuses motions until 35
    kKovaFunctionOff = 35,
    kKovaVolume = 36, ///< [3605] see `GetVolume`

    kKovaReleaseBegun = 37, // no reports either
    kKovaReleaseRefused = 38,
    kKovaReleaseEnded = 39, ///< value 1 when the robot lies in its first status then

    kKovaReport519 = 40,       ///< value: level
    kKovaSoundHeard2 = 41,     ///< [769]
    kKovaReport1793 = 42,      ///< value: level
    kKovaActivity = 43,        ///< [3612] see `GetSemantic3612State`
    kKovaActivityStopped = 44, ///< [3612]
    kKovaReport3608 = 45,      ///< value 1 or 0
    kKovaReport2309 = 46,
    kKovaSoundHeard3 = 47, ///< [769] data: direction
    kKovaReport2310 = 48,
    kKovaReport2073 = 49,
    kKovaReport6145 = 50,
    kKovaReport6146 = 51,
    kKovaReport6147 = 52,
    kKovaReport524 = 53,
    kKovaReport525 = 54,
    kKovaReport526 = 55,
    kKovaReport527 = 56,
    kKovaReport6368 = 57,
    kKovaReport6151 = 58,
    kKovaReport6148 = 59,
    kKovaReport6149 = 60,
    kKovaReport6150 = 61,
    kKovaReport2574 = 62,
    kKovaActivityData = 63, ///< [3612]
};

using KOVA_HOST_CALLBACK = void (*)(int event, int code, int value, intptr_t data,
                                    const int32_t* values, const int32_t* extra, void* user);

/// Sound of the robot's microphones, at the rate that the host asked for and as it came.
struct AUDIO_IN_BLOCK {
    int32_t frames;
    int32_t channels; ///< 1 or 2
    const float* channel0;
    const float* channel1; ///< null when there is one channel
    const uint8_t* raw;
    int32_t rawSize;
};

// Places in the camera picture are parts of its width and height.

struct MarkEntry {
    double x, y;
    int32_t state; ///< 0, 1 or 2
};
static_assert(sizeof(MarkEntry) == 24);

struct DetectedTarget {
    int32_t kind = 0; ///< 0 to 7
    uint8_t valid = 0;
    int32_t value = -1;
    double x[4] = {}, y[4] = {};
};
static_assert(sizeof(DetectedTarget) == 80);

struct DetectedMark {
    int32_t flag = 0;
    uint8_t valid = 0;
    double x[2] = {}, y[2] = {};
};
static_assert(sizeof(DetectedMark) == 40);

/// A type of its own, so that nobody mistakes it for a rate.
enum class PlayLoop : bool { Once, Endless };

constexpr int kHostTextSize = 256; ///< of `GetConnectedHost`, in 16-bit units
constexpr int kPathTextSize = 260; ///< of `VPRGetImage`

namespace KOVACONTROL_DLL1 {

/// The order is the binary contract; numbers stand at every tenth.
class KOVA_INTERFACE {
public:
    // 0. Once, before anything else.
    virtual void Initialize(int patternModelCount, KOVA_HOST_CALLBACK callback, void* user) = 0;

    // --- the robot's state ---
    virtual bool SetVolume(int level) = 0; ///< 0 to 3
    virtual bool SetRobotObject0Mode(bool on) = 0;
    virtual bool RequestVolume() = 0;
    virtual int GetVolume() = 0;
    virtual bool SensorSetSkipRate(int rate) = 0; ///< 1 to 20
    virtual int GetSemantic2574Value() = 0;       ///< -1 before any
    virtual void GetRobotStatus(int* status, int* detail) = 0;
    virtual void GetConnectedHost(char16_t* out) = 0; ///< kHostTextSize; empty without connection
    virtual int GetSemanticValue(int index) = 0;      ///< 0 to 7
    // 10
    virtual void GetSemantic3612State(bool* active, int* a, int* b) = 0;
    virtual int GetSemantic2079Mode() = 0; ///< 0 to 2
    /// Each from -1 to 1 within the head's range; x runs against the pan angle. False, with
    /// zeros, when the range is unknown.
    virtual bool GetHeadPosition(double* x, double* y) = 0;
    virtual void GetHeadAngle(int* pan, int* tilt) = 0; ///< degrees
    virtual bool GetHeadRange(int* panMin, int* panMax, int* tiltMin, int* tiltMax) = 0;
    virtual int GetSwitchStates(char* out) = 0;      ///< three flags; returns 3
    virtual bool GetBatteryLevel(double* level) = 0; ///< 0 to 1; false while unknown

    // --- connection ---
    /// `user` and `password` may be null. `error`: 0, 1 without a link server, else 2.
    virtual bool Connect(int requestCode, const char16_t* host, const char16_t* user,
                         const char16_t* password, int* error) = 0;
    virtual bool Disconnect() = 0;
    virtual bool IsIdle() = 0; ///< no connection, and none under way
    // 20
    virtual bool StartRemoteControl(int requestCode) = 0;
    virtual bool StopRemoteControl() = 0;
    virtual bool SendCommand(int requestCode, int command, int p1, int p2, int p3, int p4) = 0;
    virtual bool SetRobotObject2Mode(bool on) = 0;
    virtual bool CancelRemoteRequest() = 0; ///< lets go of the robot's body
    /// Under remote control: the way to the charging station.
    virtual bool RequestRobotFunction0(int requestCode) = 0;
    virtual bool RequestRobotFunction1(int requestCode) = 0;
    virtual bool IsRobotFunctionPending(int requestCode) = 0;
    virtual bool SensorStart() = 0;
    virtual void SensorStop() = 0;
    // 30
    virtual bool StopRobotFunction() = 0;

    // --- camera ---
    virtual bool ImageSetWindowHandle(HWND view, HWND second) = 0;
    /// Red, green, blue, top row first.
    virtual bool GetImageFrame(void** data, int* width, int* height) = 0;
    virtual bool GetImageJpeg(void** data, int* size, int* width, int* height) = 0;
    /// The recognised pattern, a byte of 0 or 1 for each point; null when there is none.
    virtual const char* GetRecognitionImage(int* width, int* height) = 0;
    virtual const char* CopyRecognitionImage(char* out, int max) = 0;
    virtual int GetMarkCount() = 0;
    virtual int GetMarkEntries(MarkEntry* out, int count) = 0; ///< returns how many it copied
    virtual void GetDetectedTarget(DetectedTarget* out) = 0;
    virtual void GetDetectedMark(DetectedMark* out) = 0;
    // 40
    virtual void GetImageWindowHandle(HWND* view, HWND* second) = 0;
    virtual bool ImageOutputCaptureData(const char16_t* path) = 0;
    virtual bool ImageStart(int mode) = 0;
    virtual bool ImageStop() = 0;
    virtual bool ImageSetMode(int mode) = 0;
    virtual bool IsImageActive() = 0;
    virtual bool IsImageStarting() = 0;
    virtual int GetImageMode() = 0;

    // --- speaker and microphones; formats 0 to 7, see control/sound_format.h ---
    virtual void AudioOutSetPlayLoop(PlayLoop loop) = 0;
    virtual bool AudioOutStart(int format, PlayLoop loop, int inputRate) = 0;
    // 50
    virtual bool AudioOutStop() = 0;
    virtual bool IsAudioOutPlaying() = 0;
    virtual void AudioOutFlush() = 0;
    virtual void AudioOutSetMute(bool on) = 0;
    /// One array a channel, from -1 to 1. From any thread.
    virtual bool AudioOutSendData(int channels, const float* const* samples, int count) = 0;
    virtual bool AudioInStart(int format, int outputRate) = 0;
    virtual bool AudioInStop() = 0;
    virtual bool IsAudioInRunning() = 0;

    // --- motions; "other" asks for requests with another code of 0 or more ---
    virtual bool IsMotionPending(int requestCode) = 0;
    virtual bool IsOtherMotionPending(int requestCode) = 0;
    // 60
    virtual bool PlayMotion(int requestCode, int motion, int flag1, int flag2, int target) = 0;
    virtual bool StopMotion() = 0;

    // --- walking; patterns, kinds and speeds are in control/movements.h ---
    virtual bool IsWalkPending(int requestCode) = 0;
    virtual bool IsOtherWalkPending(int requestCode) = 0;
    virtual bool StopWalking() = 0;
    virtual bool DoKick(int requestCode, int kind) = 0;
    virtual bool DoHeader(int requestCode, int kind) = 0;
    virtual bool DoWalking(int requestCode, int pattern, int angle, int distance) = 0;
    virtual bool GetWalkingPattern(int* pattern) = 0;
    virtual bool DoApproach(int requestCode, int pattern, int target) = 0;
    // 70
    virtual bool SetPosture(int requestCode, int posture) = 0;
    virtual bool SetPostureDefault(int requestCode) = 0; ///< the one that suits its status
    virtual bool TurnBody(int requestCode, int angle) = 0;

    // --- head ---
    virtual bool IsNeckPending(int requestCode) = 0;
    virtual bool IsOtherNeckPending(int requestCode) = 0;
    virtual bool MoveHead(int requestCode, double x, double y, int speed) = 0;
    virtual bool ChangeHeadAngle(int requestCode, int pan, int tilt, int speed) = 0;

    // --- pattern cards ---
    virtual bool VPRTrainModel(int model, int id) = 0;
    virtual bool VPRRemoveModel(int model, int id) = 0;
    virtual bool VPRQueryModel(int model) = 0;
    // 80
    virtual bool VPRGetImage(int model, int id, char16_t* path) = 0; ///< kPathTextSize
    virtual int GetVPRModelCount() = 0;
    virtual bool GetVPRModel(int index, int* id, bool* used) = 0;

    // --- joints and sensors ---
    virtual int GetSensorValue(int sensorId) = 0; ///< 0 to 42
    virtual int GetRobotDesign() = 0;
    virtual void GetBodyInclination(float* pitch, float* roll) = 0; ///< degrees
    virtual void GetPartArraySizes(int* jointCount, int* angleCount) = 0;
    /// Joint ids and their angles in degrees; false when a count is not that of the array.
    virtual bool GetPartArrays(int* joints, int jointCount, float* angles, int angleCount) = 0;

protected:
    ~KOVA_INTERFACE() = default; // no slot: the object ends in DeleteInstance
};

} // namespace KOVACONTROL_DLL1

// The plug-in's exports, found by name: "CreateInstance" gives null when there is no memory,
// "DeleteInstance" false for null and for an object of another kind.
using KovaCreateInstance = KOVACONTROL_DLL1::KOVA_INTERFACE* (*)();
using KovaDeleteInstance = bool (*)(KOVACONTROL_DLL1::KOVA_INTERFACE*);
