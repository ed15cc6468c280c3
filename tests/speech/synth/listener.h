#pragma once

#include "speech/voicebuilder/diphones.h"

#include <array>
#include <string>
#include <vector>

/// The shift at which the sound around `centre` is most like itself, for 80 to 360 Hz.
double periodAt(const std::vector<double>& samples, int centre);

/// Tells sounds apart by what they are like in the recordings of somebody else. It hears a step
/// from the middle of a consonant to the middle of a vowel.
class Listener {
public:
    struct Heard {
        char vowel;
        char group; // p: k t p, s: hissing sounds, b: voiced stops, n: nasals, r: r y w
    };

    explicit Listener(const std::vector<const voicebuilder::DiphoneVoice*>& voices);

    /// Moras with a, i, u, e and o: what these are like in the voice that speaks next.
    using Vowels = std::array<std::vector<std::vector<double>>, 5>;
    void getUsedTo(const Vowels& moras);
    Heard hear(const std::vector<double>& mora) const;

    static char groupOf(char consonant);

private:
    /// Shape of a spectrum: the first coefficients of its cepstrum.
    using Colour = std::array<double, 4>;
    /// dB of a few broad bands below the vowel.
    using Frame = std::array<double, 7>;
    using Frames = std::vector<Frame>;

    static Colour colourOf(const std::vector<double>& mora);
    static std::array<Colour, 5> coloursOf(const Vowels& moras);
    static Colour meanOf(const std::array<Colour, 5>& vowels);
    static Frames framesOf(const std::vector<double>& mora);
    static double distance(const Frames& a, const Frames& b);
    void learn(const voicebuilder::DiphoneVoice& voice, const std::string& phone, char group);

    struct Example {
        Frames frames;
        char group;
    };
    std::vector<Example> examples_;
    std::array<Colour, 5> vowels_{}; // differences from the mean of a voice
    Colour mean_{};                  // of the voice that speaks
};
