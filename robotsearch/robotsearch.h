#pragma once
// The library LUMEXUPnP: finds robots on the home network.

constexpr int kMaxFoundRobots = 16;

/// In UTF-8. The texts stay valid until the same thread searches again.
struct RobotSearchEntry {
    const char* name = nullptr; ///< its address, when it tells none
    const char* address = nullptr;
};

/// Fills the table, sorted by address, and returns the number of robots; negative when no question
/// could be sent. Takes up to 3 s, during which the calling thread handles its messages.
extern "C" int SearchRobots(RobotSearchEntry table[kMaxFoundRobots]);
