#include "tests/speech/synth/voices.h"

#include "speech/synth/result.h"
#include "speech/synth/voicedatabase.h"

#include <algorithm>
#include <cstring>
#include <filesystem>
#include <fstream>

using namespace synth;
using namespace std::string_literals;

namespace {

constexpr char kSong[] =
    "[LABEL]\n0 .k\n500 ka\n3000 a.\n4000 PP\n[PITCH]\n0 90\n[VOLUME]\n0 100\n";

class Engine : public testing::Test {
protected:
    void SetUp() override { ASSERT_EQ(voice.InitDataSS(kDefaultVoice.c_str()), Ok); }

    long lengthOf(const std::string& symbols) {
        long length = 0;
        EXPECT_EQ(voice.Synthe(symbols.c_str(), nullptr, &length), Ok) << symbols;
        return length;
    }

    CVtrKP voice;
};

/// Loudest sample from `from` on.
int peak(const std::vector<int16_t>& samples, long from, long count) {
    int peak = 0;
    for (long i = from; i < from + count; ++i)
        peak = std::max(peak, std::abs(int{samples[i]}));
    return peak;
}

} // namespace

TEST_F(Engine, FramesTheSoundWithAMarginAndPausesBetweenGroups) {
    const auto one = speak(voice, "kata..");
    EXPECT_EQ(peak(one, 0, 200), 0);
    EXPECT_GT(peak(one, 1500, 2000), 500);
    EXPECT_EQ(lengthOf("ka QQ\r\nta.."), lengthOf("kaQQta.."));
    // The second group follows another mark and so begins lower, not later.
    EXPECT_EQ(lengthOf("kata..kata.."), 2 * lengthOf("kata..") - 512 + voice.GetSsDataPauseKuten());
    EXPECT_EQ(lengthOf("kata.5kata.."),
              2 * lengthOf("kata..") - 512 + voice.GetSsDataPauseKuten() / 2);
    EXPECT_EQ(lengthOf(""), 0);
}

TEST_F(Engine, KeepsItsFactorsWithinLimits) {
    EXPECT_FLOAT_EQ(voice.SetSpeed(3), 1);
    EXPECT_FLOAT_EQ(voice.GetSpeed(), 2);
    EXPECT_FLOAT_EQ(voice.SetAccent(-1), 1);
    EXPECT_FLOAT_EQ(voice.GetAccent(), 0);
    EXPECT_FLOAT_EQ(voice.SetPitch(0.1f), 1);
    EXPECT_FLOAT_EQ(voice.GetPitch(), 0.5f);
}

TEST_F(Engine, SpeaksAsFastAsLoudAndAsHighAsItIsTold) {
    const auto usual = speak(voice, "kataka..");
    voice.SetSpeed(2);
    EXPECT_NEAR(lengthOf("kataka..") - 512, (usual.size() - 512) / 2, 20);
    voice.SetSpeed(1);
    voice.SetVolume(0.5f);
    EXPECT_NEAR(peak(speak(voice, "kataka.."), 0, usual.size()) * 2.0, peak(usual, 0, usual.size()),
                0.1 * peak(usual, 0, usual.size()));
    voice.SetVolume(0);
    EXPECT_EQ(peak(speak(voice, "kataka.."), 0, usual.size()), 0) << "no clicks of the consonants";
    const auto firstPeriod = [&] {
        long length = 0;
        voice.GetStrPrsLen("kata..", &length);
        std::string text(length, ' ');
        voice.SyntheStrPrs("kata..", text.data());
        return std::stoi(text.substr(text.find("[PITCH]") + 16));
    };
    const int period = firstPeriod();
    voice.SetPitch(2);
    EXPECT_NEAR(firstPeriod() * 2, period, 2);
}

TEST_F(Engine, MixesSongsFromWhereTheBlockBeforeBegan) {
    const std::string song = std::string("\r\n") + kSong + "\r\n$END\r\n";
    EXPECT_EQ(lengthOf("$PROSODY" + song), 4512);
    EXPECT_EQ(lengthOf("ka..$PROSODY" + song), lengthOf("ka..") + 4512);
    EXPECT_EQ(lengthOf("$PROSODY" + song + "$PROSODY MIX" + song), 4512);
    const auto alone = speak(voice, "$PROSODY" + song);
    const auto both = speak(voice, "$PROSODY" + song + "$PROSODY MIX" + song);
    EXPECT_NEAR(peak(both, 0, 4512), 2 * peak(alone, 0, 4512), 0.1 * peak(both, 0, 4512));
}

