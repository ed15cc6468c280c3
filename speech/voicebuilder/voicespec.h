#pragma once

#include <string>
#include <vector>

namespace voicebuilder {

/// Part of a vowel: Japanese vowels lie between those of the recordings.
struct Ingredient {
    std::string phone;
    double share;
};

/// Where the sounds of a voice come from.
struct VoiceSpec {
    std::string name;       // of the voice file, without ending
    std::string recordings; // diphones of the voice itself
    std::string noises;     // diphones that sh and ch are taken from

    std::vector<Ingredient> a, i, u, e, o;
    std::vector<Ingredient> nasal; // at the end of a syllable
    std::string sh, ch;            // in `noises`

    double basePitch;  // Hz
    double pitchRange; // Hz that an accent rises
    double stretch;    // of the formants: above 1 is a shorter throat
    double level;      // dB of a vowel; 0 is a mean square of 1
    double hissing;    // dB of an s below a vowel
};

/// Voices are listed to the user by the order of their file names. The first is the default one.
const std::vector<VoiceSpec>& voiceSpecs();

} // namespace voicebuilder
