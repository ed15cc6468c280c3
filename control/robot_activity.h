#pragma once
// What the robot's activity numbers mean. The captions of the camera picture and the orders of the
// stand-in both go by this table.

#include <string_view>

namespace robot_activity {

/// First number of report 3612: what its second number is.
enum Report { REPORT_PASTIME = 6, REPORT_KIND = 7 };

/// Report 2574.
enum Mood { CALM = 0, CHEERFUL = 1, TIRED = 16, SULKY = 17 };

enum Kind {
    ON_ITS_OWN = 1, ///< a report of the pastime follows
    GOING_HOME = 16,
    CHARGING = 256,
    WATCHING_THE_HOUSE = 524288,
    DANCING = 33554432,
};

/// What it does on its own.
enum Pastime {
    NOTHING = 513,
    LOOKING_AROUND = 514,
    WALKING = 515,
    PLAYING_BALL = 516,
    PLAYING_BONE = 517,
    RESTING = 518,
    SLEEPING = 519,
    BEING_STROKED = 520,
    SEEKING_BALL = 8257,
    SEEKING_BONE = 8258,
};

struct Name {
    std::string_view word;
    int number;
};

inline constexpr Name kMoods[] = {
    {"calm", CALM}, {"cheerful", CHEERFUL}, {"tired", TIRED}, {"sulky", SULKY}};

inline constexpr Name kKinds[] = {{"own", ON_ITS_OWN},
                                  {"home", GOING_HOME},
                                  {"charge", CHARGING},
                                  {"watch", WATCHING_THE_HOUSE},
                                  {"dance", DANCING}};

inline constexpr Name kPastimes[] = {
    {"nothing", NOTHING},        {"look", LOOKING_AROUND},   {"walk", WALKING},
    {"ball", PLAYING_BALL},      {"bone", PLAYING_BONE},     {"rest", RESTING},
    {"sleep", SLEEPING},         {"stroked", BEING_STROKED}, {"seek-ball", SEEKING_BALL},
    {"seek-bone", SEEKING_BONE},
};

} // namespace robot_activity
