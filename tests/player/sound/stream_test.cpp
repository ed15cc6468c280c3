#include <gmock/gmock.h>

#include "base/program.h"
#include "base/record.h"
#include "platform/files/paths.h"
#include "platform/modules/resource_module.h"
#include "player/paths/paths.h"
#include "player/sound/kovafilter.h"
#include "tests/player/sound/mixer.h"
#include "tests/player/sound/plain_analysis.h"
#include "tests/player/sound/tones.h"

using namespace testing;
using STREAMCTRL1::STREAMCTRL;

namespace {

constexpr int kRate = STREAMCTRL::kSampleRate, kCycle = STREAMCTRL::kCycleFrames;

TEST(Analysis, EqualsThePlainForm) {
    // Drum beats that get faster and louder, then silence.
    std::vector<float> left, stereo;
    for (const auto& [perSecond, peak] : {std::pair{1, 0.2f}, {4, 0.6f}, {15, 1.0f}, {1, 0.0f}})
        for (int i = 0; i < 4 * kRate; ++i)
            left.push_back(i % (kRate / perSecond) < 400 ? peak * std::sin(float(i) * 0.3f) : 0);
    for (const float sample : left)
        stereo.insert(stereo.end(), 2, sample);
    const std::vector<SoundAnalysis> expected = analysePlainly(stereo, kRate);
    ASSERT_LT(expected[0].beat, expected[1].beat);
    ASSERT_EQ(expected[2].beat, 1);
    ASSERT_EQ(expected[3], (SoundAnalysis{0, 0}));

    SOUND_ANALYSER analyser(kRate);
    constexpr size_t kChunk = 1999; // so that windows end within chunks
    for (size_t at = 0; at < left.size(); at += kChunk) {
        const size_t count = std::min(kChunk, left.size() - at), ended = (at + count) / (4 * kRate);
        analyser.Process(&left[at], &left[at], int(count));
        ASSERT_EQ(analyser.GetValues(), (ended ? expected[ended - 1] : SoundAnalysis{0, 0})) << at;
    }
}

TEST(Analysis, TheFilterHoldsBackAndLosesNothing) {
    struct : platform::SoundInput {
        void setChunkSize(int) override {}
        void newSegment(double) override { left.clear(); }
        void receive(const int16_t* frames, int count) override {
            for (int i = 0; i < count; ++i)
                left.push_back(frames[2 * i] > 5000);
        }
        void endOfStream() override {}
        void beginFlush() override {}
        std::vector<int> left;
    } end;
    KOVAFILTER filter(10);
    filter.SetOutput(&end);
    filter.SetBlockSize(4);
    filter.setChunkSize(16);
    filter.Run();
    const std::vector<int16_t> loud(32, 10000);

    filter.receive(loud.data(), 13);
    filter.newSegment(1); // a seek forgets them
    filter.receive(loud.data(), 13);
    EXPECT_THAT(end.left, IsEmpty());
    filter.receive(loud.data(), 1);
    EXPECT_THAT(end.left, SizeIs(4));
    filter.endOfStream();
    EXPECT_THAT(end.left, ElementsAre(1, 1, 1, 1, 1, 1, 1, 1, 1, 1, 1, 1, 1, 1, 0, 0));
}

class Stream : public Test {
protected:
    Stream() {
        stream.Init(keepFeed, &robot, root);
        stream.OpenWithoutDevice();
    }
    void run(int cycles) {
        for (int i = 0; i < cycles; ++i) {
            mixer.cycle(stream);
            computer.insert(computer.end(), mixer.output.begin(), mixer.output.end());
        }
    }
    void forget() { robot = computer = {}; }
    static ptrdiff_t onset(const std::vector<float>& sound) {
        return std::ranges::find_if(sound, [](float x) { return std::abs(x) > 0.1f; }) -
               sound.begin();
    }
    std::string saved() {
        FILEWRITER writer;
        writer.OpenMemory();
        EXPECT_TRUE(stream.Save(writer));
        return {reinterpret_cast<const char*>(writer.GetMemoryData()), writer.GetSize()};
    }
    bool load(const std::string& bytes) {
        FILEREADER reader;
        reader.OpenMemory(bytes);
        return stream.Load(reader);
    }

