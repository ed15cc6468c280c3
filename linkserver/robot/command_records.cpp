#include "linkserver/robot/command_records.h"

#include "protocol/link/robot_commands.h"

#include <algorithm>
#include <cstring>

namespace {

constexpr uint32_t kOnes = 0xFFFFFFFF;
constexpr uint32_t kNoCode = 0xFFFF0000;

enum RecordKind : uint8_t { kMotion = 1, kSystem = 2, kMotion2 = 16 };

ROBOT_COMMAND_RECORD blankRecord(RecordKind kind, uint32_t code) {
    ROBOT_COMMAND_RECORD record{};
    std::ranges::fill(record.ones4, kOnes);
    record.kind = kind;
    record.type = record.subtype = record.pattern = 0xFF;
    record.code = code;
    record.b20 = 17;
    record.b21 = 1;
    record.b22 = 1;
    record.speed = 0xFF;
    record.ones24 = kOnes;
    std::ranges::fill(record.ones44, kOnes);
    record.ones56 = 0xFFFF;
    std::ranges::fill(record.ones68, kOnes);
    record.b82 = 1;
    return record;
}

/// Which parameters of a request enter the record.
enum Fill : uint8_t { None, P1, P12, P123, P1234, Image, ImageP12, Object, Fixed7, Fixed8 };

struct CommandRow {
    int id;
    uint32_t code;
    Fill fill = None;
    uint32_t word84 = kOnes;
};

constexpr uint32_t kSpeakerWord = 0x1501;

constexpr CommandRow kCommands[] = {
    {1, 0x30401},
    {2, 0x102, None, 0x703},
    {5, 0x30402},
    {6, 0x10002},
    {7, 0x10003, Fixed7},
    {8, 0x10003, Fixed8},
    {lumex::kStartReports, 0xC0002},
    {lumex::kAskForReport, 0xC0001, P1},
    {lumex::kSetVolume, 0xC0006, P1},
    {lumex::kAskForVolume, 0xC0007},
    {lumex::kCameraOn, 0x60002, Image},
    {lumex::kCameraOff, 0x60003, Image},
    {lumex::kCameraFormat, 0x60005, ImageP12},
    {lumex::kMicrophoneOn, 0x70010},
    {lumex::kMicrophoneOff, 0x70011},
    {lumex::kMicrophoneFormat, 0x70012, Object},
    {67, 0x70013},
    {68, 0x70014},
    {69, 0x70015, Object},
    {lumex::kSpeakerOn, 0x70016, None, kSpeakerWord},
    {lumex::kSpeakerOff, 0x70017, None, kSpeakerWord},
    {lumex::kSpeakerFormat, 0x70018, Object, kSpeakerWord},
    {lumex::kTakeRemoteControl, kTakeControl, P1},
    {lumex::kEndRemoteControl, kGiveControlBack},
    {lumex::kSetDisconnectMode, 0xC0005, P1},
    {83, 0x30101},
    {84, 0x30102},
    {85, 0xA0001},
    {86, 0xA0002},
    {87, 0x90001},
    {88, 0x90002},
    {89, 0xB0003},
    {90, 0xB0001},
    {91, 0x120001},
    {92, 0x120002},
    {93, 0x2000C, P123},
    {94, 0x30602},
    {95, 0x30603},
    {lumex::kCameraMode, 0x2000E, P123},
    {lumex::kCameraParameter, 0x2000F, P12},
    {lumex::kPatternMode, 0x12000B, P1},
    {lumex::kTeachPattern, 0x120003, P1234},
    {lumex::kForgetPattern, 0x120004, P123},
    {lumex::kAskForPattern, 0x12000C, P12},
};

void fillParameters(uint32_t* out, Fill fill, const CommandRequest& r) {
    const auto set = [out](uint32_t a, uint32_t b = 0, uint32_t c = 0, uint32_t d = 0) {
        out[0] = a, out[1] = b, out[2] = c, out[3] = d;
    };
    switch (fill) {
    case None:
        return;
    case P1:
        return set(r.p1);
    case P12:
        return set(r.p1, r.p2);
    case P123:
        return set(r.p1, r.p2, r.p3);
    case P1234:
        return set(r.p1, r.p2, r.p3, r.p4);
    case Image:
        return set(r.imageAddress, r.imagePort, 0, kOnes);
    case ImageP12:
        return set(r.imageAddress, r.imagePort, r.p1, r.p2);
    case Object: // four columns to a row; what lies outside follows the same rule
        return set(r.p1 / 4 << 8 | (r.p1 % 4 + 1));
    case Fixed7:
        return set(4, 0, 16, 4);
    case Fixed8:
        return set(5, 0, 1, 4);
    }
}

void setCode(ROBOT_COMMAND_RECORD& record, uint8_t type, uint8_t subtype, uint8_t pattern) {
    record.type = type;
    record.subtype = subtype;
    record.pattern = pattern;
}

} // namespace

