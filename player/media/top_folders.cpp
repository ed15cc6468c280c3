#include "player/media/top_folders.h"

namespace {

constexpr struct {
    SpecialFolder slot;
    int text;
    TreeIcon icon;
} kShownFolders[] = {
    {SpecialFolder::Artist, 159002, kTreeIconCollection},
    {SpecialFolder::Album, 159003, kTreeIconCollection},
    {SpecialFolder::MyLibrary, 159004, kTreeIconFolder},
    {SpecialFolder::MyVoice, 159005, kTreeIconCollection},
    {SpecialFolder::Radio, 159012, kTreeIconRadio},
    {SpecialFolder::Feeds, 159019, kTreeIconFeeds},
    {SpecialFolder::Motion, 159006, kTreeIconMotions},
    {SpecialFolder::Tts, 159007, kTreeIconSpeechTexts},
    {SpecialFolder::Playlist, 159008, kTreeIconPlaylists},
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
             kTreeIconDrive});
    }
    return folders;
}
