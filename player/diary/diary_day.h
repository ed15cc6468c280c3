#pragma once
// The folder of one day of the diary: what the worker writes into it, what the owner adds, and what
// the calendar and the weblog read. A date is the number yyyymmdd.

#include "player/diary/diary_record.h"

class RandomDraw;

/// A day's figures as the owner sees them.
struct DIARY_FIGURES {
    int time = 0;    ///< hhmmss, when the robot last wrote about the day
    int days = 0;    ///< since its start day, which is 0
    int minutes = 0; ///< awake
    int metres = 0;
    int face = 0, ball = 0, bone = 0; ///< how much it saw of them, 0 to 4

    bool operator==(const DIARY_FIGURES&) const = default;
};

struct DiaryPage {
    WSTRING text;    ///< the robot's
    WSTRING title;   ///< the owner's, else the default one
    WSTRING comment; ///< the owner's
    WSTRING robotName;
    WSTRING picturePath; ///< empty when there is none
    bool isIllustration = false;
    DIARY_FIGURES figures; ///< all 0 when they cannot be read
};

/// Whether the day is done, and so is never fetched again.
bool hasDiaryPage(int date);
/// None when the robot's text cannot be read; everything else has its default.
std::optional<DiaryPage> readDiaryPage(int date);
std::optional<DIARY_FIGURES> GetDiaryFigures(int date);
/// For a day without "title.dat".
WSTRING defaultDiaryTitle();

/// One of a day's text files (`PathDiaryDayFile_...`); none when it is missing or damaged.
std::optional<WSTRING> readDiaryText(const WSTRING& path);
/// Makes the folder. When it fails the old file stays; a damaged one is kept under a second name.
bool writeDiaryText(const WSTRING& path, const WSTRING& text);

/// One of the illustrations takes the place of the photo. When it fails the photo stays.
bool illustrateDiaryDay(int date, RandomDraw& draw);

/// "param.dat".
struct DiaryParam {
    int32_t time = 0;
    DIARYSRC_RECORD record{};
};
std::optional<DiaryParam> ReadDiaryParam(int date);
bool WriteDiaryParam(int date, const DiaryParam& param);

/// Removes what the worker writes. The owner's title and comment stay, and the folder with them.
void deleteDiaryDay(int date);
