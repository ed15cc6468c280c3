#include "platform/calendar/appointments.h"

#include "platform/calendar/calendar_file.h"
#include "platform/calendar/recurrence.h"
#include "platform/core/clock.h"
#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "platform/text/unicode.h"

#include <algorithm>
#include <set>

namespace platform {
namespace {

using namespace ical;

constexpr FileTime kLookAhead = 60 * kDay;
constexpr size_t kMostOfASeries = 60;
constexpr uint64_t kFileLimit = 256 << 20;
constexpr int64_t kLongestReminder = 366 * 24 * 60; ///< minutes

// --- where calendars lie -------------------------------------------------------------------------

constexpr std::string_view kUsualPlaces[] = {"evolution/calendar/*/calendar.ics",
                                             "apps/korganizer/std.ics", "orage/orage.ics",
                                             "khal/calendars/*/*.ics"};

std::string usersDataFolder() {
    if (const char* given = getenv("XDG_DATA_HOME"); given && *given)
        return given;
    const char* home = getenv("HOME");
    return joinPath(home ? home : "", ".local/share");
}

void addMatches(const std::string& folder, std::string_view pattern,
                std::vector<std::string>& files) {
    const size_t slash = pattern.find('/');
    for (const FolderEntry& entry : listFolder(folder, pattern.substr(0, slash))) {
        if (slash != pattern.npos && entry.isFolder)
            addMatches(joinPath(folder, entry.name), pattern.substr(slash + 1), files);
        else if (slash == pattern.npos && !entry.isFolder)
            files.push_back(joinPath(folder, entry.name));
    }
}

// --- one calendar --------------------------------------------------------------------------------

bool isComing(const Appointment& appointment, FileTime now) {
    return appointment.start + (appointment.isAllDay ? kDay - 1 : 0) >= now;
}

icalproperty* first(icalcomponent* component, icalproperty_kind kind) {
    return icalcomponent_get_first_property(component, kind);
}

std::string uidOf(icalcomponent* event) {
    const char* uid = icalcomponent_get_uid(event);
    return uid ? uid : "";
}

int64_t secondsOf(const icaldurationtype& span) {
    const int64_t days = int64_t(span.weeks) * 7 + span.days;
    const int64_t seconds = ((days * 24 + span.hours) * 60 + span.minutes) * 60 + span.seconds;
    return span.is_neg ? -seconds : seconds;
}

int64_t secondsBetween(FileTime from, FileTime to) {
    return (int64_t(to) - int64_t(from)) / int64_t(kFileTimeSecond);
}

class CalendarReader {
public:
    CalendarReader(icalcomponent* calendar, FileTime now, const std::atomic<bool>& cancel)
        : calendar_(calendar), zones_(calendar, cancel), now_(now), cancel_(cancel) {}

    void appendTo(std::vector<Appointment>& all) {
        // A moved date is an event of its own, which has the UID of its series.
        std::vector<icalcomponent*> events;
        std::map<std::string, std::vector<icalcomponent*>> moved;
        for (icalcomponent* event : childrenOf(calendar_, ICAL_VEVENT_COMPONENT))
            (first(event, ICAL_RECURRENCEID_PROPERTY) ? moved[uidOf(event)] : events)
                .push_back(event);

        for (size_t i = 0; i < events.size() && !cancel_; ++i) {
            const auto own = moved.extract(uidOf(events[i]));
            for (Appointment& appointment :
                 chosenOf(events[i], own ? own.mapped() : std::vector<icalcomponent*>()))
                all.push_back(std::move(appointment));
        }
        for (const auto& [uid, withoutSeries] : moved) {
            for (icalcomponent* event : withoutSeries) {
                if (auto appointment = appointmentOf(event))
                    all.push_back(std::move(*appointment));
            }
        }
    }

private:
    struct Series {
        icalcomponent* event;
        Appointment model;
        EventTime start;
        std::set<FileTime> leftOutTimes; ///< local
        std::set<FileTime> leftOutDays;  ///< on the series' own clock

        std::optional<Appointment> at(const EventTime& time) const {
            Appointment appointment = model;
            appointment.start = time.local();
            if (leftOutTimes.contains(appointment.start) || leftOutDays.contains(time.wall / kDay))
                return {};
            return appointment;
        }
    };

    std::optional<Appointment> appointmentOf(icalcomponent* event) {
        const auto start = zones_.timeOf(first(event, ICAL_DTSTART_PROPERTY));
        if (!start || icalcomponent_get_status(event) == ICAL_STATUS_CANCELLED)
            return {};
        icalproperty* summary = first(event, ICAL_SUMMARY_PROPERTY);
        const char* subject = summary ? icalproperty_get_summary(summary) : nullptr;
        std::u16string line = toWide(subject ? subject : "");
        const auto isControl = [](char16_t unit) { return unit < u' '; };
        std::ranges::replace_if(line, isControl, u' ');
        const FileTime local = start->local();
        return Appointment{line, local, start->isDate, reminderOf(event, local)};
    }

    std::optional<int> reminderOf(icalcomponent* event, FileTime start) {
        icalcomponent* alarm = icalcomponent_get_first_component(event, ICAL_VALARM_COMPONENT);
        if (!alarm)
            return {};
        icalproperty* trigger = first(alarm, ICAL_TRIGGER_PROPERTY);
        if (!trigger)
            return 0;

        int64_t afterStart = 0;
        if (const auto time = zones_.timeOf(trigger)) {
            afterStart = secondsBetween(start, time->local());
        } else {
            afterStart = secondsOf(icalproperty_get_trigger(trigger).duration);
            icalparameter* base = icalproperty_get_first_parameter(trigger, ICAL_RELATED_PARAMETER);
            if (base && icalparameter_get_related(base) == ICAL_RELATED_END)
                afterStart += lengthOf(event, start);
        }
        return int(std::clamp<int64_t>(-afterStart / 60, 0, kLongestReminder));
    }

