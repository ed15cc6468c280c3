// Recording camera pictures against the encoder's own program, and the time a caller loses.
#include "bench/ratio.h"
#include "platform/core/clock.h"
#include "platform/text/unicode.h"
#include "videowriter/segment.h"

#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <random>

namespace {

constexpr int kWidth = 412, kHeight = 318, kRow = (kWidth * 3 + 3) & ~3;
constexpr size_t kPicture = size_t(kRow) * kHeight;
constexpr int64_t kSecond = 10'000'000;

/// A moving pattern with some noise, as a camera gives.
std::vector<std::vector<uint8_t>> makePictures(int count) {
    std::mt19937 random(1);
    std::vector<std::vector<uint8_t>> result;
    for (int n = 0; n < count; ++n) {
        auto& picture = result.emplace_back(kPicture);
        for (int y = 0; y < kHeight; ++y)
            for (int x = 0; x < kRow; ++x)
                picture[size_t(y * kRow + x)] =
                    uint8_t(((x / 3 + n * 3) ^ (y + n)) / 2 + int(random() % 8));
    }
    return result;
}

} // namespace

int main(int argc, char** argv) {
    const bool isBrief = bench::isBrief(argc, argv);
    queryDiskSpace = [](const std::string&, DiskSpace* out) {
        *out = {100ull << 30, 50ull << 30};
        return true;
    };
    std::string folder = (std::filesystem::temp_directory_path() / "bench-film-XXXXXX").string();
    if (!mkdtemp(folder.data()))
        return 1;
    const auto pictures = makePictures(isBrief ? 60 : 600);
    {
        std::ofstream raw(folder + "/raw", std::ios::binary);
        std::vector<uint8_t> row(kWidth * 3);
        for (const auto& picture : pictures)
            for (int y = kHeight - 1; y >= 0; --y)
                raw.write(reinterpret_cast<const char*>(&picture[size_t(y * kRow)]), kWidth * 3);
    }

    IQZVideoWriter* writer = nullptr;
    QZVideoWriterCreate(&writer);
    QZVW_PARAMS params = {};
    params.sizelimit = 1ull << 40;
    params.timelimit = 3600 * kSecond;
    params.synctolerance = 3 * kSecond;
    params.audio = {2, 16000, 16, 0};
    params.video = {{0, 0}, {kWidth, kHeight}, {kWidth, kHeight}, kSecond / 15};
    const std::u16string movies = platform::toWide(folder + "/movies");

    for (const int kind : {0, int(QZVWF_WRITEASF)}) {
        params.flags = QZVWF_FEEDRGB24 | kind;
        const std::string command =
            "ffmpeg -v quiet -y -f rawvideo -pix_fmt bgr24 -s 412x318 "
            "-r 15 -i " +
            folder + "/raw " +
            (kind ? "-c:v wmv2 -b:v 786k -threads 1 " : "-c:v mjpeg -q:v 4 -threads 1 ") + folder +
            (kind ? "/other.asf" : "/other.avi");
        bench::compare(
            kind ? "Recording WMV against ffmpeg" : "Recording AVI against ffmpeg", isBrief ? 1 : 5,
            [&] {
                if (writer->Open(movies.c_str(), movies.c_str(), &params, nullptr) != S_OK)
                    exit(1);
                for (const auto& picture : pictures)
                    writer->WriteBuffer(QZVW_STREAMID_VIDEO, picture.data(), int(kPicture));
                writer->Close();
            },
            [&] {
                if (system(command.c_str()) != 0)
                    exit(1);
            });
    }

    // With room for all of them, so that nobody waits for the encoder.
    const size_t burst = 40;
    params.flags = QZVWF_FEEDRGB24;
    params.synctolerance = int64_t(burst) * kSecond / 15;
    std::vector<uint8_t> first(kPicture), second(kPicture);
    double pushing = 0, copying = 0;
    for (int round = 0; round < (isBrief ? 1 : 20); ++round) {
        writer->Open(movies.c_str(), movies.c_str(), &params, nullptr);
        for (size_t i = 0; i < burst; ++i) {
            const auto& picture = pictures[i];
            pushing += bench::seconds(
                [&] { writer->WriteBuffer(QZVW_STREAMID_VIDEO, picture.data(), int(kPicture)); });
            copying += bench::seconds([&] {
                std::copy(picture.begin(), picture.end(), first.begin());
                std::copy(first.begin(), first.end(), second.begin());
                asm volatile("" : : "r"(second.data()) : "memory");
            });
        }
        writer->Close();
    }
    bench::report("%-56s %8.3f times\n", "WriteBuffer against copying the picture twice",
                  pushing / copying);
    writer->Release();
    std::filesystem::remove_all(folder);
    return 0;
}