    SoundFolder folder;
    KOVACTRLMANAGER1::SilentKova root;
    std::vector<float> robot, computer;
    STREAMCTRL stream;
    Mixer mixer;
};

TEST_F(Stream, TheComputerHearsTheSoundLaterThanTheRobot) {
    const WSTRING tone = makeTone(folder, "tone.wav", 1000, 0.5);
    const std::pair<int, int> delays[] = {
        {0, 0}, {50, 4800}, {200, kCycle + 9600}, {-7, 0}, {INT_MAX, kCycle + 3 * kRate}};
    for (const auto& [milliseconds, frames] : delays) {
        forget();
        stream.SetDelay(milliseconds);
        ASSERT_TRUE(stream.StartSound(tone));
        EXPECT_TRUE(stream.IsPlaying());
        run(30);
        EXPECT_TRUE(stream.GetSoundState());
        EXPECT_EQ(onset(computer) - onset(robot), frames) << milliseconds;
        EXPECT_THAT(tonesIn(computer, kRate), ElementsAre(FieldsAre(1000, Ge(460))));
    }
    EXPECT_EQ(stream.GetAnalysis(), (SoundAnalysis{0, 0}));
    EXPECT_FALSE(stream.StartSound(u""));
    EXPECT_EQ(stream.GetAnalysis(), SoundAnalysis());
}

TEST_F(Stream, EachMicrophoneIsHeardOnTheOtherSideAlone) {
    std::ranges::fill(mixer.microphone, 0.25f);
    const std::vector<float> heard(kCycle, 0.5f);
    const float* const channels[] = {heard.data()};
    stream.SetLocalMute(true);
    stream.SetMixCapture(true);

    stream.QueueRobotSound(1, kCycle - 1, channels);
    run(1);
    EXPECT_THAT(robot, Each(0.25f));
    EXPECT_THAT(computer, Each(0.0f)); // less than a cycle waits
    forget();
    stream.SetMixCapture(false);
    stream.QueueRobotSound(1, 1, channels);
    run(1);
    EXPECT_THAT(robot, Each(0.0f));
    EXPECT_THAT(computer, Each(0.5f));

    forget();
    for (int i = 0; i < 120; ++i)
        stream.QueueRobotSound(1, kCycle, channels);
    run(120);
    EXPECT_EQ(std::ranges::count(computer, 0.5f), 100 * kCycle);
}

TEST_F(Stream, ASpeechBelongsToItsId) {
    EXPECT_FALSE(stream.SpeakTextWithVoice(1, u"nobody", VOICE_PARAMS::defaults(), u"Hello"));
    ASSERT_TRUE(stream.SpeakText(7, u"nobody", u"Hello, how are you?"));
    stream.StopSpeech(1);
    EXPECT_FALSE(stream.IsSpeaking(1));
    run(4);
    EXPECT_TRUE(stream.IsSpeaking(7));
    EXPECT_GT(audibleMs(robot, kRate), 100);
    stream.StopSpeech(7);
    EXPECT_FALSE(stream.IsPlaying());
}

TEST_F(Stream, KeepsVolumesAndVoicesAndDistrustsTheFile) {
    const std::string fresh = saved();
    const double one = 1;
    EXPECT_EQ(fresh.substr(0, 12),
              std::string("\4\0\0\0", 4) + std::string(reinterpret_cast<const char*>(&one), 8));
    VOICE_PRESET_LIST presets;
    stream.GetVoicePresets(&presets);
    const WSTRING voice = presets.begin()->name;
    presets.SetParams(voice, {0.125, 0.25, 0.75, 0.5});
    presets.SelectDefault(voice);
    presets.Add(u"uninstalled", {});
    stream.SetVoicePresets(presets);
    stream.SetRobotVolume(0.25);
    stream.SetLocalMute(true);
    const std::string changed = saved();

    ASSERT_TRUE(load(fresh));
    EXPECT_FALSE(load("\5" + changed.substr(1)));
    EXPECT_FALSE(load(changed.substr(0, changed.size() - 1)));
    EXPECT_EQ(saved(), fresh);
    ASSERT_TRUE(load(changed));
    EXPECT_EQ(saved(), changed);

    FILEWRITER writer;
    writer.OpenMemory();
    presets.SetParams(voice, {NAN, -1, 7, 0.5});
    writeFields(writer, uint32_t(4), double(NAN), 1e9, false, false, presets);
    ASSERT_TRUE(load({reinterpret_cast<const char*>(writer.GetMemoryData()), writer.GetSize()}));
    EXPECT_EQ(saved().substr(0, 22), fresh.substr(0, 22));
    VOICE_PARAMS params;
    ASSERT_TRUE(stream.GetVoicePreset(nullptr, nullptr, &params));
    EXPECT_EQ(params, (VOICE_PARAMS{0.5, 0.5, 0.5, 0.5}));
}

TEST_F(Stream, OnlyADefaultVoiceThatTheOwnerChoseIsStored) {
    const auto stored = [](const SPEECH_VOICES& all) {
        return all.storedPresets().GetDefaultName();
    };
    SPEECH_VOICES voices;
    VOICE_PRESET_LIST list;
    voices.GetPresets(&list);
    const WSTRING own = list.GetDefaultName(), other = list.begin()->name;
    ASSERT_NE(own, other);
    for (const auto& [chosen, kept] : {std::pair(own, WSTRING()), {other, other}, {own, {}}}) {
        list.SelectDefault(chosen);
        voices.SetPresets(list);
        EXPECT_EQ(stored(voices), kept);
    }
    voices.setStoredPresets(list); // chosen under another language
    voices.SetPresets(list);
    EXPECT_EQ(stored(voices), own);
}

TEST_F(Stream, EachSpokenTextSoundsInTheVoiceOfItsLanguage) {
    std::vector<int> ids = {170501, 170502, 170503, 170601, 170701, 170706, 300605, 300703,
                            300704, 300705, 300706, 300707, 302800, 302801, 302802};
    for (int id = 301800; id <= 301807; ++id)
        ids.push_back(id);
    VOICE_PRESET_LIST presets;
    stream.GetVoicePresets(&presets);
    for (const std::string language : {"default", "Japan"}) {
        const auto* module = platform::ResourceModule::load(platform::nativePath(
            GetProgramFolder().Concat(wide("Language/" + language + ".dll")).view()));
        ASSERT_TRUE(module);
        const auto voice = std::ranges::find_if(presets, [&](const VOICE_PRESET& preset) {
            return preset.name.Find(module->text(202500).c_str()) >= 0;
        });
        ASSERT_NE(voice, presets.end());
        for (const int id : ids) {
            const std::u16string text = module->text(id);
            EXPECT_EQ(std::ranges::any_of(text, [](char16_t unit) { return unit >= 0x3000; }),
                      language == "Japan")
                << id;
            forget();
            ASSERT_TRUE(stream.SpeakText(1, voice->name, text.c_str())) << language << id;
            run(8);
            EXPECT_GT(audibleMs(robot, kRate), 100) << language << id;
        }
    }
}

} // namespace
