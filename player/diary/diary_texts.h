#pragma once
// The diary's texts in the language module, and what fills their marks.

#include "base/array.h"

#include <utility>

enum DiaryText : int {
    kTextPictureOnItsWay = 301001,
    kTextNoPicture = 301002,
    kTextNoBirthday = 301003,
    kTextMonth = 301004,       ///< a date picture
    kTextDay = 301005,         ///< a date picture
    kTextMonthAndDay = 301100, ///< a date picture
    kTextDefaultTitle = 301700,
    kTextStatusClose = 302000,
    kTextStatusFetching = 302001,
    kTextStatusFetchingDay = 302002,
    kTextStatusFace = 302003,
    kTextStatusLoginRefused = 302004,
    kTextStatusNotImplemented = 302005,
    kTextStatusLoginRefusedTitle = 302006,
    kTextStatusNotImplementedTitle = 302007,
    kTextStatusHeight = 302008,
    kTextStatusLoginOff = 302009,
};

/// By a date picture of the language module, in that module's language whatever the user's locale.
/// Empty for a day that no year has.
WSTRING formatDiaryDate(DiaryText picture, int month, int day);

WSTRING decimalText(int64_t number);

/// `WSTRING::ReplaceAll` with each mark beside what takes its place.
WSTRING replaceMarks(const WSTRING& text, const ARRAY<std::pair<WSTRING, WSTRING>>& marks);
