#include "standin/body.h"

#include <algorithm>
#include <utility>

namespace standin {
namespace {

constexpr double kRadius = 130;                       // of the floor that it takes up
constexpr double kOwnSpeed = 220, kOwnTurning = 1.6;  // on a way of its own
constexpr double kPostureChange = 1.5, kRising = 0.6; // seconds
constexpr double kBallInReach = 420, kKickSpeed = 650;
constexpr double kLiftedBy = 700;
constexpr partinfo::Offset kEye{58, 0, 30};

Pose restOf(Posture posture) {
    return partinfo::namedPose(nameOf(posture).pose);
}

} // namespace

Move Move::play(std::string_view title) {
    Move move;
    move.motion = partinfo::findMotion(title);
    move.seconds = move.motion->seconds;
    return move;
}

Move Move::take(Posture posture) {
    Move move = wait(kPostureChange);
    move.posture = posture;
    return move;
}

Move Move::wait(double seconds) {
    Move move;
    move.seconds = seconds;
    return move;
}

Move Move::goTo(Place goal, double shortOf) {
    Move move;
    move.goal = goal;
    move.shortOf = shortOf;
    move.speed = kOwnSpeed;
    return move;
}

Move Body::strike(const partinfo::Motion& motion, double angle) {
    Move move = Move::play(motion.title);
    move.midway = [this, angle] {
        const Place& ball = room_.things[Thing::Ball].place;
        if (place_.distanceTo(ball) < kBallInReach && std::abs(place_.bearingOf(ball)) < 1)
            room_.pushBall(place_.heading + angle, kKickSpeed);
    };
    return move;
}

// --- the queue ---------------------------------------------------------------------------------

void Body::add(Move move) {
    moves_.push_back(std::move(move));
    if (moves_.size() == 1)
        begin();
    else
        step(0); // an endless walk gives way at once
}

void Body::begin() {
    Move& move = moves_.front();
    elapsed_ = 0;
    blocked_ = false;
    if (move.walks() && !isOnItsFeet(posture_)) {
        move.speed = move.turning = move.seconds = 0;
        move.goal.reset();
    } else if (move.walks() && posture_ != Standing) {
        elapsed_ = -kRising;
        limbs.moveThrough({restOf(Standing)}, kRising);
        reachPosture(Standing);
    }
    if (move.goal)
        way_ = wayBetween(place_, *move.goal, kRadius + 10);
    if (move.posture)
        limbs.moveThrough({restOf(*move.posture)}, move.seconds);
    if (move.motion) {
        perform(*move.motion);
        listener_.motionBegan(move);
    }
    if (move.command && move.reportsStart)
        listener_.completed(*move.command);
}

void Body::perform(const partinfo::Motion& motion) {
    const Pose rest = restOf(posture_);
    std::vector<Pose> keys;
    for (size_t i = 0; i < motion.keys.size(); ++i) {
        Pose key = motion.poseAt(i, rest, posture_ == Standing);
        if (!isOnItsFeet(posture_)) { // it stays where it is, and only head and tail join in
            const auto legs = rest.joints.begin() + partinfo::kFirstLeg;
            std::copy_n(legs, partinfo::kLegs * 3, key.joints.begin() + partinfo::kFirstLeg);
            key.pitch = rest.pitch;
            key.roll = rest.roll;
        }
        keys.push_back(key);
    }
    keys.push_back(rest);
    limbs.moveThrough(std::move(keys), motion.seconds);
}

void Body::end() {
    const Move ended = std::move(moves_.front());
    moves_.pop_front();
    if (ended.posture)
        reachPosture(*ended.posture);
    if (!moves_.empty())
        begin();
    if (ended.done)
        ended.done();
    if (ended.command)
        listener_.completed(*ended.command);
}

void Body::stop() {
    const auto ended = std::exchange(moves_, {});
    if (!ended.empty())
        limbs.moveThrough({restOf(posture_)}, kRising);
    for (const Move& move : ended) {
        if (!move.command)
            continue;
        if (move.reportsStart && &move != &ended.front())
            listener_.completed(*move.command); // it never began, yet both reports are awaited
        listener_.completed(*move.command);
    }
}

void Body::completeLater(const ROBOT_COMMAND_RECORD& record, double seconds) {
    completions_.insert(completions_.end(), record.b21 == 2 ? 2 : 1, {seconds, record.number});
}

void Body::setPosture(Posture posture) {
    stop();
    limbs.moveThrough({restOf(posture)}, kRising);
    reachPosture(posture);
}

void Body::reachPosture(Posture posture) {
    if (std::exchange(posture_, posture) != posture)
        listener_.postureChanged();
}

// --- time --------------------------------------------------------------------------------------

void Body::step(double seconds) {
    for (Completion& completion : completions_)
        if ((completion.seconds -= seconds) <= 0)
            listener_.completed(completion.command);
    std::erase_if(completions_, [](const Completion& each) { return each.seconds <= 0; });

    double strides = 0;
    if (isWalking() && elapsed_ >= 0) {
        const Move& move = moves_.front();
        const double effort = std::max(move.speed, std::abs(move.turning) * kRadius);
        strides = (0.7 + effort / 250) * (std::cos(move.aside) < 0 ? -1 : 1);
    }
    limbs.step(seconds, strides);
    if (moves_.empty())
        return;

    Move& move = moves_.front();
    const bool givesWay = moves_.size() > 1 && move.seconds == HUGE_VAL;
    const double left = move.goal ? seconds : std::min(seconds, move.seconds - elapsed_);
    elapsed_ += seconds;
    if (move.midway && elapsed_ >= move.seconds * 0.6)
        std::exchange(move.midway, nullptr)();
    if (givesWay || (elapsed_ >= 0 && advance(move, left)))
        end();
}

/// True when the move is over.
bool Body::advance(const Move& move, double seconds) {
    if (move.goal)
        return followWay(move, seconds);
    place_.heading = wrapped(place_.heading + move.turning * seconds);
    if (move.speed != 0)
        walk(place_.heading + move.aside, move.speed * seconds);
    return elapsed_ >= move.seconds;
}

bool Body::followWay(const Move& move, double seconds) {
    const Place& goal = *move.goal;
    if (way_.empty() || place_.distanceTo(goal) <= move.shortOf) {
        const double angle =
            move.shortOf > 0 ? place_.bearingOf(goal) : goal.heading - place_.heading;
        return turnBy(wrapped(angle), seconds);
    }
    if (!turnBy(place_.bearingOf(way_.front()), seconds))
        return false;
    const double distance = place_.distanceTo(way_.front());
    place_ = place_.ahead(std::min(distance, move.speed * seconds));
    if (distance <= move.speed * seconds)
        way_.erase(way_.begin());
    return false;
}

/// True when it has turned all the way.
bool Body::turnBy(double angle, double seconds) {
    const double most = kOwnTurning * seconds;
    place_.heading = wrapped(place_.heading + std::clamp(angle, -most, most));
    return std::abs(angle) <= most;
}

void Body::walk(double direction, double distance) {
    const Place next = Place{place_.x, place_.y, direction}.ahead(distance);
    const bool blocked = !isFree(next, kRadius) && isFree(place_, kRadius);
    if (blocked && !blocked_)
        listener_.bumped();
    blocked_ = blocked;
    if (blocked)
        return;
    place_ = {next.x, next.y, place_.heading};
    const Place& ball = room_.things[Thing::Ball].place;
    if (next.distanceTo(ball) < kRadius + 60 && std::abs(next.bearingOf(ball)) < 1.5)
        room_.pushBall(direction + next.bearingOf(ball), kKickSpeed / 2);
}

Sight Body::sight() const {
    const Pose pose = limbs.pose();
    const auto eye = partinfo::placeOf(pose, partinfo::kHeadTilt, kEye);
    Place place = place_.ahead(std::min(eye.ahead, kRadius - 2 * Lens::kNearest));
    place.heading += radians(pose.joints[partinfo::kHeadPan]);
    const double tilt =
        pose.pitch + pose.joints[partinfo::kNeckTilt] + pose.joints[partinfo::kHeadTilt];
    const double height =
        partinfo::bodyHeight(pose) + eye.up + (posture_ == Lifted ? kLiftedBy : 0);
    return {place, radians(tilt), radians(pose.roll), std::max(height, 40.0)};
}

} // namespace standin
