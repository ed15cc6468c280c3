#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "platform/files/safe_file.h"
#include "player/paths/paths.h"
#include "tests/player/media/panel.h"
#include "tests/support/programs.h"

#include <fcntl.h>
#include <filesystem>
#include <sys/stat.h>

using namespace MEDIALISTER1;

namespace {

class MusicImport : public Panel, protected READ_INTERFACE {
protected:
    MusicImport() { platform::createFolders(platform::parentFolder(exportFile)); }
    ~MusicImport() override { std::filesystem::remove(exportFile); }
    void OnProgress(int counter) override { counters.push_back(counter); }

    const std::string exportFile = platform::nativePath(PathMediaPlayerExport().view());
    std::vector<int> counters;
};

} // namespace

TEST_F(MusicImport, TakesExactlyTheKnownElementsOfAWholeExport) {
    const std::string whole = R"(<MediaPlayer>
        <Artist><MediaList MediaListName="Ann"><Media FilePath="/a.mp3"/><media/></MediaList></Artist>
        <album><MediaList/></album><Other><Album><MediaList/></Album></Other>
        <Album><MediaList><Other><Media/></Other></MediaList></Album></MediaPlayer>)";
    platform::saveFile(exportFile, whole);
    const PLAYER_LIBRARY read(nullptr, HelperRun::None);
    EXPECT_EQ(read.GetListCount(PLAYER_LIBRARY::kAlbums), 1);
    EXPECT_EQ(read.GetMediaCount(PLAYER_LIBRARY::kAlbums, 0), 0);
    EXPECT_EQ(read.GetListName(PLAYER_LIBRARY::kArtists, 0), u"Ann");
    WSTRING name = u"old", path;
    EXPECT_FALSE(read.GetMedia(PLAYER_LIBRARY::kArtists, 0, 1, &name, &path));
    EXPECT_FALSE(read.GetMedia(2, 0, 0, &name, &path));
    EXPECT_TRUE(read.GetMedia(PLAYER_LIBRARY::kArtists, 0, 0, &name, &path));
    EXPECT_EQ(name.Concat(path), u"/a.mp3");

    platform::saveFile(exportFile, whole.substr(0, whole.size() - 3));
    EXPECT_EQ(PLAYER_LIBRARY(nullptr, HelperRun::None).GetListCount(PLAYER_LIBRARY::kArtists), 0);
}

TEST_F(MusicImport, TheStartGoesOnWithoutASlowHelperAndTheFirstMusicComesLater) {
    const std::string home = platform::dataFolder() + "owner", settings = home + "/user-dirs.dirs";
    platform::createFolders(home + "/Music");
    setenv("HOME", home.c_str(), 1);
    setenv("XDG_CONFIG_HOME", home.c_str(), 1);
    ASSERT_EQ(
        runProgram({"ffmpeg", "-v", "quiet", "-f", "lavfi", "-i", "sine=duration=1", "-metadata",
                    "artist=歌手", "-metadata", "album=Live", home + "/Music/a.mp3"})
            .exitCode,
        0);
    // The helper waits for as long as nobody writes its settings.
    ASSERT_EQ(mkfifo(settings.c_str(), 0600), 0);

    db->FillMediaPlayerFolders(this, HelperRun::OneSecond);
    EXPECT_THAT(counters, ElementsAre(0, 1, 2, 3, 4));
    open();
    EXPECT_THAT(titlesIn(top(SpecialFolder::Artist)), ElementsAre());

    close(::open(settings.c_str(), O_WRONLY));
    EXPECT_TRUE(platform::pumpUntil(
        [&] {
            return nodeOf({u"Library", u"Artists", u"歌手"});
        },
        20000));
    EXPECT_THAT(titlesIn(top(SpecialFolder::Album)), ElementsAre(u"Live"));
}
