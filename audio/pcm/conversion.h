#pragma once
// Between float channels and the sample formats of files and devices.
//
// A float v becomes trunc(v * (2^(n-1) - 1)); an integer n bits wide comes back divided by
// 2^(n-1). "Clip" limits the value to -1..1 first, "Saturate" limits the integer; without either,
// what is out of range wraps. "Not a number" becomes 0. Counts are samples for one channel and
// frames for two. Integers are little-endian, unless `bigEndian` reverses the bytes of each sample.

#include <cstdint>

// --- one channel ---
void FloatToU8(uint8_t* out, const float* in, int count);
void FloatToU8Clip(uint8_t* out, const float* in, int count);
void U8ToFloat(float* out, const uint8_t* in, int count);
void FloatToS8(int8_t* out, const float* in, int count);
void FloatToS8Saturate(int8_t* out, const float* in, int count);
void S8ToFloat(float* out, const int8_t* in, int count);
void FloatToS16Clip(int16_t* out, const float* in, int count);
void FloatToS16Saturate(int16_t* out, const float* in, int count);
void S16ToFloat(float* out, const int16_t* in, int count);
void ClipFloat(float* out, const float* in, int count);

// --- two channels, interleaved on the integer side ---
void StereoToMonoFloat(float* out, const float* left, const float* right, int frames);
/// Either side may be null and is then left out.
void StereoS16ToFloat(float* left, float* right, const int16_t* in, int frames);
void StereoS8ToFloat(float* left, float* right, const int8_t* in, int frames);
void StereoU8ToFloat(float* left, float* right, const uint8_t* in, int frames);
void FloatToStereoS8(int8_t* out, const float* left, const float* right, int frames);
void FloatToStereoU8(uint8_t* out, const float* left, const float* right, int frames);
void FloatToStereoU8Clip(uint8_t* out, const float* left, const float* right, int frames);
void FloatToStereoS16(int16_t* out, const float* left, const float* right, int frames);
void FloatToStereoS16Clip(int16_t* out, const float* left, const float* right, int frames);
void FloatToStereoFloatClip(float* out, const float* left, const float* right, int frames);

// --- one channel, either byte order ---
void FloatToS16Ex(void* out, const float* in, int count, bool bigEndian);
void FloatToS16ClipEx(void* out, const float* in, int count, bool bigEndian);
void S16ToFloatEx(float* out, const void* in, int count, bool bigEndian);
/// Three bytes a sample.
void FloatToS24Ex(void* out, const float* in, int count, bool bigEndian);
void FloatToS24ClipEx(void* out, const float* in, int count, bool bigEndian);
void S24ToFloatEx(float* out, const void* in, int count, bool bigEndian);
/// 24 bits at the upper end of a 32-bit word.
void FloatToS24In32HighEx(void* out, const float* in, int count, bool bigEndian);
void FloatToS24In32HighClipEx(void* out, const float* in, int count, bool bigEndian);
void S24In32HighToFloatEx(float* out, const void* in, int count, bool bigEndian);
/// 16, 18, 20 or 24 bits at the lower end of a 32-bit word.
void FloatToS16In32Ex(void* out, const float* in, int count, bool bigEndian);
void FloatToS16In32ClipEx(void* out, const float* in, int count, bool bigEndian);
void S16In32ToFloatEx(float* out, const void* in, int count, bool bigEndian);
void FloatToS18In32Ex(void* out, const float* in, int count, bool bigEndian);
void FloatToS18In32ClipEx(void* out, const float* in, int count, bool bigEndian);
void S18In32ToFloatEx(float* out, const void* in, int count, bool bigEndian);
void FloatToS20In32Ex(void* out, const float* in, int count, bool bigEndian);
void FloatToS20In32ClipEx(void* out, const float* in, int count, bool bigEndian);
void S20In32ToFloatEx(float* out, const void* in, int count, bool bigEndian);
void FloatToS24In32Ex(void* out, const float* in, int count, bool bigEndian);
void FloatToS24In32ClipEx(void* out, const float* in, int count, bool bigEndian);
void S24In32ToFloatEx(float* out, const void* in, int count, bool bigEndian);
void CopyFloat32Ex(void* out, const float* in, int count, bool bigEndian);
void CopyFloat32ClipEx(void* out, const float* in, int count, bool bigEndian);
void Float32ToFloat64Ex(void* out, const float* in, int count, bool bigEndian);
void Float32ToFloat64ClipEx(void* out, const float* in, int count, bool bigEndian);
void Float64ToFloat32Ex(float* out, const void* in, int count, bool bigEndian);
