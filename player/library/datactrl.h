#pragma once
// The one database of the program, and the handle by which windows and machines hold it. It belongs
// to the user-interface thread. It announces no change by itself: the caller names what it does.
//
//     {
//         DATACTRL2::ChangeBatch batch(*database_, kChangeItemsAdded);
//         database_->AddItem(folder, file);
//     } // the listeners hear of it here

#include "base/callbacklist.h"
#include "player/library/kovadata.h"
#include "player/library/player_settings.h"

#include <map>

/// What listeners are told.
enum DataChange : int {
    kChangeNone = -1,
    kChangeRadioFilled,
    kChangeDueCheck, ///< never announced
    kChangeDisc,
    kChangeLoaded, ///< the data file, or an imported list
    kChangeItemsAdded,
    kChangeItemsRemoved,
    kChangeItemsEdited, ///< renamed, changed or moved
    kChangeDuration,
    kChangeHistory,
    kChangeTimedEntries,
    kChangeCursorCreated,
    kChangeCursorReleased,
    kChangeCursorMoved,
    kChangeDueDropped,
    kChangeCard,
    kChangeMissedCleared,
    kChangeSettings,       ///< the sheet has stored settings and keywords
    kChangeSettingsReread, ///< nothing was stored: what a page showed on trial is void
    kChangeWatchCreated,
    kChangeWatchReleased,
    kChangeShippedKeywords,
};

/// A timed entry that came due while too many others were waiting. Times are UTC.
struct MISSED_ENTRY {
    WSTRING name;
    WSTRING title; ///< of its item
    uint64_t start = 0, dueTime = 0;
};

namespace DATACTRL2 {

class XS_DATACTRL : public XS_DATACALLBACK_callbackctrl1, public KOVADATA2::KOVADATA {
public:
    /// Once at the start, after `LoadAllMotionTables`: the special folders, and all in them that
    /// is not saved. `progress` may be null.
    void BuildLibrary(MEDIALISTER1::READ_INTERFACE* progress,
                      MEDIALISTER1::HelperRun run = MEDIALISTER1::HelperRun::ToItsEnd);

    bool Save(FILEWRITER& writer) const;
    /// After `BuildLibrary`. False when any part was damaged; the rest is usable.
    bool Load(FILEREADER& reader);

    /// There is one pending kind, and timers use it too: no dialog may open before the flush.
    int SetPendingChange(int kind) { return pendingChange_ = kind; }
    /// Returns the kind that was pending.
    int FlushPendingChange(int a = 0, int b = 0, bool notify = true);

    /// For a timer: enters a radio folder that has been downloaded or a disc that was read, and
    /// announces that.
    void ApplyFillResults();
    int GetFeedCount() const;

    /// The item of the current cursor is the one that lists mark as playing.
    int NewPlayCursor(bool makeCurrent);
    void ReleasePlayCursor(int cursor);
    int GetCurrentPlayItem() const { return GetCursorItem(currentCursor_); }

    /// The reference shows later changes; keep a copy to compare.
    const PLAYER_SETTINGS& GetPlayerSettings() const { return settings_; }
    void SetPlayerSettings(const PLAYER_SETTINGS& settings) { settings_ = settings; }

    // An entry that is added or changed for the present minute is due at once.
    int AddTimedEntry(int historyIndex, const TimedEvent& event, bool refuseDuplicates) override;
    int SetTimedEntry(int entry, int historyIndex, bool replaceItem,
                      const TimedEvent& event) override;
    bool DeleteTimedEntry(int entry) override;

    /// For a timer: queues what has come due since the last call, unless that was more than a
    /// minute ago. Returns the length of the queue; `missed` says that an entry was passed over
    /// before this call and has not been reported yet.
    int CheckDueEntries(bool* missed);
    bool HasDueEntry() const { return !dueQueue_.empty(); }
    /// `item` is a copy that lives until `DropDueHead`, or kNoItem.
    bool GetDueHead(int* item, WSTRING* name, bool* speech, bool* recurring) const;
    void DropDueHead();

    int GetMissedCount() const { return int(missed_.size()); }
    /// An empty one outside the list.
    MISSED_ENTRY GetMissedEntry(int index) const;
    void ClearMissed() { missed_.clear(); }

private:
    struct DUE_ENTRY : MISSED_ENTRY {
        int copyItem = kNoItem;
        bool speech = false, recurring = false;
        int entry = kNoEntry; ///< kNoEntry once it has been deleted
    };

    void AddDue(int entry, uint64_t dueTime);
    void addWhenDueThisMinute(int entry);
    void dropDue(size_t index);

    int pendingChange_ = kChangeNone;
    PLAYER_SETTINGS settings_;
    int currentCursor_ = -1;

    uint64_t lastCheck_ = 0;
    ARRAY<DUE_ENTRY> dueQueue_; ///< the first is being played
    /// Entries that were due at once, with the end of that minute: no check finds them again in it.
    std::map<int, uint64_t> queuedUntil_;
    ARRAY<MISSED_ENTRY> missed_;
    bool hasNewMissed_ = false;
};

/// Announces one kind of change at the end of its scope.
class ChangeBatch {
public:
    ChangeBatch(XS_DATACTRL& database, DataChange kind) : database_(database), kind_(kind) {}
    ~ChangeBatch() {
        database_.SetPendingChange(kind_);
        database_.FlushPendingChange();
    }
    ChangeBatch(const ChangeBatch&) = delete;
    ChangeBatch& operator=(const ChangeBatch&) = delete;

private:
    XS_DATACTRL& database_;
    DataChange kind_;
};

using DataCtrlHandle = HANDLE_handle2<XS_DATACTRL>;

/// A handle with a listener, which follows it to whatever database it is attached to and ends with
/// it. Used before `Attach`, it makes a database of its own.
class CK_DATACTRL : public DataCtrlHandle {
public:
    CK_DATACTRL() = default;
    ~CK_DATACTRL() override { unregister(); }
    CK_DATACTRL(const CK_DATACTRL&) = delete;
    CK_DATACTRL& operator=(const CK_DATACTRL&) = delete;

    /// Takes the place of an earlier listener. The kind that it is called with is a `DataChange`.
    int Register(CALLBACKLIST::Function function, void* context);
    /// Shares the database of `other`, which gets one first when it has none.
    void Attach(DataCtrlHandle& other);

private:
    void unregister();

    CALLBACKLIST::Function function_ = nullptr;
    void* context_ = nullptr;
    int slot_ = -1;
};

} // namespace DATACTRL2
