#include "standin/pet.h"

#include <algorithm>
#include <iomanip>
#include <numbers>
#include <sstream>
#include <utility>

#include "standin/link.h"

namespace standin {
namespace {

constexpr double kTick = 0.02, kLookPeriod = 0.1, kSurveyPeriod = 1; // seconds
constexpr double kGesture = 0.15, kUnknownMotion = 1, kBrief = 0.04, kHalting = 0.2;
constexpr double kMicro = 1e-6;

enum MotionType : uint8_t {
    kLights = 0x01,
    kWalk = 0x08,
    kPosture = 0x0B,
    kStrike = 0x10,
    kSecondWalk = 0x18,
    kEars = 0x60,
};
enum WalkSubtype : uint8_t { kHeadTurn = 0, kTurn = 1, kStraight = 2, kHalt = 3, kCurve = 7 };

// Motion ids, without their speed.
constexpr uint32_t kStopAll = 0, kPrepare = 0x00300000, kGetUp = 0x01001300;
constexpr uint32_t kLeaveStation = 0x03030300;

uint32_t idOf(const ROBOT_COMMAND_RECORD& record) {
    return uint32_t(record.type) << 24 | uint32_t(record.subtype) << 16 |
           uint32_t(record.pattern) << 8;
}

std::string hex(uint32_t number) {
    std::ostringstream text;
    text << "0x" << std::hex << std::uppercase << std::setfill('0') << std::setw(8) << number;
    return text.str();
}

/// Of the usual speed.
double hasteOf(uint8_t gait) {
    constexpr uint8_t kSlow[] = {0x06, 0x32, 0x7C}, kFast[] = {0x05, 0x30, 0x7A};
    return std::ranges::count(kSlow, gait) ? 0.6 : std::ranges::count(kFast, gait) ? 1.8 : 1;
}

} // namespace

std::string whole(double number) {
    return std::to_string(std::lround(number));
}

Pet::Pet(Options wanted) : options(std::move(wanted)), speakerFile(options.speakerFile) {
    if (!options.logFile.empty())
        log_.open(options.logFile, std::ios::app);
}

Pet::~Pet() = default;

// --- time --------------------------------------------------------------------------------------

double Pet::age() const {
    return std::chrono::duration<double>(std::chrono::steady_clock::now() - born_).count();
}

void Pet::postAt(double when, std::function<void()> work) {
    // Never without a pause: work that is behind its time must not starve the sockets.
    loop.post(std::move(work), Milliseconds(std::max(1L, std::lround((when - age()) * 1000))));
}

void Pet::wake() {
    lived_ = age();
    postAt(lived_, [this] { tick(); });
}

void Pet::tick() {
    const double now = age();
    // Steps of one length make a seed's life the same on every machine. A long sleep is skipped.
    lived_ = std::max(lived_, now - 1);
    for (; lived_ < now; lived_ += kTick / options.pace) {
        room.step(kTick);
        body.step(kTick);
        mind.step(kTick);
    }
    if (now - lookedAt_ >= kLookPeriod) {
        lookedAt_ = now;
        senses.look();
    }
    if (now - surveyedAt_ >= std::max(kLookPeriod, kSurveyPeriod / options.pace)) {
        surveyedAt_ = now;
        senses.reportSurroundings();
        if (mind.isGoingHome())
            senses.reportWayHome();
    }
    postAt(now + (body.isBusy() ? kTick / options.pace : kTick), [this] { tick(); });
}

// --- motion records ----------------------------------------------------------------------------

void Pet::setRemote(bool on) {
    if (std::exchange(remote_, on) == on)
        return;
    note(on ? "remote on" : "remote off");
    mind.interrupt();
    message(kControlMode, uint32_t(-1), on);
}

void Pet::play(const ROBOT_COMMAND_RECORD& record) {
    const uint32_t id = idOf(record);
    if (id == kStopAll) {
        note("stop all");
        body.stop();
        link->endFunction(false);
        completed(record.number);
    } else if (record.type == kWalk && record.subtype == kHeadTurn) {
        const Look look{degrees(record.angle1 * kMicro), degrees(record.angle2 * kMicro)};
        note("head pan=" + whole(look.pan) + " tilt=" + whole(look.tilt));
        body.completeLater(record, 0.1 + body.limbs.lookAt(look));
    } else if (record.type == kLights || record.type == kEars) { // these run beside the moves
        if (id == kGetUp && body.posture() == Fallen && !body.isBusy()) {
            body.add(Move::wait(2));
            body.add(Move::take(Standing));
        }
        body.completeLater(record, kGesture);
    } else {
        Move move = moveOf(record);
        move.command = record.number;
        move.reportsStart = record.b21 == 2;
        body.add(std::move(move));
    }
}

Move Pet::moveOf(const ROBOT_COMMAND_RECORD& record) {
    const uint32_t id = idOf(record);
    const partinfo::Motion* motion = partinfo::findMotion(id);
    if (record.type == kWalk || record.type == kSecondWalk)
        return walkOf(record);
    if (record.type == kPosture)
        return postureOf(record);
    note("motion " + hex(id) + (motion ? " " + std::string(motion->title) : ""));
    if (motion && record.type == kStrike)
        return body.strike(*motion, record.angle1 * kMicro);
    if (motion)
        return Move::play(motion->title);
    if (id == kLeaveStation && body.posture() == OnStation)
        return mind.leavingStation();
    Move move = Move::wait(id == kPrepare ? kBrief : kUnknownMotion);
    if (id == kLeaveStation) // whoever sends it waits for a status
        move.done = [this] { reportStatus(); };
    return move;
}

Move Pet::postureOf(const ROBOT_COMMAND_RECORD& record) {
    constexpr Posture kPostures[] = {Standing, Sitting, Lying};
    const Posture posture = record.subtype < 3 ? kPostures[record.subtype] : Crouching;
    note("take " + std::string(nameOf(posture).word));
    const bool can = isOnItsFeet(body.posture()) || body.posture() == Fallen;
    return can ? Move::take(posture) : Move::wait(kUnknownMotion);
}

Move Pet::walkOf(const ROBOT_COMMAND_RECORD& record) {
    constexpr double kSpeed = 100, kTurning = std::numbers::pi / 4; // in a second
    constexpr int32_t kEndless = 1'000'000'000;
    constexpr uint8_t kCoded = 2; // without angle and distance; its target stands in `word84`
    if (record.subtype == kHalt) {
        note("stop");
        return Move::wait(kHalting);
    }
    if (record.b22 == kCoded && record.word84 != 0) {
        note("approach");
        Move move = mind.approach();
        move.seconds = HUGE_VAL;
        return move;
    }
    const double angle = record.angle1 * kMicro, haste = hasteOf(record.pattern);
    const std::string side = angle > 0 ? "left" : "right";
    Move move = Move::wait(HUGE_VAL);
    std::string way;
    if (record.subtype == kTurn) {
        way = "turn-" + side;
        move.turning = std::copysign(kTurning * haste, angle);
        if (std::abs(angle) < 100 * std::numbers::pi)
            move.seconds = angle / move.turning;
    } else {
        const bool curves = record.subtype == kCurve;
        way = curves ? "curve-" + side : std::cos(angle) < 0 ? "back" : "forward";
        move.speed = kSpeed * haste;
        move.aside = curves ? 0 : angle;
        move.turning = curves ? angle * haste / 2 : 0;
        if (record.distance > 0 && record.distance < kEndless)
            move.seconds = record.distance / 1000.0 / move.speed;
    }
    note("walk " + way +
         (haste < 1   ? " slow "
          : haste > 1 ? " fast "
                      : " normal ") +
         hex(idOf(record)) + (move.seconds == HUGE_VAL ? " endless" : " measured"));
    return move;
}

// --- what it tells -----------------------------------------------------------------------------

void Pet::note(const std::string& line) {
    if (options.keepsRecord)
        seen.log.push_back(line);
    if (!log_.is_open())
        return;
    const std::chrono::duration<double> now = std::chrono::system_clock::now().time_since_epoch();
    log_ << std::fixed << std::setprecision(6) << now.count() << ' ' << line << std::endl;
}

void Pet::message(uint32_t code, uint32_t w1, uint32_t w2, uint32_t w3, uint32_t w4) {
    if (link)
        link->message({code, {w1, w2, w3, w4}});
}

void Pet::report(Report code, const Values& values, int flag, int level) {
    SEMANTICS_RECORD record{};
    record.one4 = 1;
    record.flag = uint16_t(flag);
    record.code = code;
    std::ranges::copy(values, record.values);
    record.further1 = uint16_t(level);
    if (link)
        link->semantics(record);
}

void Pet::reportStatus() {
    constexpr uint32_t kAwake = 1;
    message(kRobotStatus, uint32_t(-1), uint32_t(body.posture()) << 16 | kAwake);
}

void Pet::reportBattery() {
    message(kBatteryLevel, uint32_t(-1), uint32_t(mind.battery()));
}

void Pet::completed(uint32_t command) {
    if (link && script.completesMotions)
        link->completed(command);
}

void Pet::postureChanged() {
    note("posture " + std::string(nameOf(body.posture()).word));
    reportStatus();
}

void Pet::motionBegan(const Move& move) {
    if (options.onMotion && move.command)
        options.onMotion(move.motion->title);
    if (move.motion->title == std::string_view("HOLD"))
        mind.holdBone(false);
}

void Pet::bumped() {
    note("bump");
    report(kBump);
}

void Pet::send(int descriptor, uint32_t address, uint16_t port, Bytes bytes) {
    datagrams_ = datagrams_ % 1'000'000'000 + 1;
    if (script.pacing.mute || (script.loseEvery && datagrams_ % script.loseEvery == 0))
        return;
    sendDatagram(descriptor, address, port, bytes);
    if (script.doubleEvery && datagrams_ % script.doubleEvery == 0)
        sendDatagram(descriptor, address, port, bytes);
}

} // namespace standin
