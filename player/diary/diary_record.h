#pragma once
// What the robot tells about its days and its photos.

#include "base/array.h"

#include <array>
#include <optional>

/// Places in a day's record. They are stored, in "param.dat".
enum DiaryField : size_t {
    kFieldCharacterType = 0,
    kFieldOwner1 = 1,
    kFieldOwner2 = 2,
    kFieldOwner3 = 3,
    kFieldKovaName = 4,
    kFieldSkillBall = 5,
    kFieldSkillBone = 6,
    kFieldSkillWalk = 7,
    kFieldBaby = 8,  ///< rises as it grows up
    kFieldReset = 9, ///< it began its life anew on this day
    kFieldStartDay = 10,
    kFieldFirstBehavior = 11, ///< 67 of them: see `behaviorField`
    kFieldBehaviorWalk = 33,
    kFieldSeenFace = 78,
    kFieldHeardVoice = 79,
    kFieldSeenBall = 80,
    kFieldSeenBone = 81,
    kFieldTouched = 82,
    kFieldSeenCard = 83,
    kFieldCollision = 84,
    kFieldSeenCliff = 85,
    kFieldSeenOwner1 = 86,
    kFieldSeenOwner2 = 87,
    kFieldSeenOwner3 = 88,
    kFieldWalkDistance = 89,  ///< metres
    kFieldOperationTime = 90, ///< seconds
    kFieldCount = 91,
};

/// The figures of one day.
using DIARYSRC_RECORD = std::array<int32_t, kFieldCount>;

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
    kPhotoOnCommand,
    kPhotoHouseSitting,
    kPhotoOwner,
    kPhotoFavorite,
    kPhotoFavoritePlace,
    kPhotoAutonomy,
    kPhotoKindCount,
};
using PhotoLists = std::array<ARRAY<DIARY_FILE_ENTRY>, kPhotoKindCount>;

constexpr size_t kDiaryOwnerCount = 3;
/// How the names of each owner's photos begin.
constexpr const char16_t* kOwnerPhotoPrefixes[kDiaryOwnerCount] = {u"IMG3", u"IMG4", u"IMG5"};

/// The first one whose name begins so; null for none.
const DIARY_FILE_ENTRY* FindPhotoByPrefix(const PhotoLists& lists, PhotoKind kind,
                                          const char16_t* prefix);
/// Of equally late ones the first; null for none.
const DIARY_FILE_ENTRY* FindLatestPhotoOfDay(const PhotoLists& lists, PhotoKind kind, int date);
