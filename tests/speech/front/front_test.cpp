#include "speech/front/lumextts.h"

#include <gtest/gtest.h>

#include <chrono>
#include <cmath>
#include <cstdlib>
#include <cstring>
#include <filesystem>
#include <fstream>
#include <string>
#include <vector>

namespace {

constexpr char kText[] = "こんにちは。雨が降る。";

class Front : public testing::Test {
protected:
    void SetUp() override { ASSERT_EQ(speech.Init(), LUMEXTTS_OK); }

    std::string nameOf(int index) {
        char name[256];
        return speech.GetTTSEngineName(index, name) == LUMEXTTS_OK ? name : "";
    }
    int indexOf(const std::string& name) {
        int count = 0;
        speech.GetTTSEngineNum(count);
        for (int i = 0; i < count; ++i)
            if (nameOf(i) == name)
                return i;
        return -1;
    }
    std::vector<int16_t> samplesOf(const char* text) {
        std::vector<int16_t> samples(2000000);
        int length = 0;
        EXPECT_EQ(speech.MakePcmData(text, reinterpret_cast<char*>(samples.data()), &length,
                                     static_cast<int>(samples.size() * 2)),
                  LUMEXTTS_OK);
        samples.resize(length / 2);
        return samples;
    }

    CLUMEXTTS speech;
};

double loudness(const std::vector<int16_t>& samples) {
    double squares = 0;
    for (const int16_t sample : samples)
        squares += double(sample) * sample;
    return std::sqrt(squares / static_cast<double>(samples.size()));
}

} // namespace

TEST_F(Front, ListsItsOwnVoicesFirst) {
    int count = 0, voice = -1;
    EXPECT_EQ(speech.GetTTSEngineNum(count), LUMEXTTS_OK);
    ASSERT_GE(count, 2);
    EXPECT_EQ(nameOf(0), "Velt TTS(ZEST3_VOICE.phd7)");
    EXPECT_EQ(speech.GetTTSEngineKind(0), LUMEXTTS_ENGINE_NATIVE);
    EXPECT_EQ(speech.GetTTSEngineKind(2),
              count > 2 ? LUMEXTTS_ENGINE_INSTALLED : LUMEXTTS_ENGINE_NONE);
    for (const int outside : {-1, count}) {
        char name[256];
        EXPECT_EQ(speech.GetTTSEngineName(outside, name), LUMEXTTS_REFUSED);
        EXPECT_EQ(speech.GetTTSEngineKind(outside), LUMEXTTS_ENGINE_NONE);
        EXPECT_EQ(speech.SetVoiceEngine(outside), LUMEXTTS_REFUSED);
    }
    EXPECT_EQ(speech.GetVoiceEngine(&voice), LUMEXTTS_OK);
    EXPECT_EQ(voice, 0);
}

TEST_F(Front, KeepsSettingsWithinTheirRange) {
    EXPECT_EQ(speech.SetVoiceSpeed(100), LUMEXTTS_OK);
    EXPECT_EQ(speech.SetVoiceSpeed(101), LUMEXTTS_REFUSED);
    EXPECT_EQ(speech.GetVoiceSpeed(), 100u);
    EXPECT_EQ(speech.SetOutputFormat(3), LUMEXTTS_REFUSED);
    EXPECT_EQ(speech.GetOutputFormat(), LUMEXTTS_16000_16);
}

TEST_F(Front, MakesSamplesOfEqualLoudnessInEachVoice) {
    const auto first = samplesOf(kText);
    EXPECT_GT(first.size(), 16000u);
    ASSERT_EQ(speech.SetVoiceEngine(1), LUMEXTTS_OK);
    EXPECT_NEAR(20 * std::log10(loudness(samplesOf(kText)) / loudness(first)), 0, 3) << "dB";
    speech.SetVoiceSpeed(100);
    EXPECT_LT(samplesOf(kText).size(), first.size() * 0.6);
    char small[100];
    int length = 0;
    EXPECT_EQ(speech.MakePcmData(kText, small, &length, sizeof small), LUMEXTTS_TOO_LARGE);
    EXPECT_EQ(speech.MakePcmData("", small, &length, sizeof small), LUMEXTTS_SYNTHESIS);
}

