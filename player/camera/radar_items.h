#pragma once

#include "base/maths.h"

#include <deque>

/// Something near the robot, which stands at the origin: x points to its right, z ahead.
struct RADAR_ITEM {
    uint32_t timestamp = 0;
    MATRIX3D::Vector position = {};
    MATRIX3D::Vector direction = {}; ///< of a line: from its middle to one end
    uint8_t alpha = 255;
};

/// What the robot has reported about its surroundings, kept in its own frame as it moves.
class RadarItems {
public:
    enum Kind {
        kBall,
        kBone,
        kStation,
        kSegment1,
        kSegment2,
        kSegment3,
        kTarget,
        kTrail, ///< newest first
        kVoice, ///< oldest first
        kFace,
        kKindCount
    };
    static constexpr double kRadiansPerDegree = 0.01745328888888889;

    /// Takes the events that tell of things, steps and voices, and ignores the others.
    void OnReport(int event, intptr_t data, const int32_t* values, const int32_t* extra);
    void OnPosture(int posture);
    void ExpireItems();
    void ClearAll() { clear(kBall, kFace); }

    const std::deque<RADAR_ITEM>& Get(Kind kind) const { return items_[kind]; }

private:
    /// Angles are degrees, counter-clockwise from straight ahead.
    struct Sighting {
        double angle, distance, heading;
        int confidence = 100; ///< percent
        double length = 0;
    };

    void UpdateItem(Kind kind, const Sighting& sighting);
    void MoveAll(MATRIX3D::Vector step, double turn);
    void clear(Kind first, Kind last);

    std::deque<RADAR_ITEM> items_[kKindCount];
};
