#include "audio/pcm/conversion.h"
#include "audio/pcm/level.h"

#include <gtest/gtest.h>

#include <cmath>
#include <cstring>

namespace {

TEST(Conversion, ClipsSaturatesOrWrapsAsNamed) {
    const float in[] = {1.0f, -1.0f, 0.0f, 2.0f, -1.5f, NAN};
    uint8_t u8[6];
    FloatToU8Clip(u8, in, 6);
    EXPECT_EQ((std::vector<int>(u8, u8 + 6)), (std::vector<int>{255, 1, 128, 255, 1, 128}));
    FloatToU8(u8, in, 6);
    EXPECT_EQ((std::vector<int>(u8, u8 + 4)), (std::vector<int>{255, 1, 128, 126}));

    int16_t s16[12];
    FloatToStereoS16Clip(s16, in, in, 6);
    EXPECT_EQ((std::vector<int>(s16 + 6, s16 + 12)),
              (std::vector<int>{32767, 32767, -32767, -32767, 0, 0}));
    FloatToS16Saturate(s16, in, 6);
    EXPECT_EQ((std::vector<int>(s16, s16 + 6)),
              (std::vector<int>{32767, -32767, 0, 32767, -32768, 0}));
    FloatToStereoS16(s16, in, in, 6);
    EXPECT_EQ(s16[6], int16_t(65534));
}

TEST(Conversion, BringsEachSampleBackInBothByteOrders) {
    using Store = void (*)(void*, const float*, int, bool);
    using Load = void (*)(float*, const void*, int, bool);
    const struct {
        Store store, clip;
        Load load;
        size_t size;
        int bits;
    } formats[] = {
        {FloatToS16Ex, FloatToS16ClipEx, S16ToFloatEx, 2, 16},
        {FloatToS24Ex, FloatToS24ClipEx, S24ToFloatEx, 3, 24},
        {FloatToS24In32HighEx, FloatToS24In32HighClipEx, S24In32HighToFloatEx, 4, 24},
        {FloatToS16In32Ex, FloatToS16In32ClipEx, S16In32ToFloatEx, 4, 16},
        {FloatToS18In32Ex, FloatToS18In32ClipEx, S18In32ToFloatEx, 4, 18},
        {FloatToS20In32Ex, FloatToS20In32ClipEx, S20In32ToFloatEx, 4, 20},
        {FloatToS24In32Ex, FloatToS24In32ClipEx, S24In32ToFloatEx, 4, 24},
        {CopyFloat32Ex, CopyFloat32ClipEx, nullptr, 4, 24},
        {Float32ToFloat64Ex, Float32ToFloat64ClipEx, Float64ToFloat32Ex, 8, 24},
    };
    const float in[] = {0.0f, 0.7f, -0.7f, -1.0f, 3.0f};
    for (const auto& format : formats) {
        char little[40], big[40];
        format.store(little, in, 4, false);
        format.store(big, in, 4, true);
        for (size_t i = 0; i < 4 * format.size; ++i) {
            const size_t sample = i / format.size * format.size;
            EXPECT_EQ(little[i], big[2 * sample + format.size - 1 - i]);
        }
        if (!format.load)
            continue;
        format.clip(big, in, 5, true);
        float out[5];
        format.load(out, big, 5, true);
        for (int i = 0; i < 5; ++i)
            EXPECT_NEAR(out[i], std::min(in[i], 1.0f), std::ldexp(2.0, 1 - format.bits)) << i;
    }
    const uint8_t lowest[] = {0, 0, 0x80};
    float out;
    S24ToFloatEx(&out, lowest, 1, false);
    EXPECT_EQ(out, -1.0f);
}

TEST(Conversion, LeavesOutAMissingSide) {
    const int16_t in[] = {-32768, 1, 16384, 2};
    float left[2];
    StereoS16ToFloat(left, nullptr, in, 2);
    EXPECT_EQ(left[0], -1.0f);
    EXPECT_EQ(left[1], 0.5f);
}

TEST(Level, MapsTheControlsEndsAndComesBack) {
    EXPECT_DOUBLE_EQ(GainToVolumeFraction(1.0, true), 1.0);
    EXPECT_DOUBLE_EQ(GainToVolumeFraction(0.0, true), 0.0);
    EXPECT_NEAR(GainToVolumeFraction(256.0, false), 3.02, 0.01);
    EXPECT_NEAR(VolumeFractionToGain(GainToVolumeFraction(0.3, true)), 0.3, 1e-12);
}

} // namespace
