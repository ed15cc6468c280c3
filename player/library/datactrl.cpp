#include "player/library/datactrl.h"

#include "base/record.h"
#include "platform/core/clock.h"
#include "player/paths/limits.h"

#include <utility>

namespace DATACTRL2 {
namespace {

constexpr uint32_t kVersion = 3;
constexpr uint64_t kMinute = 60 * platform::kFileTimeSecond;
/// After a longer pause the computer has slept or its clock was set: nothing is caught up on.
constexpr uint64_t kLongestPause = kMinute;

} // namespace

void XS_DATACTRL::BuildLibrary(MEDIALISTER1::READ_INTERFACE* progress,
                               MEDIALISTER1::HelperRun run) {
    CreateSpecialFolders();
    FillMediaPlayerFolders(progress, run);
    FillMotionFolder();
    FillFeedFolders();
}

bool XS_DATACTRL::Save(FILEWRITER& writer) const {
    return writeFields(writer, kVersion) && KOVADATA::Save(writer) && settings_.Write(writer);
}

bool XS_DATACTRL::Load(FILEREADER& reader) {
    return readVersion(reader, kVersion) && KOVADATA::Load(reader) && settings_.Read(reader);
}

int XS_DATACTRL::FlushPendingChange(int a, int b, bool notify) {
    const int kind = std::exchange(pendingChange_, kChangeNone);
    if (notify)
        callbacks.CallAll(kind, a, b);
    return kind;
}

void XS_DATACTRL::ApplyFillResults() {
    SetPendingChange(kChangeRadioFilled);
    FlushPendingChange(0, 0, ApplyFillResult());
    SetPendingChange(kChangeDisc);
    FlushPendingChange(0, 0, ApplyDiscAnswer());
}

int XS_DATACTRL::GetFeedCount() const {
    int count = 0;
    for (const int category : GetChildren(GetSpecialFolder(SpecialFolder::Feeds)))
        count += GetChildCount(category);
    return count;
}

int XS_DATACTRL::NewPlayCursor(bool makeCurrent) {
    const int cursor = KOVADATA::NewPlayCursor();
    if (makeCurrent)
        currentCursor_ = cursor;
    return cursor;
}

void XS_DATACTRL::ReleasePlayCursor(int cursor) {
    if (cursor == currentCursor_)
        currentCursor_ = -1;
    KOVADATA::ReleasePlayCursor(cursor);
}

int XS_DATACTRL::AddTimedEntry(int historyIndex, const TimedEvent& event, bool refuseDuplicates) {
    const int entry = KOVADATA::AddTimedEntry(historyIndex, event, refuseDuplicates);
    addWhenDueThisMinute(entry);
    return entry;
}

int XS_DATACTRL::SetTimedEntry(int entry, int historyIndex, bool replaceItem,
                               const TimedEvent& event) {
    entry = KOVADATA::SetTimedEntry(entry, historyIndex, replaceItem, event);
    addWhenDueThisMinute(entry);
    return entry;
}

bool XS_DATACTRL::DeleteTimedEntry(int entry) {
    for (DUE_ENTRY& due : dueQueue_) {
        if (due.entry == entry)
            due.entry = kNoEntry;
    }
    return KOVADATA::DeleteTimedEntry(entry);
}

void XS_DATACTRL::addWhenDueThisMinute(int entry) {
    const uint64_t now = platform::clock().fileTime();
    const uint64_t minuteStart = now - now % kMinute;
    if (!timedEntries().IsDue(entry, minuteStart, minuteStart + kMinute - 1, Lead::Use))
        return;
    for (size_t index = dueQueue_.size(); index-- > 1;) {
        if (dueQueue_[index].entry == entry)
            dropDue(index);
    }
    AddDue(entry, now);
    queuedUntil_[entry] = minuteStart + kMinute;
}

int XS_DATACTRL::CheckDueEntries(bool* missed) {
    SetPendingChange(kChangeDueCheck);
    setOut(missed, std::exchange(hasNewMissed_, false));
    const uint64_t now = platform::clock().fileTime();
    const uint64_t last = std::exchange(lastCheck_, now);
    if (last != 0 && now > last && now - last <= kLongestPause) {
        for (const int entry : timedEntries().FindDue(last, now - 1, Lead::Use)) {
            const auto queued = queuedUntil_.find(entry);
            if (queued == queuedUntil_.end() ||
                timedEntries().IsDue(entry, queued->second, now - 1, Lead::Use))
                AddDue(entry, now);
        }
    }
    std::erase_if(queuedUntil_, [&](const auto& each) { return each.second <= now || now < last; });
    FlushPendingChange(0, 0, false);
    return int(dueQueue_.size());
}

void XS_DATACTRL::AddDue(int entry, uint64_t dueTime) {
    DUE_ENTRY due;
    int item = kNoItem;
    if (!GetScheduleEntry(entry, &item, &due.start, &due.name, &due.title, &due.speech,
                          &due.recurring))
        return;
    due.dueTime = dueTime;
    due.entry = entry;
    due.copyItem = CopyItemTree(GetSpecialFolder(SpecialFolder::SchedulePlay), kAtEnd, item);
    dueQueue_.push_back(due);

    // The head may be playing, so the oldest of those that wait makes room.
    while (std::ssize(dueQueue_) > GetDueQueueSize()) {
        missed_.push_back(dueQueue_[1]);
        dropDue(1);
        hasNewMissed_ = true;
    }
}

void XS_DATACTRL::dropDue(size_t index) {
    RemoveItem(dueQueue_[index].copyItem);
    dueQueue_.erase(dueQueue_.begin() + index);
}

bool XS_DATACTRL::GetDueHead(int* item, WSTRING* name, bool* speech, bool* recurring) const {
    if (!HasDueEntry())
        return false;
    const DUE_ENTRY& head = dueQueue_.front();
    setOut(item, head.copyItem);
    setOut(name, head.name);
    setOut(speech, head.speech);
    setOut(recurring, head.recurring);
    return true;
}

void XS_DATACTRL::DropDueHead() {
    if (HasDueEntry())
        dropDue(0);
}

MISSED_ENTRY XS_DATACTRL::GetMissedEntry(int index) const {
    return index >= 0 && index < GetMissedCount() ? missed_[index] : MISSED_ENTRY();
}

int CK_DATACTRL::Register(CALLBACKLIST::Function function, void* context) {
    unregister();
    function_ = function;
    context_ = context;
    return slot_ = Get()->callbacks.Add(function, context);
}

void CK_DATACTRL::Attach(DataCtrlHandle& other) {
    unregister();
    other.EnsureCreated();
    DataCtrlHandle::operator=(other);
    if (function_)
        Register(function_, context_);
}

void CK_DATACTRL::unregister() {
    if (slot_ != -1)
        Get()->callbacks.Remove(std::exchange(slot_, -1));
}

} // namespace DATACTRL2
