#pragma once

#include "player/diary/diary_record.h"

/// What adds up over the days: "DiaryTotal.dat".
struct DiaryTotals {
    /// All 0 without a file. A damaged one is kept under a second name.
    static DiaryTotals load();
    bool save() const;

    /// A day that is no later than the last one changes nothing, so none counts twice.
    void add(int date, const DIARYSRC_RECORD& record);

    int32_t lastDate = 0;
    int32_t totalWalk = 0; ///< metres since the start day
    int32_t startDate = 0; ///< the first day, or that of the robot's last reset
};
