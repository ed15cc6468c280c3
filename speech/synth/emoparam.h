#pragma once

#include <cstdint>

/// How a mood bends the voice. Percentages are of the neutral voice; slopes are added for each mora
/// behind the start of an accent phrase. The order of the fields is their order in storage.
class CEmoParam {
public:
    CEmoParam() { ResetParam(); }
    CEmoParam(const CEmoParam&) = default;
    ~CEmoParam() {}
    CEmoParam& operator=(const CEmoParam& other);

    void ResetParam();
    void SetParam(const CEmoParam* source);
    /// Moods 0, 1, 2 and 4 have a record; any other number is neutral.
    void SetDefaultEmotion(int16_t emotion);
    /// Strength in percent; below 0 is neutral.
    void SetDefaultEmotion(int16_t emotion, int16_t strength);
    /// Keeps `ratio` percent of this record and takes the rest from `other`.
    void HokenEmoParam(int16_t ratio, const CEmoParam& other);

    int16_t pitch;
    int16_t accent;
    int16_t volume;
    int16_t duration;
    int16_t pitchSlope[3];  // Hz a mora: first, middle and last accent phrase
    int16_t volumeSlope[3]; // percent a mora
    int16_t emphasisProbability;
    int16_t emphasisPitchRange; // Hz
    int16_t emphasisVolume;     // percent
    int16_t emphasisLength;     // samples
};
static_assert(sizeof(CEmoParam) == 28);
