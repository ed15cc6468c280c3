#pragma once

#include "player/library/itemtree.h"
#include "player/library/player_library.h"
#include "player/library/timed_list.h"
#include "player/motions/keyword_table.h"

namespace KOVADATA2 {

/// The model of the library: the tree, and what refers to its items. A timed entry and a card each
/// own a copy of what they play, which lives and dies with them.
class KOVADATA : public ITEMTREE {
public:
    static constexpr int kCardCount = 20;

    KOVADATA() { cards_.fill(kNoItem); }

    // What is not saved but built at every start. Each adds to what is there.
    /// Artists and albums, from what the media lister finds. `progress` may be null.
    void FillMediaPlayerFolders(MEDIALISTER1::READ_INTERFACE* progress,
                                MEDIALISTER1::HelperRun run = MEDIALISTER1::HelperRun::ToItsEnd);
    /// The process of the lister when that filling did not wait for its end, else 0.
    uint32_t GetRunningLister() const { return runningLister_; }
    void FillMotionFolder();
    void FillFeedFolders();

    /// "---" for an id that is none.
    WSTRING GetTitleOrDashes(int id) const;
    WSTRING GetHistoryTitle(int index) const { return GetTitleOrDashes(GetHistoryItem(index)); }

    int GetCardCount() const { return kCardCount; }
    /// False for a card that is none; the item of a card that plays nothing is kNoItem.
    bool GetCardItem(int card, int* item) const;
    WSTRING GetCardTitle(int card) const;
    /// The card plays a copy of `source`, or nothing for kNoItem.
    bool SetCardItem(int card, int source);

    /// For questions: `Select`, `FindDue`, `SelectWeekday`, `GetCount`, `GetEntry`.
    const TIMED_LIST& timedEntries() const { return timedEntries_; }
    /// The entry plays a copy of that item of the history, or nothing for -1. Returns its index, or
    /// kNoEntry with nothing changed.
    virtual int AddTimedEntry(int historyIndex, const TimedEvent& event, bool refuseDuplicates);
    virtual int SetTimedEntry(int entry, int historyIndex, bool replaceItem,
                              const TimedEvent& event);
    virtual bool DeleteTimedEntry(int entry);
    /// The title is that of its item, or "---".
    bool GetTimedEntryTitle(int entry, TimedEvent* event, WSTRING* title) const;
    bool GetScheduleEntry(int entry, int* item, uint64_t* start, WSTRING* name, WSTRING* itemTitle,
                          bool* speech, bool* recurring) const;

    const KEYWORD_TABLE& GetKeywordTable() const { return keywords_; }
    void SetKeywordTable(const KEYWORD_TABLE& table) { keywords_ = table; }
    ARRAY<KEYWORD_MATCH> MatchKeywords(const char16_t* text) const {
        return keywords_.MatchKeywords(text);
    }

    /// Tree, cards, timed entries, keywords.
    bool Save(FILEWRITER& writer) const;
    /// The same for comparing, not for loading: it changes only with what the owner keeps.
    bool SaveContents(FILEWRITER& writer) const;
    /// What stands before a damaged part is kept; that part and those behind it are emptied.
    bool Load(FILEREADER& reader);

private:
    bool copyFromHistory(int historyIndex, int* copy);
    bool saveAfterTree(FILEWRITER& writer) const;
    bool saveCards(FILEWRITER& writer) const;
    bool loadCards(FILEREADER& reader, const ItemIdMap& ids);

    TIMED_LIST timedEntries_;
    std::array<int, kCardCount> cards_;
    KEYWORD_TABLE keywords_;
    uint32_t runningLister_ = 0;
};

} // namespace KOVADATA2
