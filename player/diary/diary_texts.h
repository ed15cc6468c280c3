#pragma once
// The diary's texts in the language module, and what fills their marks.

#include "base/array.h"

#include <utility>

enum DiaryText : int {
    TEXT_PICTURE_ON_ITS_WAY = 301001,
    TEXT_NO_PICTURE = 301002,
    TEXT_NO_BIRTHDAY = 301003,
    TEXT_MONTH = 301004,         ///< a date picture
    TEXT_DAY = 301005,           ///< a date picture
    TEXT_MONTH_AND_DAY = 301100, ///< a date picture
    TEXT_DEFAULT_TITLE = 301700,
    TEXT_STATUS_CLOSE = 302000,
    TEXT_STATUS_FETCHING = 302001,
    TEXT_STATUS_FETCHING_DAY = 302002,
    TEXT_STATUS_FACE = 302003,
    TEXT_STATUS_LOGIN_REFUSED = 302004,
    TEXT_STATUS_NOT_IMPLEMENTED = 302005,
    TEXT_STATUS_LOGIN_REFUSED_TITLE = 302006,
    TEXT_STATUS_NOT_IMPLEMENTED_TITLE = 302007,
    TEXT_STATUS_HEIGHT = 302008,
    TEXT_STATUS_LOGIN_OFF = 302009,
};

/// By a date picture of the language module, in that module's language whatever the user's locale.
/// Empty for a day that no year has.
WSTRING formatDiaryDate(DiaryText picture, int month, int day);

WSTRING decimalText(int64_t number);

/// `WSTRING::ReplaceAll` with each mark beside what takes its place.
WSTRING replaceMarks(const WSTRING& text, const ARRAY<std::pair<WSTRING, WSTRING>>& marks);
