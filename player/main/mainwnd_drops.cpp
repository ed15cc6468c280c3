// Files that are dropped on the window, and lists that the library imports.

#include "platform/files/files.h"
#include "platform/text/unicode.h"
#include "player/datafile/listimport.h"
#include "player/library/medialist_file.h"
#include "player/main/mainwnd.h"
#include "player/main/texts.h"
#include "player/paths/limits.h"
#include "player/paths/paths.h"

namespace {

bool isMediaList(const WSTRING& path) {
    const WSTRING extension = path.GetExtension().ToUpper();
    return extension == u"WPL" || extension == u"ZVKL";
}

STRINGLIST thoseOf(const STRINGLIST& paths, bool (*fits)(const WSTRING&)) {
    STRINGLIST kept;
    for (const WSTRING& path : paths)
        if (fits(path))
            kept.push_back(path);
    return kept;
}

} // namespace

/// The first name decides for all.
void MAINWND::OnDropFiles() {
    const auto& names = *reinterpret_cast<const std::vector<std::u16string>*>(GetWParam());
    if (names.empty())
        return;
    const STRINGLIST paths(names.begin(), names.end());
    if (platform::isFolder(platform::toUtf8(names.front())))
        mediaView_.panel().DropFolders(paths);
    else if (isMediaList(names.front()))
        player().PlayItem(ImportMediaListFiles(paths));
    else
        PlayDroppedFiles(paths);
}

void MAINWND::PlayDroppedFiles(const STRINGLIST& paths) {
    if (const STRINGLIST playable = thoseOf(paths, hasMediaFileType); !playable.empty())
        player().PlayFiles(playable);
}

int MAINWND::ImportMediaListFiles(const STRINGLIST& paths) {
    DATACTRL2::XS_DATACTRL& database = *services_.database;
    const STRINGLIST lists = thoseOf(paths, isMediaList);
    const int playlists = database.GetSpecialFolder(SpecialFolder::Playlist);
    const int room = GetMaxPlaylists() - database.GetChildCount(playlists);
    if (!lists.empty() && room <= 0)
        ShowInformation(this, GetLimitText(kTextTooManyPlaylists, GetMaxPlaylists()));
    int first = kNoItem;
    bool areAllRead = true;
    for (int i = 0; i < std::min(room, int(lists.size())); ++i) {
        MEDIALIST_READER list;
        if (!list.Read(lists[i]))
            areAllRead = false;
        else if (const int folder = AddPlaylistFolder(database, list, playlists); first == kNoItem)
            first = folder;
    }
    if (!areAllRead)
        ShowInformation(this, GetMessageText(kTextListUnreadable));
    return first;
}

void MAINWND::ImportListFile(MEDIAPANEL1::ImportKind kind, const char16_t* path) {
    if (kind == MEDIAPANEL1::ImportKind::MediaList)
        ImportMediaListFiles({path});
    else if (!ImportFeedList(*services_.database, path))
        ShowInformation(this, GetMessageText(kTextListUnreadable));
}
