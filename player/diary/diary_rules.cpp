#include "player/diary/diary_rules.h"

#include "base/days.h"
#include "player/diary/diary_keys.h"
#include "player/diary/diary_texts.h"
#include "player/diary/usage_log.h"

#include <ranges>

namespace {

using Source = DIARYPARSER1::INTERFACE_diaryparser1;

constexpr int kDaysOfNotice = 7;    ///< before a birthday
constexpr int kDaysWithoutPlay = 7; ///< before the day itself

int monthDay(int date) {
    return date % 10000;
}

std::optional<DiaryFinding> birthdayOn(int date, const Source& source) {
    for (size_t owner = 0; owner < kDiaryOwnerCount; ++owner) {
        const int birthday = source.GetOwnerBirthday(owner);
        if (birthday != 0 && birthday == monthDay(date))
            return DiaryFinding{source.GetOwnerName(owner),
                                diaryImageRule(u"OWNER_1") + int(owner)};
    }
    return {};
}

std::optional<DiaryFinding> anniversary(const DIARY_RULE_CONTEXT& day) {
    const int start = day.record[kFieldStartDay];
    const int years = day.date / 10000 - start / 10000;
    if (monthDay(day.date) != monthDay(start) || years == 0)
        return {};
    return DiaryFinding{decimalText(years)};
}

std::optional<DiaryFinding> photographedOwner(const DIARY_RULE_CONTEXT& day) {
    const auto* photo = FindLatestPhotoOfDay(day.source.GetPhotoLists(), kPhotoOwner, day.date);
    for (size_t owner = 0; photo && owner < kDiaryOwnerCount; ++owner)
        if (photo->name.view().starts_with(kOwnerPhotoPrefixes[owner]))
            return DiaryFinding{day.source.GetOwnerName(owner)};
    return {};
}

bool reaches(std::optional<size_t> field, int least, const DIARY_RULE_CONTEXT& day) {
    return field && day.record[*field] >= least;
}

/// On this very day the figure has risen above the limit.
bool hasPassed(std::optional<size_t> field, int limit, const DIARY_RULE_CONTEXT& day) {
    if (!field || day.record[*field] <= limit)
        return false;
    const DIARYSRC_RECORD* before = day.source.GetPreviousSource(day.date);
    return before && (*before)[*field] <= limit;
}

bool tookPhoto(int code, const DIARY_RULE_CONTEXT& day) {
    constexpr std::pair<int, PhotoKind> kKinds[] = {
        {diaryCode(u"FAVORITES"), kPhotoFavorite},
        {diaryCode(u"FAVORITE_PLACE"), kPhotoFavoritePlace},
        {diaryCode(u"PHOTO"), kPhotoOnCommand},
        {diaryCode(u"HOUSE_SITTING"), kPhotoHouseSitting}};
    return std::ranges::any_of(kKinds, [&](const auto& kind) {
        return kind.first == code &&
               FindLatestPhotoOfDay(day.source.GetPhotoLists(), kind.second, day.date);
    });
}

bool wasSwitchedOff(int leastDays, const DIARY_RULE_CONTEXT& day) {
    for (const DIARY_FILE_ENTRY& entry : day.source.GetFileList() | std::views::reverse)
        if (entry.date < day.date)
            return days::between(entry.date, day.date) >= leastDays;
    return false;
}

bool wentWithout(int code, const DIARY_RULE_CONTEXT& day) {
    const auto totals = day.source.GetTotals(days::add(day.date, -kDaysWithoutPlay), day.date);
    return totals && ((code == diaryCode(u"BALL") && totals->ball == 0) ||
                      (code == diaryCode(u"BONE") && totals->bone == 0) ||
                      (code == diaryCode(u"WALK") && totals->walk == 0));
}

int weekdayOf(int date) {
    return platform::toCalendar(platform::toFileTime(days::toCalendar(date))).weekday;
}

/// The rules that find out nothing more than that they hold.
bool holds(const DiaryCondition& condition, const DIARY_RULE_CONTEXT& day) {
    const auto [rule, code, p1, p2] = condition;
    const int digits = code - diaryCode(u"0");
    const auto usage = [&](UsageKind kind) {
        return day.source.GetUsageLog().GetCount(day.date, kind);
    };
    switch (rule) {
    case diarySentenceRule(u"START_BABY"):
        return day.date == day.startDate && day.record[kFieldBaby] <= p1;
    case diarySentenceRule(u"START_ADULT"):
        return day.date == day.startDate && day.record[kFieldBaby] >= p1;
    case diarySentenceRule(u"DAYS"):
        return day.date != day.startDate && days::isValid(day.startDate) &&
               days::between(day.startDate, day.date) == p1;
    case diarySentenceRule(u"GROWTH"):
        return day.record[kFieldBaby] <= p1;
    case diarySentenceRule(u"GROWTH_ADULT"):
        return hasPassed(kFieldBaby, p1, day);
    case diarySentenceRule(u"SKILL"):
        return hasPassed(skillField(code), p1, day);
    case diarySentenceRule(u"DATE"):
        return monthDay(day.date) == p1;
    case diarySentenceRule(u"DATE_PRE"):
        return p1 <= monthDay(day.date) && monthDay(day.date) <= p2;
    case diarySentenceRule(u"KOVANAME"):
        return reaches(kFieldKovaName, 1, day);
    case diarySentenceRule(u"BEHAVIOR"):
        return reaches(behaviorField(code), p1, day);
    case diarySentenceRule(u"PHOTO"):
        return tookPhoto(code, day);
    case diarySentenceRule(u"RECOGNITION"):
        return reaches(recognitionField(code), p1, day);
    case diarySentenceRule(u"SEASON"):
        return days::toCalendar(day.date).month == digits;
    case diarySentenceRule(u"WEEK"):
        return weekdayOf(day.date) == digits;
    case diarySentenceRule(u"WALKING_DISTANCE"):
        return p1 <= day.totalWalk && day.totalWalk < p2;
    case diarySentenceRule(u"OPERATION_TIME"):
        return day.record[kFieldOperationTime] > p1;
    case diarySentenceRule(u"OFF_DAY"):
        return wasSwitchedOff(p1, day);
    case diarySentenceRule(u"NO_PLAY"):
        return wentWithout(code, day);
    case diarySentenceRule(u"ZVK_NAVIGATOR"):
        return usage(kUsageNavigator) >= p1;
    case diarySentenceRule(u"ZVK_PLAYER"):
        return usage(kUsagePlayer) >= p1;
    case diarySentenceRule(u"ZVK_SCHEDULER"):
        return usage(kUsageScheduler) >= p1;
    case diarySentenceRule(u"OTHERS"):
        return true;
    default:
        return false;
    }
}

/// The image rules that ask for a photo: the first whose name begins so, or the latest of the day.
constexpr struct {
    int rule;
    PhotoKind kind;
    const char16_t* prefix = nullptr;
} kPhotoRules[] = {
    {diaryImageRule(u"OWNER_NEW"), kPhotoOwner},
    {diaryImageRule(u"OWNER_1"), kPhotoOwner, kOwnerPhotoPrefixes[0]},
    {diaryImageRule(u"OWNER_2"), kPhotoOwner, kOwnerPhotoPrefixes[1]},
    {diaryImageRule(u"OWNER_3"), kPhotoOwner, kOwnerPhotoPrefixes[2]},
    {diaryImageRule(u"PHOTO_CMD_NEW"), kPhotoOnCommand},
    {diaryImageRule(u"FAVORITE_1"), kPhotoFavorite, u"IMG6"},
    {diaryImageRule(u"FAVORITE_2"), kPhotoFavorite, u"IMG7"},
    {diaryImageRule(u"FAVORITE_3"), kPhotoFavorite, u"IMG8"},
    {diaryImageRule(u"FAVORITE_NEW"), kPhotoFavorite},
    {diaryImageRule(u"AUTONOMY"), kPhotoAutonomy},
    {diaryImageRule(u"FAVORITE_PLACE"), kPhotoFavoritePlace},
    {diaryImageRule(u"HOUSE_SITTING_NEW"), kPhotoHouseSitting},
};

bool hasOwnPicture(int rule, const DIARY_RULE_CONTEXT& day) {
    switch (rule) {
    case diaryImageRule(u"ZVK_STATION_OFF"):
        return day.source.HasRobotImage(day.date, Source::RobotImage::Station);
    case diaryImageRule(u"ZVK_START"):
        return day.source.HasRobotImage(day.date, Source::RobotImage::Connect);
    default:
        return rule == diaryImageRule(u"ILLUSTRATION_n");
    }
}

} // namespace

