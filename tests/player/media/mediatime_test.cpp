#include <gtest/gtest.h>

#include <chrono>
#include <thread>

#include "platform/text/unicode.h"
#include "player/media/mediatime.h"
#include "tests/support/programs.h"

namespace {

using namespace std::chrono_literals;

std::string tone(const std::string& name, const char* seconds) {
    const std::string path = getenv("QUILLON_HOME") + ("/" + name);
    EXPECT_EQ(runProgram(
                  {"ffmpeg", "-v", "error", "-y", "-f", "lavfi", "-i", "sine", "-t", seconds, path})
                  .exitCode,
              0);
    return path;
}

TEST(PlayTimes, ComeInOrderAndAgreeWithAnotherTool) {
    const std::string files[] = {tone("a.wav", "1.5"), tone("b.mp3", "61.3"), "/nowhere.mp3",
                                 tone("c.wma", "7")};
    MEDIATIME_QUEUE queue;
    queue.Add(platform::toWide(files[1]).c_str(), 99);
    EXPECT_FALSE(queue.Poll(nullptr, nullptr, nullptr));
    queue.Clear(); // what runs is not handed out
    for (int i = 0; i < 4; ++i)
        queue.Add(platform::toWide(files[i]).c_str(), i);

    for (int i = 0; i < 4; ++i) {
        int id = -1;
        double milliseconds = -1;
        bool ok = false;
        while (!queue.Poll(&id, &milliseconds, &ok))
            std::this_thread::sleep_for(1ms);
        const Ran judge = runProgram({"ffprobe", "-v", "quiet", "-show_entries", "format=duration",
                                      "-of", "csv=p=0", files[i]});
        EXPECT_EQ(id, i);
        EXPECT_EQ(ok, judge.exitCode == 0);
        EXPECT_NEAR(milliseconds, ok ? std::stod(judge.output) * 1000 : 0, 100) << files[i];
    }
}

TEST(PlayTimes, ClosingAmidAThousandFilesDoesNotWaitForThem) {
    const std::u16string path = platform::toWide(tone("long.mp3", "60"));
    std::optional<MEDIATIME_QUEUE> queue(std::in_place);
    for (int i = 0; i < 1000; ++i)
        queue->Add(path.c_str(), i);
    while (!queue->Poll(nullptr, nullptr, nullptr))
        std::this_thread::sleep_for(1ms);
    const auto start = std::chrono::steady_clock::now();
    queue.reset();
    EXPECT_LT(std::chrono::steady_clock::now() - start, 500ms);
}

} // namespace
