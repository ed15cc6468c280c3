#pragma once
// Feeds a writer as the camera and the microphone do, while the clock moves along, and looks at
// the films with other people's tools.
#include "platform/core/clock.h"
#include "platform/text/unicode.h"
#include "videowriter/qzvw.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <cstdio>
#include <filesystem>
#include <string>
#include <vector>

constexpr int64_t kSecond = 10'000'000;

class Recorder {
public:
    static constexpr int kWidth = 412, kHeight = 318, kRate = 16000;
    static constexpr int kRow = (kWidth * 3 + 3) & ~3;

    explicit Recorder(const std::string& name)
        : folder(std::string(getenv("QUILLON_HOME")) + '/' + name) {
        std::filesystem::remove_all(folder); // of an earlier round
        std::filesystem::create_directories(folder);
        platform::setClock(&clock);
        EXPECT_EQ(QZVideoWriterCreate(&writer), S_OK);
        params.sizelimit = 1ull << 40;
        params.timelimit = 3600 * kSecond;
        params.synctolerance = 3 * kSecond;
        params.flags = QZVWF_FEEDRGB24;
        params.audio = {2, kRate, 16, 0};
        params.video = {{0, 0}, {kWidth, kHeight}, {kWidth, kHeight}, kSecond / 15};
        params.marker.backcolor = 0xFFFFFFFF;
        params.marker.logfont.lfHeight = 18;
    }
    ~Recorder() {
        writer->Release();
        platform::setClock(nullptr);
    }

    HRESULT open(int32_t* asfFailed = nullptr) {
        return writer->Open(platform::toWide(folder + "/movies").c_str(),
                            platform::toWide(folder + "/thumbnails").c_str(), &params, asfFailed);
    }

    /// Each whole second begins with a white picture and a tone of a tenth of a second.
    void feed(double seconds, bool withSound = true, bool withPictures = true) {
        const int64_t end = now + int64_t(seconds * 15 + 0.5);
        for (; now < end; ++now) {
            if (withPictures) {
                std::fill(picture.begin(), picture.end(), now % 15 == 0 ? 0xFF : 0x20);
                for (int i = 0; i < 40; ++i) // something to encode
                    std::fill_n(picture.begin() + ((now * 7 + i) % kHeight) * kRow, 300,
                                uint8_t(i * 5));
                ASSERT_EQ(writer->WriteBuffer(QZVW_STREAMID_VIDEO, picture.data(),
                                              int32_t(picture.size())),
                          S_OK);
            }
            // Sound comes in blocks of 5120 bytes, 80 ms.
            for (; soundFrames * 15 < (now + 1) * kRate; soundFrames += 1280) {
                std::vector<int16_t> block(2560);
                for (int i = 0; i < 1280; ++i)
                    if ((soundFrames + i) % kRate < kRate / 10)
                        block[size_t(2 * i)] = block[size_t(2 * i + 1)] =
                            int16_t(20000 * std::sin(i * 0.4));
                if (withSound) {
                    ASSERT_EQ(writer->WriteBuffer(QZVW_STREAMID_AUDIO, block.data(), 5120), S_OK);
                }
            }
            clock.advance(now % 3 == 0 ? 66 : 67);
        }
    }

    std::vector<std::string> films() const { return filesIn("/movies"); }
    std::vector<std::string> thumbnails() const { return filesIn("/thumbnails"); }

    /// What a tool prints, for example `ffprobe`.
    static std::string ask(const std::string& command) {
        std::string result;
        FILE* pipe = popen(("{ " + command + "; } 2>&1").c_str(), "r");
        for (char text[4096]; fgets(text, sizeof text, pipe);)
            result += text;
        pclose(pipe);
        return result;
    }
    static double lengthOf(const std::string& film, const char* stream) {
        // The last packet's time, since live files need not say their length.
        const std::string times = ask(std::string("ffprobe -v error -select_streams ") + stream +
                                      " -show_entries packet=pts_time,duration_time -of csv=p=0 '" +
                                      film + "' | sort -n | tail -1");
        double begin = 0, length = 0;
        sscanf(times.c_str(), "%lf,%lf", &begin, &length);
        return begin + length;
    }
    /// Seconds at which the sound rises and at which the picture turns white, first and last.
    static std::vector<double> marksIn(const std::string& film, const char* what) {
        const bool isSound = std::string(what) == "sound";
        const std::string output = ask(
            "ffmpeg -nostats -i '" + film + "' " +
            (isSound ? "-af silencedetect=noise=-20dB:d=0.3 -vn -f null - 2>&1 | grep silence_end"
                     : "-vf blackdetect=d=0.3:pix_th=0.5 -an -f null - 2>&1 | grep -o "
                       "'black_end:[0-9.]*'"));
        std::vector<double> result;
        const std::string key = isSound ? "silence_end: " : "black_end:";
        for (size_t at = 0; (at = output.find(key, at)) != std::string::npos; at += key.size())
            result.push_back(std::stod(output.substr(at + key.size(), 12)));
        return result;
    }
    /// Sound and picture belong together within 100 ms from the first second to the last.
    static void expectInStep(const std::string& film) {
        const auto sound = marksIn(film, "sound"), picture = marksIn(film, "picture");
        ASSERT_GE(sound.size(), 3u) << film;
        ASSERT_GE(picture.size(), 3u) << film;
        for (const double mark : {sound.front(), sound[sound.size() - 2]}) {
            const auto nearest =
                *std::min_element(picture.begin(), picture.end(), [&](double a, double b) {
                    return std::abs(a - mark) < std::abs(b - mark);
                });
            EXPECT_NEAR(nearest, mark, 0.1) << film;
        }
    }

    const std::string folder;
    platform::ManualClock clock;
    QZVW_PARAMS params = {};
    IQZVideoWriter* writer = nullptr;
    std::vector<uint8_t> picture = std::vector<uint8_t>(size_t(kRow) * kHeight);
    int64_t now = 0, soundFrames = 0;

private:
    std::vector<std::string> filesIn(const char* name) const {
        std::vector<std::string> result;
        if (std::filesystem::exists(folder + name))
            for (const auto& entry : std::filesystem::directory_iterator(folder + name))
                result.push_back(entry.path());
        std::sort(result.begin(), result.end());
        return result;
    }
};
