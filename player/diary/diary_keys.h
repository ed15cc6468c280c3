#pragma once
// The words of the diary's four tables, and how their files are scrambled. The tool that writes the
// files (resources/diary) includes this too, so it needs nothing but the standard library.
//
// A key's number is its place in its list, counted from 1; 0 stands for none. The misspelt keys are
// the robot's own.

#include <algorithm>
#include <bit>
#include <cstdint>
#include <span>
#include <string_view>

using DiaryKeys = std::span<const std::u16string_view>;

/// 0 for a key that the list does not have.
constexpr int DiaryKeyLookup(std::u16string_view key, DiaryKeys keys) {
    const auto found = std::ranges::find(keys, key);
    return found == keys.end() ? 0 : int(found - keys.begin()) + 1;
}

/// Empty for a number that the list does not have.
constexpr std::u16string_view DiaryKeyName(int number, DiaryKeys keys) {
    return number >= 1 && number <= std::ssize(keys) ? keys[size_t(number - 1)] : u"";
}

// clang-format off

/// What a row is about. "0" to "6" are weekdays from Sunday on, "1" to "12" months: the rule knows.
inline constexpr std::u16string_view kDiaryCodes[] = {
    u"BALL", u"BONE",
    // Behaviours.
    u"WALK", u"KOVA_COMMUNICATION", u"CONVERSATION", u"SELF_CHARGE", u"VOICE_SELF_CHARGE",
    u"WANDER_SELF_CHARGE", u"DANCE", u"LOUD", u"ADVENTURE", u"DEPENS", u"SLEEP_WITH_OWNER",
    u"BALL_ON_POLE", u"BALL_KICK", u"BALL_HEAD", u"BALL_TRICK_KICK", u"BONE_ON_NOSE", u"BONE_DANCE",
    u"BONE_PUTTER", u"BONE_KARATE", u"BONE_THROW", u"BONE_BOWLING", u"BONE_PILLOW",
    u"SLEEP_FAVORITE_PLACE", u"LISTEN_OWNER", u"POSE", u"WATCH_TV", u"LOST_STATION", u"SULKY_SLEEP",
    u"FALL_DOWN", u"CATCH_BONE", u"RELESE_BONE", u"KICK_TO_OWNER", u"LICK_HAND",
    u"CONTACT_OBSTACLE", u"CALL_OWNER", u"CALL_FAVORITE", u"GO_FOR_IT", u"STACK", u"DIZZY",
    u"CONCEALMENT", u"SLEEPY", u"SCRATCH", u"IRRITATION", u"FIND_FAVORITE_PLACE",
    u"FAIL_FAVAORITE_PLACE", u"WANDER_BALL", u"WANDER_BONE", u"MECHLOAD", u"LONG_SLEEP",
    u"SHORT_SLEEP", u"WAKE_UP_TOUCH", u"WAKE_UP_VOICE", u"CLINIC", u"FIND_FAVORITES",
    u"RECODE_VOICE", u"PLAY_VOICE", u"MASTER_TOUCH", u"SPACIAL_DANCE", u"HOUSE_SITTING_OK",
    u"CLIFF", u"RHYTHM", u"TAKE_PHOTO", u"V_SHAKE_HANDS", u"V_NAME", u"V_PAT", u"V_HIT", u"V_QTX4",
    // Kinds of photos.
    u"FAVORITES", u"FAVORITE_PLACE", u"PHOTO", u"HOUSE_SITTING",
    // What it recognises, beside BALL, BONE and CLIFF.
    u"FACE", u"VOICE", u"TOUCH_ON", u"ECARD", u"COLLISION", u"FACE_OWNER1", u"FACE_OWNER2",
    u"FACE_OWNER3",
    u"0", u"1", u"2", u"3", u"4", u"5", u"6", u"7", u"8", u"9", u"10", u"11", u"12"};

inline constexpr std::u16string_view kDiarySentenceRules[] = {
    u"START_BABY", u"START_ADULT", u"DAYS", u"START_DAY", u"GROWTH", u"GROWTH_ADULT", u"SKILL",
    u"OWNER_PRE_BIRTHDAY", u"OWNER_BIRTHDAY", u"DATE", u"DATE_PRE", u"OWNER", u"KOVANAME",
    u"BEHAVIOR", u"PHOTO", u"RECOGNITION", u"SEASON", u"WEEK", u"WALKING_DISTANCE",
    u"OPERATION_TIME", u"OFF_DAY", u"NO_PLAY", u"ZVK_NAVIGATOR", u"ZVK_PLAYER", u"ZVK_SCHEDULER",
    u"OTHERS"};

