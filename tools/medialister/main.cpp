// Exports the user's music as work/mediaplayer/mediaplayer.xml in the program's data folder. Ends
// with 0 in any case: the main program looks at the file.
#include "base/folders.h"
#include "base/program.h"
#include "base/xml.h"
#include "platform/files/paths.h"
#include "platform/media/music_library.h"
#include "platform/text/unicode.h"

#include <algorithm>

namespace {

constexpr size_t kMostLists = 500; ///< albums, and as many artists

void addText(XMLWRITER& file, int element, const char16_t* name, const std::string& text) {
    file.SetAttribute(element, name, platform::toWide(text).c_str());
}

void addGroups(XMLWRITER& file, int parent, const std::vector<platform::MusicGroup>& groups) {
    for (size_t i = 0; i < std::min(groups.size(), kMostLists); ++i) {
        const int list = file.AddElement(parent, u"MediaList");
        addText(file, list, u"MediaListName", groups[i].name);
        for (const platform::MusicTrack* track : groups[i].tracks) {
            const int media = file.AddElement(list, u"Media");
            addText(file, media, u"FileName", track->title);
            addText(file, media, u"FilePath", track->path);
        }
    }
}

} // namespace

int main() {
    const WSTRING folder = JoinPath(JoinPath(GetProgramFolder(), u"work"), u"mediaplayer");
    CreateFolderTree(folder);
    const std::string memory = platform::nativePath(JoinPath(folder, u"tags.txt").view());
    std::vector<platform::MusicTrack> tracks;
    if (const std::string music = platform::musicFolder(); !music.empty())
        tracks = platform::readMusic(music, memory, GetOldCodePage());

    XMLWRITER file;
    file.Create();
    const int root = file.AddElement(-1, u"MediaPlayer");
    addGroups(file, file.AddElement(root, u"Album"),
              groupMusic(tracks, &platform::MusicTrack::album));
    addGroups(file, file.AddElement(root, u"Artist"),
              groupMusic(tracks, &platform::MusicTrack::artist));
    file.Save(JoinPath(folder, u"mediaplayer.xml"));
    return 0;
}
