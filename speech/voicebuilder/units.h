#pragma once

#include "speech/voicebuilder/recording.h"
#include "speech/voicebuilder/voicespec.h"

#include <map>
#include <memory>
#include <optional>
#include <string>
#include <vector>

namespace voicebuilder {

constexpr int kFrameStep = 110; // samples, about one pitch pulse

constexpr int ms(double milliseconds) {
    return static_cast<int>(milliseconds * 22.05);
}

/// A voice and the breath that goes with it.
struct VoicedFrame {
    Sound voice;
    char hiss = 0; // name of a noise, 0 for none
    double hissLevel = 0;
};

struct NoiseFrame {
    char name;
    double level;
};

/// One symbol, ready to be coded. Lengths are samples.
struct UnitSound {
    int length = 0;
    int voicedStart = 0, voicedLength = 0;
    std::vector<VoicedFrame> voiced;
    bool spreads = false;
    int noiseStart = 0, noiseLength = 0;
    std::vector<NoiseFrame> noise;
    int burstStart = 0;
    std::vector<double> burst;
};

/// Cuts the units of Japanese out of diphones of other languages.
class UnitMaker {
public:
    explicit UnitMaker(const VoiceSpec& spec);

    /// Its natural length is what the symbol lasts. Empty when the voice needs no such symbol;
    /// silent ones have a length and nothing else.
    std::optional<UnitSound> make(char first, char second);
    /// Power spectrum of a noise at a mean square of 1.
    std::vector<double> noisePower(char name) const;
    /// s, S of sh, c of ch, f, C of "hi", and breath in the colour of a vowel, A to O.
    static const std::string& noiseNames();

private:
    struct Consonant;
    static const Consonant* consonantOf(char letter);

    const Recording& recording(const std::string& from, const std::string& to);
    const Recording& recordedStep(const std::string& from, const std::string& to);
    const std::vector<Ingredient>& ingredients(char vowel) const;
    double vowelLevel(char vowel) const;
    Sound middleOf(const std::string& vowelPhone, bool opens);
    Sound vowel(char v);
    Sound rounded(char v, double time);
    Sound opening(const std::string& phone, char v, double time);
    Sound closing(char v, const std::string& phone, double time);
    Sound centre(const Consonant& consonant, char v);
    Release release(const std::string& phone, char v);

    UnitSound openMora(const Consonant& consonant, char v);
    UnitSound whisperedMora(const Consonant& consonant, char v);
    UnitSound closeVowel(char v, const Consonant& consonant);
    UnitSound leadIn(const Consonant& consonant, char before);
    UnitSound onset(char v);
    UnitSound end(char v);
    UnitSound hold(char v);
    UnitSound change(char from, char to);

    void addConsonantNoise(UnitSound& unit, const Consonant& consonant, char v, int start,
                           int length, bool fadesIn, bool fadesOut) const;
    char noiseOf(const Consonant& consonant, char v) const;
    double noiseLevel(char name) const;

    const VoiceSpec& spec_;
    DiphoneVoice voice_;
    DiphoneVoice noises_;
    std::map<std::string, std::unique_ptr<Recording>> recordings_;
    std::map<char, Sound> vowels_;
    std::map<std::string, Sound> centres_;
    std::map<char, Sound> hisses_;
};

} // namespace voicebuilder