/// "[A2]" and those with "TYPE_" only name groups of rows.
inline constexpr std::u16string_view kDiaryImageRules[] = {
    u"[A2]", u"OWNER_NEW",
    u"TYPE_OWNER", u"ALREADY", u"OWNER_1", u"OWNER_2", u"OWNER_3",
    u"TYPE_PHOTO_CMD", u"PHOTO_CMD_NEW",
    u"TYPE_FAVORITES", u"FAVORITE_1", u"FAVORITE_2", u"FAVORITE_3", u"FAVORITE_NEW",
    u"TYPE_AUTONOMY", u"AUTONOMY",
    u"TYPE_FAVORITE_PLACE", u"FAVORITE_PLACE",
    u"TYPE_HOUSE_SITTING", u"HOUSE_SITTING_NEW",
    u"TYPE_ZVK", u"ZVK_STATION_OFF", u"ZVK_START",
    u"TYPE_ILLUSTRATION", u"ILLUSTRATION_n"};

/// The scribbles. One with "TYPE_" stands for any of those that follow it.
inline constexpr std::u16string_view kDiaryMarks[] = {
    u"TYPE_TEXT", u"HAPPY", u"LUCKY", u"HAPPY_NEW_YEAR", u"GOOD", u"MERRY_XMAS", u"HAPPY_BIRTHDAY",
    u"TYPE_MARK1", u"STAR1", u"STAR2", u"BIG_STAR1", u"BIG_STAR2", u"BIG_HART1", u"BIG_HART2",
    u"HART1", u"HART2", u"BALLOON1", u"BALLOON2", u"BIG_SUN1", u"SUN1", u"PETAL1", u"FLOWER1",
    u"CLOVER1", u"FLASH1", u"FLASH2", u"NARUTO1",
    u"TYPE_MARK2", u"STAR3", u"STAR4", u"MOON1", u"MOON2", u"HART3", u"HART4", u"BALLOON3",
    u"BALLOON4", u"FOOT_PRINT", u"SUN2", u"PETAL2", u"PETAL3", u"FLOWER2", u"CLOVER2", u"FLASH3",
    u"FLASH4", u"NOTE", u"EXCLAMATION",
    u"TYPE_FRAME", u"WOODY_FRAME", u"LOG_FRAME", u"STONE_FRAME", u"MONO_COLOR_FRAME",
    u"COLD_COLOR_FRAME", u"WARM_COLOR_FRAME", u"METAL_FRAME", u"FLOWER_FRAME1", u"FLOWER_FRAME2",
    u"GOTHIC_FRAME1", u"GOTHIC_FRAME2", u"MODAN_FRAME1", u"MODAN_FRAME2", u"FILM_FRAME1",
    u"TV_FRAME1"};

// clang-format on

static_assert(std::size(kDiaryCodes) == 94 && std::size(kDiarySentenceRules) == 26 &&
              std::size(kDiaryImageRules) == 25 && std::size(kDiaryMarks) == 61);

/// The number of a key that the code names; a slip of the pen does not compile.
consteval int diaryKey(std::u16string_view key, DiaryKeys keys) {
    return DiaryKeyLookup(key, keys) ? DiaryKeyLookup(key, keys) : throw "no such key";
}
consteval int diaryCode(std::u16string_view key) {
    return diaryKey(key, kDiaryCodes);
}
consteval int diarySentenceRule(std::u16string_view key) {
    return diaryKey(key, kDiarySentenceRules);
}
consteval int diaryImageRule(std::u16string_view key) {
    return diaryKey(key, kDiaryImageRules);
}

// No secret: it only keeps an owner from reading next year's diary by accident.
constexpr int kDiaryRotation = 3;
constexpr char scrambleDiaryByte(char byte) {
    return char(std::rotl(uint8_t(byte), kDiaryRotation));
}
constexpr char unscrambleDiaryByte(char byte) {
    return char(std::rotr(uint8_t(byte), kDiaryRotation));
}
