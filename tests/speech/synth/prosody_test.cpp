#include "speech/synth/character.h"
#include "speech/synth/dataprs.h"
#include "speech/synth/emoparam.h"
#include "speech/synth/prosodytext.h"
#include "speech/synth/result.h"

#include <gtest/gtest.h>

#include <cstring>

using namespace synth;

TEST(ProsodyLists, DrawPitchOnAndKeepVolumeLevel) {
    CDataPrs prosody;
    EXPECT_EQ(prosody.PitchAt(5), 100);
    EXPECT_EQ(prosody.VolumeAt(5), 100);
    prosody.AddPitch(100, 90);
    prosody.AddPitch(100, 80);
    prosody.AddPitch(200, 100);
    prosody.AddVolume(100, 80);
    prosody.AddVolume(200, 100);
    ASSERT_EQ(prosody.PitchPoints().size(), 2u);
    EXPECT_EQ(prosody.PitchAt(150), 90);
    EXPECT_EQ(prosody.PitchAt(50), 70);
    EXPECT_EQ(prosody.PitchAt(500), 100);
    EXPECT_EQ(prosody.PitchAt(120), 84) << "searching back";
    EXPECT_EQ(prosody.VolumeAt(50), 80);
    EXPECT_EQ(prosody.VolumeAt(150), 90);
}

TEST(ProsodyLists, NeverGlideToARest) {
    CDataPrs prosody;
    for (const auto& [time, period] : {std::pair{0, 0}, {100, 80}, {200, 60}, {300, 0}})
        prosody.AddPitch(time, static_cast<int16_t>(period));
    EXPECT_EQ(prosody.PitchAt(50), 80);
    EXPECT_EQ(prosody.PitchAt(150), 70);
    EXPECT_EQ(prosody.PitchAt(290), 60);
    EXPECT_EQ(prosody.PitchAt(300), 0);
}

TEST(ProsodyLists, JoinAtTheLastLabel) {
    CDataPrs first, second;
    first.AddLabel(0, {'k', 'a'});
    first.AddLabel(1000, {'P', 'P'});
    first.AddPitch(1200, 100);
    second.AddLabel(0, {'t', 'a'});
    second.AddLabel(500, {'P', 'P'});
    second.AddPitch(100, 50);
    second.AddPitch(300, 60);
    first.Append(second);
    EXPECT_EQ(writeProsodyText(first), "[LABEL]\n       0    ka\n    1000    ta\n    1500    PP\n"
                                       "[PITCH]\n    1200    100\n    1300    60\n[VOLUME]\n");
}

TEST(ProsodyText, CountsFromTheVoicesOwnValues) {
    const BaseValues bases{.pitch = 100, .speed = 100, .volume = 100, .emotionPitch = 50};
    CDataPrs prosody;
    ASSERT_EQ(
        readProsodyText("120 ka\r\n[PITCH_BASE] 200\r\n[SPEED_BASE] 50\r\n[VOLUME_BASE] 50\r\n"
                        "[LABEL]\r\n0 .k\r\n1000  ka\r\n[PITCH]\r\n1000 84\r\n"
                        "[VOLUME]\r\n1000 60\r\n",
                        prosody, bases),
        Ok);
    ASSERT_EQ(prosody.LabelCount(), 2);
    EXPECT_EQ(prosody.LabelTime(1), 500);
    EXPECT_EQ(prosody.PitchAt(500), 168);
    EXPECT_EQ(prosody.VolumeAt(500), 120);

    ASSERT_EQ(
        readProsodyText("[USE_EMO_ATTRIBUTES]\n[PITCH_BASE] 100\n[PITCH]\n0 80", prosody, bases),
        Ok);
    EXPECT_EQ(prosody.PitchAt(0), 160);
}

TEST(ProsodyText, RefusesWhatItCannotRead) {
    for (const char* text :
         {"[PITCH]\n120 ka", "[LABEL]\n120 k", "[LABEL]\n-5 ka", "[PITCH_BASE]\n",
          "[PITCH_BASE] 0\n", "[VOLUME_BASE] 0", "[PITCH]\n0 99999", "[LABEL]\n99999999999 ka"}) {
        CDataPrs prosody;
        prosody.AddPitch(0, 1);
        EXPECT_EQ(readProsodyText(text, prosody, {}), BadProsodyText) << text;
        EXPECT_TRUE(prosody.PitchPoints().empty()) << text;
    }
    CDataPrs prosody;
    EXPECT_EQ(readProsodyText("[LABEL]\n0 PP\n2000 ka\n1700 aa", prosody, {}), Ok)
        << "times may fall";
}

TEST(Emotion, MixesWithTheNeutralVoice) {
    CEmoParam emotion;
    emotion.SetDefaultEmotion(1, 50);
    EXPECT_EQ(emotion.pitch, 100);
    EXPECT_EQ(emotion.accent, 92);
    EXPECT_EQ(emotion.volume, 104);
    EXPECT_EQ(emotion.duration, 102);
    EXPECT_EQ(emotion.emphasisLength, 180);
    emotion.SetDefaultEmotion(0, 100);
    EXPECT_EQ(emotion.accent, 166);
    EXPECT_EQ(emotion.volumeSlope[2], -2);
    const CEmoParam neutral;
    for (const auto& [number, strength] : {std::pair{3, 100}, {0, -1}}) {
        emotion.SetDefaultEmotion(static_cast<int16_t>(number), static_cast<int16_t>(strength));
        EXPECT_EQ(std::memcmp(&emotion, &neutral, sizeof neutral), 0) << number;
    }
}

TEST(Character, FiltersOnlyWhenSwitchedOn) {
    const std::vector<int16_t> sound = {1000, -2000, 3000, -4000, 5000, 6000, 30000, -30000};
    CCharacter character;
    auto samples = sound;
    character.PostFilter(samples.data(), static_cast<long>(samples.size()));
    EXPECT_EQ(samples, sound);

    character.modulationSwitch = 1;
    character.modulationPeriod = 4;
    character.modulationDepth = 10;
    character.PostFilter(samples.data(), static_cast<long>(samples.size()));
    EXPECT_EQ(samples, (std::vector<int16_t>{900, -2000, 3300, -4000, 4500, 6000, 32767, -30000}));

    samples = sound;
    character.modulationSwitch = 0;
    character.delaySwitch = 1;
    character.delayPeriod = 4;
    character.delayDepth = 2;
    character.delayOffset = 1;
    character.delayedGain = 50;
    character.PostFilter(samples.data(), static_cast<long>(samples.size()));
    EXPECT_EQ(samples, (std::vector<int16_t>{0, -4000, 6000, -1000, 8000, -9000, 30000, -30000}));
}

TEST(Character, RestsWithPeriodsThatAreNone) {
    CCharacter character;
    character.delaySwitch = character.modulationSwitch = 1;
    for (const int16_t period : {-3, 0, 1}) {
        character.delayPeriod = character.modulationPeriod = period;
        int16_t samples[] = {1, 2, 3};
        character.PostFilter(samples, 3);
        EXPECT_EQ(samples[0], 1);
    }
}

TEST(Character, ComesFromABlockOfItsOwnKind) {
    char block[CCharacter::kBlockSize] = {0x25, 0x01, 0x02, 0x20, 1};
    CCharacter character;
    EXPECT_EQ(character.SetDataBaseAdr(block), Ok);
    EXPECT_EQ(character.warpSwitch, 1);
    EXPECT_EQ(character.warpStep, 0);
    block[0] = 0;
    character.Init();
    EXPECT_EQ(character.SetDataBaseAdr(block), BadVoiceData);
    EXPECT_EQ(character.warpStep, 110);
}
