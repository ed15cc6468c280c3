#include "linkclient/motions.h"

#include <algorithm>
#include <iterator>

namespace motions {
namespace {

constexpr int32_t kEndless = 1'000'000'000;
constexpr int32_t kBack = 3'141'593;     // half a turn
constexpr int32_t kLeft = 1'256'636'800; // turns without end
constexpr int32_t kRight = -kLeft;
constexpr int kFirstCurve = 43;
constexpr uint8_t kUsualSpeed = 0xFF;

struct Walk {
    uint8_t type, subtype, pattern;
    int32_t angle;
};

constexpr Walk kWalkTable[] = {
    {0x08, 2, 0x00, 0},        {0x08, 2, 0x00, kBack},    {0x08, 2, 0x7A, 0},
    {0x08, 2, 0x7C, 0},        {0x08, 1, 0x00, kLeft},    {0x08, 1, 0x7A, kLeft},
    {0x08, 1, 0x7C, kLeft},    {0x08, 1, 0x00, kRight},   {0x08, 1, 0x7A, kRight},
    {0x08, 1, 0x7C, kRight},   {0x08, 3, 0x81, 0},        {0x08, 2, 0x04, 0},
    {0x08, 2, 0x04, kBack},    {0x08, 2, 0x05, 0},        {0x08, 2, 0x06, 0},
    {0x08, 1, 0x04, kLeft},    {0x08, 1, 0x05, kLeft},    {0x08, 1, 0x06, kLeft},
    {0x08, 1, 0x04, kRight},   {0x08, 1, 0x05, kRight},   {0x08, 1, 0x06, kRight},
    {0x08, 2, 0x03, 0},        {0x08, 2, 0x03, kBack},    {0x08, 1, 0x03, kLeft},
    {0x08, 1, 0x03, kRight},   {0x18, 2, 0x10, 0},        {0x18, 2, 0x10, kBack},
    {0x18, 2, 0x30, 0},        {0x18, 1, 0x10, kLeft},    {0x18, 1, 0x30, kLeft},
    {0x18, 1, 0x10, kRight},   {0x18, 1, 0x30, kRight},   {0x18, 2, 0x31, 0},
    {0x18, 2, 0x31, kBack},    {0x18, 1, 0x31, kLeft},    {0x18, 1, 0x31, kRight},
    {0x18, 2, 0x32, 0},        {0x18, 1, 0x32, kLeft},    {0x18, 1, 0x32, kRight},
    {0x18, 2, 0x33, 0},        {0x18, 2, 0x33, kBack},    {0x18, 1, 0x33, kLeft},
    {0x18, 1, 0x33, kRight},   {0x08, 7, 0x00, 436332},   {0x08, 7, 0x00, -436332},
    {0x08, 7, 0x03, 436332},   {0x08, 7, 0x03, -436332},  {0x08, 7, 0x04, 785398},
    {0x08, 7, 0x04, -785398},  {0x08, 7, 0x05, 785398},   {0x08, 7, 0x05, -785398},
    {0x08, 7, 0x06, 785398},   {0x08, 7, 0x06, -785398},  {0x08, 7, 0x7A, 436332},
    {0x08, 7, 0x7A, -436332},  {0x08, 7, 0x7C, 436332},   {0x08, 7, 0x7C, -436332},
    {0x18, 7, 0x10, 1047197},  {0x18, 7, 0x10, -1047197}, {0x18, 7, 0x30, 1047197},
    {0x18, 7, 0x30, -1047197}, {0x18, 7, 0x31, 1047197},  {0x18, 7, 0x31, -1047197},
    {0x18, 7, 0x32, 785398},   {0x18, 7, 0x32, -785398},  {0x18, 7, 0x33, 785398},
    {0x18, 7, 0x33, -785398},  {0x18, 7, 0x34, 785398},   {0x18, 7, 0x34, -785398},
};
static_assert(std::size(kWalkTable) == kWalks);

Form formOf(int pattern) {
    const bool first = pattern <= 24 || (pattern >= kFirstCurve && pattern <= 56);
    return first ? Form::First : Form::Second;
}

int32_t limited(double value) {
    return int32_t(std::clamp(value, double(INT32_MIN), double(INT32_MAX)));
}

/// Cut towards zero.
int32_t microRadians(int degrees) {
    return limited(degrees * 17453.292519943294);
}

MotionRecord recordOf(uint8_t type, uint8_t subtype, uint8_t pattern, uint8_t speed) {
    MotionRecord record{};
    record.type = type;
    record.subtype = subtype;
    record.pattern = pattern;
    record.speed = speed;
    return record;
}

} // namespace

std::optional<Movement> walk(int pattern, int angleDeg, int distance) {
    enum Subtype { Turn = 1, Straight = 2, Other = 3, Curve = 7 };
    if (pattern < 0 || pattern >= kWalks)
        return {};
    const Walk& from = kWalkTable[pattern];
    MotionRecord record = recordOf(from.type, from.subtype, from.pattern, kUsualSpeed);
    const bool onward = from.subtype == Straight || from.subtype == Curve;
    record.a = from.subtype != Other;
    record.c = onward;
    record.angle1 = from.angle;
    record.distance = onward ? kEndless : 0;
    if (angleDeg != 0)
        record.angle1 = from.angle < 0 ? -microRadians(angleDeg) : microRadians(angleDeg);
    else if (distance != 0)
        record.distance = limited(distance * 10'000.0);
    if (pattern >= kFirstCurve) {
        record.d = 1;
        record.e = distance != 0 ? limited(record.angle1 * 2.0) : 0;
    }
    return Movement{record, formOf(pattern)};
}

std::optional<CodedMotion> approach(int pattern) {
    if (pattern < 0 || pattern >= kWalks)
        return {};
    const Walk& from = kWalkTable[pattern];
    return CodedMotion{uint32_t(from.type) << 24 | uint32_t(from.subtype) << 16 |
                           uint32_t(from.pattern) << 8,
                       formOf(pattern) == Form::Second};
}

std::optional<Movement> kick(int kind) {
    constexpr struct {
        uint8_t subtype;
        int32_t angle;
    } kKicks[] = {{0, -785'398}, {1, -261'799}, {4, 785'393}, {3, 261'799}};
    if (kind < 0 || kind >= int(std::size(kKicks)))
        return {};
    MotionRecord record = recordOf(0x10, kKicks[kind].subtype, 0x01, kUsualSpeed);
    record.a = record.b = record.c = 1;
    record.angle1 = kKicks[kind].angle;
    record.distance = 280'000;
    return Movement{record, Form::First};
}

std::optional<Movement> header(int kind) {
    if (kind != 0)
        return {};
    return Movement{recordOf(0x10, 0x02, 0x54, kUsualSpeed), Form::First};
}

MotionRecord angles(uint32_t code, int panDeg, int tiltDeg) {
    MotionRecord record =
        recordOf(uint8_t(code >> 24), uint8_t(code >> 16), uint8_t(code >> 8), uint8_t(code));
    record.a = record.b = 1;
    record.angle1 = microRadians(panDeg);
    record.angle2 = microRadians(tiltDeg);
    return record;
}

MotionRecord head(int panDeg, int tiltDeg, int speed) {
    const uint32_t byte = speed == 2 ? 0x20 : speed == 3 ? 0x40 : speed == 4 ? 0x80 : 0x10;
    return angles(0x08000500 | byte, panDeg, tiltDeg);
}

MotionRecord object6(bool on) {
    return recordOf(0x60, 0xA2, on ? 0x92 : 0x91, kUsualSpeed);
}

Posture posture(uint16_t number) {
    constexpr Posture kPostures[] = {
        {0x0B0000FF, 0, false}, {0x0B0100FF, 0, false}, {0x0B0200FF, 0, false},
        {0x0B0800FF, 0, false}, {0x0B0000FF, 0, true},  {0x0B0100FF, 0, true},
        {0x0B0200FF, 0, true},  {0x001900FF, 1, false}, {0x0019F0FF, 1, false},
        {0x0019F1FF, 1, false},
    };
    return number < std::size(kPostures) ? kPostures[number] : Posture{number, 0, false};
}

} // namespace motions
