#include "standin/senses.h"

#include <algorithm>
#include <numbers>
#include <utility>

#include "standin/pet.h"

namespace standin {
namespace {

constexpr int kSure = 80, kCertain = 100; // per cent
constexpr double kGravity = 9.80665;

enum SensorId {
    kForward = 0,
    kSideways = 1,
    kUpward = 2,
    kBatterySensor = 32,
    kVibration = 34,
    kBrightness = 35,
    kSoundLevel = 40,
    kStationContact = 41,
    kLiftedSwitch = 42,
};

int32_t tenthsOfDegrees(double angle) {
    return int32_t(std::lround(degrees(wrapped(angle)) * 10));
}

double freeWayAhead(const Place& place) {
    double distance = 0;
    while (distance < 1500 && isFree(place.ahead(distance), 0))
        distance += 50;
    return distance;
}

} // namespace

bool Senses::sees(Thing::Kind thing) const {
    return isInView(pet_.body.sight(), pet_.room.things[thing]);
}

Shot Senses::shot(SizeCode size) const {
    Shot shot{pet_.body.sight(), pet_.room, size, pet_.body.isStill(), {}};
    shot.room.lampLit = RoomSound::isBeeping(pet_.age());
    if (const auto card = cardInView())
        shot.cardSlot = card->slot;
    return shot;
}

// --- things in view ----------------------------------------------------------------------------

void Senses::beginReports() {
    reporting_ = true;
    ball_ = bone_ = false;
    card_ = cardInView(); // a card that merely stands there was not shown
    place_ = pet_.body.place();
    places_.clear();
}

void Senses::look() {
    if (!reporting_)
        return;
    const auto tell = [this](bool& told, Thing::Kind thing, std::string word,
                             std::initializer_list<Report> codes) {
        // With the bone in its mouth it has no eyes for toys.
        const bool seen = !pet_.mind.holdsBone() && sees(thing);
        if (std::exchange(told, seen) == seen)
            return;
        pet_.note((seen ? "sees " : "loses ") + word);
        for (const Report code : codes)
            pet_.report(code, {}, seen ? kBegins : kEnds);
    };
    tell(ball_, Thing::Ball, "ball", {kSeesBall});
    tell(bone_, Thing::Bone, "bone", {kSeesBone, kSeesToyToHold});

    const auto tellCard = [this](const TaughtCard& card, Change change) {
        pet_.note((change == kBegins ? "sees card " : "loses card ") + std::to_string(card.slot));
        pet_.report(kCardInView, {card.slot << 16 | card.id}, change);
    };
    const auto card = cardInView();
    if (card == card_)
        return;
    if (card_)
        tellCard(*card_, kEnds);
    if (card)
        tellCard(*card, kBegins);
    card_ = card;
}

// --- cards -------------------------------------------------------------------------------------

std::optional<Senses::TaughtCard> Senses::cardInView() const {
    const auto found = std::ranges::find(cards_, pet_.room.card, &TaughtCard::design);
    if (found == cards_.end() || !sees(Thing::Card))
        return {};
    return *found;
}

bool Senses::teachCard(uint32_t slot, uint16_t id) {
    if (slot >= kCardSlots || !sees(Thing::Card))
        return false;
    forgetCard(slot);
    cards_.insert(cards_.begin(), {int(slot), id, pet_.room.card});
    return true;
}

void Senses::forgetCard(uint32_t slot) {
    std::erase_if(cards_, [slot](const TaughtCard& card) { return card.slot == int(slot); });
}

void Senses::reportCardSlot(uint32_t slot) {
    const auto found = std::ranges::find(cards_, int(slot), &TaughtCard::slot);
    pet_.report(kCardInSlot, {0, int32_t(slot), found == cards_.end() ? -1 : found->id});
}

// --- the radar ---------------------------------------------------------------------------------

/// Direction, distance and heading, from where the listener believes the robot to be.
Values Senses::placeValues(const Place& place, int last) const {
    const auto distance = int32_t(std::lround(place_.distanceTo(place)));
    return {distance ? tenthsOfDegrees(place_.bearingOf(place)) : 0, distance,
            tenthsOfDegrees(place.heading - place_.heading), last};
}

void Senses::reportPlace(Report code, const Place& place, bool isThere) {
    std::optional<Values> values;
    if (isThere)
        values = placeValues(place, kSure);
    if (std::exchange(places_[code], values) != values)
        pet_.report(code, values.value_or(Values{}), isThere ? kBegins : kEnds);
}

void Senses::reportSurroundings() {
    if (!reporting_ || !pet_.options.reportsSurroundings)
        return;
    // The step comes first: the listener moves all that it knows by it.
    if (const Place now = pet_.body.place(); now != place_) {
        pet_.report(kOwnStep, placeValues(now, kCertain));
        place_ = now;
    }
    const auto& [ball, bone, face, card, station] = pet_.room.things;
    reportPlace(kBallPlace, {ball.place.x, ball.place.y}, ball.isThere);
    reportPlace(kBonePlace, bone.place, bone.isThere);
    reportPlace(kFacePlace, face.place, face.isThere);
    reportPlace(kCardPlace, card.place, card.isThere);
    reportPlace(kStationPlace, {kDock.x, kDock.y, kDock.heading + std::numbers::pi}); // the way in
    reportPlace(kSofaPlace, kSofa.middle());
    reportPlace(kTablePlace, kTable.middle());
}

void Senses::reportWayHome() {
    constexpr double kQuarter = std::numbers::pi / 2;
    constexpr struct {
        Place middle; ///< its heading stands upright on it
        int length;
    } kSegments[] = {{{kWalls.back, kDock.y, 0}, 900},
                     {{kDock.x, kDock.y + 150, kQuarter}, 420},
                     {{kDock.x, kDock.y - 150, kQuarter}, 420}};
    if (!reporting_)
        return;
    int code = kFirstSegment;
    for (const auto& [middle, length] : kSegments)
        pet_.report(Report(code++), placeValues(middle, length));
    const Place entry = kDock.ahead(350);
    pet_.report(kWayPoint, placeValues({entry.x, entry.y, entry.heading + 2 * kQuarter}, kCertain));
}

// --- sensors -----------------------------------------------------------------------------------

std::vector<int32_t> Senses::sensorValues() const {
    using partinfo::SensorKind;
    const Body& body = pet_.body;
    const Pose pose = body.limbs.pose();
    const double pitch = radians(pose.pitch), roll = radians(pose.roll);
    const auto valueOf = [&](int id, const partinfo::Sensor& sensor) -> double {
        switch (id) {
        case kForward:
            return -kGravity * std::sin(pitch);
        case kSideways:
            return kGravity * std::sin(roll);
        case kUpward:
            return -kGravity * std::cos(pitch) * std::cos(roll);
        case kBatterySensor:
            return pet_.mind.battery() / 100.0;
        case kVibration:
            return body.isWalking() ? 0.3 : 0;
        case kBrightness:
            return 0.6;
        case kSoundLevel:
            return pet_.sound.level(pet_.age());
        }
        switch (sensor.kind) {
        case SensorKind::Joint:
            return radians(pose.joints[size_t(sensor.joint)]);
        case SensorKind::Distance:
            return freeWayAhead(body.place()) / 1000;
        case SensorKind::Temperature:
            return 31;
        default:
            return 0;
        }
    };
    std::vector<int32_t> values;
    for (const auto& sensor : partinfo::sensors()) {
        const int id = int(values.size());
        const bool closed = pet_.touched.contains(id) ||
                            (id == kStationContact && body.posture() == OnStation) ||
                            (id == kLiftedSwitch && body.posture() == Lifted);
        values.push_back(sensor.kind == SensorKind::Switch
                             ? closed
                             : int32_t(std::lround(valueOf(id, sensor) * 1e6)));
    }
    return values;
}

} // namespace standin
