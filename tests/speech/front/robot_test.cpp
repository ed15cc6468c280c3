#include "speech/front/lumextts.h"
#include "tests/linkclient/link_fixture.h"

TEST_F(Link, LetsTheRobotSpeak) {
    CLUMEXTTS speech;
    ASSERT_EQ(speech.Init(), kTtsOk);
    open();
    EXPECT_EQ(speech.Speak(link.get(), "はい。"), kTtsRefused) << "its loudspeaker is not open";
    ASSERT_EQ(link->AudioSendOpen(3), 0);
    ASSERT_EQ(link->RequestNetService(4), 1);
    ASSERT_TRUE(observer.waitForReport(kService, 1536));

    speech.SetOutputFormat(kTts22050x16);
    EXPECT_EQ(speech.Speak(link.get(), "はい。"), kTtsRefused) << "it knows no such rate";
    speech.SetOutputFormat(kTts16000x16);
    ASSERT_EQ(speech.Speak(link.get(), "はい。"), kTtsOk);
    EXPECT_EQ(speech.Speak(link.get(), "はい。"), kTtsRefused) << "it is still speaking";
    EXPECT_TRUE(
        platform::pumpUntil([&] { return link->GetStateNetAudio() == kAudioStopped; }, 10'000));
    EXPECT_GT(robot.seen().sound.size(), 8000u);
}
