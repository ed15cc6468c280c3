#include "speech/synth/wavegenerator.h"

#include "speech/synth/mulaw.h"
#include "speech/synth/noise.h"
#include "speech/synth/result.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace synth {

namespace {

constexpr int kNotifyLookBack = 512;
constexpr int kVoicedGap = 50; // a voiced part that ends this close to the end reaches it
constexpr int kFixedPoint = 256;
constexpr int kBeforeFirstPulse = 999;

/// Louder than any voice means; a sample times it still fits 32 bits.
int fixedGain(float gain) {
    return static_cast<int>(std::clamp(gain, -255.0f, 255.0f) * kFixedPoint);
}

/// Where the parts of a unit lie once it is stretched to its span. The burst keeps its length.
struct Layout {
    Layout(const Unit& unit, int span)
        : fixedStart_(unit.burstStart),
          fixedEnd_(unit.burstStart + unit.burstLength),
          naturalLength_(unit.naturalLength),
          span_(span) {
        takeOut(unit.voicedStart, unit.voicedStart + unit.voicedLength);
        takeOut(unit.noiseStart, unit.noiseStart + unit.noiseLength);
        const int fixed = fixedEnd_ - fixedStart_;
        if (naturalLength_ != fixed)
            scale_ = std::max(0.0f, float(span - fixed) / float(naturalLength_ - fixed));

        burstStart = std::max(0, map(unit.burstStart));
        noiseStart = std::max(0, map(unit.noiseStart));
        noiseLength = map(unit.noiseStart + unit.noiseLength) - noiseStart;
        voicedStart = std::max(0, map(unit.voicedStart));
        voicedLength = map(unit.voicedStart + unit.voicedLength) - voicedStart;
    }

    int burstStart, noiseStart, noiseLength, voicedStart, voicedLength;

private:
    void takeOut(int start, int end) {
        if (fixedStart_ >= fixedEnd_ || start >= end)
            return;
        if (start <= fixedStart_ && end >= fixedEnd_)
            fixedEnd_ = fixedStart_;
        else if (start >= fixedStart_ && start < fixedEnd_)
            fixedEnd_ = start;
        else if (end > fixedStart_ && end <= fixedEnd_)
            fixedStart_ = end;
    }

    int map(int position) const {
        if (position <= fixedStart_)
            return static_cast<int>(scale_ * position);
        if (position <= fixedEnd_)
            return static_cast<int>(position - fixedStart_ + scale_ * fixedStart_);
        return static_cast<int>(span_ - scale_ * (naturalLength_ - position));
    }

    int fixedStart_, fixedEnd_, naturalLength_, span_;
    float scale_ = 0;
};

/// Renders the labels of one prosody in order.
class Rendering {
public:
    Rendering(const CDataPrs& prosody, const VoiceDatabase& voice, const CCharacter& character,
              SampleBuffer buffer, long base, float volume)
        : prosody_(prosody),
          voice_(voice),
          character_(character),
          buffer_(buffer),
          base_(base),
          volume_(volume) {
        if (character.clipSwitch) {
            const int shortest = prosody.ShortestPeriod();
            clipThreshold_ =
                shortest + (prosody.LongestPeriod() - shortest) * character.clipThreshold / 100;
        }
    }

    int16_t addUnit(const Unit& unit, int time, int span) {
        Layout at(unit, span);
        const int carry = std::exchange(carry_, 0);
        int carriedIn = 0;
        if (at.voicedStart == 0 && at.voicedLength > 0) {
            at.voicedStart = carriedIn = carry;
            at.voicedLength -= carry;
        }
        if (at.voicedStart + at.voicedLength > span - kVoicedGap)
            at.voicedLength = span - at.voicedStart;

        if (unit.burstLength > 0)
            if (const int16_t result = addBurst(unit, time, at.burstStart, span))
                return result;
        if (at.noiseLength > 0) {
            if (unit.noiseFrames.empty())
                return BadVoiceData;
            addNoise(unit.noiseFrames, NoiseKind::Unvoiced, time + at.noiseStart, at.noiseLength,
                     at.noiseLength / static_cast<int>(unit.noiseFrames.size()));
        }
        if (at.voicedLength <= 0) {
            // The last pulse reached over this whole unit.
            carry_ = carriedIn ? -at.voicedLength : 0;
            return Ok;
        }
        if (unit.voicedFrames.empty())
            return BadVoiceData;
        const int spread = unit.spreadsFrames ? at.voicedLength
                                              : std::min<int>(unit.voicedLength, at.voicedLength);
        const int frameLength =
            std::max<int>(1, spread / static_cast<int>(unit.voicedFrames.size()));
        addNoise(unit.voicedFrames, NoiseKind::Voiced, time + at.voicedStart - carriedIn,
                 at.voicedLength + carriedIn, frameLength);
        return addPulses(unit.voicedFrames, time, at.voicedStart, at.voicedLength, span,
                         frameLength);
    }

private:
    enum class NoiseKind { Unvoiced, Voiced };

    float volumeAt(int time) const { return prosody_.VolumeAt(time) / 100.0f * volume_; }

    /// Cuts `count` samples from `time` on down to those inside the buffer.
    int16_t* samplesAt(int time, long& count, long& skipped) const {
        const long from = base_ + time;
        skipped = std::max(0L, -from);
        count = std::min(count, buffer_.count - from) - skipped;
        return count > 0 ? buffer_.samples + from + skipped : nullptr;
    }

