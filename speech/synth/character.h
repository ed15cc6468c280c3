#pragma once

#include <cstdint>

/// Colours a voice: a second waveform for every other pulse, clipped pulses for high pitch, and a
/// filter over the finished sound. The order of the fields is their order in storage.
class CCharacter {
public:
    static constexpr uint32_t kTag = 0x20020125;
    static constexpr int kBlockSize = 4 + 15 * 2;

    CCharacter() { Init(); }
    CCharacter(const CCharacter&) = default;
    ~CCharacter() {}
    CCharacter& operator=(const CCharacter& other);

    void Init();
    /// Takes the settings of a voice file's character block, which has `kBlockSize` bytes.
    int16_t SetDataBaseAdr(const char* block);
    void Set(CCharacter* source);

    void PostFilter(int16_t* samples, long count) const;
    /// Adds a copy whose delay swings to and fro.
    void Frange(int16_t* samples, long count) const;
    void AmModuration(int16_t* samples, long count) const;

    int16_t warpSwitch;
    int16_t delaySwitch;
    int16_t modulationSwitch;
    int16_t clipSwitch;
    int16_t warpStep; // hundredths of a sample
    int16_t warpGain; // percent
    int16_t delayPeriod;
    int16_t delayDepth;
    int16_t delayOffset;
    int16_t directGain;  // percent
    int16_t delayedGain; // percent
    int16_t modulationPeriod;
    int16_t modulationDepth; // percent
    int16_t clipOverdrive;
    int16_t clipThreshold; // percent of the way from the shortest to the longest period
};
static_assert(sizeof(CCharacter) == 30);
