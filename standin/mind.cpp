#include "standin/mind.h"

#include <algorithm>
#include <utility>

#include "control/robot_activity.h"
#include "standin/pet.h"

namespace standin {
namespace {

using namespace robot_activity;

// Per cent, and per cent a second.
constexpr double kLowBattery = 20, kTiredBattery = 35, kFullBattery = 100;
constexpr double kRestingDrain = 1.0 / 180, kWorkingDrain = 1.0 / 60, kChargeRate = 1.0 / 6;

constexpr double kMouth = 170, kKickFrom = 330; // millimetres before its middle
constexpr double kWakingUp = 60;                // seconds
constexpr Look kAtTheFloor{0, -28};

std::string wordFor(std::span<const Name> names, int number) {
    const auto found = std::ranges::find(names, number, &Name::number);
    return found == names.end() ? std::to_string(number) : std::string(found->word);
}

} // namespace

Mind::Mind(Pet& pet)
    : pet_(pet), random_(pet.options.seed), mood_(kCalm), kind_(kOnItsOwn), pastime_(kNothing) {
    if (!pet.options.lives)
        return;
    // Whoever starts it first finds it before its toys, with time to connect on a slow machine too.
    // The owner sits just out of sight: a face that holds still is zoomed at again and again.
    pet.body.setPlace({0, 0, -0.2});
    pet.body.add(Move::wait(kWakingUp));
}

void Mind::step(double seconds) {
    if (!pet_.options.lives)
        return;
    useBattery(seconds);
    pet_.body.limbs.wagging = mood_ == kCheerful ? 35 : mood_ == kCalm ? 10 : 0;
    if (!pet_.isRemote() && !pet_.body.isBusy())
        chooseDeed();
}

void Mind::interrupt() {
    pet_.body.stop();
    if (!pet_.options.lives && kind_ != kGoingHome)
        return;
    pet_.body.limbs.lookAt({});
    if (pet_.body.posture() != OnStation)
        setActivity(kOnItsOwn, kNothing);
}

void Mind::feelPat() {
    if (!pet_.options.lives || pet_.isRemote() || isGoingHome() ||
        !isOnItsFeet(pet_.body.posture()))
        return;
    pet_.body.stop();
    setMood(kCheerful);
    setActivity(kOnItsOwn, kBeingStroked);
    lookAt({0, 18}, 0.4);
    playOneOf({"Happy", "Wag the tail", "Love"});
}

// --- state -------------------------------------------------------------------------------------

int Mind::battery() const {
    return int(std::ceil(battery_));
}

void Mind::setBattery(double level) {
    battery_ = std::clamp(level, 0.0, kFullBattery);
    pet_.note("battery " + std::to_string(battery()));
    pet_.reportBattery();
}

void Mind::useBattery(double seconds) {
    const Body& body = pet_.body;
    const double change = body.posture() == OnStation ? kChargeRate
                          : body.isStill()            ? -kRestingDrain
                                                      : -kWorkingDrain;
    const int before = battery();
    battery_ = std::clamp(battery_ + change * seconds, 0.0, kFullBattery);
    if (battery() != before)
        setBattery(battery_);
}

bool Mind::holdsBone() const {
    return pet_.body.limbs.carries;
}

void Mind::holdBone(bool holds) {
    constexpr int kInItsMouth = 324;
    if (std::exchange(pet_.body.limbs.carries, holds) == holds)
        return;
    Thing& bone = pet_.room.things[Thing::Bone];
    bone.isThere = !holds;
    if (!holds) {
        const Place place = pet_.body.place();
        bone.place = isFree(place.ahead(kKickFrom), bone.radius) ? place.ahead(kKickFrom) : place;
        bone.place.heading += 1.2;
    }
    pet_.note(holds ? "holding on" : "holding off");
    pet_.report(kHolding, {kInItsMouth, holds}, holds ? kBegins : kEnds);
}

void Mind::setMood(int mood) {
    if (std::exchange(mood_, mood) == mood)
        return;
    pet_.note("mood " + wordFor(kMoods, mood));
    reportMood();
}

void Mind::reportMood() {
    pet_.report(kMood, {mood_});
}

void Mind::setActivity(int kind, int pastime) {
    kind_ = kind;
    pastime_ = pastime;
    pet_.note("activity " +
              (kind == kOnItsOwn ? wordFor(kPastimes, pastime) : wordFor(kKinds, kind)));
    reportActivity();
}

void Mind::reportActivity() {
    pet_.report(kActivity, {kReportKind, kind_});
    if (kind_ == kOnItsOwn)
        pet_.report(kActivity, {kReportPastime, pastime_});
}

// --- errands -----------------------------------------------------------------------------------

void Mind::then(std::function<void()> work) {
    Move move;
    move.done = std::move(work);
    pet_.body.add(std::move(move));
}

bool Mind::isGoingHome() const {
    return kind_ == kGoingHome && pet_.body.isBusy();
}

void Mind::goHome(Done done) {
    Body& body = pet_.body;
    chargesByChoice_ = false;
    if (isOnItsFeet(body.posture())) {
        holdBone(false);
        setActivity(kGoingHome);
        body.limbs.lookAt({});
        body.add(Move::goTo(kDock));
        body.add(Move::take(OnStation));
        pet_.senses.reportWayHome();
    }
    then([this, done] {
        const bool arrived = pet_.body.posture() == OnStation;
        if (arrived)
            setActivity(kCharging);
        done(arrived);
    });
}

Move Mind::leavingStation() {
    Move move = Move::take(Standing);
    move.done = [this] { setActivity(kOnItsOwn, kNothing); };
    return move;
}

Move Mind::goTo(Thing::Kind toy, double shortOf) {
    Move move = Move::goTo(pet_.room.things[toy].place, shortOf);
    move.done = [this] { pet_.body.limbs.lookAt(kAtTheFloor); };
    return move;
}

Move Mind::approach() {
    const Thing::Kind toy =
        pet_.senses.sees(Thing::Bone) && !pet_.senses.sees(Thing::Ball) ? Thing::Bone : Thing::Ball;
    return goTo(toy, kKickFrom);
}

void Mind::fetchBone(Done done) {
    Body& body = pet_.body;
    if (pet_.room.things[Thing::Bone].isThere && isOnItsFeet(body.posture())) {
        body.add(Move::goTo(pet_.room.things[Thing::Bone].place, kMouth));
        lookAt({}, 0);
        Move pickUp = Move::play("Pick up the bone");
        pickUp.midway = [this] { holdBone(true); };
        body.add(std::move(pickUp));
    }
    then([this, done] { done(holdsBone()); });
}

// --- its own life ------------------------------------------------------------------------------

double Mind::draw(double low, double high) {
    return std::lerp(low, high, double(random_()) / double(random_.max()));
}

void Mind::lookAt(Look look, double seconds) {
    then([this, look] { pet_.body.limbs.lookAt(look); });
    pet_.body.add(Move::wait(seconds));
}

void Mind::playOneOf(std::initializer_list<std::string_view> titles) {
    pet_.body.add(Move::play(std::data(titles)[random_() % titles.size()]));
}

void Mind::chooseDeed() {
    Body& body = pet_.body;
    if (body.posture() == Fallen) {
        body.add(Move::wait(4));
        body.add(Move::take(Standing));
        then([this] { setMood(kSulky); });
        playOneOf({"Shake"});
    } else if (body.posture() == OnStation && chargesByChoice_ && battery_ >= kFullBattery) {
        body.add(leavingStation());
        body.add(Move::goTo(kDock.ahead(500)));
    } else if (!isOnItsFeet(body.posture())) {
        return;
    } else if (battery_ < kLowBattery) {
        setMood(kTired);
        goHome([this](bool arrived) { chargesByChoice_ = arrived; });
    } else {
        constexpr void (Mind::*kDeeds[])() = {&Mind::lookAround, &Mind::lookAround, &Mind::stroll,
                                              &Mind::stroll,     &Mind::playBall,   &Mind::playBall,
                                              &Mind::playBone,   &Mind::rest};
        holdBone(false);
        setMood(battery_ < kTiredBattery ? kTired : draw(0, 1) < 0.4 ? kCheerful : kCalm);
        (this->*kDeeds[random_() % std::size(kDeeds)])();
    }
}

void Mind::lookAround() {
    setActivity(kOnItsOwn, kLookingAround);
    for (int glance = 0; glance < 4; ++glance)
        lookAt({draw(-70, 70), draw(-12, 20)}, draw(1.5, 3));
    lookAt({}, 1);
    playOneOf({"Sniff the floor", "Pardon?", "Listen", "Sneeze", "Shake", "Stretch"});
}

void Mind::stroll() {
    setActivity(kOnItsOwn, kWalking);
    Place goal;
    do
        goal = {draw(kWalls.back, kWalls.front), draw(kWalls.right, kWalls.left)};
    while (!isFree(goal, 400));
    goal.heading = goal.bearingOf(pet_.room.things[random_() % Thing::Kinds].place);
    lookAt({}, 0.3);
    Move walk = Move::goTo(goal);
    walk.speed /= 1.5;
    pet_.body.add(std::move(walk));
    pet_.body.add(Move::wait(2));
}

void Mind::playBall() {
    if (!pet_.room.things[Thing::Ball].isThere)
        return lookAround();
    setActivity(kOnItsOwn, kSeekingBall);
    lookAt({0, -12}, 0.5);
    Body& body = pet_.body;
    body.add(goTo(Thing::Ball, kKickFrom));
    then([this] { setActivity(kOnItsOwn, kPlayingBall); });
    playOneOf({"Reach for the toy", "Come and play", "Wag the tail"});
    const double angle = draw(-0.4, 0.4);
    body.add(body.strike(*partinfo::findMotion(angle > 0 ? "Kick left" : "Kick right"), angle));
    lookAt({0, -8}, 3);
}

void Mind::playBone() {
    setActivity(kOnItsOwn, kSeekingBone);
    fetchBone([this](bool) { setActivity(kOnItsOwn, kPlayingBone); });
    playOneOf({"Shake the bone", "Show the bone", "Dance with the bone"});
    pet_.body.add(Move::goTo({draw(0, 1200), draw(-400, 600), draw(-1, 1)}));
    playOneOf({"HOLD"});
}

void Mind::rest() {
    const bool sleeps = mood_ == kTired || draw(0, 1) < 0.3;
    setActivity(kOnItsOwn, sleeps ? kSleeping : kResting);
    pet_.body.add(Move::take(sleeps ? Lying : Sitting));
    playOneOf({"Yawn", "Sleepy"});
    lookAt({0, sleeps ? -20.0 : 0}, sleeps ? 20 : 8);
    lookAt({}, 1);
    pet_.body.add(Move::take(Standing));
}

} // namespace standin
