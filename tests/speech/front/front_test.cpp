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
constexpr char kSong[] = R"(\song\\C4,4\ら\E4,4\あ\G4,2\わ\\song\)";

class Front : public testing::Test {
protected:
    void SetUp() override { ASSERT_EQ(speech.Init(), kTtsOk); }

    std::string nameOf(int index) {
        char name[256];
        return speech.GetTTSEngineName(index, name) == kTtsOk ? name : "";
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
                  kTtsOk);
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

int peakOf(const std::vector<int16_t>& samples) {
    int peak = 0;
    for (const int16_t sample : samples)
        peak = std::max(peak, std::abs(sample));
    return peak;
}

} // namespace

TEST_F(Front, ListsItsOwnVoicesFirst) {
    int count = 0, voice = -1;
    EXPECT_EQ(speech.GetTTSEngineNum(count), kTtsOk);
    ASSERT_GE(count, 2);
    EXPECT_EQ(nameOf(0), "Velt TTS(ZEST3_VOICE.phd7)");
    EXPECT_EQ(speech.GetTTSEngineKind(0), kTtsEngineNative);
    EXPECT_EQ(speech.GetTTSEngineKind(2), count > 2 ? kTtsEngineInstalled : kTtsEngineNone);
    for (const int outside : {-1, count}) {
        char name[256];
        EXPECT_EQ(speech.GetTTSEngineName(outside, name), kTtsRefused);
        EXPECT_EQ(speech.GetTTSEngineKind(outside), kTtsEngineNone);
        EXPECT_EQ(speech.SetVoiceEngine(outside), kTtsRefused);
    }
    EXPECT_EQ(speech.GetVoiceEngine(&voice), kTtsOk);
    EXPECT_EQ(voice, 0);
}

TEST_F(Front, KeepsSettingsWithinTheirRange) {
    EXPECT_EQ(speech.SetVoiceSpeed(100), kTtsOk);
    EXPECT_EQ(speech.SetVoiceSpeed(101), kTtsRefused);
    EXPECT_EQ(speech.GetVoiceSpeed(), 100u);
    EXPECT_EQ(speech.SetOutputFormat(3), kTtsRefused);
    EXPECT_EQ(speech.GetOutputFormat(), kTts16000x16);
}

TEST_F(Front, MakesSamplesOfEqualLoudnessInEachVoice) {
    const auto first = samplesOf(kText);
    EXPECT_GT(first.size(), 16000u);
    ASSERT_EQ(speech.SetVoiceEngine(1), kTtsOk);
    EXPECT_NEAR(20 * std::log10(loudness(samplesOf(kText)) / loudness(first)), 0, 3) << "dB";
    speech.SetVoiceSpeed(100);
    EXPECT_LT(samplesOf(kText).size(), first.size() * 0.6);
    char small[100];
    int length = 0;
    EXPECT_EQ(speech.MakePcmData(kText, small, &length, sizeof small), kTtsTooLarge);
    EXPECT_EQ(speech.MakePcmData("", small, &length, sizeof small), kTtsSynthesis);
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
        ASSERT_EQ(speech.MakeWaveFile(kText, path.c_str()), kTtsOk);
        std::ifstream in(path, std::ios::binary);
        const std::string image{std::istreambuf_iterator<char>(in), {}};
        uint32_t writtenRate, size;
        std::memcpy(&writtenRate, image.data() + 24, 4);
        std::memcpy(&size, image.data() + 40, 4);
        EXPECT_EQ(writtenRate, rate);
        EXPECT_EQ(image[34], bits);
        EXPECT_EQ(size, image.size() - 44);
    }
    EXPECT_EQ(speech.MakeWaveFile(kText, "/nowhere/a.wav"), kTtsWaveFile);
    CLUMEXTTS silent(1);
    silent.Init();
    EXPECT_EQ(silent.MakeWaveFile(kText, path.c_str()), kTtsRefused);
}

TEST_F(Front, SharesTheTextEngineWithOtherObjects) {
    CLUMEXTTS other;
    ASSERT_EQ(other.Init(), kTtsOk);
    other.End();
    int count = -1;
    EXPECT_EQ(other.GetTTSEngineNum(count), kTtsNoEngine);
    EXPECT_EQ(count, 0);
    EXPECT_FALSE(samplesOf(kText).empty());
}

TEST_F(Front, SpeaksUntilAllIsHeard) {
    const double seconds = samplesOf("あめ。").size() / 16000.0;
    const auto start = std::chrono::steady_clock::now();
    EXPECT_EQ(speech.Speak(nullptr, "あめ。"), kTtsOk);
    const double passed =
        std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count();
    EXPECT_GE(passed, seconds * 0.95);
    EXPECT_EQ(speech.Speak(nullptr, ""), kTtsSynthesis);
}

