#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "platform/files/safe_file.h"
#include "player/library/medialist_file.h"
#include "tests/player/media/items.h"
#include "tests/support/programs.h"

using testing::HasSubstr;
using ListFile = Items;

TEST_F(ListFile, TravelsWithItsMusicAndKeepsEveryKind) {
    const std::string home = platform::dataFolder();
    const int list = add<PLAYLIST_FOLDER>(top(SpecialFolder::Playlist), u"朝 & <evening>");
    for (const WSTRING& path : {wide(home + "old/music/a b.v2.asf"), wide(home + "old/lists/c.MP3"),
                                WSTRING(u"D:\\x\\d.wma"), WSTRING(u"\\\\host\\e.wav")})
        addFile(list, path);
    addStation(list, u"Live", u"http://host/live.m3u");
    addStation(list, u"Renamed", u"http://host/plain.asx");
    TTS_MEDIA speech;
    speech.SetInfo(u"one\n\"two\"", u"voice");
    add(list, u"", speech);
    const int motion = db->GetChild(db->GetChild(top(SpecialFolder::Motion), 0), 0);
    db->CopyItemTree(list, -1, motion);
    add<MOTION_MEDIA>(list, u"Unknown to the tables");
    add<FILE_FOLDER>(list, u"A folder");
    CD_MEDIA track;
    track.SetTrack(0, 2);
    track.SetDuration(DurationState::Known, 61500.7);
    add(list, u"", track);
    RSS_MEDIA feed;
    feed.SetFeed({u"http://a/?x&y", u"http://a", {0, 1, 0, 0, 1}, true, 20, true, 3, u"voice"});
    add(list, u"News", feed);

    const std::string file = home + "old/lists/a.zvkl";
    EXPECT_FALSE(WriteMediaListFile(wide(file), list, *db)) << "its folder is missing";
    platform::createFolders(home + "old/lists");
    EXPECT_FALSE(WriteMediaListFile(wide(file), top(SpecialFolder::Playlist), *db));
    ASSERT_TRUE(WriteMediaListFile(wide(file), list, *db));
    EXPECT_EQ(runProgram({"xmllint", "--noout", file}).exitCode, 0);
    EXPECT_THAT(*platform::readFile(file), testing::StartsWith("<?wpl version=\"1.0\"?>"));
    EXPECT_THAT(*platform::readFile(file), HasSubstr(R"(<media src="..\music\a b.v2.asf"/>)"));

    ASSERT_EQ(rename((home + "old").c_str(), (home + "new").c_str()), 0);
    MEDIALIST_READER reader;
    ASSERT_TRUE(reader.Read(wide(home + "new/lists/a.zvkl")));
    const int read = add<PLAYLIST_FOLDER>(top(SpecialFolder::Playlist), reader.GetTitle());
    for (int i = 0; i < reader.GetCount(); ++i)
        db->AddItem(read, *reader.GetItem(i));
    EXPECT_EQ(db->GetItemTitle(read), u"朝 & <evening>");
    ASSERT_THAT(titlesIn(read),
                ElementsAre(u"a b.v2", u"c", u"d", u"e", u"Live", u"plain", u"one\"two\"",
                            db->GetItemTitle(motion), u"Track 3", u"News"));
    EXPECT_EQ(childOf<FILE_MEDIA>(read, 0).GetPath(), wide(home + "new/music/a b.v2.asf"));
    EXPECT_EQ(childOf<FILE_MEDIA>(read, 1).GetPath(), wide(home + "new/lists/c.MP3"));
    EXPECT_EQ(childOf<FILE_MEDIA>(read, 2).GetPath(), u"D:\\x\\d.wma");
    EXPECT_EQ(childOf<FILE_MEDIA>(read, 3).GetPath(), u"\\\\host\\e.wav");
    WSTRING text, engine;
    childOf<RADIO_FOLDER>(read, 4).GetInfo(&text);
    EXPECT_EQ(text, u"http://host/live.m3u");
    childOf<TTS_MEDIA>(read, 6).GetInfo(&text, &engine);
    EXPECT_EQ(text.Concat(engine), u"one\n\"two\"voice");
    double milliseconds = 0;
    EXPECT_EQ(childOf<CD_MEDIA>(read, 8).GetDuration(&milliseconds), DurationState::Known);
    EXPECT_EQ(milliseconds, 61500);
    EXPECT_EQ(childOf<RSS_MEDIA>(read, 9).GetFeed(), feed.GetFeed());
}

TEST_F(ListFile, WhatIsNotUnderstoodIsPassedOverButACutFileIsRefused) {
    const std::string file = platform::dataFolder() + "other.wpl", whole = R"(<Smil><BODY><Seq>
        <Media SRC="sub/song.Mp3"/><media src="http://host/far.mp3"/>
        <media src="list.wpl"/><media src="http://host/a.m3u"/><video/>
        <motion lmscmd="0x7FFFFFFF" mw="0" inf="0"/><motion lmscmd="x"/><cd cd="0" track="1"/>
        <RSS Title="Far" read_ck_num="99" renew_ck_interval="5" contents="many"/></Seq></BODY></Smil>)";
    MEDIALIST_READER reader;
    platform::saveFile(file, whole);
    ASSERT_TRUE(reader.Read(wide(file)));
    ASSERT_EQ(reader.GetCount(), 3);
    EXPECT_EQ(reader.GetTitle(), u"other");
    EXPECT_EQ(reader.GetItem(0)->GetTitle(), u"song");
    EXPECT_EQ(reader.GetItem(1)->as<FILE_MEDIA>()->GetPath(), u"http://host/far.mp3");
    EXPECT_EQ(reader.GetItem(2)->as<RSS_MEDIA>()->GetFeed(),
              (RSS_FEED_RECORD{.renewMinutes = 10, .askEvery = 40}));

    for (const std::string& bytes :
         {whole.substr(0, 90), std::string("\xFF\0\x13<", 4), {}, std::string("<rss/>")}) {
        platform::saveFile(file, bytes);
        EXPECT_FALSE(reader.Read(wide(file)));
        EXPECT_EQ(reader.GetCount(), 0);
    }
}

TEST_F(ListFile, ASpeechTextIsCutToWhatCouldBeTyped) {
    const std::string file = platform::dataFolder() + "long.wpl";
    platform::saveFile(file, "<smil><body><seq><tts str='" + std::string(252, 'a') +
                                 "日本語'/></seq></body></smil>");
    MEDIALIST_READER reader;
    ASSERT_TRUE(reader.Read(wide(file)));
    EXPECT_EQ(reader.GetItem(0)->GetTitle(), wide(std::string(252, 'a') + "日"));
}

TEST_F(ListFile, TheShippedStationsAreAllRead) {
    for (const std::string name : {"radio_init.xml", "Japan/radio_init.xml"}) {
        MEDIALIST_READER reader;
        ASSERT_TRUE(reader.Read(wide(platform::shippedFolder() + "system/" + name)));
        ASSERT_EQ(reader.GetCount(), 6);
        for (int i = 0; i < reader.GetCount(); ++i)
            EXPECT_EQ(reader.GetItem(i)->GetKind(), MediaKind::RadioFolder);
    }
}
