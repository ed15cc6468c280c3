#pragma once
// What the robot's activity numbers mean. The captions of the camera picture and the orders of the
// stand-in both go by this table.

#include <string_view>

namespace robot_activity {

/// First number of report 3612: what its second number is.
enum Report { kReportPastime = 6, kReportKind = 7 };

/// Report 2574.
enum Mood { kCalm = 0, kCheerful = 1, kTired = 16, kSulky = 17 };

enum Kind {
    kOnItsOwn = 1, ///< a report of the pastime follows
    kGoingHome = 16,
    kCharging = 256,
    kWatchingTheHouse = 524288,
    kDancing = 33554432,
};

/// What it does on its own.
enum Pastime {
    kNothing = 513,
    kLookingAround = 514,
    kWalking = 515,
    kPlayingBall = 516,
    kPlayingBone = 517,
    kResting = 518,
    kSleeping = 519,
    kBeingStroked = 520,
    kSeekingBall = 8257,
    kSeekingBone = 8258,
};

struct Name {
    std::string_view word;
    int number;
};

inline constexpr Name kMoods[] = {
    {"calm", kCalm}, {"cheerful", kCheerful}, {"tired", kTired}, {"sulky", kSulky}};

inline constexpr Name kKinds[] = {{"own", kOnItsOwn},
                                  {"home", kGoingHome},
                                  {"charge", kCharging},
                                  {"watch", kWatchingTheHouse},
                                  {"dance", kDancing}};

inline constexpr Name kPastimes[] = {
    {"nothing", kNothing},       {"look", kLookingAround},   {"walk", kWalking},
    {"ball", kPlayingBall},      {"bone", kPlayingBone},     {"rest", kResting},
    {"sleep", kSleeping},        {"stroked", kBeingStroked}, {"seek-ball", kSeekingBall},
    {"seek-bone", kSeekingBone},
};

} // namespace robot_activity
