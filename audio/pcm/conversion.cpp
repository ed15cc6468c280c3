#include "audio/pcm/conversion.h"

#include <algorithm>
#include <array>
#include <bit>
#include <cstring>
#include <limits>

namespace {

// --- one value ---

/// What a sample's value goes through before it becomes an integer.
enum class Limit { None, Clip, Saturate };

template <Limit limit>
float limited(float v) {
    if constexpr (limit == Limit::Clip)
        return v > 1.0f ? 1.0f : v < -1.0f ? -1.0f : v;
    return v;
}

/// The integer of `bits` bits for a value, in a type that has at least as many.
template <int bits, Limit limit, class Integer>
Integer toInteger(float v) {
    constexpr float scale = float((1 << (bits - 1)) - 1);
    const float scaled = limited<limit>(v) * scale;
    if (scaled != scaled)
        return 0;
    if constexpr (limit == Limit::Clip) {
        return Integer(int32_t(scaled));
    } else if constexpr (limit == Limit::Saturate) {
        using Range = std::numeric_limits<Integer>;
        return Integer(std::clamp(scaled, float(Range::min()), float(Range::max())));
    } else {
        // Through a wide integer, so that it wraps; beyond that nothing sensible is left.
        constexpr float widest = 9e18f;
        return Integer(int64_t(std::clamp(scaled, -widest, widest)));
    }
}

template <Limit limit>
uint8_t toU8(float v) {
    return uint8_t(128 + toInteger<8, limit, int8_t>(v));
}

template <int bits>
float fromInteger(int32_t n) {
    return float(n) * (1.0f / float(1u << (bits - 1)));
}

float fromU8(uint8_t byte) {
    return fromInteger<8>(byte - 128);
}

// --- rows of values ---

template <class Out, class In, class Rule>
void each(Out* out, const In* in, int count, Rule rule) {
    for (int i = 0; i < count; ++i)
        out[i] = rule(in[i]);
}

template <class Out, class Rule>
void interleave(Out* out, const float* left, const float* right, int frames, Rule rule) {
    for (int i = 0; i < frames; ++i) {
        out[2 * i] = rule(left[i]);
        out[2 * i + 1] = rule(right[i]);
    }
}

template <class In, class Rule>
void separate(float* left, float* right, const In* in, int frames, Rule rule) {
    for (int i = 0; left && i < frames; ++i)
        left[i] = rule(in[2 * i]);
    for (int i = 0; right && i < frames; ++i)
        right[i] = rule(in[2 * i + 1]);
}

/// Samples of `size` bytes in either byte order; memory may be unaligned.
template <size_t size, class Rule>
void store(void* out, const float* in, int count, bool bigEndian, Rule rule) {
    auto* bytes = static_cast<uint8_t*>(out);
    for (int i = 0; i < count; ++i, bytes += size) {
        const auto value = rule(in[i]);
        std::memcpy(bytes, &value, size);
        if (bigEndian)
            std::reverse(bytes, bytes + size);
    }
}

template <size_t size, class Value, class Rule>
void load(float* out, const void* in, int count, bool bigEndian, Rule rule) {
    const auto* bytes = static_cast<const uint8_t*>(in);
    for (int i = 0; i < count; ++i, bytes += size) {
        std::array<uint8_t, sizeof(Value)> sample = {};
        std::copy_n(bytes, size, sample.begin());
        if (bigEndian)
            std::reverse(sample.begin(), sample.begin() + size);
        out[i] = rule(std::bit_cast<Value>(sample));
    }
}

template <int bits, Limit limit>
void storeIn32(void* out, const float* in, int count, bool bigEndian) {
    store<4>(out, in, count, bigEndian, toInteger<bits, limit, int32_t>);
}

template <int bits>
void loadFrom32(float* out, const void* in, int count, bool bigEndian) {
    load<4, int32_t>(out, in, count, bigEndian, fromInteger<bits>);
}

template <Limit limit>
void storeHigh24(void* out, const float* in, int count, bool bigEndian) {
    store<4>(out, in, count, bigEndian,
             [](float v) { return uint32_t(toInteger<24, limit, int32_t>(v)) << 8; });
}

constexpr float same(float v) {
    return v;
}

} // namespace

