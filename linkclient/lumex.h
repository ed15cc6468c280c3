#pragma once
// The robot's interface for every program. One object a robot connection; the link server that
// it finds or starts shares the connection with the user's other programs.
//
// Use an object on the thread that made it: that thread's message loop brings the notices
// (protocol/link/link_messages.h) to the observer window. Requests work from other threads too.

#include <cstdint>
#include <memory>
#include <vector>

#include "protocol/link/link_messages.h"

class CLUMEXClientWnd;

/// Four words of product information.
struct ProductInfo {
    uint32_t words[4];
};

/// Six pairs of hex digits joined by colons, and a zero.
struct MACAddressInfo {
    char text[18];
};

struct SensorRec {
    uint32_t kind; ///< sensor id
    uint32_t value;
    uint32_t extra1, extra2;
};
static_assert(sizeof(SensorRec) == 16);
constexpr int kSensorRecords = 50;

/// Size of the recognised pattern's picture, and of its data.
struct BlockInfo {
    int32_t width, height, bytes;
};

enum E_ROBOTOBJECT : int {};     // 0 to 7
enum E_ROBOTOBJECTMODE : int {}; // 0 or 1
enum E_ROBOTFUNCTION : int {};   // 0 or 1
enum EVPRMODE : int {};          // 0 to 6
enum EVPRPOLICY : int {};        // 0 or 1

/// Results of the client itself; those of the link server pass through unchanged.
enum LumexResult : int {
    kLumexNotConnected = -10,
    kLumexNoServer = -13, ///< of every request; bool methods then answer false
    kLumexNoConnection = -31,
    kLumexLocked = -36,
    kLumexOvertaken = -39, ///< a walk that was not sent, because a stop came first
    kLumexRefusedContents = -50,
    kLumexNoMemory = -104,
    kLumexImageState = -110,
    kLumexImageAlready = -120,
    kLumexSoundFile = -202,
    kLumexNoSoundMemory = -204,
    kLumexAudioState = -210,
    kLumexAudioAlready = -220,
    kLumexSensorState = -310,
    kLumexSensorAlready = -320,
};

/// States of the transports, as the GetState methods answer them.
enum LumexTransport : int {
    kImageClosed = -150,
    kImageInitialised = -151,
    kImageOpen = -152,
    kImageRunning = -153,
    kImagePaused = -154,
    kImageResumed = -155,
    kAudioClosed = -250,
    kAudioInitialised = -251,
    kAudioOpen = -252,
    kAudioRunning = -253,
    kAudioStopped = -254,
    kAudioPlaying = -255,
    kSensorIdle = -350,
    kSensorGranted = -351,
    kSensorStopped = -352,
    kSensorTransferring = -353,
};

/// `wait` 1: returns after the robot has answered, with 0 for success. `wait` 0: returns a command
/// number of 0 or more at once; the end is told to the observers. Bool methods make 1 or 0 of it.
class CLUMEX {
public:
    /// `observer` receives all notices.
    explicit CLUMEX(HWND observer);
    virtual ~CLUMEX();
    /// Copies share one link; it ends with the last of them.
    CLUMEX(const CLUMEX&);
    CLUMEX& operator=(const CLUMEX&);

    // --- link ---
    /// A slot of 0 or more, or a negative code.
    int Connect(const char* host, const char* user, const char* password);
    int Disconnect();
    int SetLock(int on);
    int IsConnect();
    int IsLock();
    int IsControlReady();
    int IsRemote();
    int IsFTPOpen();
    int GetLastCmdID(); ///< of this client's latest command without `wait`, else -1
    int GetStatus();
    unsigned short GetPosture();
    int GetBatteryLevel();
    void GetProductID(ProductInfo* out);
    void GetRemoteMACAddress(MACAddressInfo* out);
    void GetLocalIPAddress(char* out); ///< 16 bytes
    int GetRobotDesign();
    E_ROBOTOBJECTMODE GetRobotObjectMode(E_ROBOTOBJECT object);
    bool GetProtocolVersion(int channel, int out[4]);
    /// The four values of the last report or input semantics.
    int GetSemInfo(int* out);
    /// The last input semantics; `extra` may be null.
    void GetInputSemantics(int* code, int* values, int* extra);
    void SetObserverWnd(HWND second);
    /// 0 upload, 1 sensors, 2 image, 3 microphone, 4 speaker.
    int RequestNetService(int service);
    int SetClock(int32_t time, int32_t date, int wait);
    void SetBatteryLevelNotify(int on, int seconds);
    bool ChangeDisconnectMode(int mode);
    bool SetVolume(int level);
    bool RequestVolume();
    /// The stored login. Texts of up to 9 characters; the outputs hold 10 bytes.
    void SetUserIdPwd(const char* user, const char* password);
    void GetUserIdPwd(char* user, char* password);

