#include "platform/calendar/event_time.h"

#include "platform/calendar/calendar_file.h"

#include <utility>

namespace platform::ical {
namespace {

FileTime convert(FileTime wall, icaltimezone* from, icaltimezone* to) {
    icaltimetype time = toIcal(wall);
    icaltimezone_convert_time(&time, from, to);
    return wallTimeOf(time);
}

constexpr int kYearsOfACycle = 28; ///< after which the days of the week repeat
constexpr int kLastYear = 2582;    ///< libical's
/// Of all rules of a zone together. Two that run from 1601 for ever are usual, and so are 30 that
/// tell its history.
constexpr int64_t kMostYears = 5000;

/// How many years libical goes through for a rule; none unless it changes the clocks at all, and
/// never twice in a year.
std::optional<int64_t> yearsOf(const icalrecurrencetype& rule, const icaltimetype& start) {
    if (rule.freq != ICAL_YEARLY_RECURRENCE || rule.rscale)
        return {};
    icalrecurrencetype endless = rule;
    endless.count = 0;
    endless.until = icaltime_null_time();
    const std::unique_ptr<icalrecur_iterator, decltype(&icalrecur_iterator_free)> iterator(
        icalrecur_iterator_new(endless, start), icalrecur_iterator_free);
    if (!iterator)
        return {};
    int changes = 0;
    for (int last = 0; last < start.year + kYearsOfACycle; ++changes) {
        const int year = icalrecur_iterator_next(iterator.get()).year; // 0 at the end
        if (year <= std::exchange(last, year))
            return {};
    }
    const int64_t years = rule.count > 0
                              ? int64_t(rule.count) * kYearsOfACycle / changes
                              : (rule.until.year ? rule.until.year : kLastYear) - start.year;
    return std::max<int64_t>(years, kYearsOfACycle);
}

/// libical lists all changes of a zone at once and cannot be stopped meanwhile, so one whose clocks
/// change every second would never end.
bool changesYearly(icaltimezone* zone) {
    int64_t allYears = 0;
    for (icalcomponent* part : childrenOf(icaltimezone_get_component(zone), ICAL_ANY_COMPONENT)) {
        for (icalproperty* property : propertiesOf(part, ICAL_RRULE_PROPERTY)) {
            const auto years =
                yearsOf(icalproperty_get_rrule(property), icalcomponent_get_dtstart(part));
            if (!years || (allYears += *years) > kMostYears)
                return false;
        }
    }
    return true;
}

icaltimetype valueOf(icalproperty* property) {
    const icalvalue* value = icalproperty_get_value(property);
    switch (value ? icalvalue_isa(value) : ICAL_NO_VALUE) {
    case ICAL_DATE_VALUE:
        return icalvalue_get_date(value);
    case ICAL_DATETIME_VALUE:
        return icalvalue_get_datetime(value);
    case ICAL_PERIOD_VALUE:
        return icalvalue_get_period(value).start;
    default:
        return icaltime_null_time();
    }
}

} // namespace

FileTime wallTimeOf(const icaltimetype& time) {
    if (time.is_date)
        return toFileTime({time.year, time.month, time.day});
    return toFileTime(
        {time.year, time.month, time.day, time.hour, time.minute, std::min(time.second, 59)});
}

icaltimetype toIcal(FileTime wallTime) {
    const CalendarTime t = toCalendar(wallTime);
    return {t.year, t.month, t.day, t.hour, t.minute, t.second};
}

FileTime EventTime::local() const {
    return zone ? toLocal(convert(wall, zone, icaltimezone_get_utc_timezone())) : wall;
}

FileTime EventTime::wallIn(icaltimezone* other) const {
    if (!other)
        return local();
    return zone ? convert(wall, zone, other) : wall;
}

std::optional<EventTime> Zones::timeOf(icalproperty* property) {
    const icaltimetype value = property ? valueOf(property) : icaltime_null_time();
    EventTime time{.wall = wallTimeOf(value), .isDate = value.is_date != 0};
    if (time.wall == 0)
        return {};
    if (time.isDate)
        return time;

    icalparameter* parameter = icalproperty_get_first_parameter(property, ICAL_TZID_PARAMETER);
    if (icaltime_is_utc(value)) {
        time.zone = icaltimezone_get_utc_timezone();
    } else if (const char* name = parameter ? icalparameter_get_tzid(parameter) : nullptr;
               name && !cancel_) {
        const auto [entry, isNew] = known_.try_emplace(name);
        if (isNew)
            entry->second = find(entry->first);
        time.zone = entry->second;
    }
    return time;
}

icaltimezone* Zones::find(const std::string& name) const {
    icaltimezone* own = icalcomponent_get_timezone(calendar_, name.c_str());
    if (own && changesYearly(own))
        return own;
    if (name.find("..") != name.npos)
        return nullptr; // the name of a system's zone is that of a file
    if (icaltimezone* zone = icaltimezone_get_builtin_timezone(name.c_str()))
        return zone;
    return icaltimezone_get_builtin_timezone_from_tzid(name.c_str());
}

} // namespace platform::ical