    int16_t addBurst(const Unit& unit, int time, int start, int span) {
        const auto burst = voice_.burst(unit.burstOffset);
        if (burst.empty())
            return BadVoiceData;
        long count =
            std::min<long>({unit.burstLength, span - start, static_cast<long>(burst.size())});
        long skipped;
        int16_t* out = samplesAt(time + start, count, skipped);
        const int gain = fixedGain(volumeAt(time + start) * unit.burstGain / 100);
        for (long i = 0; out && i < count; ++i)
            out[i] = clampSample(out[i] + decodeMuLaw(burst[i + skipped]) * gain / kFixedPoint);
        return Ok;
    }

    void addNoise(const std::vector<Unit::Frame>& frames, NoiseKind kind, int time, int length,
                  int frameLength) {
        if (frameLength <= 1)
            return;
        FilteredNoise noise;
        const float gainUnit = kind == NoiseKind::Voiced ? 0.02f : 0.01f;
        for (size_t i = 0; i < frames.size() && length > 0; ++i) {
            const bool last = i + 1 == frames.size();
            const int part = last ? length : std::min(frameLength, length);
            noise.use(*(kind == NoiseKind::Voiced ? voice_.voicedNoiseFilter(frames[i].index)
                                                  : voice_.noiseFilter(frames[i].index)));
            noise.setGain(frames[i].gain * gainUnit * volumeAt(time));
            long count = part, skipped;
            if (int16_t* out = samplesAt(time, count, skipped))
                noise.add(out, count);
            time += part;
            length -= part;
        }
    }

    int16_t addPulses(const std::vector<Unit::Frame>& frames, int time, int start, int length,
                      int span, int frameLength) {
        int position = 0, period = kBeforeFirstPulse;
        while (position < length) {
            const auto& frame = frames[std::min<size_t>(position / frameLength, frames.size() - 1)];
            const int at = time + start + position;
            const float frameGain = frame.gain * 0.02f;
            const Wave& wave = pulseOf(frame.index);
            if (clipThreshold_ < period)
                addPulse(wave, at, volumeAt(at) * frameGain);
            else
                addClippedPulse(wave, at, volume_ * frameGain);
            period = prosody_.PitchAt(at);
            if (period < 1)
                return PeriodTooShort;
            position += period;
        }
        carry_ = std::max(0, start + position - span);
        return Ok;
    }

    /// With the warp on, every second pulse comes from the stretched waveform.
    const Wave& pulseOf(int index) {
        if (!character_.warpSwitch)
            return *voice_.smoothWave(index);
        warpNext_ = !warpNext_;
        if (warpNext_)
            return *voice_.smoothWave(index);
        if (warpedIndex_ != index) {
            warped_ = warpedWave(*voice_.wave(index));
            warpedIndex_ = index;
        }
        return warped_;
    }

    Wave warpedWave(const Wave& wave) const {
        Wave warped{};
        constexpr int kHalf = kWaveLength / 2;
        for (int n = 0; n < kHalf; ++n) {
            const int source = n * character_.warpStep / 100 + kHalf;
            const int value =
                source >= 0 && source < kWaveLength ? character_.warpGain * wave[source] / 100 : 0;
            warped[kHalf + n] = warped[kHalf - 1 - n] = clampSample(value);
        }
        return smoothed(warped);
    }

    void addPulse(const Wave& wave, int time, float gain) {
        long count = kWaveLength, skipped;
        int16_t* out = samplesAt(time - kWaveLength / 2, count, skipped);
        if (!out)
            return;
        const int factor = fixedGain(gain);
        const int16_t* in = wave.data() + skipped;
        for (long i = 0; i < count; ++i)
            out[i] = clampSample(out[i] + in[i] * factor / kFixedPoint);
    }

    void addClippedPulse(const Wave& wave, int time, float gain) {
        addPulse(wave, time, gain * character_.clipOverdrive);
        const int limit =
            static_cast<int>(std::min(32767.0f, std::abs(gain * wave[kWaveLength / 2] * 2 / 3)));
        long count = kWaveLength, skipped;
        int16_t* out = samplesAt(time - kWaveLength / 2, count, skipped);
        for (long i = 0; out && i < count; ++i)
            out[i] = static_cast<int16_t>(std::clamp<int>(out[i], -limit, limit));
    }

    const CDataPrs& prosody_;
    const VoiceDatabase& voice_;
    const CCharacter& character_;
    SampleBuffer buffer_;
    long base_;
    float volume_;
    int clipThreshold_ = 0;
    int carry_ = 0; // samples by which the last pulse ran past its unit
    bool warpNext_ = false;
    int warpedIndex_ = -1;
    Wave warped_;
};

} // namespace

int16_t WaveGenerator::render(const CDataPrs& prosody, const VoiceDatabase& voice,
                              const CCharacter& character, SampleBuffer buffer, long base) {
    if (!buffer.samples)
        return Ok;
    Rendering rendering(prosody, voice, character, buffer, base, volume_ * level_);
    const auto& labels = prosody.Labels();
    for (size_t i = 0; i + 1 < labels.size(); ++i) {
        const int time = labels[i].time, end = labels[i + 1].time;
        if (end <= time)
            continue;
        // Songs write a long note as the same mora again. Only its vowel goes on then.
        SymbolPair name = labels[i].name;
        if (i > 0 && labels[i - 1].name == name)
            name[0] = name[1];
        if (const Unit* unit = voice.unitOf(name))
            if (const int16_t result = rendering.addUnit(*unit, time, end - time))
                return result;
        if (notify_) {
            const long at = base + std::max(time, end - kNotifyLookBack);
            if (notify_(notifyUser_, buffer.samples + std::clamp(at, 0L, buffer.count)))
                return Stopped;
        }
    }
    return Ok;
}

} // namespace synth