std::optional<DiaryFinding> testSentenceRule(const DiaryCondition& condition,
                                             const DIARY_RULE_CONTEXT& day) {
    switch (condition.rule) {
    case diarySentenceRule(u"START_DAY"):
        return anniversary(day);
    case diarySentenceRule(u"OWNER_PRE_BIRTHDAY"):
        return birthdayOn(days::add(day.date, kDaysOfNotice), day.source);
    case diarySentenceRule(u"OWNER_BIRTHDAY"):
        return birthdayOn(day.date, day.source);
    case diarySentenceRule(u"OWNER"):
        return photographedOwner(day);
    default:
        return holds(condition, day) ? std::optional(DiaryFinding()) : std::nullopt;
    }
}

std::optional<WSTRING> testImageRule(int rule, int imageKind, const DIARY_RULE_CONTEXT& day) {
    if (rule == diaryImageRule(u"ALREADY"))
        rule = imageKind;
    if (hasOwnPicture(rule, day))
        return WSTRING();
    const PhotoLists& lists = day.source.GetPhotoLists();
    for (const auto& [known, kind, prefix] : kPhotoRules) {
        if (known != rule)
            continue;
        if (const auto* photo = prefix ? FindPhotoByPrefix(lists, kind, prefix)
                                       : FindLatestPhotoOfDay(lists, kind, day.date))
            return photo->name;
    }
    return {};
}