TEST_F(Front, WritesWaveFilesInTheChosenFormat) {
    const std::string path = std::string(getenv("QUILLON_HOME")) + "/a.wav";
    struct {
        int format;
        uint32_t rate;
        uint16_t bits;
    } const formats[] = {{0, 22050, 16}, {1, 16000, 16}, {2, 8000, 8}};
    for (const auto& [format, rate, bits] : formats) {
        speech.SetOutputFormat(format);
        ASSERT_EQ(speech.MakeWaveFile(kText, path.c_str()), LUMEXTTS_OK);
        std::ifstream in(path, std::ios::binary);
        const std::string image{std::istreambuf_iterator<char>(in), {}};
        uint32_t writtenRate, size;
        std::memcpy(&writtenRate, image.data() + 24, 4);
        std::memcpy(&size, image.data() + 40, 4);
        EXPECT_EQ(writtenRate, rate);
        EXPECT_EQ(image[34], bits);
        EXPECT_EQ(size, image.size() - 44);
    }
    EXPECT_EQ(speech.MakeWaveFile(kText, "/nowhere/a.wav"), LUMEXTTS_WAVE_FILE);
    CLUMEXTTS silent(1);
    silent.Init();
    EXPECT_EQ(silent.MakeWaveFile(kText, path.c_str()), LUMEXTTS_REFUSED);
}

TEST_F(Front, SharesTheTextEngineWithOtherObjects) {
    CLUMEXTTS other;
    ASSERT_EQ(other.Init(), LUMEXTTS_OK);
    other.End();
    int count = -1;
    EXPECT_EQ(other.GetTTSEngineNum(count), LUMEXTTS_NO_ENGINE);
    EXPECT_EQ(count, 0);
    EXPECT_FALSE(samplesOf(kText).empty());
}

TEST_F(Front, SpeaksUntilAllIsHeard) {
    const double seconds = samplesOf("あめ。").size() / 16000.0;
    const auto start = std::chrono::steady_clock::now();
    EXPECT_EQ(speech.Speak(nullptr, "あめ。"), LUMEXTTS_OK);
    const double passed =
        std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count();
    EXPECT_GE(passed, seconds * 0.95);
    EXPECT_EQ(speech.Speak(nullptr, ""), LUMEXTTS_SYNTHESIS);
}

TEST_F(Front, LearnsWordsForItsOwnVoices) {
    char word[] = "狐丸", reading[] = "こんまる", text[256];
    int count = -1;
    ASSERT_EQ(speech.GetWordNumInLexicon(LUMEXTTS_LEXICON_NATIVE, count), LUMEXTTS_OK);
    ASSERT_EQ(count, 0);
    const auto before = samplesOf("狐丸。").size();
    ASSERT_EQ(speech.AddWordInLexicon(LUMEXTTS_LEXICON_NATIVE, word, reading, E_LUMEXTTS_PART(6)),
              LUMEXTTS_OK);
    speech.GetWordNumInLexicon(LUMEXTTS_LEXICON_NATIVE, count);
    ASSERT_EQ(count, 1);
    EXPECT_EQ(speech.GetWordInLexicon(LUMEXTTS_LEXICON_NATIVE, 0, text), LUMEXTTS_OK);
    EXPECT_STREQ(text, word);
    EXPECT_EQ(speech.GetPartInLexicon(LUMEXTTS_LEXICON_NATIVE, 0, text), LUMEXTTS_OK);
    EXPECT_STREQ(text, "固有名詞");
    EXPECT_NE(samplesOf("狐丸。").size(), before) << "in use at once";
    EXPECT_EQ(speech.DeleteWordInLexicon(LUMEXTTS_LEXICON_NATIVE, 1), LUMEXTTS_NO_ENTRY);
    EXPECT_EQ(speech.DeleteWordInLexicon(LUMEXTTS_LEXICON_NATIVE, 0), LUMEXTTS_OK);
    EXPECT_EQ(samplesOf("狐丸。").size(), before);
    EXPECT_EQ(speech.AddWordInLexicon(LUMEXTTS_LEXICON_NATIVE, word, reading, E_LUMEXTTS_PART(29)),
              LUMEXTTS_BAD_PART);
}