void FloatToU8(uint8_t* out, const float* in, int count) {
    each(out, in, count, toU8<Limit::None>);
}
void FloatToU8Clip(uint8_t* out, const float* in, int count) {
    each(out, in, count, toU8<Limit::Clip>);
}
void U8ToFloat(float* out, const uint8_t* in, int count) {
    each(out, in, count, fromU8);
}
void FloatToS8(int8_t* out, const float* in, int count) {
    each(out, in, count, toInteger<8, Limit::None, int8_t>);
}
void FloatToS8Saturate(int8_t* out, const float* in, int count) {
    each(out, in, count, toInteger<8, Limit::Saturate, int8_t>);
}
void S8ToFloat(float* out, const int8_t* in, int count) {
    each(out, in, count, fromInteger<8>);
}
void FloatToS16Clip(int16_t* out, const float* in, int count) {
    each(out, in, count, toInteger<16, Limit::Clip, int16_t>);
}
void FloatToS16Saturate(int16_t* out, const float* in, int count) {
    each(out, in, count, toInteger<16, Limit::Saturate, int16_t>);
}
void S16ToFloat(float* out, const int16_t* in, int count) {
    each(out, in, count, fromInteger<16>);
}
void ClipFloat(float* out, const float* in, int count) {
    each(out, in, count, limited<Limit::Clip>);
}

void StereoToMonoFloat(float* out, const float* left, const float* right, int frames) {
    for (int i = 0; i < frames; ++i)
        out[i] = (left[i] + right[i]) * 0.5f;
}
void StereoS16ToFloat(float* left, float* right, const int16_t* in, int frames) {
    separate(left, right, in, frames, fromInteger<16>);
}
void StereoS8ToFloat(float* left, float* right, const int8_t* in, int frames) {
    separate(left, right, in, frames, fromInteger<8>);
}
void StereoU8ToFloat(float* left, float* right, const uint8_t* in, int frames) {
    separate(left, right, in, frames, fromU8);
}
void FloatToStereoS8(int8_t* out, const float* left, const float* right, int frames) {
    interleave(out, left, right, frames, toInteger<8, Limit::None, int8_t>);
}
void FloatToStereoU8(uint8_t* out, const float* left, const float* right, int frames) {
    interleave(out, left, right, frames, toU8<Limit::None>);
}
void FloatToStereoU8Clip(uint8_t* out, const float* left, const float* right, int frames) {
    interleave(out, left, right, frames, toU8<Limit::Clip>);
}
void FloatToStereoS16(int16_t* out, const float* left, const float* right, int frames) {
    interleave(out, left, right, frames, toInteger<16, Limit::None, int16_t>);
}
void FloatToStereoS16Clip(int16_t* out, const float* left, const float* right, int frames) {
    interleave(out, left, right, frames, toInteger<16, Limit::Clip, int16_t>);
}
void FloatToStereoFloatClip(float* out, const float* left, const float* right, int frames) {
    interleave(out, left, right, frames, limited<Limit::Clip>);
}

