#pragma once
// The tree of the library. An item is known by a small id, which is used again after its removal
// and differs from run to run; as a parent, kNoItem is the top level. Whoever keeps an id
// over time keeps it in a cursor or a watch, which a removal clears.
//
// Every operation takes any id and index: for one that names nothing it changes nothing and answers
// kNoItem, -1, 0, false or an empty text. Any out may be null.

#include "audio/disc/cddrives.h"
#include "base/errand.h"
#include "player/library/item_id_map.h"
#include "player/library/media.h"
#include "player/library/slot_table.h"

class RADIO_FILL_QUEUE;
class XS_ACCESSCD_accesscd1;

/// A position behind the last child.
constexpr int kAtEnd = -1;

/// The folders at the top that are always there.
enum class SpecialFolder : int {
    None = -1,
    Artist,
    Album,
    MyLibrary,
    MyVoice,
    Radio,
    Feeds, ///< one folder for each category, and the feeds in those
    Motion,
    Tts,
    Playlist,
    Schedule,     ///< what timed entries play
    History,      ///< the actions that were chosen last
    SchedulePlay, ///< copies for the timed entries that are due
    CardPlay,     ///< a copy of a card's item while it plays
    Cards,        ///< what cards play
};
constexpr int kSpecialFolderCount = 14;

/// Only a radio folder is ever anything but `Filled`.
enum class FillState : int { Filled, NotFilled, Requested, Failed };

/// At which of a cursor's two boundaries stepping ends.
enum class Boundary { First, Second };

class ITEMTREE {
public:
    /// Nothing is added below this depth, so that whoever walks the tree may do so by recursion.
    static constexpr int kMaxDepth = 200;
    static constexpr int kHistoryLimit = 5;

    ITEMTREE();
    virtual ~ITEMTREE();

    /// Once, before all else; also one folder for each disc drive. Returns the number of drives.
    int CreateSpecialFolders();
    int GetSpecialFolder(SpecialFolder slot) const;
    SpecialFolder GetSpecialSlot(int id) const;
    /// The special folder that the item is or lies in.
    bool GetTopSpecialSlot(int id, SpecialFolder* slot) const;

    bool IsValidItem(int id) const { return nodes_.find(id); }
    /// Neither a special folder nor a category of feeds.
    bool IsUserItem(int id) const;
    int GetParent(int id) const;
    int GetTopItem(int id) const;
    int GetNextSibling(int id) const;
    bool GetChildIndex(int id, int* parent, int* index) const;
    int GetChild(int id, int index) const;
    int GetChildCount(int id) const { return int(GetChildren(id).size()); }
    /// With `load`, a radio folder that is not filled yet is asked for first.
    int GetChildCount(int id, FillState* state, bool load);
    /// Valid until the tree changes.
    const INT_LIST& GetChildren(int id) const;
    FillState GetFillState(int id) const;

    MediaKind GetItemKind(int id) const; ///< a system folder for an id that is none
    WSTRING GetItemTitle(int id) const;
    DurationState GetItemDuration(int id, double* milliseconds) const;
    /// A clone; empty for an id that is none.
    MediaHandle GetItemMedia(int id) const;
    /// The item itself, for a look: null for an id that is none, and valid until the tree changes.
    const KOVAMEDIA2::MEDIA* peekItemMedia(int id) const;

    // The tree stores clones of what it is given. Each returns the new id.
    int AddItem(int parent, const KOVAMEDIA2::MEDIA& media) {
        return InsertItem(parent, kAtEnd, media);
    }
    /// At the end for a position that the parent does not have, such as kAtEnd.
    int InsertItem(int parent, int position, const KOVAMEDIA2::MEDIA& media);
    /// With all below it as it was before the call, but not the stations of a radio folder.
    int CopyItemTree(int parent, int position, int source);

    /// Puts a child before the one that stood at `to`, which may be the count.
    void MoveChild(int parent, int from, int to);
    /// To the end of another folder. The item keeps its id; false for one that has children.
    bool MoveItem(int id, int parent);
    void SetItemTitle(int id, const char16_t* title);
    void SetItemDuration(int id, DurationState state, double milliseconds);
    /// A radio folder loses its stations and will be filled anew; other children stay.
    void SetItemMedia(int id, const KOVAMEDIA2::MEDIA& media);
    /// With all below it. A special folder stays.
    void RemoveItem(int id);
    void DeleteChildren(int id);

    /// A copy comes first in the history, where it takes the place of any with its title.
    void AddToHistory(int id);
    int GetHistoryCount() const;
    int GetHistoryItem(int index) const;
    bool GetHistoryMedia(int index, MediaHandle* media) const;

    int GetCdDriveCount() const { return int(cdFolders_.size()); }
    int GetCdDriveFolder(int drive) const;
    int GetCdDriveOfFolder(int id) const;
    bool IsCdDriveFolder(int id) const { return GetCdDriveOfFolder(id) != -1; }
    /// What names the drive to whoever plays a track of it.
    bool GetCdTrackInfo(int drive, CD_DRIVE_INFO* info) const;
    // A drive may take seconds to answer, so workers ask it.
    /// Asks the drive whether it has a disc. True when it had one at the last answer.
    bool RefreshCdDrive(int drive);
    /// Gives the drive's folder the tracks of the disc that is in it now. Until then it is being
    /// filled.
    void UpdateCdDrive(int drive);
    /// Takes a drive's answer. True when a folder has got its tracks.
    bool ApplyDiscAnswer();

