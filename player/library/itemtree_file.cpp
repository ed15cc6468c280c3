// The tree's section of the data file:
//
//     version, highest id, number of special folders,
//     the saved special folders, number of feed categories, the categories
//
//     folder: record version, children
//     children: count, and for each: record version, id, media record, children

#include "base/record.h"
#include "player/library/itemtree.h"

namespace {

constexpr uint32_t kTreeVersion = 3;
constexpr uint32_t kTreeVersionWithoutFeeds = 2;
constexpr uint32_t kRecordVersion = 1;

constexpr SpecialFolder kSavedFolders[] = {SpecialFolder::MyLibrary, SpecialFolder::MyVoice,
                                           SpecialFolder::Radio,     SpecialFolder::Tts,
                                           SpecialFolder::Playlist,  SpecialFolder::Schedule,
                                           SpecialFolder::History,   SpecialFolder::Cards};

} // namespace

struct ITEMTREE::Loading {
    FILEREADER& reader;
    int64_t idLimit; ///< saved ids lie below it
    std::vector<ItemIdMap::Pair> ids;
};

bool ITEMTREE::Save(FILEWRITER& writer) const {
    return writeFields(writer, kTreeVersion, nodes_.highest(), uint32_t(specialFolders_.size())) &&
           SaveFolders(writer);
}

bool ITEMTREE::SaveFolders(FILEWRITER& writer) const {
    const INT_LIST& categories = GetChildren(GetSpecialFolder(SpecialFolder::Feeds));
    return std::ranges::all_of(
               kSavedFolders,
               [&](SpecialFolder slot) { return saveFolder(writer, GetSpecialFolder(slot)); }) &&
           writeFields(writer, uint32_t(categories.size())) &&
           std::ranges::all_of(categories, [&](int id) { return saveFolder(writer, id); });
}

bool ITEMTREE::saveFolder(FILEWRITER& writer, int id) const {
    return IsValidItem(id) && writeFields(writer, kRecordVersion) && saveChildren(writer, id);
}

bool ITEMTREE::saveChildren(FILEWRITER& writer, int id) const {
    const ITEM_NODE& node = *nodes_.find(id);
    if (!node.media->KeepsChildren())
        return writeFields(writer, uint32_t(0));
    return writeFields(writer, uint32_t(node.children.size())) &&
           std::ranges::all_of(node.children, [&](int child) {
               return writeFields(writer, kRecordVersion, child) &&
                      WriteMediaRecord(writer, *peekItemMedia(child)) &&
                      saveChildren(writer, child);
           });
}

bool ITEMTREE::Load(FILEREADER& reader, ItemIdMap* ids) {
    const uint32_t version = readVersion(reader, kTreeVersionWithoutFeeds, kTreeVersion);
    uint32_t highestId = 0, folderCount = 0;
    if (!version || !readFields(reader, highestId, folderCount))
        return false;
    // Such a file was written by a program that had one special folder less.
    const int added = version == kTreeVersionWithoutFeeds;
    if (int64_t(folderCount) + added != std::ssize(specialFolders_))
        return false;

    clearSavedFolders();
    Loading loading{reader, int64_t(highestId) + 2 + added, {}};
    const bool isWhole = std::ranges::all_of(kSavedFolders,
                                             [&](SpecialFolder slot) {
                                                 return loadFolder(loading, GetSpecialFolder(slot));
                                             }) &&
                         (version == kTreeVersionWithoutFeeds || loadFeeds(loading));
    if (!isWhole)
        clearSavedFolders();
    else if (ids)
        *ids = ItemIdMap(std::move(loading.ids));
    return isWhole;
}

bool ITEMTREE::loadFeeds(Loading& loading) {
    const INT_LIST& categories = GetChildren(GetSpecialFolder(SpecialFolder::Feeds));
    uint32_t count = 0;
    return readFields(loading.reader, count) && count == categories.size() &&
           std::ranges::all_of(categories, [&](int id) { return loadFolder(loading, id); });
}

bool ITEMTREE::loadFolder(Loading& loading, int id) {
    return readVersion(loading.reader, kRecordVersion) && loadChildren(loading, id);
}

bool ITEMTREE::loadChildren(Loading& loading, int id) {
    uint32_t count = 0;
    if (!readFields(loading.reader, count))
        return false;
    for (; count > 0; --count) {
        int32_t savedId = 0;
        MediaHandle media;
        if (!readVersion(loading.reader, kRecordVersion) || !readFields(loading.reader, savedId) ||
            savedId < 0 || savedId >= loading.idLimit || !ReadMediaRecord(loading.reader, &media))
            return false;
        const int child = insert(id, kAtEnd, std::move(media)); // refused when it lies too deep
        if (child == kNoItem || !loadChildren(loading, child))
            return false;
        loading.ids.push_back({savedId, child});
    }
    return true;
}

void ITEMTREE::clearSavedFolders() {
    for (const SpecialFolder slot : kSavedFolders)
        DeleteChildren(GetSpecialFolder(slot));
    for (const int category : GetChildren(GetSpecialFolder(SpecialFolder::Feeds)))
        DeleteChildren(category);
    forgetAllItems();
}
