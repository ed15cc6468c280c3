#include "audio/library/wmplibraryquery.h"

#include <gtest/gtest.h>

#include <cstdlib>
#include <filesystem>
#include <fstream>

namespace fs = std::filesystem;

TEST(WmpLibraryQuery, AnswersByAlbumAndByArtist) {
    const fs::path home = getenv("QUILLON_HOME");
    setenv("HOME", home.c_str(), 1);
    setenv("XDG_CONFIG_HOME", (home / "config").c_str(), 1);
    WMPLIBRARY_QUERY query;
    ARRAY<WMPLIBRARY_GROUP> groups;
    EXPECT_FALSE(query.ReadAll(-1, &groups)) << "not open";

    fs::create_directories(home / "config");
    fs::create_directories(home / "music");
    std::ofstream(home / "config/user-dirs.dirs") << "XDG_MUSIC_DIR=\"$HOME/music\"\n";
    const auto make = [&](const char* name, const char* tags) {
        const std::string command =
            "ffmpeg -nostdin -loglevel error -f lavfi -i sine=d=0.1 " + std::string(tags) + " ";
        ASSERT_EQ(std::system((command + (home / "music" / name).string()).c_str()), 0);
    };
    make("1.mp3", "-metadata title=Rain -metadata album=Weather -metadata artist=Ann");
    make("2.mp3", "-metadata title=Snow -metadata album=Weather -metadata artist=Bob");
    make("3.mp3", "-metadata title=Tea -metadata album=Drinks -metadata artist=Ann");

    ASSERT_EQ(query.Open(WMPLIBRARY_QUERY::kAlbums), 0);
    const int32_t weather = query.FindGroup(u"Weather");
    ASSERT_EQ(query.GetMediaCount(weather), 2);
    WSTRING name, source;
    ASSERT_TRUE(query.GetMedia(weather, query.FindMedia(weather, u"Snow"), &name, &source));
    EXPECT_EQ(source, WSTRING::ConstructFromAnsi((home / "music/2.mp3").c_str()));
    EXPECT_EQ(query.FindMedia(weather, u"Tea"), -1);
    EXPECT_FALSE(query.GetMedia(weather, 2, &name, nullptr));
    EXPECT_TRUE(query.GetGroupName(2).IsEmpty());
    for (const auto& [maximum, count] : {std::pair{-1, 2}, {0, 0}, {1, 1}, {5, 2}}) {
        ASSERT_TRUE(query.ReadAll(maximum, &groups));
        EXPECT_EQ(groups.size(), size_t(count));
    }

    ASSERT_EQ(query.Open(WMPLIBRARY_QUERY::kArtists), 0);
    EXPECT_EQ(query.GetMediaCount(query.FindGroup(u"Ann")), 2);
    EXPECT_EQ(query.Open(2), 2);
    EXPECT_EQ(query.GetGroupCount(), 0);
}
