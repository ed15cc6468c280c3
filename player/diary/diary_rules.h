#pragma once
// When a row of the tables holds for a day. Rules and codes are numbers of diary_keys.h.

#include "player/diary/diary_source.h"

/// The day that is being written about.
struct DIARY_RULE_CONTEXT {
    const DIARYSRC_RECORD& record;
    int date;
    int startDate; ///< the diary's first day, or that of the robot's last reset; 0 for none
    int totalWalk; ///< metres since then
    DIARYPARSER1::INTERFACE_diaryparser1& source;
};

/// A sentence rule as a row of the table uses it.
struct DiaryCondition {
    int rule = 0, code = 0, p1 = 0, p2 = 0;
};

/// What a sentence rule found out.
struct DiaryFinding {
    WSTRING a1;        ///< for the tag "[A1]"
    int imageKind = 0; ///< the image rule that ALREADY then stands for
};

/// None when the rule does not hold.
std::optional<DiaryFinding> testSentenceRule(const DiaryCondition& condition,
                                             const DIARY_RULE_CONTEXT& day);
/// The name of the photo on the robot, empty for a picture from elsewhere; none when the rule does
/// not hold.
std::optional<WSTRING> testImageRule(int rule, int imageKind, const DIARY_RULE_CONTEXT& day);
