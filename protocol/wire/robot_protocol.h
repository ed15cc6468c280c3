#pragma once
// Records and numbers that travel between link server and robot, for both sides.

#include "platform/files/byte_writer.h"

/// Every TCP packet: tag, count, then what the tag says.
struct SESSION_FRAME_HEADER {
    uint32_t tag;
    uint32_t count;
};
static_assert(sizeof(SESSION_FRAME_HEADER) == 8);

struct SERVICE_ID {
    uint32_t kind;
    uint32_t zero1;
    uint32_t sub;
    uint32_t zero2;
    bool operator==(const SERVICE_ID&) const = default;
};

struct SERVICE_QUERY_RECORD {
    SERVICE_ID id;
    uint32_t status;
};
static_assert(sizeof(SERVICE_QUERY_RECORD) == 20);

struct SERVICE_OPEN_RECORD {
    SERVICE_ID id;
    uint32_t address; ///< a.b.c.d as a * 2^24 + b * 2^16 + c * 2^8 + d
    uint16_t port;
    uint16_t zero;
    uint32_t status; ///< only in the robot's answer
};
static_assert(sizeof(SERVICE_OPEN_RECORD) == 28);
constexpr size_t kServiceOpenSent = 24;

constexpr SERVICE_ID kSemanticsOutService{2, 0, 0, 0};
constexpr SERVICE_ID kSemanticsInService{2, 0, 1, 0};
constexpr SERVICE_ID kCommandService{2, 0, 2, 0};
constexpr SERVICE_ID kMessageService{2, 0, 3, 0};
constexpr SERVICE_ID kUploadService{1, 0, 0, 0};
constexpr SERVICE_ID kSensorService{6, 0, 0, 0};
constexpr SERVICE_ID kImageService{3, 0, 0, 0};
constexpr SERVICE_ID kMicrophoneService{4, 0, 1, 0};
constexpr SERVICE_ID kSpeakerService{4, 0, 3, 0};

struct ROBOT_COMMAND_RECORD {
    uint32_t number;
    uint32_t ones4[2];
    uint8_t kind; ///< 1 motion, 2 system command, 16 motion of the second form
    uint8_t type, subtype, pattern;
    uint32_t code;
    uint8_t b20, b21, b22; ///< b21 = 2: the robot reports the start and the end
    uint8_t speed;
    uint32_t ones24;
    uint32_t parameters[4];
    uint32_t ones44[3];
    uint16_t ones56;
    uint16_t zeros58[5];
    uint32_t ones68[2];
    uint8_t zeros76[6];
    uint8_t b82, b83;
    uint32_t word84;
    uint8_t a, b, c, pad91;
    int32_t angle1, angle2, distance;
    uint8_t d, e, f, pad107;
    int32_t further[3];
};
static_assert(sizeof(ROBOT_COMMAND_RECORD) == 120);

struct SEMANTICS_RECORD {
    uint32_t zero0;
    uint16_t one4;
    uint16_t flag;
    uint8_t zeros8[16];
    uint16_t code;
    uint16_t codeHigh;
    uint32_t values[4];
    uint16_t further1;
    uint16_t further2;
    uint32_t further3;
};
static_assert(sizeof(SEMANTICS_RECORD) == 52);

struct MESSAGE_RECORD {
    uint32_t code;
    uint32_t words[4];
};
static_assert(sizeof(MESSAGE_RECORD) == 20);

enum RobotMessage : uint32_t {
    kCommandCompleted = 0x50000,
    kRobotStatus = 0x50001,
    kBatteryLevel = 0x50002,
    kRobotUp = 0x50003,
    kControlMode = 0x50004,
    kMovementMode = 0x50005,
    kFunctionCompleted = 0x50006,
};

struct SENSOR_DATA_RECORD {
    uint32_t id;
    uint32_t value;
    uint16_t a;
    uint16_t b;
    uint32_t c;
    uint32_t unused;
};
static_assert(sizeof(SENSOR_DATA_RECORD) == 20);

constexpr uint16_t kSessionPort = 50000;
constexpr uint16_t kSpeakerPort = 54002;
constexpr uint32_t kMostRecords = 16; ///< in one packet
constexpr uint32_t kKeepAliveSeconds = 30;
constexpr size_t kSensorLocatorSize = 128;

// Camera datagrams; the header's numbers are big-endian.
constexpr size_t kImageHeaderSize = 32;
constexpr size_t kImageLengthAt = 12;
constexpr size_t kImageFragmentsAt = 24;
constexpr size_t kImageFlagAt = 28;
constexpr uint8_t kImageSecondForm = 0x80;

// A camera picture hides recognition data where its Huffman tables belong.
constexpr size_t kHuffmanTablesSize = 432;
constexpr size_t kPictureStartSize = 8;
constexpr size_t kRecognitionSize = kHuffmanTablesSize - kPictureStartSize;
