#pragma once
// What link server and link client send each other in WM_COPYDATA: requests, whose kind is the
// message's number of data, and notices.

#include <cstdint>

enum RequestKind : uint32_t {
    kConnectRequest = 1,
    kDisconnectRequest = 3,
    kCommandRequest = 4,
    kContentsRequest = 5,
    kMotionRequest = 6,
    kServiceRequest = 7,
    kPlayMotionRequest = 8,
    kSystemValueRequest = 9,
    kClockRequest = 10,
    kSensorStopRequest = 11,
    kSensorStartRequest = 12,
    kSkipRateRequest = 13,
    kLockRequest = 14,
    kMotion2Request = 16,
    kImageInitRequest = 101,
    kImageOpenRequest = 102,
    kImageCloseRequest = 103,
    kImagePauseRequest = 104,
    kImageResumeRequest = 105,
    kAudioInitRequest = 201,
    kMicrophoneOpenRequest = 202,
    kAudioCloseRequest = 203,
    kSpeakerOpenRequest = 204,
    kSpeakerDataRequest = 205,
    kServerSoundRequest = 206,
    kUploadSoundRequest = 301,
    kUploadToFolderRequest = 302,
    kUploadExtractRequest = 303,
    kUploadMakeFolderRequest = 304,
    kUploadReplaceRequest = 305,
    kUploadModeRequest = 306,
    kUploadMwcRequest = 307,
    kUploadMotionRequest = 308,
    kUploadAudioRequest = 309,
    kUploadLedRequest = 310,
    kTrainingImageRequest = 401,
    kPatternImageRequest = 402,
};

struct ShortRequest {
    int32_t slot;
    int32_t words[6];
};
static_assert(sizeof(ShortRequest) == 28);

/// A movement with angles and distance. Angles in micro-radians.
struct MotionRecord {
    uint8_t type, subtype, pattern, pad3;
    int32_t a, b, c;
    int32_t angle1, angle2;
    int32_t distance;
    uint8_t speed, pad29[3];
    int32_t d;
    int32_t zeros36[2];
    int32_t e;
    int32_t zeros48[2];
};
static_assert(sizeof(MotionRecord) == 56);

struct MOTION_REQUEST {
    int32_t slot;
    int32_t wait;
    MotionRecord record;
};
static_assert(sizeof(MOTION_REQUEST) == 64);

struct PathRequest {
    int32_t slot;
    uint32_t window;
    char text[516];
};
static_assert(sizeof(PathRequest) == 524);

struct ConnectRequest {
    uint32_t zero;
    uint32_t window;
    char host[256];
    char user[256];
    char password[256];
    uint32_t observer;
};
static_assert(sizeof(ConnectRequest) == 780);

enum NoticeKind : uint32_t {
    kReportNotice = 0,
    kInputSemanticsNotice = 1,
    kSensorNotice = 2,
    kVersionNotice = 3,
};

/// Classes of a report.
enum ReportClass : int32_t {
    kStatusReport = 1,
    kServiceOpened = 2,
    kUploadReport = 3,
    kServiceRefused = 4,
    kCommandReport = 5,
    kStateReport = 6,
};

struct LINK_NOTICE {
    int32_t slot;  ///< version: high half of the number
    int32_t word4; ///< report: its class; sensors: how many
    int32_t code;  ///< sensors: 1 on, else off; version: low half of the number
    int32_t values[4];
    char text[128];     ///< version
    int32_t further[4]; ///< input semantics: flag word and further words
};
static_assert(sizeof(LINK_NOTICE) == 172);

/// Of server and client; a client tells its user when they differ.
constexpr char kLinkVersion[] = "2.01.07221";
constexpr int32_t kLinkVersionHigh = 2 << 16 | 1;
constexpr int32_t kLinkVersionLow = 7221;
