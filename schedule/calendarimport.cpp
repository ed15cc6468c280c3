#include "schedule/calendarimport.h"

#include "base/inifile.h"
#include "base/thread.h"
#include "platform/calendar/appointments.h"
#include "platform/files/paths.h"
#include "platform/text/unicode.h"
#include "platform/window/window.h"
#include "schedule/progressdialog.h"
#include "schedule/records.h"
#include "schedule/resources.h"

namespace schedule {
namespace {

constexpr int kAllDayHour = 8;

/// As long as the owner could have typed it, in whole characters.
std::u16string withinLimit(std::u16string subject) {
    const auto isSecondHalf = [](char16_t unit) { return (unit & 0xFC00) == 0xDC00; };
    if (subject.size() > kLongestSubject)
        subject.resize(kLongestSubject - isSecondHalf(subject[kLongestSubject]));
    return subject;
}

/// None when all went well; else the second line of the message, which may be empty.
using Failure = std::optional<std::u16string>;

/// The worker. Until it has finished, others only look at its counts.
class CQZCalendarImport : public THREAD_thread1 {
public:
    explicit CQZCalendarImport(const QZS_EVENT& eventTemplate)
        : template_(eventTemplate),
          named_(platform::nativePath(GetIniText(u"Schedule", u"Calendar").view())) {}
    ~CQZCalendarImport() override {
        cancel_ = true;
        Wait();
    }

    std::atomic<int> done = 0, total = 0;
    std::vector<Event> events;
    Failure failure;

private:
    void Run() override {
        const std::vector<std::string> files = platform::findCalendarFiles(named_);
        if (files.empty()) {
            failure = named_.empty() ? text(Text::NoCalendarFound) : platform::toWide(named_);
            return;
        }
        const platform::CalendarContents contents = platform::readCalendars(files, cancel_);
        if (!contents.failedFile.empty()) {
            failure = platform::toWide(contents.failedFile);
            return;
        }
        total = int(contents.appointments.size());
        for (int i = 0; i < total && !cancel_; ++i) {
            events.push_back(eventFor(contents.appointments[size_t(i)]));
            done = i;
        }
    }

    void onOutOfMemory() override { failure = u""; }

    Event eventFor(const platform::Appointment& appointment) const {
        Event event = template_;
        setText(event.name, withinLimit(appointment.subject).c_str());
        event.flags &= ~uint32_t(QZS_EVENTF_SPEECH);
        if (appointment.reminderMinutes)
            event.flags |= QZS_EVENTF_SPEECH;
        event.leading = uint64_t(appointment.reminderMinutes.value_or(0)) * kMinute;
        const uint64_t morning = appointment.isAllDay ? kAllDayHour * 60 * kMinute : 0;
        event.starttime = platform::toUtc(appointment.start + morning);
        return event;
    }

    const Event template_;
    const std::string named_;
    std::atomic<bool> cancel_ = false;
};

/// Earlier versions imported subjects of any length.
bool isKeptWhole(IQZScheduleSite& site, const Event& event) {
    const std::u16string_view subject = orEmpty(event.name);
    std::vector<uint32_t> ids;
    if (subject.size() + 1 >= kLongestSubject)
        site.Select(event.starttime, event.starttime + 1, false, &ids);
    return std::ranges::any_of(ids, [&](uint32_t id) {
        Event kept;
        site.Inspect(id, &kept, nullptr);
        return kept.starttime == event.starttime && withinLimit(orEmpty(kept.name)) == subject;
    });
}

/// What the site has already, it refuses without a failure.
Failure addAll(IQZScheduleSite& site, const std::vector<Event>& events) {
    for (const Event& event : events) {
        if (site.CanAcceptMoreEvents() != S_OK)
            return text(Text::TooManyEvents);
        if (!isKeptWhole(site, event) &&
            FAILED(site.Modify(kQzsNewEvent, &event, kQzsKeepAction, true, nullptr)))
            return u"";
    }
    return {};
}

Failure readAndAdd(HWND window, IQZScheduleSite& site, const QZS_EVENT& eventTemplate) {
    CQZProgressDialog progress(window, text(Text::ImportTitle));
    CQZCalendarImport worker(eventTemplate);
    if (!worker.Start())
        return u"";
    // The last round comes after the worker's end, so that a late Cancel still wins.
    for (bool hasFinished = false; !hasFinished && !progress.isCancelled();) {
        hasFinished = worker.IsFinished();
        if (worker.total > 0)
            progress.showProgress(worker.done, worker.total);
        progress.pump();
    }
    if (progress.isCancelled())
        return u"";
    return worker.failure ? worker.failure : addAll(site, worker.events);
}

} // namespace

void importCalendar(HWND window, IQZScheduleSite& site, const QZS_EVENT& eventTemplate) {
    const auto failure = readAndAdd(window, site, eventTemplate);
    if (!failure)
        MessageBeep();
    else if (IsWindow(window))
        warn(window, text(Text::ImportFailed) + (failure->empty() ? u"" : u"\n") + *failure);
}

} // namespace schedule
