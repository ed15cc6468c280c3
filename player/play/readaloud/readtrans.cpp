#include "player/play/readaloud/readtrans.h"

#include <map>

#include "base/days.h"
#include "platform/core/clock.h"
#include "player/library/datactrl.h"
#include "player/play/play_texts.h"
#include "player/speech/spoken_pieces.h"

namespace READTRANS2 {
namespace {

using platform::FileTime;

FileTime startOfDay(int daysFromToday) {
    const int day = days::add(days::today(), daysFromToday);
    return platform::toUtc(platform::toFileTime(days::toCalendar(day)));
}

WSTRING sentenceFor(const WSTRING& name, FileTime time) {
    const platform::CalendarTime local = platform::toCalendar(platform::toLocal(time));
    const bool isFullHour = local.minute == 0;
    return GetMessageText(isFullHour ? kTextPlanAtHour : kTextPlanAtMinute)
        .Replace(u"[TIME]", spokenDate(isFullHour ? kTextPictureHour : kTextPictureMinute, local))
        .Replace(u"[SCHEDULE]", withoutSpeechCommands(name));
}

} // namespace

STRINGLIST BuildReadList(const DATACTRL2::XS_DATACTRL& database) {
    const TIMED_LIST& entries = database.timedEntries();
    std::multimap<FileTime, WSTRING> names; // equal times keep their order
    // Day by day, since a daily entry comes on both.
    const FileTime bounds[] = {platform::clock().fileTime(), startOfDay(1), startOfDay(2)};
    for (const int day : {0, 1}) {
        for (const int entry : entries.FindDue(bounds[day], bounds[day + 1] - 1, Lead::Ignore)) {
            TimedEvent event;
            entries.GetEntry(entry, nullptr, &event);
            if (const auto time = event.nextOccurrence(bounds[day]))
                names.emplace(*time, event.name);
        }
    }
    STRINGLIST sentences;
    for (const auto& [time, name] : names)
        sentences.push_back(sentenceFor(name, time));
    if (sentences.empty())
        sentences.push_back(GetMessageText(kTextNoPlans));
    return sentences;
}

void READ_TRANS::Init(const PlayServices& services) {
    database_ = services.database;
    speech_.Init(services);
}

void READ_TRANS::Step() {
    speech_.Step();
    post(EV_STEP);
}

void READ_TRANS::OnStart() {
    sentences_ = BuildReadList(*database_);
    next_ = 0;
}

void READ_TRANS::OnStep() {
    if (!speech_.IsIdle())
        return;
    if (next_ < sentences_.size())
        speech_.Speak(sentences_[next_++]);
    else
        post(EV_FINISHED);
}

} // namespace READTRANS2
