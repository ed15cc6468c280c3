// What a listener would say about the voices, in figures.

#include "tests/speech/synth/listener.h"
#include "tests/speech/synth/voices.h"

#include "speech/synth/moras.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <sstream>

namespace {

const std::string kFestival = "/usr/share/festival/voices/";

const voicebuilder::DiphoneVoice& recordings(const std::string& file) {
    static std::map<std::string, voicebuilder::DiphoneVoice> loaded;
    return loaded.try_emplace(file, kFestival + file).first->second;
}
/// Everybody whose recordings are in none of our voices.
Listener& stranger() {
    static Listener listener({
        &recordings("czech/czech_dita/group/dita.group"),
        &recordings("czech/czech_machac/group/machac.group"),
        &recordings("czech/czech_ph/group/ph.group"),
        &recordings("finnish/hy_fi_mv_diphone/group/mvlpc.group"),
        &recordings("italian/lp_diphone/group/lp_diphone.group"),
    });
    return listener;
}
const auto& finnishWoman() {
    return recordings("finnish/suo_fi_lj_diphone/group/ljlpc.group");
}
const auto& czechBoy() {
    return recordings("czech/czech_krb/group/krb.group");
}

constexpr int kMargin = 256;

std::vector<double> wide(const std::vector<int16_t>& samples) {
    return {samples.begin(), samples.end()};
}

double levelOf(const std::vector<double>& samples) {
    double squares = 1e-9;
    for (const double sample : samples)
        squares += sample * sample / static_cast<double>(samples.size());
    return 10 * std::log10(squares);
}

double largestStep(const std::vector<double>& samples) {
    double step = 0;
    for (size_t i = 1; i < samples.size(); ++i)
        step = std::max(step, std::abs(samples[i] - samples[i - 1]));
    return step;
}

class Voice : public testing::TestWithParam<std::string> {
protected:
    void SetUp() override {
        ASSERT_EQ(voice.InitDataSS((kVoiceFolder + "/" + GetParam()).c_str()), 0);
    }

    /// The sound from one label of a phrase to the next.
    std::vector<double> cut(const std::string& phrase, const std::string& label) {
        long length = 0;
        voice.GetStrPrsLen(phrase.c_str(), &length);
        std::string prosody(length, ' ');
        voice.SyntheStrPrs(phrase.c_str(), prosody.data());
        std::istringstream in(prosody.substr(8)); // behind "[LABEL]\n"
        long from = -1, time;
        for (std::string name; in >> time >> name;) {
            if (from >= 0)
                break;
            if (name == label)
                from = time;
        }
        const auto samples = speak(voice, phrase);
        return {samples.begin() + kMargin + from, samples.begin() + kMargin + time};
    }
    std::vector<double> mora(char consonant, char vowel) {
        const std::string name = {consonant, vowel};
        return cut("aa" + name + "ma,0", name);
    }

    CVtrKP voice;
};

INSTANTIATE_TEST_SUITE_P(All, Voice, testing::Values("ZEST3_VOICE.phd7", "ZEST4_VOICE.phd7"),
                         [](const auto& info) { return info.param.substr(0, 5); });

} // namespace

TEST_P(Voice, IsUnderstoodByWhoKnowsOnlyOthers) {
    Listener& listener = stranger();
    Listener::Vowels vowels;
    for (size_t i = 0; i < vowels.size(); ++i)
        for (const char consonant : {'k', 'p', 'n', 'm', 'r'})
            vowels[i].push_back(mora(consonant, "aiueo"[i]));
    listener.getUsedTo(vowels);

    int moras = 0, rightVowels = 0, rightGroups = 0;
    std::string misheard;
    for (const synth::MoraRow& row : synth::kMoraRows)
        for (const char vowel : row.vowels) {
            if (!synth::isVowel(vowel))
                continue;
            const auto heard = listener.hear(mora(row.consonant, vowel));
            const bool sameVowel = heard.vowel == vowel;
            const bool sameGroup = heard.group == Listener::groupOf(row.consonant);
            ++moras;
            rightVowels += sameVowel;
            rightGroups += sameGroup;
            if (!sameVowel || !sameGroup)
                misheard += std::string{row.consonant, vowel, '>', heard.group, heard.vowel, ' '};
        }
    const double vowelShare = 100.0 * rightVowels / moras, groupShare = 100.0 * rightGroups / moras;
    std::printf("%d moras: vowel of %.1f %%, consonant group of %.1f %%\n", moras, vowelShare,
                groupShare);
    EXPECT_GE(vowelShare, 95) << misheard;
    EXPECT_GE(groupShare, 80) << misheard;
}