TEST_F(Engine, HoldsALabelThatIsWrittenAgain) {
    const auto sing = [&](const char* labels) {
        const auto samples =
            speak(voice, std::string("$PROSODY\n[LABEL]\n") + labels + "[PITCH]\n0 90\n$END\n");
        // The closed mouth of a second t would be silent.
        return peak(samples, 256 + 4000, 150);
    };
    EXPECT_GT(sing("0 ta\n4000 ta\n8000 PP\n"), 500);
    EXPECT_GT(sing("0 ta\n8000 PP\n"), 500);
}

TEST_F(Engine, NeverWritesBehindTheBuffer) {
    long length = lengthOf("kata..");
    std::vector<int16_t> samples(length + 1000, 77);
    for (const long room : {0L, 1L, 300L, length / 2}) {
        long given = room;
        EXPECT_EQ(voice.Synthe("kata..", samples.data(), &given), Ok);
        EXPECT_EQ(given, room);
        EXPECT_EQ(std::count(samples.begin() + room, samples.end(), 77), length + 1000 - room);
    }
    std::fill(samples.begin(), samples.end(), 77);
    EXPECT_EQ(voice.CVTRDLL::SynthePrs(kSong, samples.data(), 2000L), Ok);
    EXPECT_EQ(samples[2000], 77);
}

TEST_F(Engine, StopsWhenToldSo) {
    int calls = 0;
    voice.SetNotify([](void* user, int16_t*) -> int16_t { return ++*static_cast<int*>(user) == 2; },
                    &calls);
    std::vector<int16_t> samples(lengthOf("katakata.."));
    long length = static_cast<long>(samples.size());
    EXPECT_EQ(voice.Synthe("katakata..", samples.data(), &length), Stopped);
    EXPECT_EQ(calls, 2);
}

TEST_F(Engine, ReportsWhatItCannotSpeak) {
    long length = 0;
    EXPECT_EQ(voice.Synthe(nullptr, nullptr, &length), NullArgument);
    EXPECT_EQ(voice.SynthePrs("", nullptr, 5L), NullArgument);
    EXPECT_EQ(voice.Synthe("ka", nullptr, &length), SyntaxError);
    std::vector<int16_t> samples(5000);
    EXPECT_EQ(voice.SynthePrs("[LABEL]\n0 aa\n4000 PP\n[PITCH]\n0 0\n", samples.data(), 5000L),
              PeriodTooShort);
    CVtrKP empty;
    EXPECT_EQ(empty.Synthe("ka..", nullptr, &length), BadVoiceData);
}

TEST_F(Engine, SpeaksLongTextsInPieces) {
    const std::string text = "kono'5hito//wa'5ta,3Sino//tomodaci'5desU..";
    ASSERT_EQ(voice.SplitSetKP(text.c_str()), Ok);
    std::vector<int16_t> piece(4096);
    long length = 0, total = 0;
    EXPECT_EQ(voice.SplitSynthe(piece.data(), 511, &length), RoomTooSmall);
    int16_t result;
    while ((result = voice.SplitSynthe(piece.data(), 4096, &length)) == Ok) {
        ASSERT_GT(length, 0);
        ASSERT_LE(length, 3584);
        total += length;
    }
    EXPECT_EQ(result, 1);
    EXPECT_EQ(length, 512);
    EXPECT_EQ(total + length, lengthOf(text));
    EXPECT_EQ(voice.SplitSynthe(piece.data(), 4096, &length), NothingPrepared);
}

