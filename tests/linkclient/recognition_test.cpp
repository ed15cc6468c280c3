#include "linkclient/recognition.h"

#include <gtest/gtest.h>

#include <cstring>
#include <random>
#include <vector>

namespace {

std::vector<uint8_t> blockWith(uint16_t count, std::initializer_list<uint8_t> types) {
    std::vector<uint8_t> block(500);
    memcpy(block.data(), "REJP\5\0\0\0\3", 9);
    memcpy(&block[10], &count, 2);
    size_t at = 12;
    for (const uint8_t type : types) {
        constexpr size_t kData[] = {0, 4, 8, 16, 68};
        block[at + 8] = type;
        at += 12 + (type < 5 ? kData[type] : 0);
    }
    return block;
}

} // namespace

TEST(Recognition, CountsTheEntriesThatAreThere) {
    const auto found = readRecognition(blockWith(4, {1, 2, 3, 4}));
    ASSERT_TRUE(found);
    EXPECT_EQ(found->stamp, 5);
    EXPECT_EQ(found->value, 3);
    EXPECT_EQ(found->count, 4);
    EXPECT_EQ(found->size, 4 * 12 + 4 + 8 + 16 + 68);
    EXPECT_FALSE(readRecognition(std::vector<uint8_t>(500)));
    EXPECT_FALSE(readRecognition({}));
}

TEST(Recognition, NeverLeavesItsList) {
    EXPECT_EQ(readRecognition(blockWith(60'000, {4, 4, 4, 4, 4}))->size, kRecognitionList);
    std::mt19937 random(3);
    for (int i = 0; i < 5000; ++i) {
        auto block = blockWith(uint16_t(random()), {});
        for (size_t at = 12; at < block.size(); ++at)
            block[at] = uint8_t(random() % 6);
        block.resize(424);
        EXPECT_LE(readRecognition(block)->size, kRecognitionList);
    }
}
