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
    KOVA_CONNECTED = 0,      ///< code
    KOVA_CONNECT_FAILED = 1, ///< code; also when lost or given up; value 1 for a failed login
    KOVA_CONNECTION_SET_UP = 2,
    KOVA_DISCONNECTED = 3, ///< a link that stood has ended

    KOVA_REMOTE_GRANTED = 4, ///< code, -1 when the robot went under remote control by itself
    KOVA_REMOTE_REFUSED = 5, ///< code
    KOVA_REMOTE_KEPT = 6,    ///< the robot did not take control back
    KOVA_REMOTE_ON = 7,
    KOVA_REMOTE_OFF = 8,

    KOVA_COMMAND_DONE = 9,   ///< code; value 1 for success
    KOVA_FUNCTION_DONE = 10, ///< code; value 1 for success

    KOVA_IMAGE_FAILED = 11,
    KOVA_IMAGE_ON = 12,
    KOVA_IMAGE_OFF = 13,
    KOVA_IMAGE_MODE_CHANGED = 14, ///< or cut short; KOVA_IMAGE_OFF follows then
    KOVA_IMAGE_FRAME = 15,        ///< `GetImageFrame` and the recognition have news

    KOVA_SOUND_OUT_FAILED = 16,
    KOVA_SOUND_OUT_PLAYING = 17,
    KOVA_SOUND_OUT_ENDED = 18,

    KOVA_SOUND_IN_FAILED = 19,
    KOVA_SOUND_IN_RUNNING = 20,
    KOVA_SOUND_IN_ENDED = 21,
    KOVA_SOUND_IN_BLOCK = 22, ///< data: AUDIO_IN_BLOCK, valid during the call

    KOVA_MOTION_DONE = 23, ///< code; value 1 for success. Motions, walks, kicks, head, posture

    KOVA_SENSORS_ON = 24,
    KOVA_SENSORS_FAILED = 25,
    KOVA_SENSOR_DATA = 26,
    KOVA_SENSORS_OFF = 27,

    // Reports of the robot from here on, unless said otherwise: `values` and `extra` point to four
    // numbers each, valid during the call. The number in brackets is that of the report.
    KOVA_SWITCHES = 28,      ///< [257, 266, 267] see `GetSwitchStates`
    KOVA_PATTERN_KNOWN = 29, ///< [5713] value: model
    KOVA_PATTERN_USED = 30,  ///< [5697] value: model
    KOVA_SOUND_HEARD = 31,   ///< [769]
    KOVA_HOLDING = 32,       ///< [2079] value 1 when it holds something
    KOVA_STATUS = 33,        ///< see `GetRobotStatus`
    KOVA_FUNCTION_ON = 34,   ///< no report: a robot function runs and refuses motions until 35
    KOVA_FUNCTION_OFF = 35,
    KOVA_VOLUME = 36, ///< [3605] see `GetVolume`

    KOVA_RELEASE_BEGUN = 37, // no reports either
    KOVA_RELEASE_REFUSED = 38,
    KOVA_RELEASE_ENDED = 39, ///< value 1 when the robot lies in its first status then

    KOVA_REPORT_519 = 40,       ///< value: level
    KOVA_SOUND_HEARD_2 = 41,    ///< [769]
    KOVA_REPORT_1793 = 42,      ///< value: level
    KOVA_ACTIVITY = 43,         ///< [3612] see `GetSemantic3612State`
    KOVA_ACTIVITY_STOPPED = 44, ///< [3612]
    KOVA_REPORT_3608 = 45,      ///< value 1 or 0
    KOVA_REPORT_2309 = 46,
    KOVA_SOUND_HEARD_3 = 47, ///< [769] data: direction
    KOVA_REPORT_2310 = 48,
    KOVA_REPORT_2073 = 49,
    KOVA_REPORT_6145 = 50,
    KOVA_REPORT_6146 = 51,
    KOVA_REPORT_6147 = 52,
    KOVA_REPORT_524 = 53,
    KOVA_REPORT_525 = 54,
    KOVA_REPORT_526 = 55,
    KOVA_REPORT_527 = 56,
    KOVA_REPORT_6368 = 57,
    KOVA_REPORT_6151 = 58,
    KOVA_REPORT_6148 = 59,
    KOVA_REPORT_6149 = 60,
    KOVA_REPORT_6150 = 61,
    KOVA_REPORT_2574 = 62,
    KOVA_ACTIVITY_DATA = 63, ///< [3612]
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

struct MARK_ENTRY {
    double x, y;
    int32_t state; ///< 0, 1 or 2
};
static_assert(sizeof(MARK_ENTRY) == 24);

struct DETECTED_TARGET {
    int32_t kind = 0; ///< 0 to 7
    uint8_t valid = 0;
    int32_t value = -1;
    double x[4] = {}, y[4] = {};
};
static_assert(sizeof(DETECTED_TARGET) == 80);

struct DETECTED_MARK {
    int32_t flag = 0;
    uint8_t valid = 0;
    double x[2] = {}, y[2] = {};
};
static_assert(sizeof(DETECTED_MARK) == 40);

/// A type of its own, so that nobody mistakes it for a rate.
enum class PLAY_LOOP : bool { Once, Endless };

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
    virtual int GetMarkEntries(MARK_ENTRY* out, int count) = 0; ///< returns how many it copied
    virtual void GetDetectedTarget(DETECTED_TARGET* out) = 0;
    virtual void GetDetectedMark(DETECTED_MARK* out) = 0;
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
    virtual void AudioOutSetPlayLoop(PLAY_LOOP loop) = 0;
    virtual bool AudioOutStart(int format, PLAY_LOOP loop, int inputRate) = 0;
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
using KOVA_CREATE_INSTANCE = KOVACONTROL_DLL1::KOVA_INTERFACE* (*)();
using KOVA_DELETE_INSTANCE = bool (*)(KOVACONTROL_DLL1::KOVA_INTERFACE*);
