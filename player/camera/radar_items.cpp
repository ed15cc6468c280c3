#include "player/camera/radar_items.h"

#include "control/kovacontrol.h"
#include "platform/core/clock.h"
#include "player/robot/posture.h"

#include <algorithm>

namespace {

constexpr size_t kTrailLength = 30, kVoices = 2;
constexpr double kStationLength = 132, kTargetLength = 20;
constexpr double kVoiceDistance = 100, kDockedDistance = 30;

/// In milliseconds; 0 for what stays.
uint32_t lifetimeOf(int kind) {
    if (kind >= RadarItems::kSegment1 && kind <= RadarItems::kTarget)
        return 60'000;
    return kind == RadarItems::kTrail ? 180'000 : kind == RadarItems::kVoice ? 15'000 : 0;
}

MATRIX3D::Vector turned(const MATRIX3D::Vector& vector, double degrees) {
    MATRIX3D rotation;
    rotation.SetRotationY(degrees * RadarItems::kRadiansPerDegree);
    return rotation.Transform(vector);
}

} // namespace

void RadarItems::OnReport(int event, intptr_t data, const int32_t* values, const int32_t* extra) {
    if (event == kKovaSoundHeard3)
        return UpdateItem(kVoice, {double((data & 0xFFFF) - 180), kVoiceDistance, 0});
    if (event < kKovaReport6145 || event > kKovaReport6151)
        return;

    Sighting sighting = {values[0] * 0.1, values[1] * 0.1, values[2] * 0.1};
    const auto follow = [&](Kind kind) {
        sighting.confidence = values[3];
        if (const bool isSeen = extra[0] == 1 || extra[0] == 3; isSeen)
            UpdateItem(kind, sighting);
        else
            clear(kind, kind);
    };
    switch (event) {
    case kKovaReport6145:
        return follow(kBall);
    case kKovaReport6146:
        return follow(kBone);
    case kKovaReport6151:
        return follow(kFace);
    case kKovaReport6147:
        sighting.heading += 180;
        sighting.length = kStationLength;
        return follow(kStation);
    case kKovaReport6368:
        if (values[0] != 0 || values[1] != 0 || values[2] != 0)
            follow(kTrail);
        return;
    case kKovaReport527:
        sighting.length = kTargetLength;
        return UpdateItem(kTarget, sighting);
    case kKovaReport524: // the first segment begins a new plan of the way
        clear(kSegment1, kTarget);
        [[fallthrough]];
    default:
        sighting.heading += 90;
        sighting.length = values[3] * 0.1;
        return UpdateItem(Kind(kSegment1 + event - kKovaReport524), sighting);
    }
}

void RadarItems::OnPosture(int posture) {
    if (posture == kPostureOnStation)
        UpdateItem(kStation, {180, kDockedDistance, 0, 100, kStationLength});
    if (posture == kPostureOnStation || NeedsALook(posture))
        clear(kSegment1, kVoice);
}

void RadarItems::UpdateItem(Kind kind, const Sighting& sighting) {
    const RADAR_ITEM item = {GetTickCount(), turned({0, 0, sighting.distance}, sighting.angle),
                             turned({0, 0, sighting.length / 2}, sighting.heading),
                             uint8_t(std::clamp(sighting.confidence, 0, 100) * 255 / 100)};
    auto& list = items_[kind];
    if (kind == kTrail) {
        list.push_front(item);
        list.resize(std::min(list.size(), kTrailLength));
        MoveAll(item.position, sighting.heading);
        items_[kVoice].clear();
        return;
    }
    list.push_back(item);
    if (list.size() > (kind == kVoice ? kVoices : 1))
        list.pop_front();
}

void RadarItems::MoveAll(MATRIX3D::Vector step, double turn) {
    for (auto& list : items_) {
        for (RADAR_ITEM& item : list) {
            item.position =
                turned({item.position[0] - step[0], 0, item.position[2] - step[2]}, -turn);
            item.direction = turned(item.direction, -turn);
        }
    }
}

void RadarItems::ExpireItems() {
    const uint32_t now = GetTickCount();
    for (int kind = 0; kind < kKindCount; ++kind)
        if (const uint32_t lifetime = lifetimeOf(kind); lifetime != 0)
            std::erase_if(items_[kind],
                          [&](const RADAR_ITEM& item) { return now - item.timestamp >= lifetime; });
}

void RadarItems::clear(Kind first, Kind last) {
    for (int kind = first; kind <= last; ++kind)
        items_[kind].clear();
}
