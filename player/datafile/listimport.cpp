#include "player/datafile/listimport.h"

#include "player/feeds/feedlist.h"
#include "player/library/medialist_file.h"
#include "player/paths/limits.h"

#include <algorithm>

int AddPlaylistFolder(DATACTRL2::XS_DATACTRL& database, const MEDIALIST_READER& list, int parent) {
    if (database.GetItemKind(parent) != MediaKind::SystemFolder)
        return kNoItem;
    const DATACTRL2::ChangeBatch batch(database, kChangeItemsAdded);
    KOVAMEDIA2::PLAYLIST_FOLDER playlist;
    playlist.SetTitle(list.GetTitle());
    const int folder = database.AddItem(parent, playlist);
    for (int i = 0; folder != kNoItem && i < std::min(list.GetCount(), GetMaxPlaylistItems()); ++i)
        database.AddItem(folder, *list.GetItem(i));
    return folder;
}

void AddFeeds(DATACTRL2::XS_DATACTRL& database, FEEDLIST_READER& list) {
    const DATACTRL2::ChangeBatch batch(database, kChangeItemsAdded);
    const int top = database.GetSpecialFolder(SpecialFolder::Feeds);
    int room = GetMaxFeeds() - database.GetFeedCount();
    for (int i = 0, count = database.GetChildCount(top); i < count; ++i) {
        const int category = database.GetChild(top, i);
        const WSTRING title = database.GetItemTitle(category);
        ARRAY<MediaHandle> feeds;
        list.TakeEntries(i + 1 < count ? title.GetText() : nullptr, &feeds);
        for (const MediaHandle& feed : feeds)
            if (room-- > 0)
                database.AddItem(category, *feed);
    }
}

void ImportFeedList(DATACTRL2::XS_DATACTRL& database, const char16_t* path) {
    FEEDLIST_READER list;
    if (list.Load(path))
        AddFeeds(database, list);
}

void ImportStationList(DATACTRL2::XS_DATACTRL& database, const char16_t* path) {
    MEDIALIST_READER list;
    if (!list.Read(path))
        return;
    const DATACTRL2::ChangeBatch batch(database, kChangeLoaded);
    for (int i = 0; i < list.GetCount(); ++i)
        if (const MediaHandle item = list.GetItem(i); item->GetKind() == MediaKind::RadioFolder)
            database.AddItem(database.GetSpecialFolder(SpecialFolder::Radio), *item);
}
