#include "audio/pcm/wavefilereader.h"
#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "platform/text/unicode.h"
#include "player/speech/rss_player.h"
#include "player/speech/spoken_pieces.h"
#include "player/speech/text_splitter.h"
#include "player/speech/wavefiles.h"
#include "tests/support/soon.h"

#include <gmock/gmock.h>

#include <algorithm>

namespace {

using RSSWAVEFILES1::WAVEFILES;

std::u16string times(int count, std::u16string_view text = u"a") {
    std::u16string all;
    while (count-- > 0)
        all += text;
    return all;
}

TEST(TextSplitter, CutsWhereAReaderWouldPause) {
    const std::pair<std::u16string, std::vector<int>> cases[] = {
        {u"", {}},
        {times(100) + u". " + times(153), {255}},
        {times(600), {255, 255, 90}},
        {times(10) + u". " + times(188) + u", " + times(60), {12, 250}},
        {times(10) + u"。" + times(100) + u"。" + times(200), {112, 200}},
        {times(10) + u"、" + times(100) + u"\u3000" + times(150), {11, 251}},
        {times(100) + u"\u3000" + times(100) + u" " + times(100), {202, 100}},
        {times(254) + u".\r\n" + times(5), {257, 5}},
        {times(254) + u"😀" + times(5), {254, 7}},
    };
    RSSPLAYER1::TEXT_SPLITTER splitter;
    for (const auto& [text, expected] : cases) {
        splitter.Split(text);
        std::vector<int> lengths;
        for (int i = 0; i < splitter.GetCount(); ++i)
            lengths.push_back(splitter.GetPiece(i).GetLength());
        EXPECT_EQ(lengths, expected);
    }
}

class FeedReading : public testing::Test {
protected:
    FeedReading() { writer.SetPrefix(u"article"); }

    /// In seconds.
    double write(const WSTRING& text) {
        EXPECT_TRUE(writer.Start(text, params, voice));
        EXPECT_TRUE(eventually([&] { return writer.IsFinished(); }));
        double seconds = 0;
        for (int i = 0; i < writer.GetFileCount(); ++i) {
            WAVEFILEREADER file;
            int rate = 1;
            EXPECT_TRUE(file.Open(writer.GetFilePath(i)));
            file.GetFormat(nullptr, &rate, nullptr);
            seconds += double(file.GetFrameCount()) / rate;
        }
        return seconds;
    }

    SPEECH_VOICES voices;
    const WSTRING voice = voices.GetEngineName(0);
    const VOICE_PARAMS params = VOICE_PARAMS::defaults();
    const WSTRING folder = platform::toWide(platform::dataFolder());
    WAVEFILES writer{folder};
    const WSTRING endless = times(20'000, u"今日は晴れです。");
};

TEST_F(FeedReading, WritesAFileForEachPieceAndCanBeCancelled) {
    write(times(40, u"今日は晴れです。"));
    ASSERT_EQ(writer.GetFileCount(), 2);
    EXPECT_EQ(writer.GetFilePath(1).GetFileName(), u"article_1.wav");

    writer.Start(endless, params, voice);
    ASSERT_TRUE(eventually([&] { return writer.GetFileCount() > 0; }));
    EXPECT_FALSE(writer.IsFinished()) << "the first piece can be heard before the last is made";
    const std::string first = platform::toUtf8(writer.GetFilePath(0).view());
    EXPECT_TRUE(platform::isFile(first));
    writer.Cancel();
    EXPECT_FALSE(platform::isFile(first));
    EXPECT_EQ(write(u""), 0);
    writer.Start(endless, params, voice); // and is destroyed so
}

TEST_F(FeedReading, MakesNoMoreSoundThanAnybodyListensTo) {
    const PieceOrder order{voice, params, folder, u"long",
                           2 * write(times(30, u"今日は晴れです。"))};
    int pieces = 0;
    writeSpokenPieces(voices, order, endless, false, [&](const WSTRING&) { ++pieces; });
    EXPECT_LT(pieces, 4);
}

TEST_F(FeedReading, SpeaksWhatStandsBetweenTwoPrices) {
    ASSERT_TRUE(voices.IsNativeEngine(0));
    const double withBackslashes = write(u"昨日は\\100だったりんごが、今朝の市場では\\200です。");
    EXPECT_GT(withBackslashes, 0.9 * write(u"昨日は100だったりんごが、今朝の市場では200です。"));
}

TEST_F(FeedReading, SpeaksPathsThatLookLikeSongs) {
    const double path = write(u"昨日の録音はD:\\music\\song\\a.mp3に入っています。");
    EXPECT_GT(path, 0.9 * write(u"昨日の録音はD:music song a.mp3に入っています。"));
}

TEST_F(FeedReading, PlaysEveryTextToItsEndUnlessItIsStopped) {
    constexpr int kRate = 16000, kFrames = 160;
    const STRINGLIST texts = {u"今日は晴れです。", u"", u"明日は雨でしょう。"};
    const double expected = write(texts[0]) + write(texts[2]);

    RSSPLAYER1::RSS_PLAYER player;
    player.SetFolderAndRate(folder, kRate);
    float left[kFrames] = {}, right[kFrames] = {};
    float* const channels[] = {left, right};
    ASSERT_TRUE(player.Start(texts, voice, params));
    int frames = 0;
    while (player.IsPlaying()) {
        frames += player.Read(channels, kFrames) ? 0 : kFrames;
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
    EXPECT_NEAR(double(frames) / kRate, expected, 0.1);
    EXPECT_NE(*std::ranges::max_element(left), 0);

    player.Start(texts, u"no such voice", {});
    ASSERT_TRUE(eventually([&] { return !player.Read(channels, kFrames); }));
    player.Stop();
    EXPECT_FALSE(player.IsPlaying());
    EXPECT_TRUE(player.Read(channels, kFrames));
}

} // namespace