    /// In seconds.
    int64_t lengthOf(icalcomponent* event, FileTime start) {
        if (const auto end = zones_.timeOf(first(event, ICAL_DTEND_PROPERTY)))
            return secondsBetween(start, end->local());
        icalproperty* duration = first(event, ICAL_DURATION_PROPERTY);
        return duration ? secondsOf(icalproperty_get_duration(duration)) : 0;
    }

    /// A single event is a series of one.
    std::vector<Appointment> chosenOf(icalcomponent* event,
                                      const std::vector<icalcomponent*>& moved) {
        const auto model = appointmentOf(event);
        if (!model)
            return {};
        if (moved.empty() && !first(event, ICAL_RRULE_PROPERTY) &&
            !first(event, ICAL_RDATE_PROPERTY))
            return {*model};

        Series series{event, *model, *zones_.timeOf(first(event, ICAL_DTSTART_PROPERTY))};
        for (icalproperty* exception : propertiesOf(event, ICAL_EXDATE_PROPERTY))
            leaveOut(series, exception);
        for (icalcomponent* change : moved)
            leaveOut(series, first(change, ICAL_RECURRENCEID_PROPERTY));

        const FileTime from = model->isAllDay ? now_ / kDay * kDay : now_;
        std::vector<Appointment> found = occurrences(series, moved, from, now_ + kLookAhead);
        return found.empty() ? occurrences(series, moved, 0, 0) : found;
    }

    void leaveOut(Series& series, icalproperty* property) {
        const auto time = zones_.timeOf(property);
        if (!time)
            return;
        if (time->isDate || series.start.isDate)
            series.leftOutDays.insert(time->wall / kDay);
        else
            series.leftOutTimes.insert(
                EventTime{time->wall, time->zone ? time->zone : series.start.zone}.local());
    }

    /// The first one at `from` or later, and those that follow it before `horizon`.
    std::vector<Appointment> occurrences(const Series& series,
                                         const std::vector<icalcomponent*>& moved, FileTime from,
                                         FileTime horizon) {
        std::map<FileTime, Appointment> byStart;
        const auto offer = [&](const std::optional<Appointment>& appointment) {
            const bool counts = appointment && appointment->start >= from;
            if (counts)
                byStart.emplace(appointment->start, *appointment);
            return counts;
        };

        for (icalcomponent* change : moved)
            offer(appointmentOf(change));
        offer(series.at(series.start));
        for (icalproperty* property : propertiesOf(series.event, ICAL_RDATE_PROPERTY)) {
            if (const auto time = zones_.timeOf(property))
                offer(series.at(*time));
        }

        // An hour early, for a change of the clocks.
        constexpr FileTime kHour = kDay / 24;
        const FileTime wallFrom =
            from == 0 ? 0
            : series.start.zone
                ? EventTime{toUtc(from) - kHour, icaltimezone_get_utc_timezone()}.wallIn(
                      series.start.zone)
                : from;
        for (icalproperty* rule : propertiesOf(series.event, ICAL_RRULE_PROPERTY)) {
            size_t taken = 0;
            forEachOccurrence(
                icalproperty_get_rrule(rule), series.start, wallFrom, cancel_, [&](FileTime wall) {
                    if (wall < wallFrom)
                        return true;
                    const auto next = series.at({wall, series.start.zone});
                    return !offer(next) || (++taken < kMostOfASeries && next->start < horizon);
                });
        }

        std::vector<Appointment> chosen;
        for (auto& [start, appointment] : byStart) {
            if (chosen.empty() || (start < horizon && chosen.size() < kMostOfASeries))
                chosen.push_back(std::move(appointment));
        }
        return chosen;
    }

    icalcomponent* calendar_;
    Zones zones_;
    const FileTime now_; ///< local
    const std::atomic<bool>& cancel_;
};

} // namespace

std::vector<std::string> findCalendarFiles(const std::string& named) {
    std::vector<std::string> files;
    if (named.empty()) {
        for (const std::string_view place : kUsualPlaces)
            addMatches(usersDataFolder(), place, files);
    } else if (isFolder(named)) {
        addMatches(named, "*.ics", files);
    } else if (isFile(named)) {
        files.push_back(named);
    }
    return files;
}

CalendarContents readCalendars(const std::vector<std::string>& files,
                               const std::atomic<bool>& cancel) {
    const FileTime now = toLocal(clock().fileTime());
    std::vector<Appointment> all;
    for (const std::string& file : files) {
        const auto bytes = readFile(file, kFileLimit);
        const auto calendars = bytes ? parseCalendars(*bytes, cancel) : std::nullopt;
        if (!calendars)
            return {.failedFile = cancel ? "" : file};
        for (const Component& calendar : *calendars)
            CalendarReader(calendar.get(), now, cancel).appendTo(all);
    }
    if (cancel)
        return {};

    const auto past = std::ranges::stable_partition(
        all, [now](const Appointment& appointment) { return isComing(appointment, now); });
    std::ranges::stable_sort(all.begin(), past.begin(), std::less(), &Appointment::start);
    std::ranges::stable_sort(past, std::greater(), &Appointment::start);
    return {std::move(all)};
}

} // namespace platform
