#pragma once

#include "speech/voicebuilder/units.h"

#include <cstdint>
#include <vector>

namespace voicebuilder {

/// A stored pitch pulse with the noise that sounds along with it, at a gain of 1.
struct VoicedEntry {
    std::vector<double> pulse; // power of the pulses by frequency, as a mean square
    std::vector<double> noise; // power of the noise
};

/// A file holds a few hundred pulses, and the frames of all units share them.
class Codebook {
public:
    /// `maker` knows the noises that frames name.
    explicit Codebook(const UnitMaker& maker, double stretch) : maker_(maker), stretch_(stretch) {}

    /// Returns the number by which `entryOf` finds the frame after `build`.
    int add(const VoicedFrame& frame);
    void build(int entries);
    int entryOf(int frame) const { return chosen_[frame]; }
    const std::vector<VoicedEntry>& entries() const { return entries_; }

private:
    static constexpr int kBands = 48;
    struct Spectrum {
        std::array<float, 2 * kBands> bands; // dB, pulse and noise, for comparing
        VoicedEntry power;
        double weight = 0;
    };

    static float distance(const Spectrum& a, const std::array<float, 2 * kBands>& bands);

    const UnitMaker& maker_;
    double stretch_;
    std::vector<Spectrum> spectra_; // without repetition
    std::vector<int> spectrumOf_;   // by frame
    std::vector<int> chosen_;
    std::vector<VoicedEntry> entries_;
};

} // namespace voicebuilder
