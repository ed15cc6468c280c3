#pragma once

#include "base/array.h"

#include <array>

enum UsageKind : int {
    kUsageNavigator = 0, ///< the owner drove the robot
    kUsagePlayer = 1,    ///< something was played
    kUsageScheduler = 2, ///< a calendar entry came due
    kUsageKindCount = 3,
};

/// How often the owner used the program with the robot, day by day: the diary writes about it.
class USAGE_LOG {
public:
    /// One more for today. Another kind only gives today its row.
    void Count(int kind);
    int GetCount(int date, int kind) const;

    using Counts = std::array<int, kUsageKindCount>;
    /// Ignored when the date has a row.
    void Add(int date, const Counts& counts);

    /// False, with nothing changed, when the file is missing or no XML; such a one is kept under a
    /// second name.
    bool Load(const WSTRING& path);
    /// The file gets only the days that the diary may still ask for.
    bool Save(const WSTRING& path) const;

private:
    struct USAGE_ROW {
        int date;
        Counts counts;
    };
    ARRAY<USAGE_ROW> rows_;
};
