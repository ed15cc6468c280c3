#include "platform/calendar/recurrence.h"

#include <algorithm>
#include <memory>

namespace platform::ical {
namespace {

// One step of libical's iterator tries candidates until one passes, which for "every second of 30
// February" is never. So rules with periods of a fixed length are walked in slices, each with an
// iterator of its own that ends with it.
constexpr int64_t kCandidatesInASlice = 5000;
constexpr int kMostSlices = 20;
constexpr int kMostOccurrences = 100'000;
const FileTime kEndOfTime = toFileTime({2500, 1, 1}); ///< near that of libical

/// 0 for months and years.
FileTime periodOf(const icalrecurrencetype& rule) {
    const auto every = FileTime(std::max<int>(rule.interval, 1));
    switch (rule.freq) {
    case ICAL_SECONDLY_RECURRENCE:
        return every * kFileTimeSecond;
    case ICAL_MINUTELY_RECURRENCE:
        return every * 60 * kFileTimeSecond;
    case ICAL_HOURLY_RECURRENCE:
        return every * 3600 * kFileTimeSecond;
    case ICAL_DAILY_RECURRENCE:
        return every * kDay;
    case ICAL_WEEKLY_RECURRENCE:
        return every * 7 * kDay;
    default:
        return 0;
    }
}

template <size_t Size>
int64_t choicesIn(const short (&values)[Size]) {
    return std::max<int64_t>(1, std::ranges::find(values, ICAL_RECURRENCE_ARRAY_MAX) - values);
}

int64_t timesOfDayIn(const icalrecurrencetype& rule) {
    return choicesIn(rule.by_hour) * choicesIn(rule.by_minute) * choicesIn(rule.by_second);
}

FileTime sliceLengthOf(const icalrecurrencetype& rule) {
    const FileTime period = periodOf(rule);
    if (period == 0)
        return kEndOfTime;
    const int64_t inAPeriod = timesOfDayIn(rule) * choicesIn(rule.by_day);
    const auto periods = FileTime(std::max<int64_t>(1, kCandidatesInASlice / inAPeriod));
    return period * std::min(periods, kEndOfTime / period + 1);
}

/// The last wall time that the rule allows.
FileTime untilOf(const icalrecurrencetype& rule, const EventTime& start) {
    const FileTime wall = wallTimeOf(rule.until);
    if (wall == 0 || wall >= kEndOfTime)
        return kEndOfTime;
    if (rule.until.is_date)
        return wall + kDay - kFileTimeSecond;
    if (!icaltime_is_utc(rule.until) || start.isDate)
        return wall;
    return EventTime{wall, icaltimezone_get_utc_timezone()}.wallIn(start.zone);
}

} // namespace

void forEachOccurrence(icalrecurrencetype rule, const EventTime& start, FileTime from,
                       const std::atomic<bool>& cancel, const std::function<bool(FileTime)>& take) {
    if (timesOfDayIn(rule) > kCandidatesInASlice)
        rule.by_second[1] = ICAL_RECURRENCE_ARRAY_MAX; // once a minute, so that a day fits a slice
    const FileTime until = untilOf(rule, start);
    const FileTime period = periodOf(rule), sliceLength = sliceLengthOf(rule);
    int left = rule.count > 0 ? std::min(rule.count, kMostOccurrences) : kMostOccurrences;

    // Whole periods later, a rule is the same rule, unless it counts.
    FileTime begin = start.wall;
    if (period != 0 && rule.count <= 0 && from > begin)
        begin += (from - begin) / period * period;
    rule.count = 0;

    for (int slice = 0; slice < kMostSlices && begin <= until && !cancel; ++slice) {
        const FileTime last = std::min(until, begin + sliceLength - kFileTimeSecond);
        rule.until = toIcal(last);
        const std::unique_ptr<icalrecur_iterator, decltype(&icalrecur_iterator_free)> iterator(
            icalrecur_iterator_new(rule, toIcal(begin)), icalrecur_iterator_free);
        if (!iterator)
            return;
        while (const FileTime wall = wallTimeOf(icalrecur_iterator_next(iterator.get()))) {
            if (cancel || !take(wall) || --left == 0)
                return;
        }
        begin += sliceLength;
    }
}

} // namespace platform::ical