TEST_P(Voice, ClicksNoMoreThanItsRecordings) {
    const auto& source = GetParam().starts_with("ZEST3") ? finnishWoman() : czechBoy();
    double recorded = 0;
    std::vector<double> all;
    for (const std::string& name : source.names()) {
        const auto& samples = source.find(name)->samples;
        recorded = std::max(recorded, largestStep(samples));
        all.insert(all.end(), samples.begin(), samples.end());
    }
    recorded /= std::pow(10, levelOf(all) / 20);
    double spoken = 0;
    for (const char* text : {"koxxni'5ciwa//aaiiuueeoo..", "sU'5Sioo//TukeQQte//ta'5bemasU..",
                             "gaQQkooo'5de//zibuxxno//pu'5riNtoo??"}) {
        const auto samples = wide(speak(voice, text));
        spoken = std::max(spoken, largestStep(samples) / std::pow(10, levelOf(samples) / 20));
    }
    std::printf("largest step: %.2f of the mean, in the recordings %.2f\n", spoken, recorded);
    EXPECT_LE(spoken, recorded);
}

TEST_P(Voice, SpeaksAllMorasAboutAsLoud) {
    std::vector<double> levels;
    for (const synth::MoraRow& row : synth::kMoraRows)
        for (const char vowel : row.vowels)
            if (synth::isVowel(vowel)) {
                const auto sound = mora(row.consonant, vowel);
                levels.push_back(levelOf({sound.end() - 600, sound.end()}));
            }
    const auto [quiet, loud] = std::minmax_element(levels.begin(), levels.end());
    std::printf("vowels from %.1f to %.1f dB\n", *quiet, *loud);
    EXPECT_LT(*loud - *quiet, 7);
}

TEST_P(Voice, RaisesThePitchUpToTheAccent) {
    const auto pitchOf = [&](const std::string& phrase, const std::string& label) {
        const auto sound = cut(phrase, label);
        return 22050 / periodAt(sound, static_cast<int>(sound.size()) - 350);
    };
    // An accent falls, a phrase without one rises, and a question rises at its end.
    EXPECT_GT(pitchOf("ma'5muga..", "ma"), 1.15 * pitchOf("ma'5muga..", "ga"));
    EXPECT_LT(pitchOf("mamuga..", "ma") * 1.05, pitchOf("mamuga..", "ga"));
    EXPECT_GT(pitchOf("mamuga??", "a."), 1.2 * pitchOf("mamuga..", "a."));
}

TEST_P(Voice, SingsInTuneAndInTime) {
    // As songs are written: the consonant begins before the beat.
    struct Note {
        const char* mora;
        double pitch; // Hz
    };
    constexpr Note kNotes[] = {{"ra", 261.626}, {"na", 293.665}, {"mo", 329.628},
                               {"ko", 391.995}, {"ta", 440.0},   {"mi", 493.884},
                               {"na", 587.33},  {"ma", 783.99},  {"na", 987.768}};
    constexpr int kBeat = 11025;
    std::string labels = "0 .r\n", pitches;
    for (size_t i = 0; i < std::size(kNotes); ++i) {
        const long beat = 1000 + static_cast<long>(i) * kBeat;
        const std::string mora = kNotes[i].mora;
        const std::string next = i + 1 < std::size(kNotes) ? kNotes[i + 1].mora : ".";
        labels += std::to_string(beat) + " " + mora + "\n" + std::to_string(beat + 1000) + " " +
                  mora + "\n" + std::to_string(beat + kBeat - 1000) + " " + mora[1] + next[0] +
                  "\n";
        const std::string period =
            " " + std::to_string(static_cast<int>(22050 / kNotes[i].pitch)) + "\n";
        pitches +=
            std::to_string(beat - 1000) + period + std::to_string(beat + kBeat - 1001) + period;
    }
    labels += std::to_string(1000 + std::size(kNotes) * kBeat) + " PP\n";
    const auto song =
        wide(speak(voice, "$PROSODY\r\n[PITCH_BASE] 100\r\n[SPEED_BASE] 100\r\n[LABEL]\n" + labels +
                              "[PITCH]\n" + pitches + "[VOLUME]\n0 100\n$END\r\n"));
    for (size_t i = 0; i < std::size(kNotes); ++i) {
        const int beat = kMargin + 1000 + static_cast<int>(i) * kBeat;
        // Count whole periods over a long stretch: the highest peaks lie one period apart.
        const int middle = beat + kBeat / 2;
        const double written = 22050 / kNotes[i].pitch;
        double best = 0, period = 0;
        for (int shift = static_cast<int>(written * 16); shift <= written * 17.9; ++shift) {
            double product = 0;
            for (int k = 0; k < 1500; ++k)
                product += song[middle + k] * song[middle + k + shift];
            if (product > best) {
                best = product;
                period = shift;
            }
        }
        period /= std::round(period / written);
        const double cents = 1200 * std::log2(22050 / period / kNotes[i].pitch);
        EXPECT_LT(std::abs(cents), kNotes[i].pitch < 500 ? 25.5 : 50) << kNotes[i].mora << i;

        const auto levelAt = [&](int at) {
            return levelOf({song.begin() + at - 220, song.begin() + at + 220});
        };
        EXPECT_GT(levelAt(beat + 1800), levelAt(middle) - 6)
            << "the vowel sounds 80 ms into note " << i;
    }
}
