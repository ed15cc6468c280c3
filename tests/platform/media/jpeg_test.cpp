#include "platform/media/jpeg.h"

#include <gtest/gtest.h>

#include <cstdlib>

using namespace platform;

namespace {

std::vector<uint8_t> redOverBlue(int width, int height) {
    std::vector<uint8_t> pixels(size_t(width) * height * 3);
    for (size_t i = 0; i < pixels.size(); i += 3)
        pixels[i + (i < pixels.size() / 2 ? 0 : 2)] = 255;
    return pixels;
}

} // namespace

TEST(Jpeg, KeepsColoursAndRowOrder) {
    for (const auto tables : {JpegTables::Standard, JpegTables::Optimized}) {
        const auto pixels = redOverBlue(33, 32);
        const auto jpeg = encodeJpeg(pixels, 33, 32, 90, tables);
        const auto info = readJpegInfo(jpeg);
        ASSERT_TRUE(info);
        EXPECT_EQ(info->width, 33);
        EXPECT_EQ(info->height, 32);
        EXPECT_EQ(info->channels, 3);

        std::vector<uint8_t> back(pixels.size());
        ASSERT_TRUE(decodeJpeg(jpeg, back));
        for (size_t i = 0; i < back.size(); ++i) {
            const size_t row = i / 99;
            if (row < 14 || row > 17) { // colours run over the border
                ASSERT_NEAR(back[i], pixels[i], 24) << i;
            }
        }
        std::vector<uint8_t> small(back.size() - 3);
        EXPECT_FALSE(decodeJpeg(jpeg, small));
    }
}

TEST(Jpeg, AnswersDamageWithAResult) {
    const auto jpeg = encodeJpeg(redOverBlue(64, 48), 64, 48, 80);
    std::vector<uint8_t> pixels(64 * 48 * 3);
    EXPECT_FALSE(readJpegInfo({}));
    EXPECT_FALSE(readJpegInfo(std::vector<uint8_t>(500, 7)));
    EXPECT_FALSE(decodeJpeg(std::span(jpeg).first(100), pixels));

    srand(1);
    for (int round = 0; round < 3000; ++round) {
        auto damaged = jpeg;
        for (int change = 0; change < 4; ++change)
            damaged[rand() % damaged.size()] = uint8_t(rand());
        decodeJpeg(damaged, pixels); // must come back, whatever it says
    }
}
