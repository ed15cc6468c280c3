// The helper programs, started as their users start them.
#include "base/xml.h"
#include "platform/core/process.h"
#include "platform/files/files.h"
#include "platform/text/unicode.h"
#include "tests/support/programs.h"

#include <gtest/gtest.h>

#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <sys/stat.h>

namespace fs = std::filesystem;

namespace {

fs::path homeFolder() {
    return getenv("QUILLON_HOME");
}

void runTool(const char* name, const fs::path& folder = {}) {
    platform::Process tool;
    const fs::path programs = fs::read_symlink("/proc/self/exe").parent_path();
    ASSERT_TRUE(tool.start(programs / name, {}, folder));
    ASSERT_TRUE(tool.waitForEnd(30'000));
    EXPECT_EQ(tool.exitCode(), 0);
}

void makeTrack(const fs::path& path, const std::vector<std::string>& tags,
               const std::vector<std::string>& options = {}) {
    fs::create_directories(path.parent_path());
    std::vector<std::string> command = {"ffmpeg", "-v",    "error", "-y",
                                        "-f",     "lavfi", "-i",    "sine=duration=0.1"};
    command.insert(command.end(), options.begin(), options.end());
    for (const std::string& tag : tags)
        command.insert(command.end(), {"-metadata", tag});
    command.push_back(path);
    ASSERT_EQ(runProgram(command).exitCode, 0);
}

std::string exported() {
    XMLREADER file;
    EXPECT_TRUE(
        file.LoadFile(u"work/mediaplayer/mediaplayer.xml") ||
        file.LoadFile(platform::toWide((homeFolder() / "work/mediaplayer/mediaplayer.xml").string())
                          .c_str()));
    std::string result;
    if (file.GetTree().children.empty())
        return result;
    for (const XMLNODE& group : file.GetTree().children[0].children) {
        result += platform::toUtf8(group.name.view()) + '[';
        for (const XMLNODE& list : group.children) {
            result += platform::toUtf8(list.GetAttributeText(u"MediaListName").view()) + ':';
            for (const XMLNODE& media : list.children)
                result += platform::toUtf8(media.GetAttributeText(u"FileName").view()) + ',';
        }
        result += ']';
    }
    return result;
}

TEST(Medialister, ExportsAlbumsAndArtistsOfTheMusicFolder) {
    const fs::path home = homeFolder();
    const fs::path music = home / "Music & more";
    setenv("HOME", home.c_str(), 1);
    setenv("XDG_CONFIG_HOME", (home / "config").c_str(), 1);
    runTool("medialister");
    EXPECT_EQ(exported(), "Album[]Artist[]");

    fs::create_directories(home / "config");
    std::ofstream(home / "config/user-dirs.dirs") << "XDG_MUSIC_DIR=\"$HOME/Music & more\"\n";
    makeTrack(music / "b/2.mp3", {"title=Second", "album=散歩", "artist=A", "track=2/2"});
    makeTrack(music / "b/9.mp3", {"title=First", "album=散歩", "artist=b", "track=1"});
    makeTrack(music / "third\t.mp3", {"album=散歩", "artist=C", "track=3"});
    makeTrack(music / "plain.WAV", {});
    std::ofstream(music / "broken.mp3") << "no sound";
    for (const char* run : {"read", "remembered"}) {
        runTool("medialister");
        EXPECT_EQ(exported(), "Album[散歩:First,Second,third ,]Artist[A:Second,b:First,C:third ,]")
            << run;
    }

    // What has changed is read again, what is gone disappears.
    makeTrack(music / "b/9.mp3", {"title=Renamed", "album=Z", "artist=B"});
    fs::remove(music / "b/2.mp3");
    fs::remove(music / "third\t.mp3");
    runTool("medialister");
    EXPECT_EQ(exported(), "Album[Z:Renamed,]Artist[B:Renamed,]");
}

TEST(Medialister, KeepsDiscsAndNamesakesApartAndFollowsLinksOnce) {
    const fs::path home = homeFolder() / "collector", music = home / "Music";
    setenv("HOME", home.c_str(), 1);
    setenv("XDG_CONFIG_HOME", (home / "no config").c_str(), 1);
    const std::pair<const char*, std::vector<std::string>> files[] = {
        {"Music/w.mp3", {"album=Double", "disc=2/2", "track=1", "artist=Ann"}},
        {"Music/x.mp3", {"album=Double", "disc=1/2", "track=2", "artist=Ann "}},
        {"Music/y.mp3", {"album=Double ", "track=1"}},
        {"Music/b1.mp3", {"album=Best", "album_artist=B", "track=1"}},
        {"Music/a2.mp3", {"album=Best", "album_artist=A", "track=2"}},
        {"Music/c/c1.mp3", {"album=Hits", "track=1", "artist=Bj\u00F6rk"}},
        {"Music/c/c2.mp3", {"album=Hits", "track=2", "artist=Bjo\u0308rk"}},
        {"disk/d1.mp3", {"album=Hits", "track=1"}},
        {"disk/d2.mp3", {"album=Hits", "track=2"}},
        // One album each: only a guest's track names whose it is, or a number is given twice.
        {"Music/p1.mp3", {"album=Party", "track=1"}},
        {"Music/p2.mp3", {"album=Party", "album_artist=Ann", "track=2"}},
        {"Music/p3.mp3", {"album=Party", "track=3"}},
        {"Music/s/a/s3.mp3", {"album=Sampler", "track=3"}},
        {"Music/s/b/s1.mp3", {"album=Sampler", "track=1"}},
        {"Music/s/c/s2.mp3", {"album=Sampler", "track=2"}},
        {"Music/s/d/s1 too.mp3", {"album=Sampler", "track=1"}},
        // A single song of another album.
        {"Music/g/g1.mp3", {"album=Gold", "track=1"}},
        {"Music/g/g2.mp3", {"album=Gold", "track=2"}},
        {"Music/g3.mp3", {"album=Gold", "album_artist=Ann", "track=1"}},
    };
    for (const auto& [name, tags] : files)
        makeTrack(home / name, tags);
    fs::create_directory_symlink(home / "disk", music / "d");
    fs::create_directory_symlink(home / "disk", music / "d again");
    fs::create_directory_symlink(music, home / "disk/back");
    fs::create_directory_symlink(home / "gone", music / "broken");
    for (const char* run : {"read", "remembered"}) {
        runTool("medialister");
        EXPECT_EQ(exported(), "Album[Best:a2,b1,Double:y,x,w,Gold:g1,g2,g3,Hits:c1,c2,d1,d2,"
                              "Party:p1,p2,p3,Sampler:s1,s1 too,s2,s3,]"
                              "Artist[Ann:x,w,Bj\u00F6rk:c1,c2,]")
            << run;
    }
}

TEST(Medialister, ReadsOldTagsAndListsOnlyWhatPlays) {
    const fs::path home = homeFolder(), music = home / "Music";
    setenv("HOME", home.c_str(), 1);
    setenv("XDG_CONFIG_HOME", (home / "no config").c_str(), 1);
    makeTrack(home / "bare.mp3", {}, {"-id3v2_version", "0", "-write_xing", "0"});
    const std::string sound = platform::readFile(home / "bare.mp3").value();
    const auto oldest = [&](std::string artist) {
        artist.resize(30);
        return sound + "TAG" + "t" + std::string(29, 0) + artist + std::string(65, 0);
    };
    const auto second = [&](char coding, const std::string& artist) {
        const auto size = [](size_t value) { return std::string(3, 0) + char(value); };
        const std::string frame =
            "TPE1" + size(artist.size() + 1) + std::string(2, 0) + coding + artist;
        return std::string("ID3\4\0\0", 6) + size(frame.size()) + frame + sound;
    };
    const std::pair<std::string, std::string> files[] = {
        {"1.mp3", oldest("1 Bj\xF6rn")},
        {"2.mp3", oldest("2 \x8E\x55\x95\xE0")},
        {"3.mp3", second(0, "3 \x8E\x55\x95\xE0")},
        {"4.mp3", second(3, "4 Pérez")}, // as Latin-1 it would be valid in 932
        {"back\\slash.mp3", oldest("no")},
        {"caf\xE9.mp3", oldest("no")},
        {"list.mp3", "ffconcat version 1.0\nfile pipe.wav\n"},
    };
    fs::create_directories(music);
    for (const auto& [name, content] : files)
        std::ofstream(music / name) << content;
    mkfifo((music / "pipe.wav").c_str(), 0600); // whoever follows the list waits for ever

    setenv("LC_ALL", "ja_JP.UTF-8", 1);
    runTool("medialister");
    EXPECT_EQ(exported(), "Album[]Artist[1 Björn:t,2 散歩:t,3 散歩:3,4 Pérez:4,]");
    EXPECT_NE(platform::readFile(home / "ErrorLog.err").value_or("").find("slash.mp3"),
              std::string::npos);
    setenv("LC_ALL", "en_US.UTF-8", 1);
    runTool("medialister");
    EXPECT_TRUE(exported().starts_with("Album[]Artist[1 Björn:t,2 ŽU•à:t,")) << exported();
    unsetenv("LC_ALL");
}

TEST(Cdlauncher, StartsTheProgramOfTheUsersLanguage) {
    const fs::path disc = homeFolder() / "disc";
    for (const char* language : {"ENG", "JPN"}) {
        fs::create_directories(disc / "BIN" / language);
        const fs::path program = disc / "BIN" / language / "Autorun.exe";
        std::ofstream(program) << "#!/bin/sh\necho " << language << " > started\n";
        fs::permissions(program, fs::perms::owner_all);
    }
    const std::pair<const char*, std::string> languages[] = {
        {"ja_JP.UTF-8", "JPN"}, {"de_DE.UTF-8", "ENG"}, {"C", "ENG"}};
    for (const auto& [locale, expected] : languages) {
        setenv("LC_ALL", locale, 1);
        fs::remove(disc / "started");
        runTool("cdlauncher", disc);
        std::string started;
        for (int i = 0; i < 500 && started.empty(); ++i) {
            usleep(10'000);
            std::ifstream(disc / "started") >> started;
        }
        EXPECT_EQ(started, expected) << locale;
    }
    fs::remove_all(disc);
    fs::create_directories(disc);
    runTool("cdlauncher", disc); // nothing there: no complaint
}

} // namespace
