#pragma once
// The signals that ask a program to end: SIGTERM, SIGINT and SIGHUP.

#include <functional>

namespace platform {

/// What another SIGTERM or SIGINT does while the program is still ending.
enum class SecondSignal { Kills, IsIgnored };

/// From now on the first of them calls `end` from this thread's loop, and the program goes on until
/// it quits. Only the first call in a program counts.
void watchEndSignals(SecondSignal second, std::function<void()> end);
/// One has come, though the loop may not have called `end` yet.
bool isEndSignalled();

} // namespace platform
