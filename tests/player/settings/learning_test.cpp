// What the dictionary dialog does to the voices that are speaking meanwhile.
#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "platform/text/unicode.h"
#include "player/speech/speech_voices.h"
#include "player/speech/wavefiles.h"

#include <gtest/gtest.h>

namespace {

TEST(Learning, AWordCountsAtOnceForEverySpeakerAlsoWhileOneIsAtWork) {
    SPEECH_VOICES chat;
    SPEECH_ENGINE dialog;
    int native = 0;
    while (native < chat.GetEngineCount() && !chat.IsNativeEngine(native))
        ++native;
    const WSTRING voice = chat.GetEngineName(native);
    const auto spoken = [&] {
        const std::string path = platform::dataFolder() + "name.wav";
        EXPECT_TRUE(chat.MakeWaveWithPreset(voice, u"月見里", platform::toWide(path).c_str()));
        return platform::readFile(path).value_or("").size();
    };
    const size_t unlearnt = spoken();

    WSTRING news;
    for (int i = 0; i < 20; ++i)
        news.Append(u"月見里さんが、今日のニュースを読みます。");
    RSSWAVEFILES1::WAVEFILES feed(platform::toWide(platform::dataFolder()));
    ASSERT_TRUE(feed.Start(news, VOICE_PARAMS::defaults(), voice));
    do {
        ASSERT_TRUE(dialog.AddWord(kTtsLexiconNative, u"月見里", u"やまなしやまなしやまなし",
                                   kTtsPartFirstNative));
        EXPECT_GT(spoken(), unlearnt * 3 / 2);
        ASSERT_TRUE(dialog.DeleteWord(kTtsLexiconNative, 0));
        EXPECT_EQ(spoken(), unlearnt);
    } while (!feed.IsFinished());
    EXPECT_GT(feed.GetFileCount(), 0);
}

} // namespace
