#include "speech/front/lumextts.h"
#include "tests/linkclient/link_fixture.h"

TEST_F(Link, LetsTheRobotSpeak) {
    CLUMEXTTS speech;
    ASSERT_EQ(speech.Init(), LUMEXTTS_OK);
    open();
    EXPECT_EQ(speech.Speak(link.get(), "はい。"), LUMEXTTS_REFUSED)
        << "its loudspeaker is not open";
    ASSERT_EQ(link->AudioSendOpen(3), 0);
    ASSERT_EQ(link->RequestNetService(4), 1);
    ASSERT_TRUE(observer.waitForReport(kService, 1536));

    speech.SetOutputFormat(LUMEXTTS_22050_16);
    EXPECT_EQ(speech.Speak(link.get(), "はい。"), LUMEXTTS_REFUSED) << "it knows no such rate";
    speech.SetOutputFormat(LUMEXTTS_16000_16);
    ASSERT_EQ(speech.Speak(link.get(), "はい。"), LUMEXTTS_OK);
    EXPECT_EQ(speech.Speak(link.get(), "はい。"), LUMEXTTS_REFUSED) << "it is still speaking";
    EXPECT_TRUE(
        platform::pumpUntil([&] { return link->GetStateNetAudio() == AUDIO_STOPPED; }, 10'000));
    EXPECT_GT(robot.seen().sound.size(), 8000u);
}