void FloatToS16Ex(void* out, const float* in, int count, bool bigEndian) {
    store<2>(out, in, count, bigEndian, toInteger<16, Limit::None, int16_t>);
}
void FloatToS16ClipEx(void* out, const float* in, int count, bool bigEndian) {
    store<2>(out, in, count, bigEndian, toInteger<16, Limit::Clip, int16_t>);
}
void S16ToFloatEx(float* out, const void* in, int count, bool bigEndian) {
    load<2, int16_t>(out, in, count, bigEndian, fromInteger<16>);
}
void FloatToS24Ex(void* out, const float* in, int count, bool bigEndian) {
    store<3>(out, in, count, bigEndian, toInteger<24, Limit::None, int32_t>);
}
void FloatToS24ClipEx(void* out, const float* in, int count, bool bigEndian) {
    store<3>(out, in, count, bigEndian, toInteger<24, Limit::Clip, int32_t>);
}
void S24ToFloatEx(float* out, const void* in, int count, bool bigEndian) {
    load<3, uint32_t>(out, in, count, bigEndian,
                      [](uint32_t n) { return fromInteger<24>(int32_t(n << 8) >> 8); });
}
void FloatToS24In32HighEx(void* out, const float* in, int count, bool bigEndian) {
    storeHigh24<Limit::None>(out, in, count, bigEndian);
}
void FloatToS24In32HighClipEx(void* out, const float* in, int count, bool bigEndian) {
    storeHigh24<Limit::Clip>(out, in, count, bigEndian);
}
void S24In32HighToFloatEx(float* out, const void* in, int count, bool bigEndian) {
    load<4, int32_t>(out, in, count, bigEndian, [](int32_t n) { return fromInteger<24>(n >> 8); });
}
void FloatToS16In32Ex(void* out, const float* in, int count, bool bigEndian) {
    storeIn32<16, Limit::None>(out, in, count, bigEndian);
}
void FloatToS16In32ClipEx(void* out, const float* in, int count, bool bigEndian) {
    storeIn32<16, Limit::Clip>(out, in, count, bigEndian);
}
void S16In32ToFloatEx(float* out, const void* in, int count, bool bigEndian) {
    loadFrom32<16>(out, in, count, bigEndian);
}
void FloatToS18In32Ex(void* out, const float* in, int count, bool bigEndian) {
    storeIn32<18, Limit::None>(out, in, count, bigEndian);
}
void FloatToS18In32ClipEx(void* out, const float* in, int count, bool bigEndian) {
    storeIn32<18, Limit::Clip>(out, in, count, bigEndian);
}
void S18In32ToFloatEx(float* out, const void* in, int count, bool bigEndian) {
    loadFrom32<18>(out, in, count, bigEndian);
}
void FloatToS20In32Ex(void* out, const float* in, int count, bool bigEndian) {
    storeIn32<20, Limit::None>(out, in, count, bigEndian);
}
void FloatToS20In32ClipEx(void* out, const float* in, int count, bool bigEndian) {
    storeIn32<20, Limit::Clip>(out, in, count, bigEndian);
}
void S20In32ToFloatEx(float* out, const void* in, int count, bool bigEndian) {
    loadFrom32<20>(out, in, count, bigEndian);
}
void FloatToS24In32Ex(void* out, const float* in, int count, bool bigEndian) {
    storeIn32<24, Limit::None>(out, in, count, bigEndian);
}
void FloatToS24In32ClipEx(void* out, const float* in, int count, bool bigEndian) {
    storeIn32<24, Limit::Clip>(out, in, count, bigEndian);
}
void S24In32ToFloatEx(float* out, const void* in, int count, bool bigEndian) {
    loadFrom32<24>(out, in, count, bigEndian);
}
void CopyFloat32Ex(void* out, const float* in, int count, bool bigEndian) {
    store<4>(out, in, count, bigEndian, same);
}
void CopyFloat32ClipEx(void* out, const float* in, int count, bool bigEndian) {
    store<4>(out, in, count, bigEndian, limited<Limit::Clip>);
}
void Float32ToFloat64Ex(void* out, const float* in, int count, bool bigEndian) {
    store<8>(out, in, count, bigEndian, [](float v) { return double(v); });
}
void Float32ToFloat64ClipEx(void* out, const float* in, int count, bool bigEndian) {
    store<8>(out, in, count, bigEndian, [](float v) { return double(limited<Limit::Clip>(v)); });
}
void Float64ToFloat32Ex(float* out, const void* in, int count, bool bigEndian) {
    load<8, double>(out, in, count, bigEndian, [](double v) { return float(v); });
}