TEST_F(Front, LearnsWordsForInstalledVoices) {
    const int english = indexOf("English (America)");
    if (english < 0)
        GTEST_SKIP() << "no other voices on this computer";
    speech.SetVoiceEngine(english);
    const auto before = samplesOf("zz").size();
    char word[] = "zz", reading[] = "a very long reading", text[256] = "x";
    EXPECT_EQ(speech.AddWordInLexicon(LUMEXTTS_LEXICON_ENGLISH, word, reading, E_LUMEXTTS_PART(5)),
              LUMEXTTS_WORD_PART);
    EXPECT_EQ(speech.AddWordInLexicon(LUMEXTTS_LEXICON_JAPANESE, word, reading, LUMEXTTS_PART_NOUN),
              LUMEXTTS_WORD_READING);
    ASSERT_EQ(speech.AddWordInLexicon(LUMEXTTS_LEXICON_ENGLISH, word, reading, LUMEXTTS_PART_VERB),
              LUMEXTTS_OK);
    EXPECT_GT(samplesOf("zz").size(), before * 1.3);
    int count = -1;
    speech.GetWordNumInLexicon(LUMEXTTS_LEXICON_JAPANESE, count);
    EXPECT_EQ(count, 0);
    EXPECT_EQ(speech.GetPartInLexicon(LUMEXTTS_LEXICON_ENGLISH, 0, text), LUMEXTTS_OK);
    EXPECT_STREQ(text, "Verb");
    EXPECT_EQ(speech.DeleteWordInLexicon(LUMEXTTS_LEXICON_ENGLISH, 1), LUMEXTTS_NO_WORD);
    EXPECT_EQ(speech.DeleteWordInLexicon(LUMEXTTS_LEXICON_ENGLISH, 0), LUMEXTTS_OK);
    EXPECT_EQ(speech.GetPartInLexicon(E_LUMEXTTS_LEXICON(5), 0, text), LUMEXTTS_NO_LEXICON_KIND);
    EXPECT_STREQ(text, "");

    const std::string path = std::string(getenv("QUILLON_HOME")) + "/b.wav";
    speech.SetOutputFormat(LUMEXTTS_22050_16);
    EXPECT_EQ(speech.MakeWaveFile("hello", path.c_str()), LUMEXTTS_REFUSED);
}

TEST_F(Front, ReadsKanjiToTheInstalledJapaneseVoice) {
    const int japanese = indexOf("Japanese");
    if (japanese < 0)
        GTEST_SKIP() << "no such voice on this computer";
    speech.SetVoiceEngine(japanese);
    const double kanji = samplesOf("雨が降る。").size(), kana = samplesOf("アメガフル。").size();
    EXPECT_NEAR(kanji / kana, 1, 0.15);
}

TEST(FrontAlone, DoesWithoutInstalledVoices) {
    const std::string path = getenv("PATH");
    setenv("PATH", "", 1);
    CLUMEXTTS speech;
    EXPECT_EQ(speech.Init(), LUMEXTTS_OK);
    int count = 0;
    speech.GetTTSEngineNum(count);
    EXPECT_EQ(count, 2);
    EXPECT_EQ(speech.GetWordNumInLexicon(LUMEXTTS_LEXICON_ENGLISH, count), LUMEXTTS_NO_WORDS);
    setenv("PATH", path.c_str(), 1);
}
