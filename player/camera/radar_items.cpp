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
    if (kind >= RADAR_ITEMS::SEGMENT_1 && kind <= RADAR_ITEMS::TARGET)
        return 60'000;
    return kind == RADAR_ITEMS::TRAIL ? 180'000 : kind == RADAR_ITEMS::VOICE ? 15'000 : 0;
}

MATRIX3D::Vector turned(const MATRIX3D::Vector& vector, double degrees) {
    MATRIX3D rotation;
    rotation.SetRotationY(degrees * RADAR_ITEMS::kRadiansPerDegree);
    return rotation.Transform(vector);
}

} // namespace

void RADAR_ITEMS::OnReport(int event, intptr_t data, const int32_t* values, const int32_t* extra) {
    if (event == KOVA_SOUND_HEARD_3)
        return UpdateItem(VOICE, {double((data & 0xFFFF) - 180), kVoiceDistance, 0});
    if (event < KOVA_REPORT_6145 || event > KOVA_REPORT_6151)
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
    case KOVA_REPORT_6145:
        return follow(BALL);
    case KOVA_REPORT_6146:
        return follow(BONE);
    case KOVA_REPORT_6151:
        return follow(FACE);
    case KOVA_REPORT_6147:
        sighting.heading += 180;
        sighting.length = kStationLength;
        return follow(STATION);
    case KOVA_REPORT_6368:
        if (values[0] != 0 || values[1] != 0 || values[2] != 0)
            follow(TRAIL);
        return;
    case KOVA_REPORT_527:
        sighting.length = kTargetLength;
        return UpdateItem(TARGET, sighting);
    case KOVA_REPORT_524: // the first segment begins a new plan of the way
        clear(SEGMENT_1, TARGET);
        [[fallthrough]];
    default:
        sighting.heading += 90;
        sighting.length = values[3] * 0.1;
        return UpdateItem(Kind(SEGMENT_1 + event - KOVA_REPORT_524), sighting);
    }
}

void RADAR_ITEMS::OnPosture(int posture) {
    if (posture == POSTURE_ON_STATION)
        UpdateItem(STATION, {180, kDockedDistance, 0, 100, kStationLength});
    if (posture == POSTURE_ON_STATION || NeedsALook(posture))
        clear(SEGMENT_1, VOICE);
}

void RADAR_ITEMS::UpdateItem(Kind kind, const Sighting& sighting) {
    const RADAR_ITEM item = {GetTickCount(), turned({0, 0, sighting.distance}, sighting.angle),
                             turned({0, 0, sighting.length / 2}, sighting.heading),
                             uint8_t(std::clamp(sighting.confidence, 0, 100) * 255 / 100)};
    auto& list = items_[kind];
    if (kind == TRAIL) {
        list.push_front(item);
        list.resize(std::min(list.size(), kTrailLength));
        MoveAll(item.position, sighting.heading);
        items_[VOICE].clear();
        return;
    }
    list.push_back(item);
    if (list.size() > (kind == VOICE ? kVoices : 1))
        list.pop_front();
}

void RADAR_ITEMS::MoveAll(MATRIX3D::Vector step, double turn) {
    for (auto& list : items_) {
        for (RADAR_ITEM& item : list) {
            item.position =
                turned({item.position[0] - step[0], 0, item.position[2] - step[2]}, -turn);
            item.direction = turned(item.direction, -turn);
        }
    }
}

void RADAR_ITEMS::ExpireItems() {
    const uint32_t now = GetTickCount();
    for (int kind = 0; kind < KIND_COUNT; ++kind)
        if (const uint32_t lifetime = lifetimeOf(kind); lifetime != 0)
            std::erase_if(items_[kind],
                          [&](const RADAR_ITEM& item) { return now - item.timestamp >= lifetime; });
}

void RADAR_ITEMS::clear(Kind first, Kind last) {
    for (int kind = first; kind <= last; ++kind)
        items_[kind].clear();
}
