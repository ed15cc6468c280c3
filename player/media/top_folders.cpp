#include "player/media/top_folders.h"

namespace {

constexpr struct {
    SpecialFolder slot;
    int text;
    TreeIcon icon;
} kShownFolders[] = {
    {SpecialFolder::Artist, 159002, TREE_ICON_COLLECTION},
    {SpecialFolder::Album, 159003, TREE_ICON_COLLECTION},
    {SpecialFolder::MyLibrary, 159004, TREE_ICON_FOLDER},
    {SpecialFolder::MyVoice, 159005, TREE_ICON_COLLECTION},
    {SpecialFolder::Radio, 159012, TREE_ICON_RADIO},
    {SpecialFolder::Feeds, 159019, TREE_ICON_FEEDS},
    {SpecialFolder::Motion, 159006, TREE_ICON_MOTIONS},
    {SpecialFolder::Tts, 159007, TREE_ICON_SPEECH_TEXTS},
    {SpecialFolder::Playlist, 159008, TREE_ICON_PLAYLISTS},
};
constexpr int kTextDrive = 159009;

} // namespace

ARRAY<TopFolder> topFoldersOf(const ITEMTREE& items) {
    ARRAY<TopFolder> folders;
    for (const auto& [slot, text, icon] : kShownFolders)
        folders.push_back({items.GetSpecialFolder(slot), GetMessageText(text), icon,
                           slot <= SpecialFolder::MyVoice});
    for (int drive = 0; drive < items.GetCdDriveCount(); ++drive) {
        const int id = items.GetCdDriveFolder(drive);
        folders.push_back(
            {id,
             GetMessageText(kTextDrive).Concat(u"(").Concat(items.GetItemTitle(id)).Concat(u")"),
             TREE_ICON_DRIVE});
    }
    return folders;
}
