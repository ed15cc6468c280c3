#include "audio/pcm/wavefilereader.h"
#include "audio/pcm/wavefilewriter.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>

namespace {

class WaveFiles : public testing::Test {
protected:
    void save(const std::string& bytes) { std::ofstream(path, std::ios::binary) << bytes; }
    std::string load() {
        std::ifstream in(path, std::ios::binary);
        return {std::istreambuf_iterator<char>(in), {}};
    }

    const std::string path = std::string(getenv("QUILLON_HOME")) + "/sound.wav";
    const WSTRING widePath = WSTRING::ConstructFromAnsi(path.c_str());
};

TEST_F(WaveFiles, ComeBackAsTheyWereWritten) {
    const FLOAT_BUFFER left = {0.0f, 0.5f, -1.0f}, right = {1.0f, 0.25f, 7.0f};
    for (const int bits : {8, 16})
        for (const int channels : {1, 2}) {
            WAVEFILEWRITER writer;
            ASSERT_TRUE(writer.Create(widePath, channels, 22050, bits));
            const float* both[] = {left.data(), right.data()};
            EXPECT_TRUE(writer.WriteFrames(both, channels, 3));
            EXPECT_FALSE(writer.WriteFrames(both, 3 - channels, 3));
            EXPECT_TRUE(writer.Close());
            const std::string bytes = load();
            EXPECT_EQ(bytes.size() % 2, 0u) << "an odd chunk is padded";
            uint32_t riffSize;
            memcpy(&riffSize, bytes.data() + 4, 4);
            EXPECT_EQ(riffSize, bytes.size() - 8);

            WAVEFILEREADER reader;
            ASSERT_TRUE(reader.Open(widePath));
            int rate;
            EXPECT_EQ(reader.GetFormat(nullptr, &rate, nullptr), bits);
            EXPECT_EQ(rate, 22050);
            EXPECT_EQ(reader.GetFrameCount(), 3);
            std::vector<FLOAT_BUFFER> read;
            EXPECT_TRUE(reader.ReadFrames(2, read));
            ASSERT_EQ(read.size(), size_t(channels));
            EXPECT_NEAR(read[0][1], 0.5f, 0.01f);
            EXPECT_FALSE(reader.ReadFrames(2, read));

            read.assign(size_t(channels), FLOAT_BUFFER(5, 9.0f));
            EXPECT_EQ(reader.ReadFramesPadded(5, read), 1);
            EXPECT_NEAR(read.back()[0], channels == 1 ? -1.0f : 1.0f, 0.01f);
            EXPECT_EQ(read.back()[4], 0.0f);
            EXPECT_EQ(reader.ReadFramesPadded(5, read), 0);
        }
}

TEST_F(WaveFiles, AreRefusedUnlessTheyHoldPlainSound) {
    WAVEFILEWRITER writer;
    ASSERT_TRUE(writer.Create(widePath, 2, 8000, 16));
    writer.WriteBytes("abcdefgh", 8);
    writer.Close();
    const std::string sound = load();
    const auto changed = [&](size_t offset, char value) {
        std::string result = sound;
        result[offset] = value;
        return result;
    };
    const struct {
        const char* what;
        std::string bytes;
        bool isGood;
    } cases[] = {
        {"unchanged", sound, true},
        {"no file of this kind", "RIFF", false},
        {"compressed", changed(20, 2), false},
        {"three channels", changed(22, 3), false},
        {"24 bits", changed(34, 24), false},
        {"no rate", changed(25, 0).replace(24, 4, 4, '\0'), false},
        {"half a frame", changed(42, 7), false},
        {"a format chunk that lies about its length", changed(19, 0x7F), false},
        {"cut off within a frame", sound.substr(0, sound.size() - 1), true},
        {"another chunk before the data", std::string(sound).insert(38, "LIST\3\0\0\0abc\0", 12),
         true},
    };
    for (const auto& each : cases) {
        save(each.bytes);
        WAVEFILEREADER reader;
        EXPECT_EQ(reader.Open(widePath), each.isGood) << each.what;
        EXPECT_EQ(reader.IsOpen(), each.isGood) << each.what;
        std::string bytes;
        EXPECT_EQ(reader.ReadRaw(1, bytes), each.isGood) << each.what;
        EXPECT_EQ(bytes, each.isGood ? "abcd" : "") << each.what;
    }
}

} // namespace
