#include "speech/synth/character.h"

#include "speech/synth/result.h"

#include <cstring>

namespace {

// A triangle needs a rising and a falling half. Voice files may say less; the filter rests then.
constexpr int kShortestPeriod = 2;

} // namespace

CCharacter& CCharacter::operator=(const CCharacter& other) = default;

void CCharacter::Init() {
    warpSwitch = delaySwitch = modulationSwitch = clipSwitch = 0;
    warpStep = 110;
    warpGain = 75;
    delayPeriod = 512;
    delayDepth = 20;
    delayOffset = 20;
    directGain = 100;
    delayedGain = 25;
    modulationPeriod = 10;
    modulationDepth = 10;
    clipOverdrive = 4;
    clipThreshold = 20;
}

int16_t CCharacter::SetDataBaseAdr(const char* block) {
    uint32_t tag;
    std::memcpy(&tag, block, sizeof tag);
    if (tag != kTag)
        return synth::BadVoiceData;
    std::memcpy(static_cast<void*>(this), block + sizeof tag, sizeof *this);
    return synth::Ok;
}

void CCharacter::Set(CCharacter* source) {
    *this = *source;
}

void CCharacter::PostFilter(int16_t* samples, long count) const {
    if (delaySwitch)
        Frange(samples, count);
    if (modulationSwitch)
        AmModuration(samples, count);
}

void CCharacter::Frange(int16_t* samples, long count) const {
    if (delayPeriod < kShortestPeriod)
        return;
    const int half = delayPeriod / 2;
    for (long i = 0; i < count; ++i) {
        const int phase = static_cast<int>(i % delayPeriod);
        const int swing = phase < half ? phase * delayDepth / half
                                       : delayDepth - (phase - half) * delayDepth / half;
        const long delayed = i + delayOffset + swing;
        if (delayed >= count)
            return;
        if (delayed < 0)
            continue;
        samples[i] = synth::clampSample(int64_t{samples[i]} * directGain / 100 +
                                        int64_t{samples[delayed]} * delayedGain / 100);
    }
}

void CCharacter::AmModuration(int16_t* samples, long count) const {
    if (modulationPeriod < kShortestPeriod)
        return;
    for (long i = 0; i < count; ++i) {
        const int64_t phase = i % modulationPeriod;
        const int64_t swing = 4 * modulationDepth * phase / modulationPeriod;
        const int64_t percent =
            phase < modulationPeriod / 2 ? swing - modulationDepth : 3 * modulationDepth - swing;
        samples[i] = synth::clampSample(samples[i] * (100 + percent) / 100);
    }
}
