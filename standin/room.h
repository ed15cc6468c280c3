#pragma once
// The stand-in's room seen from above: walls, furniture, and the things that it knows. Lengths are
// millimetres; x leads ahead from where it starts, y to the left.

#include <array>
#include <span>
#include <vector>

namespace standin {

struct Place {
    double x = 0, y = 0;
    double heading = 0; ///< radians, to the left

    Place ahead(double distance) const;
    double distanceTo(const Place& other) const;
    /// How far it has to turn to the left to face the other; within half a turn.
    double bearingOf(const Place& other) const;
    bool operator==(const Place&) const = default;
};

/// The same direction within half a turn to either side.
double wrapped(double radians);
double radians(double degrees);
double degrees(double radians);

/// Floor that something takes up.
struct Area {
    double back, front, right, left;
    double height;

    bool contains(const Place& place, double margin) const;
    Place middle() const { return {(back + front) / 2, (right + left) / 2}; }
};

inline constexpr Area kWalls{-1400, 2700, -1900, 1900, 2400};
inline constexpr Area kSofa{1950, 2680, -1750, -120, 780};
inline constexpr Area kSideTable{2260, 2620, 20, 380, 440};
inline constexpr Area kOwner{1620, 1980, 440, 860, 560};
inline constexpr Area kPlant{2200, 2560, 1380, 1740, 340};
inline constexpr Area kShelf{200, 1500, 1600, 1890, 1500};
inline constexpr Area kPouf{-330, 130, 1000, 1460, 300};
inline constexpr Area kCabinet{-500, 1000, -1890, -1540, 400};
inline constexpr Area kTable{620, 1320, -1220, -760, 340};
inline constexpr Area kToyChest{-1380, -1000, 1220, 1820, 380};
inline constexpr Place kDock{-1130, 600, 0}; ///< where the robot lies while it charges

struct Thing {
    enum Kind { Ball, Bone, Face, Card, Station, Kinds };

    Place place;
    double height, radius;
    bool isThere = true;
    bool operator==(const Thing&) const = default;
};

struct Room {
    std::array<Thing, Thing::Kinds> things = {{{{700, 80}, 50, 50},
                                               {{800, -210, 1.1}, 22, 70},
                                               {{1800, 650}, 660, 115},
                                               {{1350, -230}, 150, 70},
                                               {kDock, 60, 200}}};
    int card = 1;  ///< which of the cards stands there
    int owner = 0; ///< who sits there, 0 to 2
    bool lampLit = false;
    double ballSpeed = 0; ///< millimetres a second, along its heading

    void pushBall(double heading, double speed);
    void step(double seconds);
    bool operator==(const Room&) const = default;
};

/// Whether something round finds room there.
bool isFree(const Place& place, double radius);
/// Whether no furniture hides a thing at that height.
bool isOpenView(const Place& from, const Place& to, double height);
/// The corners of a way around the furniture. It ends at the goal, or as near as there is room.
std::vector<Place> wayBetween(const Place& from, const Place& to, double radius);

} // namespace standin