TEST_F(Front, LearnsAWordWithVAsPeopleSayIt) {
    char word[] = "提琴屋", katakana[] = "ヴァイオリン", hiragana[] = "ゔぁいおりん", text[256];
    for (char* reading : {katakana, hiragana}) {
        ASSERT_EQ(speech.AddWordInLexicon(kTtsLexiconNative, word, reading, E_LUMEXTTS_PART(6)),
                  kTtsOk);
        speech.GetPronunciationInLexicon(kTtsLexiconNative, 0, text);
        EXPECT_STREQ(text, "ばいおりん");
        EXPECT_EQ(speech.DeleteWordInLexicon(kTtsLexiconNative, 0), kTtsOk);
    }
}

TEST_F(Front, LearnsWordsForItsOwnVoices) {
    char word[] = "狐丸", reading[] = "こんまる", text[256];
    int count = -1;
    ASSERT_EQ(speech.GetWordNumInLexicon(kTtsLexiconNative, count), kTtsOk);
    ASSERT_EQ(count, 0);
    const auto before = samplesOf("狐丸。").size();
    ASSERT_EQ(speech.AddWordInLexicon(kTtsLexiconNative, word, reading, E_LUMEXTTS_PART(6)),
              kTtsOk);
    speech.GetWordNumInLexicon(kTtsLexiconNative, count);
    ASSERT_EQ(count, 1);
    EXPECT_EQ(speech.GetWordInLexicon(kTtsLexiconNative, 0, text), kTtsOk);
    EXPECT_STREQ(text, word);
    EXPECT_EQ(speech.GetPartInLexicon(kTtsLexiconNative, 0, text), kTtsOk);
    EXPECT_STREQ(text, "固有名詞");
    EXPECT_NE(samplesOf("狐丸。").size(), before) << "in use at once";
    EXPECT_EQ(speech.DeleteWordInLexicon(kTtsLexiconNative, 1), kTtsNoEntry);
    EXPECT_EQ(speech.DeleteWordInLexicon(kTtsLexiconNative, 0), kTtsOk);
    EXPECT_EQ(samplesOf("狐丸。").size(), before);
    EXPECT_EQ(speech.AddWordInLexicon(kTtsLexiconNative, word, reading, E_LUMEXTTS_PART(29)),
              kTtsBadPart);
}

TEST_F(Front, LearnsWordsForInstalledVoices) {
    const int english = indexOf("English (America)");
    ASSERT_GE(english, 0) << "espeak-ng has this voice";
    speech.SetVoiceEngine(english);
    const auto before = samplesOf("zz").size();
    char word[] = "zz", reading[] = "a very long reading", text[256] = "x";
    EXPECT_EQ(speech.AddWordInLexicon(kTtsLexiconEnglish, word, reading, E_LUMEXTTS_PART(5)),
              kTtsWordPart);
    EXPECT_EQ(speech.AddWordInLexicon(kTtsLexiconJapanese, word, reading, kTtsPartNoun),
              kTtsWordReading);
    ASSERT_EQ(speech.AddWordInLexicon(kTtsLexiconEnglish, word, reading, kTtsPartVerb), kTtsOk);
    EXPECT_GT(samplesOf("zz").size(), before * 1.3);
    int count = -1;
    speech.GetWordNumInLexicon(kTtsLexiconJapanese, count);
    EXPECT_EQ(count, 0);
    EXPECT_EQ(speech.GetPartInLexicon(kTtsLexiconEnglish, 0, text), kTtsOk);
    EXPECT_STREQ(text, "Verb");
    EXPECT_EQ(speech.DeleteWordInLexicon(kTtsLexiconEnglish, 1), kTtsNoWord);
    EXPECT_EQ(speech.DeleteWordInLexicon(kTtsLexiconEnglish, 0), kTtsOk);
    EXPECT_EQ(speech.GetPartInLexicon(E_LUMEXTTS_LEXICON(5), 0, text), kTtsNoLexiconKind);
    EXPECT_STREQ(text, "");

    const std::string path = std::string(getenv("QUILLON_HOME")) + "/b.wav";
    speech.SetOutputFormat(kTts22050x16);
    EXPECT_EQ(speech.MakeWaveFile("hello", path.c_str()), kTtsRefused);
}

TEST_F(Front, KnowsWordsThatAnotherObjectHasLearned) {
    CLUMEXTTS other;
    ASSERT_EQ(other.Init(), kTtsOk);
    char first[] = "zz", second[] = "qq", reading[] = "a reading";
    for (const auto& [object, word] : {std::pair(&speech, first), {&other, second}})
        ASSERT_EQ(object->AddWordInLexicon(kTtsLexiconEnglish, word, reading, kTtsPartNoun),
                  kTtsOk);
    int count = 0;
    speech.GetWordNumInLexicon(kTtsLexiconEnglish, count);
    EXPECT_EQ(count, 2);
    while (other.DeleteWordInLexicon(kTtsLexiconEnglish, 0) == kTtsOk) {
    }
}

