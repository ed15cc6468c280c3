#pragma once

#include "speech/synth/character.h"
#include "speech/synth/dataprs.h"

#include <array>
#include <cstdint>
#include <memory>
#include <optional>
#include <span>
#include <string>
#include <vector>

namespace synth {

constexpr int kFilterOrder = 18;
constexpr int kWaveLength = 512;

/// One pitch pulse, symmetrical about its middle.
using Wave = std::array<int16_t, kWaveLength>;

/// An all-pole filter in fixed point: 8192 is one.
struct NoiseFilter {
    int16_t outputGain;
    std::array<int16_t, kFilterOrder> coefficients;
};

/// How one symbol sounds. Lengths and starts are samples of the natural rendering.
struct Unit {
    struct Frame {
        uint16_t index; // noise: a noise filter; voiced: a waveform and its voiced-noise filter
        uint8_t gain;   // noise: percent; voiced: units of 2 percent
    };

    int16_t naturalLength;
    int16_t burstLength, noiseLength, voicedLength;
    int16_t burstStart, noiseStart, voicedStart;
    bool spreadsFrames; // over the whole voiced span, however long that is
    uint8_t burstGain;  // percent
    int16_t burstOffset;
    std::vector<Frame> noiseFrames;
    std::vector<Frame> voicedFrames;
};

/// Takes the steps out of a stored wave.
Wave smoothed(Wave wave);

/// One voice: the read-only image of its file. Files of the same content are loaded once a process.
class VoiceDatabase {
public:
    /// 0, FileNotReadable or BadVoiceData; `voice` is set on success only.
    static int16_t load(const std::string& path, std::shared_ptr<const VoiceDatabase>& voice);

    float lowestPitch() const { return lowestPitch_; }
    float basePitch() const { return basePitch_; }
    float pitchRange() const { return pitchRange_; }
    float declination() const { return declination_; } // Hz a mora
    /// Samples of silence after a mark; 0 for any other character.
    int32_t pauseAfter(char mark) const;
    /// Samples that a symbol lasts; 0 when the voice does not have it.
    int durationOf(SymbolPair symbol) const;
    const Unit* unitOf(SymbolPair symbol) const;

    /// mu-law samples from `offset` on; empty when there are none.
    std::span<const uint8_t> burst(int offset) const;
    const NoiseFilter* noiseFilter(int index) const { return at(noiseFilters_, index); }
    const NoiseFilter* voicedNoiseFilter(int index) const { return at(voicedNoiseFilters_, index); }
    /// As stored, in steps of two samples.
    const Wave* wave(int index) const { return at(waves_, index); }
    const Wave* smoothWave(int index) const { return at(smoothWaves_, index); }
    const std::optional<CCharacter>& character() const { return character_; }

private:
    friend class VoiceFileReader;

    template <class Entry>
    static const Entry* at(const std::vector<Entry>& list, int index) {
        return index >= 0 && index < static_cast<int>(list.size()) ? &list[index] : nullptr;
    }

    struct SymbolRow {
        SymbolPair name;
        int16_t value;
    };
    static const SymbolRow* find(const std::vector<SymbolRow>& rows, SymbolPair name);

    float lowestPitch_, basePitch_, pitchRange_, declination_;
    int32_t pauseSemicolon_, pauseComma_, pauseStop_;
    std::vector<SymbolRow> durations_; // sorted by name
    std::vector<SymbolRow> unitNumbers_;
    std::vector<Unit> units_;
    std::vector<uint8_t> bursts_;
    std::vector<NoiseFilter> noiseFilters_, voicedNoiseFilters_;
    std::vector<Wave> waves_, smoothWaves_;
    std::optional<CCharacter> character_;
};

} // namespace synth
