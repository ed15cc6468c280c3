#pragma once
// The appointments of the user's own calendar programs, from their iCalendar files. Nothing is
// written there and no network is used: a calendar in a database or online has to be exported to a
// file first. On any thread, but on one at a time.

#include "platform/text/datetime.h"

#include <atomic>
#include <optional>
#include <string>
#include <vector>

namespace platform {

struct Appointment {
    std::u16string subject; ///< in one line
    FileTime start = 0;     ///< local; midnight for one that lasts all day
    bool isAllDay = false;
    std::optional<int> reminderMinutes; ///< before the start
    bool operator==(const Appointment&) const = default;
};

/// `named` is one file, or a folder of ".ics" files. When it is empty: the files that the calendars
/// of GNOME, KDE and Xfce, and khal, have below the user's data folder.
std::vector<std::string> findCalendarFiles(const std::string& named);

struct CalendarContents {
    /// The coming ones first, by time; then the past ones, the newest first.
    std::vector<Appointment> appointments;
    /// One that could not be read or is no calendar. There are no appointments then.
    std::string failedFile;
};

/// Events that have a start and are not cancelled; no tasks. A series gives its occurrences of the
/// coming 60 days, at most 60; else its next one; else its first. Ends soon after `cancel` is set,
/// with nothing.
CalendarContents readCalendars(const std::vector<std::string>& files,
                               const std::atomic<bool>& cancel);

} // namespace platform
