#pragma once
// Builds the records that tell the robot what to do. The command number is filled in when a record
// is sent.

#include "protocol/link/link_records.h"
#include "protocol/wire/robot_protocol.h"

constexpr uint32_t kTakeControl = 0xC0004;
constexpr uint32_t kGiveControlBack = 0xC0003;

/// Command ids 1 to 131; any other id is sent as the code itself. `image` is where the robot
/// shall send its pictures.
struct CommandRequest {
    int id;
    uint32_t p1, p2, p3, p4;
    uint32_t imageAddress;
    uint16_t imagePort;
};
ROBOT_COMMAND_RECORD commandRecord(const CommandRequest& request);

enum class MotionForm { First, Second };
ROBOT_COMMAND_RECORD motionRecord(const MotionRecord& motion, MotionForm form);

/// `secondForm`, `reportsStart` and `word84` are the flag, fourth and fifth value of the request.
ROBOT_COMMAND_RECORD playMotionRecord(uint32_t code, bool secondForm, bool reportsStart,
                                      uint32_t word84);
ROBOT_COMMAND_RECORD systemValueRecord(uint32_t value);
ROBOT_COMMAND_RECORD clockRecord(uint32_t time, uint32_t date);

enum ContentsCode : uint32_t {
    kPlaySpeakerLoop = 16,
    kPlaySpeakerOnce = 17,
    kStopSpeaker = 18,
    kReloadContents = 0xFFF10000,
};
/// `looping` tells what `kStopSpeaker` has to stop.
ROBOT_COMMAND_RECORD contentsRecord(uint32_t code, bool looping);
