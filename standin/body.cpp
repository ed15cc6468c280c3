#include "standin/body.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <utility>

#include "partinfo/part_table.h"

namespace standin {
namespace {

using std::chrono::steady_clock;

constexpr double kMicro = 1e-6;
constexpr int32_t kEndless = 1'000'000'000;
constexpr double kWalkingSpeed = 100;                  // millimetres a second
constexpr double kTurningSpeed = std::numbers::pi / 4; // radians a second
constexpr Milliseconds kGesture{150}, kMotion{1000}, kPostureChange{1500};

double secondsSince(Time begin) {
    return std::chrono::duration<double>(steady_clock::now() - begin).count();
}

Milliseconds seconds(double value) {
    return Milliseconds(int64_t(value * 1000));
}

bool isWalkFamily(uint8_t type) {
    return type == 0x08 || type == 0x18;
}

bool isHead(const ROBOT_COMMAND_RECORD& record) {
    return record.type == 0x08 && record.subtype == 0;
}

// Lamps, sounds and ears: they run beside the movements.
bool isGesture(const ROBOT_COMMAND_RECORD& record) {
    return record.type == 0x01 || record.type == 0x60;
}

bool isStop(const ROBOT_COMMAND_RECORD& record) {
    return record.type == 0 && record.subtype == 0 && record.pattern == 0;
}

} // namespace

Body::Body(Loop& loop, double pace) : loop_(loop), pace_(pace) {}

void Body::after(Milliseconds length, std::function<void()> work) {
    loop_.post(std::move(work), Milliseconds(int64_t(double(length.count()) / pace_)));
}

Body::Motion Body::motionOf(const ROBOT_COMMAND_RECORD& record) const {
    Motion motion;
    motion.number = record.number;
    motion.reportsStart = record.b21 == 2;
    motion.length = kMotion;
    const double angle = record.angle1 * kMicro;
    if (isWalkFamily(record.type) && (record.subtype == 2 || record.subtype == 7)) {
        motion.speed = kWalkingSpeed;
        motion.aside = record.subtype == 2 ? angle : 0;
        motion.turning = record.subtype == 7 ? angle / 4 : 0;
        motion.endless = record.distance >= kEndless || record.distance <= 0;
        motion.length = seconds(record.distance * kMicro * 1000 / kWalkingSpeed);
    } else if (isWalkFamily(record.type) && record.subtype == 1) {
        motion.turning = std::copysign(kTurningSpeed, angle);
        motion.endless = std::abs(angle) > 100 * std::numbers::pi;
        motion.length = seconds(std::abs(angle) / kTurningSpeed);
    } else if (record.type == 0x0B) {
        motion.length = kPostureChange;
        motion.posture = record.subtype == 0   ? Standing
                         : record.subtype == 1 ? Sitting
                         : record.subtype == 2 ? Lying
                                               : Crouching;
    } else if (posture_ == OnStation) { // every other motion begins with getting up
        motion.posture = Standing;
    }
    return motion;
}

void Body::play(const ROBOT_COMMAND_RECORD& record) {
    if (isStop(record)) {
        stop();
        completed(record.number);
        return;
    }
    if (isHead(record))
        moveHead(record);
    if (isHead(record) || isGesture(record)) {
        after(isHead(record) ? headLength_ : kGesture, [this, record] {
            for (int i = 0; i < (record.b21 == 2 ? 2 : 1); ++i)
                completed(record.number);
        });
        return;
    }
    // An endless walk gives way at once, all else is played to its end first.
    const bool replaces = !waiting_.empty() && waiting_.back().endless;
    waiting_.push_back(motionOf(record));
    if (replaces || waiting_.size() == 1) {
        if (replaces)
            end();
        else
            begin();
    }
}

void Body::begin() {
    const Motion& motion = waiting_.front();
    began_ = steady_clock::now();
    const uint32_t run = ++run_;
    if (!motion.endless)
        after(motion.length, [this, run] {
            if (run == run_)
                end();
        });
    if (motion.reportsStart)
        completed(motion.number);
}

void Body::end() {
    place_ = place();
    const Motion ended = waiting_.front();
    waiting_.pop_front();
    ++run_;
    if (ended.posture)
        setPosture(ended.posture);
    if (!waiting_.empty())
        begin();
    completed(ended.number);
}

void Body::stop() {
    if (waiting_.empty())
        return;
    place_ = place();
    ++run_;
    const auto ended = std::exchange(waiting_, {});
    for (const Motion& motion : ended) {
        if (motion.reportsStart && &motion != &ended.front())
            completed(motion.number); // it never began, yet both reports are awaited
        completed(motion.number);
    }
}

void Body::setPosture(Posture posture) {
    if (posture == posture_)
        return;
    posture_ = posture;
    if (postureChanged)
        postureChanged(posture);
}

Place Body::place() const {
    if (waiting_.empty())
        return place_;
    const Motion& motion = waiting_.front();
    double time = secondsSince(began_) * pace_;
    if (!motion.endless)
        time = std::min(time, double(motion.length.count()) / 1000);
    Place now = place_;
    now.heading += motion.turning * time;
    // Along an arc the way leads between the old and the new heading.
    const double way = place_.heading + motion.turning * time / 2 + motion.aside;
    now.x += std::cos(way) * motion.speed * time;
    now.y += std::sin(way) * motion.speed * time;
    return now;
}

void Body::moveHead(const ROBOT_COMMAND_RECORD& record) {
    headFrom_ = head();
    headTo_ = {record.angle1 * kMicro, record.angle2 * kMicro};
    headBegan_ = steady_clock::now();
    const double way =
        std::max(std::abs(headTo_.pan - headFrom_.pan), std::abs(headTo_.tilt - headFrom_.tilt));
    headLength_ = Milliseconds(100) + seconds(way / std::numbers::pi);
}

Body::Head Body::head() const {
    const double length = double(headLength_.count()) / 1000;
    const double part = length > 0 ? std::min(1.0, secondsSince(headBegan_) * pace_ / length) : 1;
    return {std::lerp(headFrom_.pan, headTo_.pan, part),
            std::lerp(headFrom_.tilt, headTo_.tilt, part)};
}

double Body::headPan() const {
    return head().pan;
}

double Body::headTilt() const {
    return head().tilt;
}

std::vector<int32_t> Body::joints() const {
    constexpr double kDegree = std::numbers::pi / 180;
    const auto table = partinfo::joints();
    std::vector<double> angles;
    for (const auto& joint : table)
        angles.push_back(joint.homeDegrees * kDegree);

    // Four legs of swing, lift and knee stand behind the head's joints.
    constexpr size_t kFirstLeg = 4, kLegs = 4;
    const bool stepping = isMoving() && (waiting_.front().speed || waiting_.front().turning);
    const double step = secondsSince(began_) * pace_ * 2 * std::numbers::pi;
    for (size_t leg = 0; leg < kLegs; ++leg) {
        double* joint = &angles[kFirstLeg + leg * 3];
        const bool hind = leg >= 2;
        if (stepping)
            joint[0] += std::sin(step + (leg == 0 || leg == 3 ? 0 : std::numbers::pi)) * 0.3;
        if (posture_ == Lying || (posture_ == Sitting && hind)) {
            joint[0] = (hind ? 70 : -60) * kDegree;
            joint[2] = 110 * kDegree;
        }
    }
    angles[partinfo::kHeadPan] = head().pan;
    angles[partinfo::kHeadTilt] = head().tilt;
    const size_t tail = 17;
    angles[tail] = std::sin(secondsSince({}) * 4) * 0.5; // it is glad to see you

    std::vector<int32_t> out;
    for (size_t i = 0; i < angles.size(); ++i)
        out.push_back(int32_t(
            std::clamp(angles[i], table[i].minDegrees * kDegree, table[i].maxDegrees * kDegree) /
            kMicro));
    return out;
}

} // namespace standin