    /// Starts the next download of a radio folder. True when one has ended and was entered.
    bool ApplyFillResult();
    /// Asks once more for a radio folder that has failed.
    void RetryFill(int id);
    bool IsFillIdle() const;
    void CancelFills();
    void StopFills();

    // A play cursor walks the items below and behind its current one in the order of the tree. When
    // that is removed or moved to another folder, the cursor goes on from the gap that it leaves.
    int NewPlayCursor() { return cursors_.add({}); }
    void ReleasePlayCursor(int cursor) { cursors_.remove(cursor); }
    /// `rangeStart` is only kept for the caller.
    bool SetPlayCursor(int cursor, int current, int firstBoundary, int secondBoundary,
                       int rangeStart);
    int GetCursorItem(int cursor) const { return cursorAt(cursor).current; }
    int GetCursorFirstBoundary(int cursor) const { return cursorAt(cursor).firstBoundary; }
    int GetCursorSecondBoundary(int cursor) const { return cursorAt(cursor).secondBoundary; }
    int GetCursorOwner(int cursor) const { return cursorAt(cursor).rangeStart; }
    /// To the next item that is no folder. False when the cursor stands on a radio folder that is
    /// still being filled: call again later. At the end the current item becomes kNoItem; with
    /// `stopAtEnd` it stays the last one, perhaps a folder, and `ended` is set. A cursor that has
    /// neither an item nor a gap has ended too.
    bool StepPlayCursor(int cursor, Boundary boundary, bool stopAtEnd, bool* ended);
    bool StepPlayCursorBack(int cursor, Boundary boundary, bool stopAtEnd, bool* ended);
    /// Steps only when the cursor stands on a folder.
    bool SettlePlayCursor(int cursor, Boundary boundary);
    bool SettlePlayCursorBack(int cursor, Boundary boundary);

    int NewItemWatch(int id) { return watches_.add(id); }
    /// The item has been removed.
    bool IsWatchCleared(int watch) const;
    void ReleaseItemWatch(int watch) { watches_.remove(watch); }

    /// The folders that the owner fills; the others are built anew at every start.
    bool Save(FILEWRITER& writer) const;
    /// Without the section's head, which changes with the other folders too.
    bool SaveFolders(FILEWRITER& writer) const;
    /// All or nothing: after a failure those folders are empty, or untouched when the section is
    /// none of ours. Cursors and watches lose their items.
    bool Load(FILEREADER& reader, ItemIdMap* ids);

private:
    struct ITEM_NODE {
        MediaHandle media;
        INT_LIST children;
        int parent = kNoItem;
        int position = 0; ///< among its siblings
        FillState fillState = FillState::Filled;
        int depth = 0;
    };
    /// Where an item was.
    struct GAP {
        int folder = kNoItem; ///< kNoItem for no gap
        int before = kNoItem; ///< the child in front of it; kNoItem at the folder's begin
        WSTRING stream;       ///< of a station, which may come back when its folder is filled anew
    };
    struct PLAY_CURSOR {
        int current = kNoItem, firstBoundary = kNoItem, secondBoundary = kNoItem,
            rangeStart = kNoItem;
        GAP gap; ///< it goes on from there and not from `current`
    };
    enum class Direction { Forward = 1, Back = -1 };
    struct Loading;

    struct DISC_ANSWER {
        int drive = -1;
        bool hasDisc = false, isToc = false;
        std::vector<double> seconds; ///< of its tracks
    };
    enum class DiscQuestion { IsReady, Toc };

    void askDrive(int drive, DiscQuestion question);
    void enterTracks(const DISC_ANSWER& answer);

    INT_LIST& childrenOf(int parent);
    void renumber(const INT_LIST& siblings, size_t from);
    int link(int parent, int position, MediaHandle media);
    int insert(int parent, int position, MediaHandle media);
    void copyChildren(int source, int target, int wholeCopy);
    void unlink(int id);
    void freeSubtree(int id);
    template <class Test>
    void forgetItems(Test isGone);
    void forgetRemovedItems();
    void forgetAllItems();

    PLAY_CURSOR cursorAt(int cursor) const;
    bool isWithin(int id, int ancestor) const;
    void leaveGap(int id);
    void closeGaps(int station);
    int siblingOf(int id, Direction direction) const;
    int orBeyond(int next, int id, Direction direction, int boundary) const;
    int itemAfter(int id, Direction direction, int boundary) const;
    int itemAfter(const GAP& gap, Direction direction, int boundary) const;
    bool step(int cursor, Direction direction, Boundary boundary, bool stopAtEnd, bool* ended);
    bool settle(int cursor, Direction direction, Boundary boundary);

    bool saveFolder(FILEWRITER& writer, int id) const;
    bool saveChildren(FILEWRITER& writer, int id) const;
    bool loadFolder(Loading& loading, int id);
    bool loadChildren(Loading& loading, int id);
    bool loadFeeds(Loading& loading);
    void clearSavedFolders();

    SlotTable<ITEM_NODE> nodes_;
    INT_LIST topLevel_, specialFolders_, cdFolders_;
    SlotTable<PLAY_CURSOR> cursors_;
    SlotTable<int> watches_;
    std::unique_ptr<RADIO_FILL_QUEUE> fills_;
    /// Shared with the worker that asks one of them; its list of drives stays as it is.
    std::shared_ptr<XS_ACCESSCD_accesscd1> discs_;
    Errand<DISC_ANSWER> discAnswer_;
    std::vector<bool> hasDisc_; ///< by drive
};
