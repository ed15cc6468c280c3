// Kept packets and some thousand damaged copies go through every parser. It shows its worth under
// the sanitizers; `link_fuzz` runs the same parsers for as long as one likes.

#include <gtest/gtest.h>

#include <algorithm>
#include <filesystem>
#include <fstream>
#include <random>

#include "tests/linkserver/parsers.h"

namespace {

using Packet = std::vector<uint8_t>;

std::vector<Packet> corpusOf(const std::string& parser) {
    std::vector<Packet> packets;
    for (const auto& entry : std::filesystem::directory_iterator(CORPUS "/" + parser)) {
        std::ifstream file(entry.path(), std::ios::binary);
        packets.emplace_back(std::istreambuf_iterator<char>(file),
                             std::istreambuf_iterator<char>());
    }
    std::ranges::sort(packets); // folders list their files in any order
    return packets;
}

void damage(Packet& packet, std::mt19937& random) {
    constexpr uint32_t kTelling[] = {0, 1, 0x7FFFFFFF, 0x80000000, 0xFFFFFFFF, 0xFFFF, 0x09249249};
    const auto below = [&](size_t limit) { return size_t(random() % std::max<size_t>(limit, 1)); };
    for (size_t i = 1 + below(4); i > 0 && !packet.empty(); --i) {
        const size_t at = below(packet.size());
        switch (random() % 4) {
        case 0:
            packet[at] = uint8_t(random());
            break;
        case 1: { // a length or number that lies
            const uint32_t value = kTelling[below(std::size(kTelling))];
            memcpy(&packet[at], &value, std::min<size_t>(4, packet.size() - at));
            break;
        }
        case 2:
            packet.resize(at);
            break;
        case 3: {
            const Packet part(packet.begin(), packet.begin() + ptrdiff_t(at));
            packet.insert(packet.end(), part.begin(), part.end());
            break;
        }
        }
    }
}

} // namespace

TEST(Parsers, SurviveDamagedPackets) {
    constexpr int kRounds = 1500;
    std::mt19937 random(uint32_t(7 + GTEST_FLAG_GET(random_seed))); // the same damage each time
    for (const Parser& parser : parsers()) {
        SCOPED_TRACE(parser.name);
        const auto corpus = corpusOf(parser.name);
        ASSERT_FALSE(corpus.empty());
        for (const Packet& packet : corpus)
            parser.read(packet);
        for (int round = 0; round < kRounds; ++round) {
            Packet packet = corpus[random() % corpus.size()];
            damage(packet, random);
            parser.read(packet);
        }
    }
}
