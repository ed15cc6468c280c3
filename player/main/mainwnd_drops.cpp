// Files that are dropped on the window, and lists that the library imports. They may lie on a drive
// that is out of reach, so workers look at them.

#include "platform/files/files.h"
#include "platform/text/unicode.h"
#include "player/datafile/listimport.h"
#include "player/feeds/feedlist.h"
#include "player/main/mainwnd.h"
#include "player/main/texts.h"
#include "player/paths/limits.h"
#include "player/paths/paths.h"

namespace {

using FollowUp = Errands::FollowUp;
using PlaylistFiles = std::vector<std::optional<MEDIALIST_READER>>;

constexpr int kDiskPollMs = 30;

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

/// One that there can be no place for is not read, but counts.
PlaylistFiles readPlaylists(const STRINGLIST& paths) {
    PlaylistFiles lists;
    int room = GetMaxPlaylists();
    for (const WSTRING& path : thoseOf(paths, isMediaList)) {
        auto& list = lists.emplace_back();
        if (room > 0 && list.emplace().Read(path))
            --room;
        else
            list.reset();
    }
    return lists;
}

} // namespace

void MAINWND::onDisk(const STRINGLIST& files, std::function<FollowUp()> work) {
    disk_.start(files, std::move(work));
    SetTimer(GetHwnd(), kTimerDisk, kDiskPollMs);
}

/// Not under a dialog: nothing can be dropped then either.
void MAINWND::followUpDisk() {
    if (disk_.isEmpty())
        KillTimer(GetHwnd(), kTimerDisk);
    else if (IsEnabled())
        disk_.followUp();
}

/// The first name decides for all.
void MAINWND::OnDropFiles() {
    const auto& names = *reinterpret_cast<const std::vector<std::u16string>*>(GetWParam());
    if (names.empty())
        return;
    const STRINGLIST paths(names.begin(), names.end());
    const int wish = player().NewWish();
    onDisk(paths, [=, this]() -> FollowUp {
        if (platform::isFolder(platform::toUtf8(paths.front().view())))
            return [=, this] { mediaView_.panel().NewFileGroups(paths.front()); };
        if (isMediaList(paths.front()))
            return [=, this, lists = readPlaylists(paths)] {
                const int first = addPlaylists(lists); // also when it is no longer to be heard
                if (first != kNoItem && player().TakeWish(wish))
                    player().PlayItem(first);
            };
        return [=, this, songs = thoseOf(paths, hasMediaFileType)] {
            if (!songs.empty() && player().TakeWish(wish))
                player().PlayFiles(songs);
        };
    });
}

int MAINWND::addPlaylists(const PlaylistFiles& lists) {
    DATACTRL2::XS_DATACTRL& database = *services_.database;
    const int playlists = database.GetSpecialFolder(SpecialFolder::Playlist);
    int first = kNoItem;
    bool areAllRead = true;
    size_t i = 0;
    for (; i < lists.size() && database.GetChildCount(playlists) < GetMaxPlaylists(); ++i) {
        if (!lists[i])
            areAllRead = false;
        else if (const int folder = AddPlaylistFolder(database, *lists[i], playlists);
                 first == kNoItem)
            first = folder;
    }
    if (i < lists.size())
        ShowInformation(this, GetLimitText(kTextTooManyPlaylists, GetMaxPlaylists()));
    if (!areAllRead)
        ShowInformation(this, GetMessageText(kTextListUnreadable));
    return first;
}

void MAINWND::ImportListFile(MEDIAPANEL1::ImportKind kind, const char16_t* path) {
    onDisk({path}, [=, this, file = WSTRING(path)]() -> FollowUp {
        if (kind == MEDIAPANEL1::ImportKind::MediaList)
            return [this, lists = readPlaylists({file})] { addPlaylists(lists); };
        FEEDLIST_READER list;
        const bool isRead = list.Load(file);
        return [=, this]() mutable {
            if (isRead)
                AddFeeds(*services_.database, list);
            else
                ShowInformation(this, GetMessageText(kTextListUnreadable));
        };
    });
}
