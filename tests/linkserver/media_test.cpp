// Pictures and sound from the robot's datagrams.

#include <arpa/inet.h>
#include <gtest/gtest.h>

#include "linkserver/media/audio_channel.h"
#include "linkserver/media/image_channel.h"
#include "platform/media/jpeg.h"
#include "standin/camera.h"

namespace {

using Datagram = std::vector<uint8_t>;

std::vector<Datagram> datagramsOf(Bytes frame, size_t count) {
    std::vector<Datagram> out;
    const size_t part = frame.size() / count + 1;
    for (size_t at = 0; at < frame.size(); at += part) {
        const Bytes payload = frame.subspan(at, std::min(part, frame.size() - at));
        ByteWriter datagram;
        datagram.u32(0).u32(0).u32(0).u32(htonl(uint32_t(kImageHeaderSize + payload.size())));
        datagram.u32(0).u32(0).u16(htons(uint16_t(count))).u16(0).u32(0).bytes(payload);
        out.push_back(datagram.data());
    }
    return out;
}

class Images : public testing::Test {
protected:
    void SetUp() override {
        channel.onFrame = [this](const CITPChannel::Frame& frame) {
            pictures.emplace_back(frame.picture.begin(), frame.picture.end());
            recognition.assign(frame.recognition.begin(), frame.recognition.end());
        };
    }
    void feed(const std::vector<Datagram>& datagrams) {
        for (const Datagram& datagram : datagrams)
            channel.receive(datagram);
    }
    CITPChannel channel;
    std::vector<std::vector<uint8_t>> pictures;
    std::vector<uint8_t> recognition;
};

} // namespace

TEST_F(Images, RestoresThePictureAndTakesTheRecognitionOut) {
    const auto frame = standin::takeFrame({}, 5);
    feed(datagramsOf(frame, 3));
    ASSERT_EQ(pictures.size(), 1u);
    EXPECT_EQ(pictures[0].size(), frame.size());
    EXPECT_EQ(ByteReader(recognition).u32(), tagOf("REJP"));
    std::vector<uint8_t> restored(412 * 318 * 3), taken(restored.size());
    ASSERT_TRUE(platform::decodeJpeg(pictures[0], restored));
    ASSERT_TRUE(platform::decodeJpeg(standin::takePhoto({}), taken));
    EXPECT_EQ(restored, taken);
}

TEST_F(Images, FindsItsPlaceAgainAfterALoss) {
    const auto datagrams = datagramsOf(standin::takeFrame({}, 5), 3);
    feed({datagrams[0], datagrams[1]});
    feed(datagrams);
    EXPECT_EQ(pictures.size(), 1u);
    Datagram cut = datagrams[2];
    cut.pop_back(); // its length is wrong now
    feed({datagrams[0], datagrams[1], cut});
    feed(datagrams);
    EXPECT_EQ(pictures.size(), 2u);
    EXPECT_EQ(pictures[0], pictures[1]);
}

TEST_F(Images, PassesOnWhatItCannotRestore) {
    std::vector<uint8_t> beyond(500, 1);
    memcpy(beyond.data(), "KJ\0\0\xFF\xFF", 6); // hidden part behind the end
    feed(datagramsOf(beyond, 2));
    ASSERT_EQ(pictures.size(), 1u);
    EXPECT_EQ(pictures[0], beyond);
    feed(datagramsOf(std::vector<uint8_t>(70'000, 1), 40));
    EXPECT_EQ(pictures.size(), 1u) << "longer than any client can take";
}

TEST(Microphone, GathersTenDatagramsOnceTheStreamIsSteady) {
    CATPChannel channel;
    std::vector<size_t> blocks;
    channel.onSound = [&](Bytes block) { blocks.push_back(block.size()); };
    const auto hear = [&](int count, size_t size) {
        for (int i = 0; i < count; ++i)
            channel.receive(Datagram(size));
    };
    hear(11 + 9, 512);
    EXPECT_TRUE(blocks.empty());
    hear(1, 512);
    EXPECT_EQ(blocks, std::vector<size_t>({5120}));
    hear(4, 512);
    hear(1, 256); // the block in the making is lost, and ten more datagrams
    hear(10 + 9, 512);
    EXPECT_EQ(blocks.size(), 1u);
    hear(1, 512);
    EXPECT_EQ(blocks.size(), 2u);
}