TEST_F(Engine, ChangesTheVoiceOnlyWithinItsFolder) {
    const float lowest = voice.GetSsDataPitchMin();
    CCharacter own;
    own.modulationDepth = 33;
    voice.SetCharacterParam(&own);
    const auto with = [](const std::string& name) {
        return "$RELOAD\r\n" + name + "\r\n$END\r\nkata..";
    };
    for (const char* name : {"ZEST4_VOICE.phd7", "C:\\elsewhere\\ZEST4_VOICE.phd7"})
        EXPECT_GT(lengthOf(with(name)), 512) << name;

    const auto outside = std::filesystem::temp_directory_path() / "outside.phd7";
    std::filesystem::copy_file(kOtherVoice, outside,
                               std::filesystem::copy_options::overwrite_existing);
    long length = 0;
    for (const std::string& name : {outside.string(), "../Phd"s, ".."s, ""s})
        EXPECT_EQ(voice.Synthe(with(name).c_str(), nullptr, &length), FileNotReadable) << name;
    std::filesystem::remove(outside);

    EXPECT_EQ(voice.GetSsDataPitchMin(), lowest) << "the own voice is back";
    EXPECT_EQ(voice.GetCharacterParam()->modulationDepth, 33);
    EXPECT_GT(lengthOf("kata.."), 512);
}

TEST(VoiceFile, IsRefusedWhenDamaged) {
    std::ifstream in(kDefaultVoice, std::ios::binary);
    const std::string whole{std::istreambuf_iterator<char>(in), {}};
    uint32_t header;
    std::memcpy(&header, whole.data(), 4);
    const size_t values = 4 + header;     // global values, 24 bytes with their size
    const size_t durations = values + 24; // then pauses and durations
    const auto path = std::filesystem::temp_directory_path() / "damaged.phd7";
    const auto load = [&](const std::string& image) {
        std::ofstream(path, std::ios::binary) << image;
        std::shared_ptr<const VoiceDatabase> voice;
        return VoiceDatabase::load(path, voice);
    };
    const auto changed = [&](size_t at, const std::string& bytes) {
        return std::string(whole).replace(at, bytes.size(), bytes);
    };
    EXPECT_EQ(load(whole), Ok);
    EXPECT_EQ(load(""), BadVoiceData);
    EXPECT_EQ(load(changed(0, "\xFF\xFF\xFF\xFF")), BadVoiceData) << "header";
    EXPECT_EQ(load(changed(durations + 4, "x")), BadVoiceData) << "tag";
    EXPECT_EQ(load(changed(durations + 4 + 12, "\0\0\0\0"s)), BadVoiceData)
        << "no pause after a stop";
    EXPECT_EQ(load(changed(durations + 4 + 16, "\xFF\xFF\xFF\x7F")), BadVoiceData) << "row count";
    EXPECT_EQ(load(whole + "abc"), BadVoiceData) << "more than a character";
    for (size_t size = 100; size < whole.size(); size += 5003)
        EXPECT_EQ(load(whole.substr(0, size)), BadVoiceData) << size;
    std::filesystem::remove(path);
    std::shared_ptr<const VoiceDatabase> voice;
    EXPECT_EQ(VoiceDatabase::load(path, voice), FileNotReadable);

    // Whatever else is wrong with it may sound odd, but stays inside its memory.
    uint32_t random = 1;
    for (int round = 0; round < 60; ++round) {
        std::string image = whole;
        for (int i = 0; i < 40; ++i) {
            random = random * 1664525 + 1013904223;
            image[random % image.size()] = static_cast<char>(random >> 24);
        }
        std::ofstream(path, std::ios::binary) << image;
        CVtrKP engine;
        long length = 0;
        if (engine.InitDataSS(path.c_str()) || engine.Synthe("kaSitexx..", nullptr, &length))
            continue;
        std::vector<int16_t> samples(std::clamp(length, 0L, 1000000L));
        length = static_cast<long>(samples.size());
        engine.Synthe("kaSitexx..", samples.data(), &length);
    }
    std::filesystem::remove(path);
}

TEST(VoiceFile, MayBringACharacter) {
    std::ifstream in(kDefaultVoice, std::ios::binary);
    std::string image{std::istreambuf_iterator<char>(in), {}};
    const char block[] = "\x22\0\0\0\x25\x01\x02\x20\x01";
    image.append(block, 9).append(29, '\0');
    const auto path = std::filesystem::temp_directory_path() / "character.phd7";
    std::ofstream(path, std::ios::binary) << image;
    CVtrKP engine;
    ASSERT_EQ(engine.InitDataSS(path.c_str()), Ok);
    EXPECT_EQ(engine.GetCharacterParam()->warpSwitch, 1);
    ASSERT_EQ(engine.InitDataSS(kDefaultVoice.c_str()), Ok);
    EXPECT_EQ(engine.GetCharacterParam()->warpSwitch, 1) << "a voice without one leaves it";
    std::filesystem::remove(path);
}
