#include "player/library/kovadata.h"

#include "base/record.h"
#include "player/motions/motion_table.h"
#include "player/paths/limits.h"

#include <utility>

using namespace KOVAMEDIA2;
using MEDIALISTER1::PLAYER_LIBRARY;

namespace KOVADATA2 {
namespace {

constexpr uint32_t kVersion = 1;
constexpr uint32_t kCardsVersion = 2;
constexpr uint32_t kCardVersion = 1;

template <class Folder>
int addFolder(ITEMTREE& tree, SpecialFolder parent, const WSTRING& title) {
    Folder folder;
    folder.SetTitle(title);
    return tree.AddItem(tree.GetSpecialFolder(parent), folder);
}

void addMusic(ITEMTREE& tree, SpecialFolder parent, const PLAYER_LIBRARY& music, int group,
              int limit) {
    for (int list = 0; list < std::min(music.GetListCount(group), limit); ++list) {
        const WSTRING name = music.GetListName(group, list);
        if (name.IsEmpty())
            continue;
        const int folder = addFolder<FILE_FOLDER>(tree, parent, name);
        WSTRING title, path;
        for (int i = 0; i < GetMaxFileItems() && music.GetMedia(group, list, i, &title, &path);
             ++i) {
            FILE_MEDIA file;
            file.SetTitle(title);
            file.SetPath(path);
            tree.AddItem(folder, file);
        }
    }
}

} // namespace

void KOVADATA::FillMediaPlayerFolders(MEDIALISTER1::READ_INTERFACE* progress,
                                      MEDIALISTER1::HelperRun run) {
    const PLAYER_LIBRARY music(progress, run);
    runningLister_ = music.GetRunningHelper();
    addMusic(*this, SpecialFolder::Artist, music, PLAYER_LIBRARY::kArtists,
             GetLibraryImportLimitA());
    addMusic(*this, SpecialFolder::Album, music, PLAYER_LIBRARY::kAlbums, GetLibraryImportLimitB());
}

void KOVADATA::FillMotionFolder() {
    const MOTION_TABLE& table = GetMotionTable(kMotionTablePlayer);
    for (int group = 0; group < table.GetGroupCount(); ++group) {
        const int folder =
            addFolder<SYSTEM_FOLDER>(*this, SpecialFolder::Motion, table.GetGroupName(group));
        for (int i = 0; i < table.GetGroupEntryCount(group); ++i) {
            MOTION_ENTRY entry;
            table.GetEntry(table.GetGroupEntry(group, i), &entry.title, &entry.id, &entry.mw,
                           &entry.inf);
            MOTION_MEDIA motion;
            motion.SetTitle(entry.title);
            motion.SetMotion(kMotionTablePlayer, entry.id, entry.mw, entry.inf);
            AddItem(folder, motion);
        }
    }
}

void KOVADATA::FillFeedFolders() {
    for (int category = 0; category < GetFeedSortKeyCount(); ++category)
        addFolder<SYSTEM_FOLDER>(*this, SpecialFolder::Feeds, GetFeedSortKeyText(category));
}

WSTRING KOVADATA::GetTitleOrDashes(int id) const {
    return IsValidItem(id) ? GetItemTitle(id) : WSTRING(u"---");
}

bool KOVADATA::GetCardItem(int card, int* item) const {
    if (card < 0 || card >= kCardCount)
        return false;
    setOut(item, cards_[card]);
    return true;
}

WSTRING KOVADATA::GetCardTitle(int card) const {
    int item = kNoItem;
    GetCardItem(card, &item);
    return GetTitleOrDashes(item);
}

bool KOVADATA::SetCardItem(int card, int source) {
    if (!GetCardItem(card, nullptr) || (source != kNoItem && !IsValidItem(source)))
        return false;
    const int copy = CopyItemTree(GetSpecialFolder(SpecialFolder::Cards), kAtEnd, source);
    RemoveItem(std::exchange(cards_[card], copy));
    return true;
}

/// False for an index that the history does not have.
bool KOVADATA::copyFromHistory(int historyIndex, int* copy) {
    *copy = CopyItemTree(GetSpecialFolder(SpecialFolder::Schedule), kAtEnd,
                         GetHistoryItem(historyIndex));
    return *copy != kNoItem;
}

int KOVADATA::AddTimedEntry(int historyIndex, const TimedEvent& event, bool refuseDuplicates) {
    int copy = kNoItem;
    if (historyIndex != -1 && !copyFromHistory(historyIndex, &copy))
        return kNoEntry;
    const int entry = timedEntries_.AddEntry(copy, event, refuseDuplicates);
    if (entry == kNoEntry)
        RemoveItem(copy);
    return entry;
}

int KOVADATA::SetTimedEntry(int entry, int historyIndex, bool replaceItem,
                            const TimedEvent& event) {
    int copy = kNoItem, oldItem = kNoItem;
    if (replaceItem && historyIndex >= 0 && !copyFromHistory(historyIndex, &copy))
        return kNoEntry;
    entry = timedEntries_.ModifyEntry(entry, copy, replaceItem, event, &oldItem);
    RemoveItem(entry == kNoEntry ? copy : oldItem);
    return entry;
}

bool KOVADATA::DeleteTimedEntry(int entry) {
    int item = kNoItem;
    const bool isDeleted = timedEntries_.DeleteEntry(entry, &item);
    RemoveItem(item);
    return isDeleted;
}

bool KOVADATA::GetTimedEntryTitle(int entry, TimedEvent* event, WSTRING* title) const {
    int item = kNoItem;
    if (!timedEntries_.GetEntry(entry, &item, event))
        return false;
    setOut(title, GetTitleOrDashes(item));
    return true;
}

bool KOVADATA::GetScheduleEntry(int entry, int* item, uint64_t* start, WSTRING* name,
                                WSTRING* itemTitle, bool* speech, bool* recurring) const {
    TimedEvent event;
    if (!GetTimedEntryTitle(entry, &event, itemTitle))
        return false;
    timedEntries_.GetEntry(entry, item, nullptr);
    setOut(start, event.starttime);
    setOut(name, event.name);
    setOut(speech, event.has(TimedEvent::kSpeech));
    setOut(recurring, event.has(TimedEvent::kRecurring));
    return true;
}

bool KOVADATA::Save(FILEWRITER& writer) const {
    return writeFields(writer, kVersion) && ITEMTREE::Save(writer) && saveAfterTree(writer);
}

bool KOVADATA::SaveContents(FILEWRITER& writer) const {
    return SaveFolders(writer) && saveAfterTree(writer);
}

bool KOVADATA::saveAfterTree(FILEWRITER& writer) const {
    return saveCards(writer) && timedEntries_.Save(writer) && keywords_.Write(writer);
}

bool KOVADATA::Load(FILEREADER& reader) {
    if (!readVersion(reader, kVersion))
        return false;
    cards_.fill(kNoItem);
    timedEntries_.Clear();

    ItemIdMap ids;
    const bool hasTree = ITEMTREE::Load(reader, &ids);
    const bool hasCards = hasTree && loadCards(reader, ids);
    if (hasCards && timedEntries_.Load(reader, ids))
        return keywords_.Read(reader);

    // The copies that nobody owns any more.
    if (hasTree && !hasCards)
        DeleteChildren(GetSpecialFolder(SpecialFolder::Cards));
    if (hasTree)
        DeleteChildren(GetSpecialFolder(SpecialFolder::Schedule));
    keywords_.Clear();
    return false;
}

bool KOVADATA::saveCards(FILEWRITER& writer) const {
    return writeFields(writer, kCardsVersion, kCardCount) &&
           std::ranges::all_of(cards_,
                               [&](int item) { return writeFields(writer, kCardVersion, item); });
}

bool KOVADATA::loadCards(FILEREADER& reader, const ItemIdMap& ids) {
    uint32_t count = 0;
    if (!readVersion(reader, kCardsVersion) || !readFields(reader, count))
        return false;
    auto cards = cards_;
    for (uint32_t card = 0; card < count; ++card) {
        int32_t item = kNoItem;
        if (!readVersion(reader, kCardVersion) || !readFields(reader, item))
            return false;
        if (card >= cards.size())
            continue;
        if (!ids.translate(item))
            return false;
        cards[card] = item;
    }
    cards_ = cards;
    return true;
}

} // namespace KOVADATA2