    // --- commands and motions ---
    int SendCmd(int id, int wait, int p1 = 0, int p2 = 0, int p3 = 0, int p4 = 0);
    int PlayMotion(int32_t code, int flag, int wait, int p4, unsigned int p5);
    int PlayMotionWithAngle(int32_t code, int panDeg, int tiltDeg, int p4, int wait, int p6,
                            unsigned int p7);
    int ChangeHeadAngle(int panDeg, int tiltDeg, int speed, int wait);
    int DoKick(int kind, int wait);
    int DoHeader(int kind, int wait);
    int DoWalking(int pattern, int angleDeg, int distance, int wait);
    int DoApproach(int pattern, unsigned int p, int wait);
    int DoGetOffStation(int wait);
    int SetPosture(unsigned short posture, int wait);
    int TurnBody(int angleDeg, int now);
    int MotionStop();
    bool ExternalControl(int wait);
    bool InternalControl(int wait);
    int DoRobotFunction(E_ROBOTFUNCTION function, int wait);
    bool StopRobotFunction();
    bool SetRobotObjectMode(E_ROBOTOBJECT object, E_ROBOTOBJECTMODE mode, int wait);
    int PlayContents(int id, int p);
    int UpdateContents();

    // --- camera and pattern recognition ---
    bool CameraSetModeDefault();
    bool CameraSetModeManual(int shutter, int exposure);
    bool CameraSetModeAEAWB();
    bool CameraSetParamExposure(int exposure);
    bool CameraSetParamShutterSpeed(int shutter);
    bool VPRSetMode(EVPRMODE mode);
    bool VPRTrainModel(int model, int id, EVPRPOLICY policy);
    bool VPRRemoveModel(int model, int id);
    bool VPRQueryModel(int model);
    bool VPRGetImage(int model, int id, char* path); ///< 256 bytes

    // --- camera images ---
    int GetStateImageTP();
    int ImageInit();
    int ImageOpen();
    int ImagePause();
    int ImageResume();
    int ImageClose();
    int ImageGetData(unsigned char* out, int length);
    /// Every frame is drawn into `paint`, where `frame` lies on the screen.
    int ImageSetWindowHandle(HWND frame, HWND paint);
    /// Saves the next frame as a bitmap file; null cancels that.
    int ImageOutputCaptureData(const char* path);
    int ImageGetFrameRate();
    int ImageGetInfo(int32_t* stamp, int* value, int* count, int* size);
    int ImageGetRecogData(BlockInfo* info, unsigned char* out, int length);

    // --- sensors ---
    int GetStateSensorTP();
    int SensorTransferStart();
    int SensorTransferStop();
    void SensorGetData(int count, SensorRec* out);
    int SensorGetSkipRate();
    void SensorSetSkipRate(int rate);

    // --- microphone and speaker ---
    int GetStateAudioTP();  ///< microphone
    int GetStateNetAudio(); ///< speaker
    int AudioInit();
    int AudioGetOpen(int mode);
    int AudioGetData(unsigned char* out, int length);
    int AudioSendOpen(int mode);
    int AudioSendSetMode(int mode);
    int AudioSendPlay(int loop);
    int AudioSendStop();
    int AudioSendData(char* data, int length);
    int AudioSendWAVFile(const char* path);
    int AudioClose();

    // --- uploads ---
    int FTPMMSendWAVFile(const char* path);
    int FTPMMSendMWCFile(const char* path);
    int FTPMMSendMOTIONFile(const char* path);
    int FTPMMSendAUDIOFile(const char* path);
    int FTPMMSendLEDFile(const char* path);

private:
    friend struct LumexAccess; // tests reach the private operation through it
    int SetLimitMwcID(int low, int high);
    bool switchObject6(int mode, int wait);

    struct ContentsRange {
        int low, high;
    };
    std::shared_ptr<CLUMEXClientWnd> window_;
    std::vector<ContentsRange> refused_;
};
