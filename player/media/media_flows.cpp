#include "player/media/media_flows.h"

#include "player/feeds/rsseditdlg1.h"
#include "player/media/fileeditdlg.h"
#include "player/media/filenewdlg.h"
#include "player/media/playlisteditdlg.h"
#include "player/media/radioeditdlg.h"
#include "player/media/radionewdlg.h"
#include "player/media/top_folders.h"
#include "player/media/ttseditdlg.h"
#include "player/paths/limits.h"

#include <span>

using namespace KOVAMEDIA2;
using DATACTRL2::ChangeBatch;

namespace MEDIAPANEL1 {
namespace {

enum Text {
    kTextFirstWords = 158006,
    kTextNewPlaylist = 158009,
    kTextTooManyFolders = 158016,
    kTextTooManyStations,
    kTextTooManySpeechTexts,
    kTextTooManyPlaylists,
    kTextTooManyFeeds,
};

template <class T>
std::span<const T> atMost(const ARRAY<T>& all, int count) {
    return std::span(all).first(std::min(all.size(), size_t(std::max(count, 0))));
}

template <class Kind>
Kind titled(const WSTRING& title) {
    Kind item;
    item.SetTitle(title);
    return item;
}

/// None when the item is of another kind.
template <class Kind>
std::optional<Kind> copyOf(const ITEMTREE& items, int id) {
    const MEDIA* media = items.peekItemMedia(id);
    const Kind* known = media ? media->as<Kind>() : nullptr;
    return known ? std::optional(*known) : std::nullopt;
}

RADIO_FOLDER folderOf(const RADIO_GENRE& group) {
    auto folder = titled<RADIO_FOLDER>(group.title);
    folder.SetInfo(group.address, group.author, group.copyright, group.abstract);
    return folder;
}

GUID identityOf(const TTS_MEDIA& speech) {
    GUID id;
    speech.GetInfo(nullptr, nullptr, &id);
    return id;
}

bool editInDialog(TTS_MEDIA& speech, const WndParent& window, StreamHandle& stream) {
    WSTRING text, preset;
    speech.GetInfo(&text, &preset);
    TTSEDITDLG1::XS_TTSEDITDLG dialog;
    dialog.Init(text, preset, stream);
    if (!dialog.DoModal(window))
        return false;
    dialog.GetResult(&text, &preset);
    speech.SetInfo(text, preset);
    speech.SetTitle(text);
    return true;
}

bool editInDialog(RSS_MEDIA& feed, int& category, const WndParent& window, StreamHandle& stream) {
    RSS_FEED_RECORD record = feed.GetFeed();
    WSTRING title = feed.GetTitle();
    RSSEDITDLG1::XS_RSSEDITDLG dialog;
    dialog.SetData(stream, record, category, title);
    if (!dialog.DoModal(window))
        return false;
    dialog.GetData(&record, &category, &title);
    feed.SetFeed(record);
    feed.SetTitle(title);
    return true;
}

} // namespace

bool MediaFlows::hasRoom(int count, int limit, int messageId) {
    if (count >= limit)
        showNotice(window_, GetLimitText(messageId, limit));
    return count < limit;
}

bool MediaFlows::isKind(int id, MediaKind kind) const {
    return database_.IsValidItem(id) && database_.GetItemKind(id) == kind;
}

/// What stays remains the item that it is, so that playing goes on from it. What goes first moves
/// with the one behind it, which is then next, unless a new entry takes its place.
void MediaFlows::setChildren(int folder, const std::vector<Child>& children) {
    const INT_LIST earlier = database_.GetChildren(folder);
    const auto goes = [&](int id) { return std::ranges::count(children, id, &Child::id) == 0; };
    int place = 0;
    for (const Child& child : children) {
        const auto own = std::ranges::find(earlier, child.id);
        if (own == earlier.end())
            continue;
        auto first = own;
        while (first != earlier.begin() && goes(*std::prev(first)))
            --first;
        for (; first <= own; ++first) {
            int from = place;
            database_.GetChildIndex(*first, nullptr, &from);
            database_.MoveChild(folder, from, place++);
        }
    }
    for (const int id : earlier) {
        if (goes(id))
            database_.RemoveItem(id);
    }
    place = 0;
    for (const auto& [id, media] : children) {
        if (id == kNoItem)
            database_.InsertItem(folder, place, *media);
        else if (media)
            database_.SetItemMedia(id, *media);
        ++place;
    }
}

void MediaFlows::DeleteLibraryItem(int id) {
    if (!database_.IsUserItem(id))
        return;
    ChangeBatch batch(database_, kChangeItemsRemoved);
    database_.RemoveItem(id);
}

// --- music folders -----------------------------------------------------------------------------

bool MediaFlows::NewFileGroups(int parent, const char16_t* startFolder) {
    if (!hasRoom(database_.GetChildCount(parent), GetMaxFolderFiles(), kTextTooManyFolders))
        return false;
    FILENEWDLG1::XS_FILENEWDLG dialog;
    dialog.SetPath(startFolder);
    if (!dialog.DoModal(window_))
        return false;

    ChangeBatch batch(database_, kChangeItemsAdded);
    // Only these are replaced: two new groups of one name both come in. One that replaces another
    // always has room.
    INT_LIST earlier = database_.GetChildren(parent);
    const auto takeEarlier = [&](const WSTRING& name) {
        const auto found = std::ranges::find_if(earlier, [&](int id) {
            return isKind(id, MediaKind::FileFolder) && database_.GetItemTitle(id) == name;
        });
        const int id = found == earlier.end() ? kNoItem : *found;
        if (id != kNoItem)
            earlier.erase(found);
        return id;
    };
    for (const FILE_GROUP& group : dialog.GetGroups()) {
        const auto folder = titled<FILE_FOLDER>(group.name);
        int id = takeEarlier(folder.GetTitle()), place = 0;
        if (database_.GetChildIndex(id, nullptr, &place))
            database_.MoveChild(parent, place, database_.GetChildCount(parent));
        else if (database_.GetChildCount(parent) < GetMaxFolderFiles())
            id = database_.AddItem(parent, folder);
        setFiles(id, group.files);
    }
    for (const FILE_GROUP& group : dialog.GetGroups()) {
        for (int id; (id = takeEarlier(titled<FILE_FOLDER>(group.name).GetTitle())) != kNoItem;)
            database_.RemoveItem(id);
    }
    return true;
}

void MediaFlows::setFiles(int folder, const ARRAY<FILE_ENTRY>& files) {
    INT_LIST earlier = database_.GetChildren(folder);
    std::vector<Child> children;
    for (const FILE_ENTRY& entry : atMost(files, GetMaxFileItems())) {
        auto file = titled<FILE_MEDIA>(entry.title);
        file.SetPath(entry.path);
        const auto same = std::ranges::find_if(earlier, [&](int id) {
            const auto known = copyOf<FILE_MEDIA>(database_, id);
            return known && known->GetPath() == entry.path;
        });
        children.push_back({kNoItem, file.Clone()});
        if (same == earlier.end())
            continue;
        children.back().id = *same;
        earlier.erase(same);
    }
    setChildren(folder, children);
}

void MediaFlows::EditFileFolder(int folder) {
    if (!isKind(folder, MediaKind::FileFolder))
        return;
    FILEEDITDLG1::XS_FILEEDITDLG dialog;
    for (const int child : database_.GetChildren(folder)) {
        const auto file = copyOf<FILE_MEDIA>(database_, child);
        if (!file)
            return;
        dialog.AddFile(file->GetTitle(), file->GetPath());
    }
    dialog.SetFolder(FILEEDITDLG1::XS_FILEEDITDLG::Caption::Edit, database_.GetItemTitle(folder));
    if (!dialog.DoModal(window_))
        return;

    ChangeBatch batch(database_, kChangeItemsEdited);
    database_.SetItemTitle(folder, dialog.GetFolder().name);
    setFiles(folder, dialog.GetFolder().files);
}

// --- speech texts ------------------------------------------------------------------------------

void MediaFlows::NewSpeechText(int folder) {
    if (!isKind(folder, MediaKind::SystemFolder) ||
        !hasRoom(database_.GetChildCount(folder), GetMaxSpeechTexts(), kTextTooManySpeechTexts))
        return;
    TTS_MEDIA speech;
    speech.SetInfo(GetMessageText(kTextFirstWords), u"");
    if (!editInDialog(speech, window_, stream_))
        return;
    ChangeBatch batch(database_, kChangeItemsAdded);
    database_.AddItem(folder, speech);
}

void MediaFlows::EditSpeechText(int id) {
    auto speech = copyOf<TTS_MEDIA>(database_, id);
    if (!speech || !editInDialog(*speech, window_, stream_))
        return;
    ChangeBatch batch(database_, kChangeItemsEdited);
    database_.SetItemMedia(id, *speech);
    UpdateSpeechTextCopies(database_.GetSpecialFolder(SpecialFolder::Playlist), *speech);
}

void MediaFlows::UpdateSpeechTextCopies(int folder, const TTS_MEDIA& edited) {
    for (const int child : INT_LIST(database_.GetChildren(folder))) {
        if (isKind(child, MediaKind::PlaylistFolder))
            UpdateSpeechTextCopies(child, edited);
        else if (const auto copy = copyOf<TTS_MEDIA>(database_, child);
                 copy && identityOf(*copy) == identityOf(edited))
            database_.SetItemMedia(child, edited);
    }
}

// --- playlists ---------------------------------------------------------------------------------

void MediaFlows::NewPlaylist(int folder) {
    if (!isKind(folder, MediaKind::SystemFolder) ||
        !hasRoom(database_.GetChildCount(folder), GetMaxPlaylists(), kTextTooManyPlaylists))
        return;
    PLAYLISTEDITDLG1::XS_PLAYLISTEDITDLG dialog;
    dialog.Init(handle_, GetMessageText(kTextNewPlaylist), {});
    if (!dialog.DoModal(window_))
        return;
    ChangeBatch batch(database_, kChangeItemsAdded);
    setPlaylist(database_.AddItem(folder, titled<PLAYLIST_FOLDER>(dialog.GetName())),
                dialog.GetItems());
}

void MediaFlows::EditPlaylist(int playlist) {
    if (!isKind(playlist, MediaKind::PlaylistFolder))
        return;
    PLAYLISTEDITDLG1::XS_PLAYLISTEDITDLG dialog;
    dialog.Init(handle_, database_.GetItemTitle(playlist), database_.GetChildren(playlist));
    if (!dialog.DoModal(window_))
        return;

    ChangeBatch batch(database_, kChangeItemsAdded);
    database_.SetItemTitle(playlist, dialog.GetName());
    setPlaylist(playlist, dialog.GetItems());
}

void MediaFlows::setPlaylist(int playlist, const INT_LIST& items) {
    INT_LIST earlier = database_.GetChildren(playlist);
    std::vector<Child> children;
    for (const int id : items) {
        if (std::erase(earlier, id) > 0)
            children.push_back({id, {}});
        else if (const MediaHandle media = database_.GetItemMedia(id))
            children.push_back({kNoItem, media});
    }
    setChildren(playlist, children);
}

// --- radio -------------------------------------------------------------------------------------

void MediaFlows::NewRadioFolders(int folder) {
    if (!isKind(folder, MediaKind::SystemFolder) ||
        !hasRoom(database_.GetChildCount(folder), GetMaxRadioFolders(), kTextTooManyStations))
        return;
    RADIONEWDLG1::XS_RADIONEWDLG dialog;
    if (!dialog.DoModal(window_))
        return;
    ChangeBatch batch(database_, kChangeItemsAdded);
    for (const RADIO_GENRE& group :
         atMost(dialog.GetGroups(), GetMaxRadioFolders() - database_.GetChildCount(folder)))
        database_.AddItem(folder, folderOf(group));
}

void MediaFlows::EditRadioFolder(int id) {
    const auto folder = copyOf<RADIO_FOLDER>(database_, id);
    if (!folder)
        return;
    RADIO_GENRE group{.title = folder->GetTitle()};
    folder->GetInfo(&group.address, &group.author, &group.copyright, &group.abstract);
    RADIOEDITDLG1::XS_RADIOEDITDLG dialog;
    dialog.SetGroup(group);
    if (!dialog.DoModal(window_))
        return;
    ChangeBatch batch(database_, kChangeItemsAdded);
    database_.SetItemMedia(id, folderOf(dialog.GetGroup()));
}

// --- feeds -------------------------------------------------------------------------------------

int MediaFlows::categoryAt(int index) const {
    return database_.GetChild(database_.GetSpecialFolder(SpecialFolder::Feeds), index);
}

int MediaFlows::categoryIndexOf(int folder) const {
    int index = -1;
    database_.GetChildIndex(folder, nullptr, &index);
    return categoryAt(index) == folder ? index : -1;
}

void MediaFlows::NewFeed(int category, const char16_t* address) {
    if (!isKind(category, MediaKind::SystemFolder) ||
        rootOf(database_, category) != SpecialFolder::Feeds ||
        !hasRoom(database_.GetFeedCount(), GetMaxFeeds(), kTextTooManyFeeds))
        return;
    RSS_MEDIA feed;
    feed.SetFeed({.xmlUrl = address});
    int index = categoryIndexOf(category);
    if (!editInDialog(feed, index, window_, stream_) || categoryAt(index) == kNoItem)
        return;
    ChangeBatch batch(database_, kChangeItemsAdded);
    database_.AddItem(categoryAt(index), feed);
}

void MediaFlows::EditFeed(int id) {
    auto feed = copyOf<RSS_MEDIA>(database_, id);
    int index = categoryIndexOf(database_.GetParent(id));
    if (!feed || !editInDialog(*feed, index, window_, stream_))
        return;
    // It may have been read aloud while the dialog was open.
    if (const auto now = copyOf<RSS_MEDIA>(database_, id))
        feed->SetReadDate(now->GetReadDate());

    ChangeBatch batch(database_, kChangeItemsAdded);
    const int category = categoryAt(index);
    database_.SetItemMedia(id, *feed);
    if (category != kNoItem && category != database_.GetParent(id))
        database_.MoveItem(id, category);
}

} // namespace MEDIAPANEL1
