#pragma once
// What the robot tells about its days and its photos.

#include "base/array.h"

#include <array>
#include <optional>

/// Places in a day's record. They are stored, in "param.dat".
enum DiaryField : size_t {
    FIELD_CHARACTER_TYPE = 0,
    FIELD_OWNER1 = 1,
    FIELD_OWNER2 = 2,
    FIELD_OWNER3 = 3,
    FIELD_KOVANAME = 4,
    FIELD_SKILL_BALL = 5,
    FIELD_SKILL_BONE = 6,
    FIELD_SKILL_WALK = 7,
    FIELD_BABY = 8,  ///< rises as it grows up
    FIELD_RESET = 9, ///< it began its life anew on this day
    FIELD_START_DAY = 10,
    FIELD_FIRST_BEHAVIOR = 11, ///< 67 of them: see `behaviorField`
    FIELD_BEHAVIOR_WALK = 33,
    FIELD_SEEN_FACE = 78,
    FIELD_HEARD_VOICE = 79,
    FIELD_SEEN_BALL = 80,
    FIELD_SEEN_BONE = 81,
    FIELD_TOUCHED = 82,
    FIELD_SEEN_CARD = 83,
    FIELD_COLLISION = 84,
    FIELD_SEEN_CLIFF = 85,
    FIELD_SEEN_OWNER1 = 86,
    FIELD_SEEN_OWNER2 = 87,
    FIELD_SEEN_OWNER3 = 88,
    FIELD_WALK_DISTANCE = 89,  ///< metres
    FIELD_OPERATION_TIME = 90, ///< seconds
    FIELD_COUNT = 91,
};

/// The figures of one day.
using DIARYSRC_RECORD = std::array<int32_t, FIELD_COUNT>;

// The field that a code of `kDiaryCodes` names. WALK, BALL, BONE and CLIFF have more than one.
std::optional<size_t> behaviorField(int code);
std::optional<size_t> recognitionField(int code);
std::optional<size_t> skillField(int code);

/// A day's file or a photo on the robot.
struct DIARY_FILE_ENTRY {
    WSTRING name;
    int date = 0; ///< yyyymmdd; it exists
    int time = 0; ///< hhmmss
};

enum PhotoKind : size_t {
    PHOTO_ON_COMMAND,
    PHOTO_HOUSE_SITTING,
    PHOTO_OWNER,
    PHOTO_FAVORITE,
    PHOTO_FAVORITE_PLACE,
    PHOTO_AUTONOMY,
    PHOTO_KIND_COUNT,
};
using PhotoLists = std::array<ARRAY<DIARY_FILE_ENTRY>, PHOTO_KIND_COUNT>;

constexpr size_t kDiaryOwnerCount = 3;
/// How the names of each owner's photos begin.
constexpr const char16_t* kOwnerPhotoPrefixes[kDiaryOwnerCount] = {u"IMG3", u"IMG4", u"IMG5"};

/// The first one whose name begins so; null for none.
const DIARY_FILE_ENTRY* FindPhotoByPrefix(const PhotoLists& lists, PhotoKind kind,
                                          const char16_t* prefix);
/// Of equally late ones the first; null for none.
const DIARY_FILE_ENTRY* FindLatestPhotoOfDay(const PhotoLists& lists, PhotoKind kind, int date);
