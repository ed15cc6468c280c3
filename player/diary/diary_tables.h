#pragma once
// The four tables that a diary page is made from. resources/diary has their sources.

#include "player/diary/diary_rules.h"

#include <string_view>

/// Something that may be written about. The first row that is drawn and holds wins.
struct DIARY_CODE_ROW {
    int number = 0;       ///< its key in the state file
    WSTRING key, variant; ///< together they name its sentences
    int percent = 0;
    int maxWeight = 0; ///< a second chance in percent, which changes from day to day:
    int penalty = 0;   ///< it falls by this when the row is used
    int recovery = 0;  ///< and rises by this when another one is
    DiaryCondition condition;
};

struct DIARY_SENTENCE {
    static constexpr int kAnyType = -1;

    int number = 0; ///< its key in the state file
    WSTRING key, variant;
    bool isInOrder = false; ///< else drawn among the unused ones of its group
    int mark = 0;           ///< of its scribble
    int type = kAnyType;    ///< the robot's character that it suits
    WSTRING text;
};

struct DIARY_IMAGE_ROW {
    int rule = 0;
    int percent = 0;
};

struct DIARY_SCRIBBLE {
    int mark = 0, subMark = 0;
    WSTRING file; ///< in the scribble folder; empty for none
};

/// A row that makes no sense is passed over. An empty column mostly means "as in the row above".
struct DiaryTables {
    /// The shipped ones, with the sentences in the program's language. A missing file leaves its
    /// table empty.
    static DiaryTables load();
    /// The plain text of a scrambled file; empty when it cannot be read.
    static WSTRING unscramble(const WSTRING& path);
    /// From comma-separated text.
    static DiaryTables parse(const WSTRING& codes, const WSTRING& sentences, const WSTRING& images,
                             const WSTRING& scribbles);

    ARRAY<DIARY_CODE_ROW> codeRows;
    ARRAY<DIARY_SENTENCE> sentences;
    ARRAY<DIARY_IMAGE_ROW> imageRows;
    ARRAY<DIARY_SCRIBBLE> scribbles;
};
