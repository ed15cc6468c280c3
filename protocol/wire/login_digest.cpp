#include "protocol/wire/login_digest.h"

#include <algorithm>
#include <bit>
#include <cstring>

namespace {

constexpr int kKeySize = 8;
constexpr int kMostData = 48;
constexpr uint8_t kMarker = 56;

// Integer part of 2^32 * |sin(i)| for i = 1 to 64.
constexpr uint32_t kSteps[64] = {
    0xD76AA478, 0xE8C7B756, 0x242070DB, 0xC1BDCEEE, 0xF57C0FAF, 0x4787C62A, 0xA8304613, 0xFD469501,
    0x698098D8, 0x8B44F7AF, 0xFFFF5BB1, 0x895CD7BE, 0x6B901122, 0xFD987193, 0xA679438E, 0x49B40821,
    0xF61E2562, 0xC040B340, 0x265E5A51, 0xE9B6C7AA, 0xD62F105D, 0x02441453, 0xD8A1E681, 0xE7D3FBC8,
    0x21E1CDE6, 0xC33707D6, 0xF4D50D87, 0x455A14ED, 0xA9E3E905, 0xFCEFA3F8, 0x676F02D9, 0x8D2A4C8A,
    0xFFFA3942, 0x8771F681, 0x6D9D6122, 0xFDE5380C, 0xA4BEEA44, 0x4BDECFA9, 0xF6BB4B60, 0xBEBFBC70,
    0x289B7EC6, 0xEAA127FA, 0xD4EF3085, 0x04881D05, 0xD9D4D039, 0xE6DB99E5, 0x1FA27CF8, 0xC4AC5665,
    0xF4292244, 0x432AFF97, 0xAB9423A7, 0xFC93A039, 0x655B59C3, 0x8F0CCC92, 0xFFEFF47D, 0x85845DD1,
    0x6FA87E4F, 0xFE2CE6E0, 0xA3014314, 0x4E0811A1, 0xF7537E82, 0xBD3AF235, 0x2AD7D2BB, 0xEB86D391};
constexpr int kShifts[4][4] = {{7, 12, 17, 22}, {5, 9, 14, 20}, {4, 11, 16, 23}, {6, 10, 15, 21}};

uint32_t mix(int round, uint32_t b, uint32_t c, uint32_t d) {
    switch (round) {
    case 0:
        return (b & c) | (~b & d);
    case 1:
        return (b & d) | (c & ~d);
    case 2:
        return b ^ c ^ d;
    default:
        return c ^ (b | ~d);
    }
}

int wordOf(int round, int i) {
    constexpr int factor[] = {1, 5, 3, 7}, start[] = {0, 1, 5, 0};
    return (start[round] + factor[round] * i) % 16;
}

} // namespace

void LoginDigest(const RobotValues& values, const uint8_t* key, int keyLength, const uint8_t* data,
                 int dataLength, uint8_t out[16]) {
    uint8_t block[64] = {};
    memcpy(block, key, size_t(std::clamp(keyLength, 0, kKeySize)));
    const int length = std::clamp(dataLength, 0, kMostData);
    if (length > kKeySize)
        memcpy(block + kKeySize, data + kKeySize, size_t(length - kKeySize));
    block[length < kMostData ? 56 : kMostData] = kMarker;
    uint32_t words[16];
    memcpy(words, block, sizeof words);

    // Unlike its model, neither a step nor the end adds the register or value from before.
    uint32_t r[4] = {values.chaining[0], values.chaining[1], values.chaining[2],
                     values.chaining[3]};
    for (int step = 0; step < 64; ++step) {
        const int round = step / 16;
        uint32_t& target = r[(4 - step % 4) % 4];
        const uint32_t b = r[(5 - step % 4) % 4], c = r[(6 - step % 4) % 4],
                       d = r[(7 - step % 4) % 4];
        const uint32_t constant = step == 19 ? values.step20 : kSteps[step];
        target = std::rotl(target + mix(round, b, c, d) + words[wordOf(round, step)] + constant,
                           kShifts[round][step % 4]);
    }
    memcpy(out, r, sizeof r);
}