TEST_F(Front, GivesPitchAndAccentToInstalledVoices) {
    const int english = indexOf("English (America)");
    ASSERT_GE(english, 0) << "espeak-ng has this voice";
    speech.SetVoiceEngine(english);
    const char* text = "Good morning, my dear";
    const auto usual = samplesOf(text);
    ASSERT_TRUE(samplesOf(text) == usual);
    for (const auto set : {&CLUMEXTTS::SetVoicePitch, &CLUMEXTTS::SetVoiceAccent}) {
        (speech.*set)(100);
        const auto changed = samplesOf(text);
        EXPECT_FALSE(changed == usual);
        EXPECT_NEAR(double(changed.size()) / usual.size(), 1, 0.1) << "no command is read aloud";
        (speech.*set)(50);
    }
}

TEST_F(Front, AnEnglishVoicePausesAtALoneFullStop) {
    const int english = indexOf("English (America)");
    ASSERT_GE(english, 0) << "espeak-ng has this voice";
    speech.SetVoiceEngine(english);
    EXPECT_TRUE(samplesOf("Found . the ball . it is red") ==
                samplesOf("Found. The ball. It is red"));
}

TEST_F(Front, ReadsKanjiToTheInstalledJapaneseVoice) {
    const int japanese = indexOf("Japanese");
    ASSERT_GE(japanese, 0) << "espeak-ng has this voice";
    speech.SetVoiceEngine(japanese);
    const double kanji = samplesOf("雨が降る。").size(), kana = samplesOf("アメガフル。").size();
    EXPECT_NEAR(kanji / kana, 1, 0.15);
}

TEST_F(Front, NoVoiceDistortsAtFullVolume) {
    int count = 0;
    speech.GetTTSEngineNum(count);
    speech.SetVoiceVolume(100);
    for (int voice = 0; voice < count; ++voice) {
        speech.SetVoiceEngine(voice);
        const bool native = speech.GetTTSEngineKind(voice) == kTtsEngineNative;
        std::vector<const char*> texts = {"Wow, how loud a large dog barks!"};
        if (native || nameOf(voice) == "Japanese")
            texts = {"わあ、大きなボールだ！ああ、ありがとう。明日もまた遊ぼうね。"};
        if (native)
            texts.push_back(kSong);
        for (const char* text : texts) {
            const int peak = peakOf(samplesOf(text));
            EXPECT_LT(peak, 32000) << nameOf(voice) << ": " << text;
            EXPECT_GT(peak, 14000) << nameOf(voice) << ": " << text;
        }
    }
}

TEST_F(Front, SongsKeepTheirLevelInEveryVoiceAndFitIntoIt) {
    const std::string loud = R"(\song\\dyna ff\\C4,4\ら\E4,4\ら\\song\)";
    const auto sung = [&](const std::string& songs) {
        return samplesOf((R"(\mixing\)" + songs + R"(\\mixing\)").c_str());
    };
    for (const int voice : {0, 1}) {
        speech.SetVoiceEngine(voice);
        speech.SetVoiceVolume(50);
        const double own = loudness(sung(kSong));
        speech.SetVoiceVolume(100);
        for (const std::string other :
             {R"(\voice="ZEST3_VOICE.phd7"\)", R"(\voice="ZEST4_VOICE.phd7"\)"}) {
            EXPECT_LT(peakOf(sung(loud + other + loud)), 32000) << other;
            speech.SetVoiceVolume(50);
            EXPECT_NEAR(20 * std::log10(loudness(sung(other + kSong)) / own), 0, 1) << other;
            speech.SetVoiceVolume(100);
        }
    }
}

TEST_F(Front, AddsNoPauseForLineEndsBehindTheEndOfASentence) {
    const auto lengthOf = [&](const std::string& text) { return samplesOf(text.c_str()).size(); };
    const size_t one = lengthOf("あ。"), two = lengthOf("あ。あ。");
    EXPECT_GT(two, 2 * one + 16000) << "the pause after a full stop stays";
    EXPECT_EQ(lengthOf("あ" + std::string(254, '\n')), one);
    for (const char* text : {"あ。\nあ。", "あ\nあ", "\n\nあ。\r\n \r\n\r\nあ。\n"})
        EXPECT_EQ(lengthOf(text), two) << text;
    const std::string rest = R"(\song\\C4,4\ら\PP,1\\PP,1\\C4,4\ら\\song\)";
    EXPECT_GT(lengthOf(rest), 4 * 16000u) << "and so do rests";
    EXPECT_EQ(lengthOf("あ。\n\n" + rest), lengthOf("あ。" + rest));
}

