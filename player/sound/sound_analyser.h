#pragma once

#include <array>
#include <cstddef>

/// Two measures of music, each from 0 to 1; negative while nothing is measured.
struct SoundAnalysis {
    float beat = -1, level = -1;

    bool operator==(const SoundAnalysis&) const = default;
};

/// Follows the envelope of a sound and counts how often it rises through each of 31 levels. After
/// every four seconds the busiest level is the loudness, and its count the density of the beat.
class SOUND_ANALYSER {
public:
    explicit SOUND_ANALYSER(int sampleRate = 48000);

    void Process(const float* left, const float* right, int count);
    /// Of the window that ended last; zeros before the first.
    SoundAnalysis GetValues() const { return values_; }

private:
    static constexpr int kSteps = 30;

    void follow(const float* left, const float* right, int count);
    void endWindow();

    float attack_, release_;
    int window_;

    float envelope_ = 0;
    size_t levelsBelow_ = 0; ///< so many levels lie below the envelope
    int samplesInWindow_ = 0;
    std::array<int, kSteps + 1> crossings_{};
    SoundAnalysis values_{0, 0};
};