ROBOT_COMMAND_RECORD commandRecord(const CommandRequest& request) {
    const auto row = std::ranges::find(kCommands, request.id, &CommandRow::id);
    const bool known = row != std::end(kCommands);
    ROBOT_COMMAND_RECORD record = blankRecord(kSystem, known ? row->code : uint32_t(request.id));
    record.word84 = known ? row->word84 : kOnes;
    fillParameters(record.parameters, known ? row->fill : P1234, request);
    return record;
}

ROBOT_COMMAND_RECORD motionRecord(const MotionRecord& motion, MotionForm form) {
    const bool second = form == MotionForm::Second;
    ROBOT_COMMAND_RECORD record = blankRecord(second ? kMotion2 : kMotion, kNoCode);
    setCode(record, motion.type, motion.subtype, motion.pattern);
    record.b22 = 5;
    record.speed = second ? 0xFF : motion.speed;
    record.a = uint8_t(motion.a);
    record.b = uint8_t(motion.b);
    record.c = uint8_t(motion.c);
    record.angle1 = motion.angle1;
    record.angle2 = motion.angle2;
    record.distance = motion.distance;
    if (second) {
        record.d = uint8_t(motion.d);
        record.e = uint8_t(motion.zeros36[0]);
        record.f = uint8_t(motion.zeros36[1]);
        record.further[0] = motion.e;
        record.further[1] = motion.zeros48[0];
        record.further[2] = motion.zeros48[1];
    }
    return record;
}

ROBOT_COMMAND_RECORD playMotionRecord(uint32_t code, bool secondForm, bool reportsStart,
                                      uint32_t word84) {
    ROBOT_COMMAND_RECORD record = blankRecord(secondForm ? kMotion2 : kMotion, kNoCode);
    setCode(record, uint8_t(code >> 24), uint8_t(code >> 16), uint8_t(code >> 8));
    record.b21 = reportsStart ? 2 : 1;
    record.b22 = 2;
    record.speed = uint8_t(code);
    record.word84 = word84;
    return record;
}

ROBOT_COMMAND_RECORD systemValueRecord(uint32_t value) {
    ROBOT_COMMAND_RECORD record = blankRecord(kSystem, 0x10006);
    record.b20 = record.b21 = record.b22 = 0;
    record.parameters[0] = value;
    return record;
}

ROBOT_COMMAND_RECORD clockRecord(uint32_t time, uint32_t date) {
    ROBOT_COMMAND_RECORD record = blankRecord(kSystem, 0x10005);
    record.parameters[0] = time;
    record.parameters[1] = date;
    record.parameters[2] = 127;
    record.word84 = kOnes;
    return record;
}

ROBOT_COMMAND_RECORD contentsRecord(uint32_t code, bool looping) {
    struct ContentsRow {
        uint32_t code;
        RecordKind kind;
        uint8_t type, subtype, pattern, reports;
        uint32_t word84;
    };
    const ContentsRow rows[] = {
        {1, kMotion, 10, 3, 0, 1, 0x101},
        {2, kMotion, 9, 0, 0, 1, 0x101},
        {3, kMotion, 9, 0, 17, 1, 0x101},
        {4, kMotion, 9, 0, 19, 1, 0x101},
        {kPlaySpeakerLoop, kMotion2, 3, 0, 4, 2, kSpeakerWord},
        {kPlaySpeakerOnce, kMotion2, 3, 0, 2, 2, kSpeakerWord},
        {kStopSpeaker, kMotion2, 3, 0, uint8_t(looping ? 5 : 3), 1, kSpeakerWord},
    };
    const auto row = std::ranges::find(rows, code, &ContentsRow::code);
    if (row == std::end(rows)) {
        ROBOT_COMMAND_RECORD record = blankRecord(kMotion2, code);
        record.b22 = 2;
        return record;
    }
    ROBOT_COMMAND_RECORD record = blankRecord(row->kind, kNoCode);
    setCode(record, row->type, row->subtype, row->pattern);
    record.b21 = row->reports;
    record.b22 = 5;
    record.word84 = row->word84;
    return record;
}