TEST_F(Front, RefusesASoundOfMoreThanTwoHours) {
    std::string prose, song = R"(\song\\speed 1\)";
    for (int i = 0; i < 6000; ++i)
        prose += "雨だ。";
    for (int i = 0; i < 40; ++i)
        song += R"(\C4,1\ら)";
    song += R"(\\song\)";
    const std::string path = std::string(getenv("QUILLON_HOME")) + "/long.wav";
    EXPECT_EQ(speech.MakeWaveFile(prose.c_str(), path.c_str()), kTtsSynthesis);
    EXPECT_EQ(speech.MakeWaveFile(song.c_str(), path.c_str()), kTtsSynthesis);
    EXPECT_FALSE(std::filesystem::exists(path));
    EXPECT_EQ(speech.Speak(nullptr, song.c_str()), kTtsSynthesis);
}

TEST_F(Front, LearnsAWordByItsNearestCharacters) {
    char reading[] = "よしまる", near[] = "𠮷丸", lost[] = "한丸", text[256];
    const auto name = E_LUMEXTTS_PART(6);
    EXPECT_EQ(speech.AddWordInLexicon(kTtsLexiconNative, lost, reading, name), kTtsBadSurface);
    ASSERT_EQ(speech.AddWordInLexicon(kTtsLexiconNative, near, reading, name), kTtsOk);
    speech.GetWordInLexicon(kTtsLexiconNative, 0, text);
    EXPECT_STREQ(text, "吉丸");
    EXPECT_EQ(speech.DeleteWordInLexicon(kTtsLexiconNative, 0), kTtsOk);
}

TEST(FrontAlone, SpeaksAlthoughItsOwnersWordsAreDamaged) {
    const std::string path = std::string(getenv("QUILLON_HOME")) + "/VELTTTS/dic/usr.dic";
    for (const std::string damaged : {"", "no dictionary"}) { // the first as a full disk leaves it
        CLUMEXTTS().Init();
        std::filesystem::remove(path + ".damaged");
        std::ofstream(path, std::ios::binary) << damaged;
        CLUMEXTTS speech;
        EXPECT_EQ(speech.Init(), kTtsOk);
        EXPECT_EQ(speech.GetTTSEngineKind(0), kTtsEngineNative);
        int count = -1;
        EXPECT_EQ(speech.GetWordNumInLexicon(kTtsLexiconNative, count), kTtsOk);
        EXPECT_EQ(count, 0);
        EXPECT_EQ(std::filesystem::file_size(path + ".damaged"), damaged.size());
    }
}

TEST(FrontAlone, KeepsWhatIsWholeOfItsOwnersDamagedWords) {
    const std::string path = std::string(getenv("QUILLON_HOME")) + "/VELTTTS/dic/usr.dic";
    const auto wordCount = [](CLUMEXTTS& speech) {
        int count = -1;
        speech.GetWordNumInLexicon(kTtsLexiconNative, count);
        return count;
    };
    std::filesystem::remove(path + ".damaged");
    uintmax_t size = 0;
    {
        CLUMEXTTS speech;
        ASSERT_EQ(speech.Init(), kTtsOk);
        char words[][8] = {"狐丸", "狸丸", "兎丸"}, reading[] = "こんまる";
        for (char* word : words)
            ASSERT_EQ(speech.AddWordInLexicon(kTtsLexiconNative, word, reading, E_LUMEXTTS_PART(6)),
                      kTtsOk);
        size = std::filesystem::file_size(path) - 3;
    }
    for (const int left : {2, 1}) { // the second damage does not cost the copy of the first
        std::filesystem::resize_file(path, std::filesystem::file_size(path) - 3);
        CLUMEXTTS speech;
        EXPECT_EQ(speech.Init(), kTtsOk);
        EXPECT_EQ(wordCount(speech), left);
        EXPECT_EQ(std::filesystem::file_size(path + ".damaged"), size);
    }
    CLUMEXTTS speech;
    ASSERT_EQ(speech.Init(), kTtsOk);
    EXPECT_EQ(speech.DeleteWordInLexicon(kTtsLexiconNative, 0), kTtsOk);
}

TEST(FrontAlone, DoesWithoutInstalledVoices) {
    const std::string path = getenv("PATH");
    setenv("PATH", "", 1);
    CLUMEXTTS speech;
    EXPECT_EQ(speech.Init(), kTtsOk);
    int count = 0;
    speech.GetTTSEngineNum(count);
    EXPECT_EQ(count, 2);
    EXPECT_EQ(speech.GetWordNumInLexicon(kTtsLexiconEnglish, count), kTtsNoWords);
    setenv("PATH", path.c_str(), 1);
}
